#include "app/main/languages.h"

#include <algorithm>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

struct Language {
  std::string_view code;
  const char* folder;
};
constexpr Language kLanguages[] = {
    {"EN", "en.lproj"},      {"FR", "fr.lproj"},           {"DE", "de.lproj"},
    {"ES", "es.lproj"},      {"IT", "it.lproj"},           {"JA", "ja.lproj"},
    {"NL", "nl.lproj"},      {"PT", "pt-PT.lproj"},        {"PT-PT", "pt-PT.lproj"},
    {"ZH", "zh-Hans.lproj"}, {"ZH-HANS", "zh-Hans.lproj"}, {"ZH-HANT", "zh-Hant.lproj"}};

std::string_view GetFolderName(std::string_view code) {
  const auto* found = std::ranges::find(kLanguages, code, &Language::code);
  return (found == std::end(kLanguages) ? kLanguages : found)->folder;
}

JOV_Path GetFolder(std::string_view code) {
  JOV_Path folder;
  folder.SetResourcePath(GetFolderName(code));
  return folder;
}

void SetLanguage(Workspace& workspace, const char* code) {
  if (!SelectLanguageFolder(code)) return;
  workspace.GetSettings().lang_code = code;
  workspace.GetSettings().SaveAll();
  JOV_MessageBoxOptions(workspace.GetOwner(),
                        JOV_MessageBoxOptions::kOk | JOV_MessageBoxOptions::kNotice)
      .ShowById(3192, 3193);
}

Command Choose(long command, const char* code) {
  return {.code = command,
          .run = [code](Workspace& workspace) { SetLanguage(workspace, code); },
          .enabled = Always,
          .checked =
              [code](Workspace& workspace) {
                return GetFolderName(workspace.GetSettings().lang_code) == GetFolderName(code);
              },
          .shown = [code](Workspace&) { return GetFolder(code).FolderExists(); }};
}

const CommandRows kCommands{Choose('mlEN', "EN"),     Choose('mlDE', "DE"), Choose('mlES', "ES"),
                            Choose('mlFR', "FR"),     Choose('mlIT', "IT"), Choose('mlJA', "JA"),
                            Choose('mlNL', "NL"),     Choose('mlPT', "PT"), Choose('mlZH', "ZH"),
                            Choose('mlZT', "ZH-HANT")};

}  // namespace

bool SelectLanguageFolder(const JOV_String& code) {
  if (GetFolderName(code) != GetFolderName("EN")) return LoadLanguageModule(GetFolder(code));
  UnloadLanguageModule();
  return true;
}

void TakeLanguageHandOver(const JOV_Path& file, JOV_String& code) {
  constexpr size_t kLongestCode = 10;
  if (!file.FileExists()) return;
  std::string text = file.ReadFile().value_or("").substr(0, kLongestCode);
  file.DeleteFile();
  text = text.substr(0, text.find_first_of(";\r\n"));
  for (char& c : text) c = c == '_' ? '-' : c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
  code = std::ranges::count(kLanguages, text, &Language::code) ? text : "";
}
