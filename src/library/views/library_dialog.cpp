/*
 * Runs the library window and ties it to the program's commands, file opening, start and quit. The
 * setting lstwnd_shape_sh says whether the window is wanted, while m_bPutAway hides it for a time
 * without touching that wish. Open and Close change the setting, show or hide the window through
 * Appear and then notify; Follow does the reverse and brings the window in line with settings
 * changed elsewhere. The window's place travels the same two ways, with m_rcStored as the last
 * value known to both sides.
 */
#include "library/views/library_dialog.h"

#include "foundation/system.h"
#include "library/data/design_archive.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/canvas/clear_view.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

using Window = JOV_VektMyLibraryDialog;

enum Texts : unsigned {
  kNotImportedTitle = 108021,
  kDesignsTitle = 122022,
  kFontsTitle = 122023,
  kProjectsTitle = 122024,
  kUnpacking = 122025,
  kNotAddedTitle = 151401,
  kNotCopied = 151403,
  kOtherArchive = 151404,
  kBelongsHere = 151600,
};

constexpr long kPlaceTimer = 1;

/// Makes the window, which costs the start something, only once the settings want it open.
class LibraryOpener {
 public:
  explicit LibraryOpener(Workspace& workspace)
      : m_Subscription(workspace.Subscribe(Workspace::kSettings, [&workspace](unsigned) {
          if (workspace.GetSettings().lstwnd_shape_sh) workspace.Get<Window>();
        })) {
    // The subscription reports later changes; this covers a setting that is already on.
    if (workspace.GetSettings().lstwnd_shape_sh) workspace.Get<Window>();
  }

 private:
  Subscription m_Subscription;
};

/// In the middle, where new windows go, it would hide the shape that a click has just placed.
void StandAside(JOV_Dialog& window, const JOV_Dialog* owner) {
  if (!owner) return;
  JOV_Rect<long> around;
  owner->GetScreenRect(around);
  const JOV_Point<long> middle = around.Center();
  // The left edge goes to the owner's middle, or further left until the window ends at the owner's
  // right edge: in an owner from 0 to 1000, a window 600 wide starts at 400. Vertically it is
  // centered, but its top doesn't rise above the owner's.
  window.SetPos(std::min(middle.x, around.right - window.GetWidth()),
                std::max(middle.y - window.GetHeight() / 2, around.top));
}

void OnToggleLibrary(Workspace& workspace) {
  Window& window = workspace.Get<Window>();
  // Goes by what is seen and not by the setting, so the command brings back a window that is
  // wanted but put away.
  window.IsVisible() ? window.Close() : window.Open();
}

void OpenDesignSiteFile(Workspace& workspace, const JOV_Path& archive,
                        std::optional<JOV_Point<double>>) {
  using Folders = JOV_VektAppFolders;
  const auto refuse = [&](unsigned reason) {
    workspace.Get<FileNotes>().Tell(archive, kNotAddedTitle, JOV_String(reason), true);
  };
  const std::optional<int> site = FindDesignSite(archive);
  if (!site) return refuse(kOtherArchive);
  // The site number 0 is a valid find, which is why absence was tested on the optional and not on
  // its value.
  const JOV_Path target =
      Folders::Get(*site ? Folders::kDesignSiteDownloads2 : Folders::kDesignSiteDownloads);
  JOV_Path folder;
  const auto unpack = [&](const Cancel& cancel) {
    folder = UnpackDesignArchive(archive, target, cancel);
  };
  const bool isDone = WaitFor(workspace.GetOwner(), JOV_String(kUnpacking), unpack);
  // An empty folder after a finished wait means that unpacking failed, which is reported. After a
  // cancelled one it is what the user asked for, so nothing is said.
  if (folder.IsEmpty()) return isDone ? refuse(kNotCopied) : void();
  Window& window = workspace.Get<Window>();
  window.Open();
  window.ShowPage(Window::kDesigns);
  window.GetDesigns().ShowPath(folder);
}

void RefuseFolder(Workspace& workspace, const JOV_Path& folder, std::optional<JOV_Point<double>>) {
  workspace.Get<FileNotes>().Tell(folder, kNotImportedTitle, JOV_String(kBelongsHere), true);
}

const CommandRows kCommands{
    {.code = 'mWns',
     .run = OnToggleLibrary,
     .enabled = Always,
     .checked = [](Workspace& workspace) { return workspace.GetSettings().lstwnd_shape_sh; }}};

const FileOpenerRow kArchives({.takes = IsDesignArchive, .open = OpenDesignSiteFile});

// First of all, for a folder's name may end as a file's does.
const FileOpenerRow kFolders({.takes = &JOV_Path::FolderExists, .open = RefuseFolder, .order = -1});

const StartUpStepRow kReopen({StartUpPhase::kRunning, "Library",
                              [](Workspace& workspace) { workspace.Get<LibraryOpener>(); }});

const StartUpStepRow kRemember({StartUpPhase::kQuit, "Library", [](Workspace& workspace) {
                                  // Tested first, because Get would otherwise make the window just
                                  // to quit.
                                  if (workspace.GetSettings().lstwnd_shape_sh)
                                    workspace.Get<Window>().StorePlace();
                                }});

}  // namespace

Window::JOV_VektMyLibraryDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_bViewNeeded(NeedsClearView(workspace)),
      m_Designs(workspace, LibraryKind::kDesigns),
      m_Projects(workspace, LibraryKind::kProjects),
      m_Subscription(
          workspace.Subscribe(Workspace::kDocuments | Workspace::kSettings | Workspace::kTool,
                              [this](unsigned) { Follow(); })) {
  for (LibraryBrowser* browser : {&m_Designs, &m_Projects})
    browser->m_EventUse.Attach(
        [&workspace](const JOV_Path& file) { OpenFiles(workspace, {file}); });
  CreateModeless("JOVNS_VektMyLibraryWindowController", workspace.GetOwner());
  // Follow acts on a change of m_bViewNeeded, which already has its present value here, so the
  // first state has to be set by hand.
  m_bPutAway = m_bViewNeeded && workspace.GetSettings().lstwnd_shape_sh;
  Follow();
}

void Window::InitControls() {
  m_Designs.Create();
  m_Fonts.Create();
  m_Projects.Create();
  // The tabs must be added in the order of Page, whose values serve as tab indices in ShowPage and
  // Appear.
  m_Tabs.AddTab(m_Designs, kDesignsTitle);
  m_Tabs.AddTab(m_Fonts, kFontsTitle);
  m_Tabs.AddTab(m_Projects, kProjectsTitle);
  m_Tabs.SetCurSel(kDesigns);
  // Attached after the first selection, so that this one doesn't run Appear on a window still
  // being built.
  m_Tabs.m_EventTabChanged.Attach([this](JOV_ControlTab&) { Appear(IsVisible()); });
}

void Window::Appear(bool bShown) {
  // Applies as long as no place is stored, and just when the window turns from hidden to visible;
  // a window already in view stays where it is.
  if (bShown && !IsVisible() && m_rcStored.IsEmpty()) StandAside(*this, m_Workspace.GetOwner());
  Show(bShown);
  // The page is -1 while hidden, which matches no tab, so both browsers stop watching their
  // folders.
  const long page = bShown ? m_Tabs.GetCurSel() : -1;
  m_Advice.Show(page != kProjects);  // a click opens those
  m_Designs.Watch(page == kDesigns);
  m_Projects.Watch(page == kProjects);
  if (page == kFonts) m_Fonts.UpdateControls();
  // Nobody tells a dialog that it was moved, and a window layout may be saved at any time.
  bShown ? StartTimer(kPlaceTimer) : KillTimer(kPlaceTimer);
}

void Window::Follow() {
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  const bool aside = NeedsClearView(m_Workspace);
  // Reacts to the change and not to the state. If the user opens the library during a preview,
  // Open clears m_bPutAway, and further notices in the same preview leave it cleared.
  if (std::exchange(m_bViewNeeded, aside) != aside) m_bPutAway = aside;
  if (const JOV_Rect<long> place = settings.shapesWindow;
      std::exchange(m_rcStored, place) != place) {
    // An empty rectangle stands for no stored place. One that lies wholly outside the work area,
    // as after a screen is unplugged, is not applied.
    if (place.IsEmpty())
      StandAside(*this, m_Workspace.GetOwner());
    else if (!Intersect(place, SysGetScreenWorkArea()).IsEmpty())
      SetRect(place);
  }
  const bool shown = settings.lstwnd_shape_sh && !m_bPutAway;
  // Appear restarts the timer and refreshes the page, so it is left alone when nothing changes.
  if (shown != IsVisible()) Appear(shown);
}

void Window::Open() {
  m_Workspace.GetSettings().lstwnd_shape_sh = true;
  m_bPutAway = false;
  // Shown before the notice goes out, so that Follow finds the window as the settings want it and
  // has nothing to do.
  Appear(true);
  BringToFront();
  m_Workspace.Notify(Workspace::kSettings);
}

void Window::Close() {
  // Must come before hiding, since StorePlace ignores a window that isn't visible.
  StorePlace();
  m_Workspace.GetSettings().lstwnd_shape_sh = false;
  Appear(false);
  m_Workspace.Notify(Workspace::kSettings);
}

bool Window::OnClose() {
  // Closing the window by its own means also goes through Close, or the setting would still ask
  // for it and Follow would show it again.
  Close();
  return JOV_Dialog::OnClose();
}

bool Window::OnCommand(long id) {
  if (id == 'not!') OnClose();
  return true;  // Return in the search field closes nothing
}

void Window::ShowPage(Page page) { m_Tabs.SetCurSel(page); }

void Window::StorePlace() {
  if (!IsVisible()) return;
  // Written to m_rcStored and the settings alike, so that Follow doesn't take the window's own
  // move for a change from outside.
  GetRect(m_rcStored);
  m_Workspace.GetSettings().shapesWindow = m_rcStored;
}
