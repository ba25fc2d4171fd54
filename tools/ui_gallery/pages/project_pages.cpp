/*
 * Gallery pages for the welcome window, recovered projects, project information and some small
 * project dialogs. Each page constant pairs a name with a function that puts its window or dialog
 * on screen. Pages that list projects from disk first write samples through SampleFiles, which
 * must live as long as the window runs and takes the files away afterwards. The information pages
 * need no files and fill a workspace in memory instead.
 */
#include "app/main/main_window.h"
#include "app/projects/picture_files.h"
#include "app/projects/project_files.h"
#include "app/projects/project_info_dialog.h"
#include "app/projects/small_dialogs.h"
#include "app/projects/welcome.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"
#include "workspace/settings/app_folders.h"

namespace {

// Spreads the ovals over half a turn, because an oval turned by 180 degrees looks the same again:
// a count of 4 gives 0, 45, 90 and 135 degrees. The colour formula limits the count to 6, where
// red is 240 and the last ring has green 210 and blue 75; a count of 7 would push red to 280.
void AddRings(Workspace& workspace, int count) {
  for (int i = 0; i < count; ++i) {
    auto ring = std::make_unique<JOV_VektObjectShape>();
    ring->GetOwnPaths().AddOval({0, 60, 300, 160});
    ring->RotateAboutCenter(180.0 * i / count);
    ring->SetFillColor(JOV_Color(40 * count, 60 + 30 * i, 200 - 25 * i));
    ring->SetFillAlpha(0.6);
    workspace.AddObjectToPage(std::move(ring));
  }
}

/// Projects in one of the program's folders, for as long as a page is shown.
class SampleFiles {
 public:
  SampleFiles(Workspace& workspace, JOV_VektAppFolders::Folder folder) {
    JOV_VektAppFolders::CreateFolders();
    for (const char* name :
         {"Gallery flower", "Gallery sign for the window of the shop", "Gallery star"}) {
      m_vFiles.push_back(JOV_VektAppFolders::GetFile(folder, std::string(name) + ".dravo5"));
      workspace.NewDocument();
      // The file is already in the list here, so the three projects get 2, 4 and 6 rings and can
      // be told apart.
      AddRings(workspace, 2 * int(m_vFiles.size()));
      SaveDocument(workspace, m_vFiles.back());
      OnCloseProject(workspace);
    }
  }
  ~SampleFiles() {
    for (const JOV_Path& file : m_vFiles) file.DeleteFile();
  }

 private:
  std::vector<JOV_Path> m_vFiles;
};

const GalleryPage s_welcome("welcome", [] {
  struct Window : JOV_VektWorkspaceUI {
    // Goes straight to the base dialog's closing, past anything JOV_VektWorkspaceUI does there.
    bool OnClose() override { return JOV_Dialog::OnClose(); }
  } window;
  // Written before the window opens, and destroyed before the window because it is declared after
  // it.
  const SampleFiles files(window.GetWorkspace(), JOV_VektAppFolders::kSpool);
  window.Open();
  window.Hide();
  window.RunModal();
});

const GalleryPage s_recovered("project_recovered", [] {
  Workspace workspace;
  const SampleFiles files(workspace, JOV_VektAppFolders::kRecovery);
  JOV_VektRecoveredDocsUI::Run(workspace);
});

void ShowInformation(JOV_VektProjectInfoDialog::Tab tab) {
  Workspace workspace;
  workspace.NewDocument().GetProjectInfo() = {.title = "Shop window",
                                              .notes = "White vinyl, 30 cm"};
  // Four rings differ in green and blue, from (160, 60, 200) to (160, 150, 125), which gives the
  // colours tab four separate entries to work from.
  AddRings(workspace, 4);
  JOV_VektProjectInfoDialog(workspace, tab).Run();
}

const GalleryPage s_notes("project_notes",
                          [] { ShowInformation(JOV_VektProjectInfoDialog::kNotes); });
const GalleryPage s_colors("project_colors",
                           [] { ShowInformation(JOV_VektProjectInfoDialog::kColors); });
const GalleryPage s_alone("project_notes_alone", [] {
  Workspace workspace;
  workspace.NewDocument();
  JOV_VektProjectNotesDialog(workspace).Run(nullptr);
});
const GalleryPage s_missing("project_missing_picture",
                            [] { JOV_VektImageMissingDialog("roses.jpg").Run(nullptr); });
const GalleryPage s_options("preview_options_plain", [] { EditPreviewOptions(nullptr); });
const GalleryPage s_origin("origin_warning", [] { WarnMatOriginNotSet(nullptr); });

}  // namespace
