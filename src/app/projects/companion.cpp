// Hands the current page to the companion program: a file in a folder that both know, and a
// notification that it is there.

#include "app/main/running_processes.h"
#include "foundation/files/path.h"
#include "platform/process.h"
#include "project/earlier/exchange_file.h"
#include "ui/dialogs/message_box.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum CompanionTexts : unsigned {
  kTitleText = 10000,
  kNotRunningText = 3154,
  kNotWrittenText = 120130,
  kNotToldText = 120131,
};

// Each turn creates the folder reached so far and then appends a name. The first creates the
// program's folder and appends "Import"; the second creates that and appends the file name, so the
// file itself is not created here.
JOV_Path MakeExchangePath() {
  JOV_Path path;
  path.SetSystemFolderFilePath("Nimbra", platform::Folder::kAppSupport);
  for (const char* name : {"Import", "vekt2.dravo2"}) {
    const JOV_Path folder = path;
    folder.CreateFolder();
    path.SetFolderAndFileName(name, folder);
  }
  return path;
}

void OnSendToCompanion(Workspace& workspace) {
  std::vector<JOV_VektProcess> running;
  JOV_VektProcess::Scan(running, JOV_VektProcess::kCompanion);
  // Checked first, so that no file is written when nobody is there to take it.
  if (running.empty()) return JOV_MessageBox(workspace.GetOwner(), kTitleText, kNotRunningText);
  const JOV_Path file = MakeExchangePath();
  // The file must be complete before the notification goes out, because the companion may read it
  // at once. The path is the same each time, and both failure messages name it.
  if (!WriteExchangeFile(*workspace.GetCurrentPage(), file))
    JOV_MessageBox(workspace.GetOwner(), kTitleText, kNotWrittenText, file.GetPathText().c_str());
  else if (!platform::PostSystemNotification("com.nimbra.vekt2.sendimport"))
    JOV_MessageBox(workspace.GetOwner(), kTitleText, kNotToldText, file.GetPathText().c_str());
}

const CommandRows kCommands{{.code = 'm2s2', .run = OnSendToCompanion}};

}  // namespace
