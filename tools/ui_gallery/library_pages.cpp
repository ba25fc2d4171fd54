/*
 * Registers pages for the library windows, each with a workspace of its own that lasts until the
 * window closes. Prepare fills the library and waits for its thumbnails before a window is shown,
 * so that a picture of the page doesn't catch it half loaded.
 */
#include "document/pages/page.h"
#include "gallery.h"
#include "library/views/canvas_dialog.h"
#include "library/views/libraries.h"
#include "library/views/library_dialog.h"
#include "library/views/patterns_dialog.h"
#include "platform/main_queue.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/workspace.h"

namespace {

JOV_Path Delivered(JOV_VektAppFolders::Folder folder, const char* name) {
  return JOV_VektAppFolders::Get(folder).GetPathText() + "/" + name;
}

/// With all its pictures made.
void Prepare(Workspace& workspace, LibraryKind kind) {
  JOV_VektAppFolders::CreateFolders();
  workspace.NewDocument();
  JOV_VektMyLibraryManager& library = workspace.Get<Libraries>().Get(kind);
  // The entries are read right below, so the refresh must be over by then.
  library.RefreshAndWait();
  // Asking for a thumbnail is enough to have it made; the result isn't needed here.
  for (const auto& entry : library.GetEntries()) library.GetThumbnails().Get(entry);
  platform::ServeMainUntil([&] { return !library.GetThumbnails().IsBusy(); });
}

void ShowLibrary(JOV_VektMyLibraryDialog::Page page) {
  Workspace workspace;
  Prepare(workspace, LibraryKind::kDesigns);
  auto& window = workspace.Get<JOV_VektMyLibraryDialog>();
  window.Open();
  window.ShowPage(page);
  // Open shows the window and returns at once, but a page must last until its window is closed. So
  // it is hidden and run again as a modal one.
  window.Hide();
  window.RunModal();
}

const GalleryPage s_designs("library", [] { ShowLibrary(JOV_VektMyLibraryDialog::kDesigns); });
const GalleryPage s_fonts("library_fonts", [] { ShowLibrary(JOV_VektMyLibraryDialog::kFonts); });

const GalleryPage s_patterns("library_patterns", [] {
  Workspace workspace;
  Prepare(workspace, LibraryKind::kPatterns);
  OpenFiles(workspace, {Delivered(JOV_VektAppFolders::kDeliveredLibrary, "Hearts/Heart.svg")});
  JOV_VektMyPatternsDialog dialog(workspace);
  // Chosen beforehand, because Run returns only when the dialog is closed.
  dialog.ChooseFile(Delivered(JOV_VektAppFolders::kDeliveredPatterns, "Polka Dots.png"));
  dialog.Run();
});

const GalleryPage s_templates("library_templates", [] {
  Workspace workspace;
  Prepare(workspace, LibraryKind::kTemplates);
  JOV_VektMyCanvasDialog dialog(workspace);
  dialog.ChooseFile(Delivered(JOV_VektAppFolders::kDeliveredMats, "Shirt Front.svg"));
  dialog.Run();
});

}  // namespace
