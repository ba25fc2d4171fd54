/*
 * Supplies the command rows for help, the about box, the system report, the web pages and
 * quitting. The rows are enabled without any condition, so their handlers may run with no document
 * open. An event filter on the application, made in a start-up step, leads F1 to the same OnHelp
 * while a modal dialog is active.
 */
#include <QApplication>
#include <QKeyEvent>
#include <QWidget>

#include "app/main/about_box.h"
#include "app/main/edition.h"
#include "app/main/help_window.h"
#include "app/main/system_report.h"
#include "foundation/system.h"
#include "platform/reveal.h"
#include "ui/controls/web_browser.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/section_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned { kNoBrowser = 3031, kNoBrowserForSupport = 3097, kMakingReport = 110003 };

// An edition may bring a manual of its own.
void OnHelp(Workspace& workspace) {
  // The manual in the user's language is tried first, then the plain one: with "de" that is
  // "Marlune Help de.pdf", then "Marlune Help.pdf". The space is part of the language text, so the
  // plain name has none before the dot.
  for (const std::string& language :
       {" " + workspace.GetSettings().lang_code.Std(), std::string()}) {
    JOV_Path manual;
    manual.SetSystemFolderFilePath("Marlune Help" + language + ".pdf",
                                   platform::Folder::kApplication);
    // A manual that exists but can't be opened counts as missing, and the search goes on, at last
    // to the help window.
    if (manual.FileExists() && SysOpenFileWithDefaultApp(manual)) return;
  }
  HelpWindow& help = workspace.Get<HelpWindow>();
  // One that is behind another window comes back as it was read.
  help.IsVisible() ? help.BringToFront() : void(help.ShowHelpPage());
}

/// Hears it in modal windows, to which the menus' keys don't come.
class HelpKey : public QObject {
 public:
  explicit HelpKey(Workspace& workspace) : m_Workspace(workspace) {
    qApp->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    // An application-wide filter sees one key press again at each widget it is passed up to.
    // Testing for the modal widget itself makes F1 act once, and only if no child has taken it.
    // Without a modal widget the pointer is null and nothing matches.
    if (event->type() != QEvent::KeyPress || watched != QApplication::activeModalWidget() ||
        static_cast<QKeyEvent*>(event)->key() != Qt::Key_F1)
      return false;
    OnHelp(m_Workspace);
    return true;
  }

  Workspace& m_Workspace;
};

void OnAbout(Workspace& workspace) {
  JOV_XAppAboutBox(JOV_XAppAboutBoxInfo::GetOwn())
      .DoModal("JOVNS_VektAboutBoxBigWindowController", workspace.GetOwner());
}

void OnSystemInfo(Workspace& workspace) {
  // The part about the program is gathered here, before the worker starts; only the devices are
  // left to the thread.
  std::string report = ReportProgram(workspace.GetCurrentData());
  JOV_ProgressHUD wait(workspace.GetOwner(), JOV_String(kMakingReport));
  // The thread appends to a local string by reference, and the string is written to the file right
  // afterwards. This relies on the call not returning before the work has ended.
  StartWorkerThread(
      {.work = [&report](JOV_Thread&) { report += ReportDevices(); }, .window = &wait});
  JOV_Path file;
  if (!file.SetSystemFolderFilePath("VEKT_SysInfo.txt", platform::Folder::kDesktop) ||
      !file.WriteFile(report, true))
    return JOV_MessageBox(workspace.GetOwner(), 10000, 3050);
  JOV_MessageBoxOptions told(workspace.GetOwner(),
                             JOV_MessageBoxOptions::kOkCancel | JOV_MessageBoxOptions::kNotice);
  told.sAgree = JOV_String(110004);
  told.sCancel = JOV_String(101003);
  // The report is already on the desktop at this point; the answer only decides whether it is
  // revealed.
  if (told.ShowById(3048, 3049) == 'ok  ') platform::RevealInFinder(file.GetPathText());
}

// The rows are built during static initialisation, so the site is passed as a pointer to a member
// and read from GetEdition() at each call; an edition read later still counts. An empty site hides
// the command. The path is kept as a bare pointer and has to outlive the row, as a literal does.
Command WebPage(long code, JOV_String Edition::*site, const char* path, unsigned failureText) {
  return {.code = code,
          .run =
              [=](Workspace& workspace) {
                if (!JOV_WebBrowserControl().Navigate((GetEdition().*site).Std() + path))
                  JOV_MessageBox(workspace.GetOwner(), 10000, failureText);
              },
          .enabled = Always,
          .shown = [site](Workspace&) { return !(GetEdition().*site).IsEmpty(); }};
}

const StartUpStepRow kHelpKey({StartUpPhase::kWindowMade, "Help Key",
                               [](Workspace& workspace) { workspace.Get<HelpKey>(); }});
const CommandRows kCommands{
    {.code = 'help', .run = OnHelp, .enabled = Always},
    {.code = 'abou', .run = OnAbout, .enabled = Always},
    {.code = 'mSys', .run = OnSystemInfo, .enabled = Always},
    WebPage('mWeb', &Edition::sSite, "", kNoBrowser),
    WebPage('mSup', &Edition::sSite, "", kNoBrowserForSupport),
    WebPage('mFrm', &Edition::sForum, "", kNoBrowser),
    WebPage('mVid', &Edition::sMakerSite, "/tutorials", kNoBrowser),
    {.code = 'quit', .run = [](Workspace&) { SysTerminateSoon(); }, .enabled = Always},
};

}  // namespace
