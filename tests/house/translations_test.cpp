/*
 * Checks the translations against English. The first test runs CheckTranslation over the languages
 * of the program; the second writes a tiny language with gaps and a wrong conversion, and looks
 * both at what the program shows and at what the report says.
 */
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "app/main/languages.h"
#include "cutting/settings/profile.h"
#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "support/source_folder.h"
#include "support/test_home.h"
#include "translation_check.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// `marlune_texts de` tells the same as lines that are ready to be translated.
TEST(Translations, EveryLanguageHasEveryTextWithTheConversionsOfEnglish) {
  // Leaves out the first language of the list.
  for (const Language& language : GetLanguages().subspan(1)) {
    const TranslationReport report = CheckTranslation(InSourceTree("resources"), language.folder);
    EXPECT_THAT(report.missing, IsEmpty()) << language.folder;
    EXPECT_THAT(report.unfit, IsEmpty()) << language.folder;
  }
}

TEST(Translations, WhatALanguageLacksIsFoundAndShownInEnglish) {
  const std::string folder = MakeTestFolder();
  // The first text fits; the second has %s where English has %d. The stream is a temporary, so the
  // file is closed before it is loaded.
  std::ofstream(folder + "/texts.txt") << "1323\tLeichtes Material\n1449\tAuftrag %s von %d\n";
  ASSERT_TRUE(LoadEnglishBundle());
  ASSERT_TRUE(LoadLanguageModule(folder));
  EXPECT_EQ(JOV_String(10027).Std(), "Cancel");
  EXPECT_EQ(TranslateFormWords("&File"), "&File");
  EXPECT_TRUE(GetLocalizedResource("help/index.html").FileExists());
  // A preset is stored by its English name, and shown by its translation.
  EXPECT_EQ(PresetName(1323u).Get().Std(), "Light material");
  EXPECT_EQ(TranslateName("Light material"), "Leichtes Material");
  // The loaded language is shared state and must not reach other tests.
  UnloadLanguageModule();

  const std::string resources = InSourceTree("resources");
  const TranslationReport report =
      CheckTranslation(resources, std::filesystem::relative(folder, resources));
  for (const char* missing : {"10027\tCancel", "\"&File\"\t&File", "help/index.html"})
    EXPECT_THAT(report.missing, Contains(missing));
  // ElementsAre allows no further entry, so the fitting text 1323 must not be reported.
  EXPECT_THAT(report.unfit, ElementsAre("1449\tJob %d of %d"));
}

}  // namespace
