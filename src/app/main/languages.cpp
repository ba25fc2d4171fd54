/*
 * Keeps the table of languages and turns a code, whether stored, reported by the desktop or left
 * by an installer, into one of its rows. Lookups return references into that one table, so two
 * languages are compared by address. The menu commands are built from the same rows and go through
 * ChangeLanguage, which loads the texts first and stores the code only if that worked.
 */
#include "app/main/languages.h"

#include <algorithm>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "platform/language.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

// English has to stay first: lookups fall back to row 0, and SelectLanguageFolder unloads the
// module for that row.
constexpr Language kLanguages[] = {{"EN", "English", "en.lproj", "en"},
                                   {"DE", "Deutsch", "de.lproj", "de"},
                                   {"ES", "Español", "es.lproj", "es"},
                                   {"FR", "Français", "fr.lproj", "fr"},
                                   {"IT", "Italiano", "it.lproj", "it"},
                                   {"NL", "Nederlands", "nl.lproj", "nl"},
                                   {"PT", "Português", "pt-PT.lproj", "pt_BR"},
                                   {"JA", "日本語", "ja.lproj", "ja"},
                                   {"ZH", "简体中文", "zh-Hans.lproj", "zh_CN"},
                                   {"ZH-HANT", "繁體中文", "zh-Hant.lproj", "zh_TW"}};

const Language* FindLanguage(std::string_view code) {
  // "PT-PT" finds the row "PT" and "ZH-HANS" the row "ZH". "ZH-HANT" stays whole, as it has a row
  // of its own.
  if (code == "PT-PT" || code == "ZH-HANS") code = code.substr(0, 2);
  const auto* found = std::ranges::find(kLanguages, code, &Language::code);
  return found == std::end(kLanguages) ? nullptr : found;
}

JOV_Path GetFolder(const Language& language) {
  JOV_Path folder;
  folder.SetResourcePath(language.folder);
  return folder;
}

/// As our codes are written: "ZH-HANT" for "zh_hant".
std::string ToCode(std::string text) {
  for (char& c : text) c = c == '_' ? '-' : c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
  return text;
}

Command Choose(long command, const char* code) {
  // The row is static, so the functions below may keep its address.
  const Language* language = &GetLanguage(code);
  return {.code = command,
          .run = [language](Workspace& workspace) { ChangeLanguage(workspace, *language); },
          .enabled = Always,
          .checked =
              [language](Workspace& workspace) {
                // An unknown code in the settings resolves to English, which is then the checked
                // item.
                return &GetLanguage(workspace.GetSettings().lang_code) == language;
              },
          .shown = [language](Workspace&) { return GetFolder(*language).FolderExists(); }};
}

const CommandRows kCommands{Choose('mlEN', "EN"),     Choose('mlDE', "DE"), Choose('mlES', "ES"),
                            Choose('mlFR', "FR"),     Choose('mlIT', "IT"), Choose('mlJA', "JA"),
                            Choose('mlNL', "NL"),     Choose('mlPT', "PT"), Choose('mlZH', "ZH"),
                            Choose('mlZT', "ZH-HANT")};

}  // namespace

std::span<const Language> GetLanguages() { return kLanguages; }

const Language& GetLanguage(std::string_view code) {
  const Language* found = FindLanguage(code);
  return found ? *found : kLanguages[0];
}

const Language& MatchLanguage(const std::vector<std::string>& wanted) {
  for (const std::string& name : wanted) {
    const std::string code = ToCode(name);
    // The script outranks the region: "zh-Hans-HK" fails the first test and ends at "ZH", while
    // "zh_HK" becomes "ZH-HANT".
    const auto has = [&code](const char* part) { return code.find(part) != code.npos; };
    if (code.starts_with("ZH-") && !has("-HANS") &&
        (has("-HANT") || has("-TW") || has("-HK") || has("-MO")))
      return GetLanguage("ZH-HANT");
    // "de-AT" has become "DE-AT" and is looked up as "DE".
    if (const Language* found = FindLanguage(code.substr(0, code.find('-')))) return *found;
  }
  return kLanguages[0];
}

bool SelectLanguageFolder(const JOV_String& code) {
  const Language& language = GetLanguage(code);
  if (&language == kLanguages)
    UnloadLanguageModule();
  else if (!LoadLanguageModule(GetFolder(language)))
    return false;
  // Reached only once the texts are there, so the toolkit never changes language without them.
  platform::SetToolkitLanguage(language.toolkitLocale);
  return true;
}

void ChangeLanguage(Workspace& workspace, const Language& language) {
  JOV_VektAppSettings& settings = workspace.GetSettings();
  // Choosing the current language does nothing, and one whose texts can't be loaded isn't stored.
  if (&language == &GetLanguage(settings.lang_code) || !SelectLanguageFolder(language.code)) return;
  settings.lang_code = language.code;
  settings.SaveAll();
  ShowNotice(workspace.GetOwner(), 3192, 3193);
}

void TakeLanguageHandOver(const JOV_Path& file, JOV_String& code) {
  constexpr size_t kLongestCode = 10;
  if (!file.FileExists()) return;
  std::string text = file.ReadFile().value_or("").substr(0, kLongestCode);
  file.DeleteFile();
  text = ToCode(text.substr(0, text.find_first_of(";\r\n")));
  // A text that names no language still replaces the code held so far.
  code = FindLanguage(text) ? text : "";
}
