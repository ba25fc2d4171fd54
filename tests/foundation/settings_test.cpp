/*
 * Stores values under a settings name and reads them back, through the same object or another one.
 * The getters return whether a fitting value was found and leave the variable alone if not, which
 * is why the variables start with known values.
 */
#include "foundation/settings.h"

#include <gtest/gtest.h>

#include "foundation/color.h"

TEST(Settings, KeepsEachValueWithItsKind) {
  JOV_Settings settings("test.kinds");
  EXPECT_FALSE(settings.Close());  // nothing to write
  settings.SetBool("group/b", true);
  settings.SetLong("l", -5);
  // This needs more than 32 bits; cut down to an int it would be 7, so GetInt has to refuse it.
  settings.SetLong("big", (1L << 32) + 7);
  settings.SetDouble("d", 0.1);
  settings.SetData("data", {0, 255, 10});
  const JOV_String text = "tab\tline\n\"é日本😀\" <&>'";
  EXPECT_TRUE(settings.SetString("s", text));
  // A lone 0xFF byte is not UTF-8. The refusal keeps the earlier text, which is read back below.
  EXPECT_FALSE(settings.SetString("s", "\xff"));
  EXPECT_TRUE(settings.Close());

  const JOV_Settings again("test.kinds");
  bool b = false;
  long l = 0;
  int i = 3;
  double d = 0;
  JOV_String s;
  platform::Bytes data;
  EXPECT_TRUE(again.GetBool("group/b", b) && b);
  EXPECT_TRUE(again.GetLong("l", l) && l == -5);
  EXPECT_TRUE(again.GetDouble("d", d) && d == 0.1);
  EXPECT_TRUE(again.GetString("s", s) && s == text);
  EXPECT_TRUE(again.GetData("data", data) && data == (platform::Bytes{0, 255, 10}));
  EXPECT_FALSE(again.GetInt("big", i));
  EXPECT_FALSE(again.GetInt("missing", i));
  EXPECT_FALSE(again.GetLong("s", l));
  EXPECT_EQ(i, 3);
  EXPECT_EQ(l, -5);
}

TEST(Settings, ShowsAChangeToEveryReaderAtOnce) {
  // Neither object is closed here, so changes must pass between them without a write.
  JOV_Settings one("test.shared"), other("test.shared");
  long value = 0;
  one.SetLong("key", 1);
  EXPECT_TRUE(other.GetLong("key", value) && value == 1);
  other.Remove("key");
  EXPECT_FALSE(one.Exists("key"));
}

TEST(Settings, WritesColoursOfEveryMode) {
  JOV_Settings settings("test.colours");
  JOV_String text;
  JOV_Color color(1.0, 0.5, 0.0), read;
  settings.SetColor("c", color);
  EXPECT_TRUE(settings.GetString("c", text));
  EXPECT_EQ(text, "r;1.000000;0.500000;0.000000;1.000000;");

  color.SetColorMode(JOV_Color::kHsv);
  color.SetHSV(240, 0.25, 0.5);
  color.fAlpha = 0.5;
  settings.SetColor("c", color);
  EXPECT_TRUE(settings.GetColor("c", read));
  EXPECT_EQ(read, color);

  color = JOV_Color();
  color.SetColorMode(JOV_Color::kCmyk);
  // These parts have short exact decimals, so writing them with six places loses nothing and the
  // colours compare equal.
  color.SetCMYK(0.25, 0.5, 0, 1);
  settings.SetColor("c", color);
  EXPECT_TRUE(settings.GetColor("c", read));
  EXPECT_EQ(read, color);

  read.fAlpha = 0.125;
  // The grey text has no alpha part, so the 0.125 set before the call must survive it.
  settings.SetString("c", "g;0.5;");
  EXPECT_TRUE(settings.GetColor("c", read));
  EXPECT_EQ(read.nColorMode, JOV_Color::kGrey);
  EXPECT_EQ(read.fGreen, 0.5);
  EXPECT_EQ(read.fAlpha, 0.125);
  for (const char* wrong : {"", "x;1;2"}) {
    settings.SetString("c", wrong);
    EXPECT_FALSE(settings.GetColor("c", read));
  }
}
