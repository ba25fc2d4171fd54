/*
 * Checks the string class and the number conversions with the inputs that break simple versions: a
 * source inside the string's own buffer, null, broken UTF-8, very long results and numbers out of
 * range.
 */
#include "foundation/string.h"

#include <clocale>

#include <gtest/gtest.h>

#include "foundation/number_text.h"

TEST(String, TakesTextsFromItselfAndFromNowhere) {
  JOV_String text("hello");
  // The source points into the buffer being replaced, so it must be copied before that buffer is
  // freed or overwritten.
  EXPECT_TRUE(text.Set(text.GetString() + 1));
  EXPECT_STREQ(text.GetString(), "ello");
  text.Append(text.GetString());
  EXPECT_STREQ(text.GetString(), "elloello");
  EXPECT_FALSE(text.Set(nullptr));
  EXPECT_TRUE(text.EqualsText(nullptr));
}

TEST(String, ConvertsWideTextBothWays) {
  const JOV_String text(L"\u00e9t\u00e9 \u65e5\u672c \U0001F600");
  EXPECT_EQ(text.Std(), "été 日本 😀");
  const std::wstring units = text.ToWString();
  // Seven units come from the letters and blanks, so the total is nine.
  EXPECT_EQ(units.size(), 9u);  // the smiley takes two
  EXPECT_EQ(JOV_String(units.c_str()), text);
  // 0xE9 alone is a cut-off UTF-8 sequence: the copy puts U+FFFD in its place, while the wide
  // conversion gives nothing.
  EXPECT_EQ(JOV_String("\xe9").CreateValidUtf8Copy(), "\xef\xbf\xbd");
  EXPECT_TRUE(JOV_String("\xe9").ToWString().empty());
}

TEST(String, ReadsNumbersWithPrefixes) {
  const struct {
    const char* text;
    long value;
  } cases[] = {{"0x1A", 26}, {"010", 8}, {" -7", -7}, {"12abc", 12}, {"abc", 0}};
  for (const auto& c : cases) EXPECT_EQ(JOV_String(c.text).ToLong(), c.value) << c.text;
  // ToLong reads a leading zero as octal and gets 8; TextToLong stays decimal.
  EXPECT_EQ(TextToLong("010"), 10);
  EXPECT_EQ(HexTextToULong("ff"), 255u);
}

TEST(String, ChangesOnlyAsciiLettersAndBlanks) {
  JOV_String text(" \tÉCOLE One ");
  text.Trim();
  text.MakeLower();
  EXPECT_STREQ(text.GetString(), "École one");
  EXPECT_TRUE(text.EqualsText("École ONE", false));
  EXPECT_FALSE(text.EqualsText("école one", false));
  EXPECT_LT(StringCompareNoCase("ab", "ABC"), 0);
  // É starts with byte 0xC3, which sorts after z only if bytes are compared as unsigned.
  EXPECT_GT(StringCompareNoCase("É", "z"), 0);
  text.ReplaceUnprintable('_');
  // É is two bytes and gives two underscores; the blank gives the third.
  EXPECT_STREQ(text.GetString(), "__cole_one");
}

TEST(String, FormatsTextsOfAnyLength) {
  const std::string path(5000, 'x');
  JOV_String text;
  EXPECT_TRUE(text.Format("%s|%d", path.c_str(), 5));
  EXPECT_EQ(text.Std(), path + "|5");
}

TEST(NumberText, ComesBackExactly) {
  for (const double value : {0.1, 1e-300, 123456789.123456789, -2.5e17, 1.0 / 3}) {
    double again = 0;
    EXPECT_TRUE(TextToDoubleC(NumberToText(value), again));
    EXPECT_EQ(again, value);
  }
  double value = 7;
  // A refused text must leave the 7 in place, also when the number overflows as 1e999 does.
  for (const char* text : {"", "x", "nan", "inf", "1e999", "+-1"})
    EXPECT_FALSE(TextToDoubleC(text, value)) << text;
  EXPECT_EQ(value, 7);
  size_t length = 0;
  EXPECT_TRUE(TextToDoubleC(" +1.5e1;", value, &length));
  EXPECT_EQ(value, 15);
  // The length counts the leading blank and the plus sign and stops before the semicolon.
  EXPECT_EQ(length, 7u);
}
