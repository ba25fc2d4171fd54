/*
 * Follows a text lookup through its stages: no bundle, English only, a loaded language with
 * English behind it, and unloaded again. The loaded state is shared by the whole program, so the
 * order of the steps matters.
 */
#include "foundation/localized_text.h"

#include <gtest/gtest.h>

#include "foundation/files/path.h"
#include "foundation/string.h"
#include "support/test_home.h"

TEST(LocalizedText, LooksInTheChosenLanguageThenInEnglish) {
  ASSERT_FALSE(GetLanguageFolder());
  EXPECT_FALSE(JOV_String("kept").SetLocalized(10000));
  ASSERT_TRUE(LoadEnglishBundle());
  const JOV_String english(10000u);
  EXPECT_FALSE(english.IsEmpty());

  const JOV_Path folder(MakeTestFolder());
  JOV_Path texts;
  texts.SetFolderAndFileName("texts.txt", folder);
  // In the file, \n stands for a line break and a doubled backslash for one.
  ASSERT_TRUE(texts.WriteFile("# Deutsch\n7\tGrüße\\nvon C:\\\\\n", false));
  ASSERT_TRUE(LoadLanguageModule(folder));
  EXPECT_EQ(JOV_String(7u), "Grüße\nvon C:\\");
  EXPECT_EQ(JOV_String(10000u), english);
  EXPECT_EQ(JOV_String(4'000'000'000u), "4000000000");
  std::string text = "kept";
  EXPECT_FALSE(FindLocalizedText(4'000'000'000u, text));
  EXPECT_EQ(text, "kept");

  // A failed load leaves the earlier language in place.
  EXPECT_FALSE(LoadLanguageModule("/no/such/folder"));
  ASSERT_TRUE(GetLanguageFolder());
  EXPECT_EQ(GetLanguageFolder()->GetPathText(), folder.GetPathText());
  UnloadLanguageModule();
  EXPECT_FALSE(GetLanguageFolder());
  EXPECT_EQ(JOV_String(7u), "7");
}
