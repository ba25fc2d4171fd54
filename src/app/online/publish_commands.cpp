// No menu has these two.

#include "app/online/publish_dialog.h"
#include "app/online/store.h"
#include "document/data.h"
#include "document/pages/selection.h"
#include "foundation/files/in_folder.h"
#include "project/project_file.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

using Item = JOV_VektPublishItem;

enum Texts : unsigned {
  kProgram = 10000,
  kNoFolder = 122109,
  kUploading = 122150,
  kUploaded = 122151,
};

using Send =
    std::function<OnlineFailure(const JOV_VektOnlineAccount&, const UPLOAD_ITEM&, const JOV_Path&)>;

/// `prepare` runs on the main thread and `send` on a worker, both with a folder that goes
/// afterwards.
void RunPublishing(Workspace& workspace, JOV_VektPublishDialog& dialog, const Send& send,
                   const std::function<bool(const JOV_Path&)>& prepare = {}) {
  // Signing in comes before the dialog, so nobody fills in the fields only to be stopped at the
  // upload.
  auto account = RequireStoreAccount(workspace);
  if (!account) return;
  // The lambda refers to locals of this function and its caller. That holds because Run() is modal
  // and returns before they go.
  dialog.upload = [&](bool bReplace) {
    const JOV_Path working = JOV_VektAppFolders::GetWorkingFolder();
    const JOV_Path folder = FindFreeName(working, "publish");
    // `prepare` comes last in the condition because it writes into the folder, which must exist by
    // then. Any of these failures keeps the dialog open.
    if (working.IsEmpty() || !folder.CreateFolder() || (prepare && !prepare(folder))) {
      JOV_MessageBox(&dialog, kProgram, kNoFolder);
      return false;
    }
    const Item& first = dialog.items[0];
    const JOV_String& number = first.texts[Item::kSku];
    // The first item stands for the whole upload: its article number if it has one, otherwise its
    // title. "Rose" with the number "A-17" goes out as "A-17".
    const UPLOAD_ITEM upload{number.IsEmpty() ? first.title : number, {}, bReplace};
    const bool isSent = RunOnline(&dialog, kUploading, [&](const Cancel& cancel) {
      account->server.cancel = cancel;
      return send(*account, upload, folder);
    });
    // Done after a failure too, so another try from the open dialog starts with a fresh folder.
    folder.DeleteFolder(true);
    return isSent;
  };
  if (dialog.Run(workspace.GetOwner())) workspace.GetWindow().SetStatusText(JOV_String(kUploaded));
}

// Each selected object becomes an item with its own clone. The command is enabled only with a
// selection, so `items` has the first entry that the dialog and RunPublishing() rely on.
void OnPublish(Workspace& workspace) {
  JOV_VektPublishDialog dialog;
  for (const JOV_VektObject* object : workspace.GetSelection()->GetObjectsInTreeOrder())
    dialog.items.push_back({.object = object->Clone(), .title = object->GetName()});
  RunPublishing(workspace, dialog, [&](auto& account, auto& upload, auto& folder) {
    return PublishDesigns(account, dialog.items, upload, folder);
  });
}

void OnShareProject(Workspace& workspace) {
  JOV_VektData& data = *workspace.GetCurrentData();
  JOV_VektProjectInfo& info = data.GetProjectInfo();
  JOV_VektPublishDialog dialog;
  // `item` refers into the dialog's vector and is used until the upload ends, so no item may be
  // added meanwhile. The dialog hides its Add button for a project for this to hold.
  Item& item = dialog.items.emplace_back(Item{.source = Item::kProject, .title = info.title});
  item.SetType(info.cutType);
  item.texts[Item::kCategory] = info.category;
  item.texts[Item::kDescription] = info.description;
  // Needs the keyword texts to follow one another from kKeyword1 on, as does the copy back in
  // `save`.
  std::ranges::copy(info.keywords, &item.texts[Item::kKeyword1]);

  // The fields go back into the project before it is written, so the shared file contains them.
  // The document keeps them and counts as changed even if the upload then fails.
  const auto save = [&](const JOV_Path& folder) {
    info.title = item.title;
    info.cutType = item.cut_type;
    info.category = item.texts[Item::kCategory];
    info.description = item.texts[Item::kDescription];
    std::copy_n(&item.texts[Item::kKeyword1], info.keywords.size(), info.keywords.begin());
    workspace.MarkChanged(Workspace::kDocuments);
    // Set before `send` runs, since ShareProject() gets the file through the item.
    item.file = FindFreeName(folder, "sharedravo.dravo5");
    return JOV_VektDravoWriter().Write(item.file, data);
  };
  const auto send = [&](auto& account, auto& upload, auto& folder) {
    return ShareProject(account, item, upload, folder);
  };
  RunPublishing(workspace, dialog, send, save);
}

const CommandRows kCommands{
    {.code = 'mPub', .run = OnPublish, .enabled = HasSelection, .shown = HasStore},
    {.code = 'mShP', .run = OnShareProject, .shown = HasStore}};

}  // namespace
