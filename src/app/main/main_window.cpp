/*
 * Builds the main window around the workspace and keeps its frame in step with it. The constructor
 * makes the panes and then subscribes to the workspace; a change of documents, settings or tool
 * ends in UpdateFrame, which works out title, visible places and enabled panes afresh. Status
 * texts, cursor positions, hints and sections are passed on to every pane.
 */
#include "app/main/main_window.h"

#include <QCoreApplication>
#include <QEvent>

#include "app/frame/command_menus.h"
#include "document/data.h"
#include "document/pages/selection.h"
#include "foundation/system.h"
#include "platform/main_queue.h"
#include "ui/key_home.h"
#include "ui/native/dialog_impl.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo/undo_manager.h"

namespace {

enum Texts : unsigned { kProgramName = 1373 };

constexpr long kWorkPlace = 'vWrk';  // all that the welcome screen stands in for

}  // namespace

JOV_VektWorkspaceUI::JOV_VektWorkspaceUI() {
  CreateModeless("JOVNS_VektWorkspaceViewController");
  AcceptDroppedFiles();
  m_Workspace.SetWindow(this);
  BindMenuBar(*this, m_Workspace);
  m_Canvas.SetScrollView(&m_ScrollView);
  m_Canvas.m_EventContextMenu.Attach([this](JOV_Point<long> point) {
    const char* form =
        m_Workspace.GetSelection()->IsEmpty() ? "IDR_CMENU_DOCUMENT" : "IDR_CMENU_OBJECT";
    ShowCommandMenu(m_Workspace, form, m_Canvas, point.x, point.y);
  });

  using enum FramePlace;
  for (const FramePlace place :
       {kQuickBar, kTools, kProjectBar, kPageBar, kFooter, kSideBar, kWelcome, kStatusBar}) {
    // A place without a row gets no entry in m_Panes and its view is hidden, so the loops over the
    // map meet only panes that exist.
    const FramePaneKind* row = FramePaneRow::Find(place);
    if (row) (m_Panes[place] = row->make(m_Workspace))->CreateChild(row->form, this, long(place));
    ShowPlace(long(place), row);
  }
  KeepKeysAt(m_Canvas, {long(kSideBar), long(kFooter), long(kTools)});
  m_Subscription =
      m_Workspace.Subscribe(Workspace::kDocuments | Workspace::kSettings | Workspace::kTool,
                            [this](unsigned) { UpdateFrame(); });
  UpdateFrame();
}

JOV_VektWorkspaceUI::~JOV_VektWorkspaceUI() {
  // Tool actions end while the window is still registered. The workspace is the last member to be
  // destroyed, so it must forget this window before the others go.
  m_Canvas.CancelToolActions();
  m_Workspace.SetWindow(nullptr);
}

void JOV_VektWorkspaceUI::Open() {
  Show(true);
  m_Workspace.DeliverNotifications();
  // The constructor's call updated no pane, because none is visible before the window is shown.
  UpdateFrame();
  m_Canvas.SetFocus();
}

void JOV_VektWorkspaceUI::ShowPlace(long tag, bool show) {
  GetImpl()->FindView(tag)->setVisible(show);
}

void JOV_VektWorkspaceUI::UpdateFrame() {
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  std::string title = JOV_String(kProgramName).Std();
  if (data)
    title = m_Workspace.GetDocuments().GetShownTitle(*data).Std() +
            (m_Workspace.GetUndoManager()->IsModified() ? " * – " : " – ") + title;
  SetTitle(title);

  const bool welcome = !data && m_Panes.contains(FramePlace::kWelcome);
  // True only when the work place comes back, so that other notifications don't move the keyboard
  // focus. isHidden asks for the view's own flag; isVisible would also be false while the whole
  // window is hidden.
  const bool returns = !welcome && GetImpl()->FindView(kWorkPlace)->isHidden();
  // Hiding comes first, so that the layout needn't hold both at once.
  ShowPlace(welcome ? kWorkPlace : long(FramePlace::kWelcome), false);
  ShowPlace(welcome ? long(FramePlace::kWelcome) : kWorkPlace, true);
  ShowPlace(long(FramePlace::kQuickBar), m_Workspace.GetSettings().show_toolbar);
  ShowPlace(long(FramePlace::kStatusBar), m_Workspace.GetSettings().show_statusbar);
  // A preview shows copies, which no panel could change.
  for (const FramePlace place : {FramePlace::kTools, FramePlace::kFooter, FramePlace::kSideBar})
    GetImpl()->FindView(long(place))->setEnabled(!m_Canvas.IsPreviewing());
  if (returns) m_Canvas.SetFocus();
  // Hidden panes are passed over and stay stale until a call finds them visible.
  for (const auto& [place, pane] : m_Panes)
    if (NativeView<QWidget>(*pane)->isVisible()) pane->UpdateIfStale();
  if (!returns) return;
  // GNOME would go on showing what is painted before everything has its place.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  m_Workspace.DeliverNotifications();
}

bool JOV_VektWorkspaceUI::OnClose() {
  SysTerminateSoon();
  return true;
}

void JOV_VektWorkspaceUI::OnDropFile(const JOV_String& path) {
  m_DroppedFiles.push_back(path.Std());
  // The files of a drop come one at a time. The first posts the opening and the others only join
  // the list. The weak pointer expires with the window, and the call then does nothing.
  if (m_DroppedFiles.size() > 1) return;
  platform::PostToMain([this, alive = std::weak_ptr(m_Subscription)] {
    if (!alive.expired()) OpenFiles(m_Workspace, std::exchange(m_DroppedFiles, {}));
  });
}

void JOV_VektWorkspaceUI::SetStatusText(const JOV_String& text) {
  for (const auto& [place, pane] : m_Panes) pane->SetStatusText(text);
}

void JOV_VektWorkspaceUI::ShowCursorPosition(double x, double y) {
  for (const auto& [place, pane] : m_Panes) pane->ShowCursorPosition(x, y);
}

void JOV_VektWorkspaceUI::ShowHint(int page) {
  for (const auto& [place, pane] : m_Panes) pane->ShowHint(page);
}

void JOV_VektWorkspaceUI::ShowSection(SectionType type) {
  for (const auto& [place, pane] : m_Panes) pane->ShowSection(type);
}
