/*
 * Shows the main window, the preferences and other windows of the application frame. Many pages go
 * through RunCommand, which gives a command a new workspace with one document; the others create
 * their window themselves and run it modally. GalleryMainWindow fills itself with sample
 * documents, and MatOf swaps the current cutter for as long as it lives.
 */
#include "app/frame/mat_dialogs.h"
#include "app/frame/options_dialog.h"
#include "app/frame/view_inspector.h"
#include "app/main/about_box.h"
#include "app/main/help_window.h"
#include "app/main/main_window.h"
#include "document/current_cutter.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"
#include "library/views/shortcut_warning.h"
#include "workspace/settings/app_settings.h"

namespace {

/// Closing it leaves the gallery running.
class GalleryMainWindow : public JOV_VektWorkspaceUI {
 public:
  GalleryMainWindow() {
    Workspace& workspace = GetWorkspace();
    workspace.NewDocument().SetTitle("Shop window");
    // The second document gets an extra page, so the window has two documents and several pages to
    // show.
    workspace.NewDocument().AppendNewPage().SetColor({214, 69, 65});
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddOval({240, 240, 720, 600});
    shape->SetFillType(FillType::kColor);
    shape->SetFillColor({214, 69, 65});
    workspace.AddObjectToPage(std::move(shape));
    workspace.GetCurrentPage()->GetGuides().Add({.y = 8});
    // Comes after all the edits, as some of them, such as the guide, are made directly on the
    // page.
    workspace.MarkChanged(Workspace::kEverything);
    Open();
    // Leaves the window built but out of sight, ready for the caller's RunModal.
    Hide();
  }
  // The qualified call goes straight to JOV_Dialog and passes over the closing behaviour of
  // JOV_VektWorkspaceUI.
  bool OnClose() override { return JOV_Dialog::OnClose(); }
};

// Makes itself the current cutter and puts the previous one back when destroyed. Nested instances
// must therefore end in reverse order, which local variables do by themselves. The previous cutter
// is only pointed to, so it must outlive this object.
class MatOf : public CurrentCutter {
 public:
  explicit MatOf(MatLook look) : m_nLook(look), m_pBefore(GetCurrentCutter()) {
    SetCurrentCutter(this);
  }
  ~MatOf() override { SetCurrentCutter(m_pBefore); }
  JOV_String GetName() const override { return "Cutter"; }
  MatLook GetMatLook() const override { return m_nLook; }
  JOV_String GetMatName() const override { return GetName(); }
  JOV_Rect<double> GetMargins() const override { return {0.25, 0.25, 0.25, 0.25}; }

 private:
  MatLook m_nLook;
  const CurrentCutter* m_pBefore;
};

// The workspace ends with this function, so a window opened by the command must be finished with
// it when Run returns.
void RunCommand(long code) {
  Workspace workspace;
  workspace.NewDocument();
  workspace.Run(code);
}

const GalleryPage s_main("main_window", [] { GalleryMainWindow().RunModal(); });
const GalleryPage s_brand("main_window_mat", [] {
  // Declared before the window so that it is installed while the window is built and restored only
  // after the window is gone.
  const MatOf cutter(MatLook::kRounded);
  GalleryMainWindow window;
  window.GetWorkspace().GetCurrentData()->SetMaterialSizeRaw(8000, 8000);
  window.GetWorkspace().GetCanvas()->ZoomAt(0.8, {5, 2});
  window.RunModal();
});
const GalleryPage s_new("new_project", [] { RunCommand('new '); });
const GalleryPage s_page("page", [] { RunCommand('mPgn'); });
const GalleryPage s_mat("mat_size", [] { RunCommand('mSz5'); });
const GalleryPage s_material("material_size", [] { RunCommand('mPz7'); });
const GalleryPage s_options("preferences", [] { RunCommand('pref'); });
const GalleryPage s_editing("preferences_editing", [] {
  Workspace workspace;
  JOV_VektOptionsDialog(workspace, 1).DoModal("JOVNS_VektOptionsWindowController");
});
const GalleryPage s_cutter("preferences_cutter", [] {
  JOV_VektOptionsCutterPane().DoModal("JOVNS_VektOptionsCutterViewController");
});
const GalleryPage s_splash("splash_screen", [] {
  struct Splash : JOV_XAppSplashScreen {
    using JOV_XAppSplashScreen::JOV_XAppSplashScreen;
    // Whatever the command, the modal loop ends and the comma expression then reports it as
    // handled.
    bool OnCommand(long) override { return EndModal('ok  '), true; }  // it has no close box
  } splash(JOV_XAppAboutBoxInfo::GetOwn());
  splash.SetMessageById(1064);
  splash.Hide();
  splash.RunModal();
});
const GalleryPage s_about("about", [] { RunCommand('abou'); });
const GalleryPage s_help("help", [] {
  Workspace workspace;
  HelpWindow help(workspace);
  help.ShowHelpPage();
  help.Hide();
  help.RunModal();
});
const GalleryPage s_warning("shortcut_warning", [] {
  JOV_VektShortcutWarningDialog().DoModal("JOVNS_VektShortcutWarningWindowController");
});
const GalleryPage s_views("view_inspector", [] { MakeViewInspector()->RunModal(); });

}  // namespace
