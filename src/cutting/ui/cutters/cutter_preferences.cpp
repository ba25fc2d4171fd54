// The user's cutters are read and written with the program's preferences, and the user is told when
// their files could not be written, whoever tried to.

#include "cutting/models/user_cutters.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"

namespace {

enum UnsavedCutterTexts : unsigned { kTitle = 105000, kText = 105001 };

void Load(JOV_Settings& store) {
  using Folders = JOV_VektAppFolders;
  SetCutterFolders({Folders::Get(Folders::kPrefs), Folders::Get(Folders::kPresets)});
  LoadUserCutters(store);
}

[[maybe_unused]] const bool kAttached = [] {
  JOV_VektAppSettings::GetLoadEvent().Attach(Load);
  JOV_VektAppSettings::GetSaveEvent().Attach([](JOV_Settings& store) { SaveUserCutters(store); });
  GetCutterSaveFailedEvent().Attach([](const JOV_VektCutter& cutter) {
    JOV_MessageBox(nullptr, kTitle, kText, cutter.GetCompanyName().GetString());
  });
  return true;
}();

}  // namespace
