/*
 * Shows one tab for each page of the current project and turns clicks and drags on the tabs into
 * workspace calls. The strip holds no pages: its actions change the workspace, and UpdateControls
 * then reads names, colours and the current index afresh. Selecting, editing and adding go
 * straight to the workspace, while closing and moving need the helpers here.
 */
#include "app/frame/command_menus.h"
#include "app/frame/frame_panes.h"
#include "app/frame/tab_strip.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "ui/controls/button.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned { kNewPage = 1435, kMovePageStep = 110001 };

void MovePage(Workspace& workspace, int from, int to) {
  // A tool action still under way is ended before the undo step opens, so the two don't mix. The
  // step is committed only where MovePage reports success.
  workspace.GetWindow().EndToolAction();
  UndoScope step(workspace, kMovePageStep);
  if (workspace.GetCurrentData()->MovePage(from, to)) step.Commit();
}

/// The user stays on their own page, as far as it isn't the one that is deleted.
void DeletePageAt(Workspace& workspace, int index) {
  // The delete command works on the current page, so the page is selected first. Afterwards this
  // pointer is only looked up, not read through, since its page may be gone.
  const JOV_VektPage* own = workspace.GetCurrentPage();
  workspace.SelectPage(index);
  workspace.Run('mPgd');
  workspace.SelectPage(workspace.GetCurrentData()->IndexOfPage(own));
}

/// The tabs of the current project's pages, under the canvas.
class JOV_VektControlPageBar : public FramePane {
 public:
  explicit JOV_VektControlPageBar(Workspace& workspace)
      : FramePane(workspace, Workspace::kPages | Workspace::kDocuments) {
    m_Tabs.m_Actions = {.select = [&workspace](int index) { workspace.SelectPage(index); },
                        .close =
                            [this, &workspace](int index) {
                              DeletePageAt(workspace, index);
                              // TabStrip::Close measures the tabs again as soon as this returns,
                              // so they must be set by then.
                              UpdateControls();
                            },
                        .edit = [&workspace] { workspace.Run('mPgp'); },
                        .add = [&workspace] { workspace.Run('mPgn'); },
                        .move = [&workspace](int from, int to) { MovePage(workspace, from, to); },
                        .addText = kNewPage};
  }

 private:
  void UpdateControls() override {
    const JOV_VektData* data = GetWorkspace().GetCurrentData();
    std::vector<TabStrip::Tab> tabs;
    if (data)
      for (const auto& page : data->GetPages())
        tabs.push_back({page->GetName(), page->GetColor().GetPacked()});
    // Without a project the strip gets no tabs, and -1 for no current one.
    m_Tabs.SetTabs(std::move(tabs), data ? data->GetCurrentPageIndex() : -1);
    Enable(data);
  }

  bool OnCommand(long) override {
    ShowCommandMenu(GetWorkspace(), "IDR_MENU_PAGES", m_Menu, 0, m_Menu.GetHeight());
    return true;
  }

  TabStrip m_Tabs{this, 'tabs'};
  JOV_ControlButton m_Menu{this, 'bPgm'};
};

const FramePaneRow kRow({FramePlace::kPageBar, "JOVNS_VektPageBarViewController",
                         Make<JOV_VektControlPageBar>});

}  // namespace
