/*
 * Shows the library, project and store windows with enough sample content to fill them. Delivered
 * finds files that come with the application, and ShowLibrary opens the library window on a chosen
 * page. Pages that need a file or folder of their own make it in a temporary directory, which is
 * deleted when the page ends.
 */
#include <QTemporaryDir>

#include "app/online/download_dialog.h"
#include "app/online/publish_dialog.h"
#include "app/online/store.h"
#include "document/pages/page.h"
#include "formats/format_table.h"
#include "gallery.h"
#include "library/views/canvas_dialog.h"
#include "library/views/entry_commands.h"
#include "library/views/libraries.h"
#include "library/views/library_dialog.h"
#include "library/views/patterns_dialog.h"
#include "project/project_file.h"
#include "ui/dialogs/folder_commands.h"
#include "workspace/settings/app_folders.h"
#include "workspace/workspace.h"

namespace {

// Joins the texts without looking whether the file exists. The name may include a subfolder, as in
// "Hearts/Heart.svg".
JOV_Path Delivered(JOV_VektAppFolders::Folder folder, const char* name) {
  return JOV_VektAppFolders::Get(folder).GetPathText() + "/" + name;
}

void ShowLibrary(JOV_VektMyLibraryDialog::Page page) {
  Workspace workspace;
  workspace.NewDocument();
  // The window comes from the workspace and is held by reference, so the workspace must outlive
  // its run. It is opened before a page is chosen, then hidden so that RunModal can show it.
  auto& window = workspace.Get<JOV_VektMyLibraryDialog>();
  window.Open();
  window.ShowPage(page);
  window.Hide();
  window.RunModal();
}

const GalleryPage s_designs("library", [] { ShowLibrary(JOV_VektMyLibraryDialog::kDesigns); });
const GalleryPage s_fonts("library_fonts", [] { ShowLibrary(JOV_VektMyLibraryDialog::kFonts); });

const GalleryPage s_patterns("library_patterns", [] {
  Workspace workspace;
  workspace.NewDocument();
  // The heart is on the page before the dialog is created, so there is an object for the pattern.
  workspace.AddObjectToPage(
      ImportFile(Delivered(JOV_VektAppFolders::kDeliveredLibrary, "Hearts/Heart.svg")).object);
  JOV_VektMyPatternsDialog dialog(workspace);
  dialog.ChooseFile(Delivered(JOV_VektAppFolders::kDeliveredPatterns, "Polka Dots.png"));
  dialog.Run();
});

const GalleryPage s_templates("library_templates", [] {
  Workspace workspace;
  workspace.NewDocument();
  JOV_VektMyCanvasDialog dialog(workspace);
  dialog.ChooseFile(Delivered(JOV_VektAppFolders::kDeliveredMats, "Shirt Front.svg"));
  dialog.Run();
});

const GalleryPage s_instructions("library_instructions", [] {
  Workspace workspace;
  JOV_VektData& data = workspace.NewDocument();
  // Assigns the whole project info, so fields not named here go back to their defaults.
  data.GetProjectInfo() = {.title = "Gift box",
                           .helpType = JOV_VektProjectInfo::kTextHelp,
                           .helpText =
                               "Cut the box from card, fold it along the dashed lines and "
                               "glue the four tabs to the inside."};
  const QTemporaryDir folder;
  const JOV_VektFileEntry entry{.path = folder.path().toStdString() + "/Gift box.mlu5"};
  // ShowInstructions is given the file entry and not the data, so the project must be on disk
  // first. The directory is declared before the entry and lasts until the window has closed.
  JOV_VektDravoWriter().Write(entry.path, data);
  LibraryFileCommands(workspace, LibraryKind::kProjects, nullptr).ShowInstructions(entry);
});

const GalleryPage s_folder("folder_name", [] {
  const QTemporaryDir around;
  const JOV_Path folder = around.path().toStdString() + "/Christmas";
  // Renaming needs a real folder, so it is created first.
  folder.CreateFolder();
  JOV_Dialog window;
  // This window only serves as parent for the tree and is never run itself.
  window.CreateWindow({0, 0, 200, 200}, 0);
  JOV_ControlTree tree;
  tree.Create(window, 'tree', {});
  // The first callback answers every item with the same folder, and the second does nothing. The
  // tree item takes its text from the end of the path, "Christmas".
  JOV_FolderCommands(
      tree, nullptr, [&](auto&) { return folder; }, [](auto&, auto&) {})
      .RenameFolder(tree.AddItem(folder.GetFileName()));
});

const GalleryPage s_login("store_sign_in", [] { JOV_VektPublishLoginDialog().Run(nullptr); });

const GalleryPage s_downloads("store_downloads", [] {
  Workspace workspace;
  auto& window = workspace.Get<JOV_VektDownloadManagerDialog>();
  // The two downloads are queued before the window opens, so it starts with a filled list.
  window.GetQueue().Add({{"Roses.vekt", "/1"}, {"Spring Meadow.vektpat", "/2"}});
  window.Open();
  window.Hide();
  window.RunModal();
});

const GalleryPage s_publish("store_publish", [] {
  JOV_VektPublishDialog dialog;
  // The items are public data of the dialog and have to be there before Run.
  dialog.items = {{.title = "Rose"}, {.title = "Tulip"}};
  dialog.Run(nullptr);
});

}  // namespace
