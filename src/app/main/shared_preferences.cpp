/*
 * Copies a user's preferences to a shared file, from which a user without any can start. Adopting
 * only puts a file in place, so it has to happen before the settings are loaded.
 */
#include "app/main/shared_preferences.h"

#include <QJsonDocument>
#include <QJsonObject>

#include <sys/stat.h>

#include "foundation/settings.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

// Everything not listed here is shared, so a new setting that holds a secret or a personal folder
// must be added.
constexpr const char* kPrivateKeys[] = {"share_username", "share_username2", "stoken",
                                        "stoken2",        "user_ds",         "user_ds2",
                                        "wi_val",         "server_pass",     "autostart_server",
                                        "last_folder",    "opened_folder"};

JOV_Path GetOwnFile() { return platform::Preferences::File(JOV_Settings::kDomain); }

void OnSharePreferences(Workspace& workspace) {
  if (!SharePreferences()) return JOV_MessageBox(workspace.GetOwner(), 10000, 3220);
  ShowNotice(workspace.GetOwner(), 3221, 3222);
}

const CommandRows kCommands{{.code = 'mPfs', .run = OnSharePreferences, .enabled = Always}};

}  // namespace

JOV_Path GetSharedPreferencesFile() {
  return JOV_VektAppFolders::GetFile(JOV_VektAppFolders::kShared, GetOwnFile().GetFileName());
}

bool SharePreferences() {
  // The copy is made from the file, not from memory, so the file has to be current.
  JOV_VektAppSettings::Get().SaveAll();
  QJsonObject values =
      QJsonDocument::fromJson(QByteArray::fromStdString(GetOwnFile().ReadFile().value_or("")))
          .object();
  for (const char* key : kPrivateKeys) values.remove(QLatin1String(key));
  const JOV_Path copy = GetSharedPreferencesFile();
  return !values.isEmpty() && JOV_VektAppFolders::Get(JOV_VektAppFolders::kShared).CreateFolder() &&
         copy.WriteFile(QJsonDocument(values).toJson().toStdString(), true) &&
         chmod(copy.GetPathText().c_str(), S_IRUSR | S_IWUSR | S_IRGRP | S_IROTH) == 0;
}

void AdoptSharedPreferences() {
  // Existing preferences are never replaced.
  if (GetOwnFile().FileExists()) return;
  const std::optional<std::string> shared = GetSharedPreferencesFile().ReadFile();
  if (shared && GetOwnFile().WriteFile(*shared, false))
    chmod(GetOwnFile().GetPathText().c_str(), S_IRUSR | S_IWUSR);  // secrets will join them
}
