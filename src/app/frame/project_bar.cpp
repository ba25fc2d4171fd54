/*
 * Shows one tab for each open project and lists the same projects for a menu. Both walk the
 * workspace's document list by index, so a tab's or entry's position is the index that
 * SelectDocument takes. Clicks and drags change the workspace, and UpdateControls rebuilds the
 * tabs from it.
 */
#include "app/frame/frame_panes.h"
#include "app/frame/tab_strip.h"
#include "document/data.h"
#include "workspace/data_list.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kNewProject = 1434 };

/// The user stays in their own project, as far as it isn't the one that is closed.
void CloseDocumentAt(Workspace& workspace, int index) {
  // The close command works on the current project, so the one at the index is selected first.
  // This pointer is afterwards only searched for in the list, as its project may be gone.
  const JOV_VektData* own = workspace.GetCurrentData();
  workspace.SelectDocument(index);
  workspace.Run('clos');
  workspace.SelectDocument(workspace.GetDocuments().IndexOf(own));
}

/// The tabs of the open projects, above the canvas.
class JOV_VektControlProjectBar : public FramePane {
 public:
  explicit JOV_VektControlProjectBar(Workspace& workspace)
      : FramePane(workspace, Workspace::kDocuments) {
    m_Tabs.m_Actions = {
        .select = [&workspace](int index) { workspace.SelectDocument(index); },
        .close =
            [this, &workspace](int index) {
              CloseDocumentAt(workspace, index);
              // The strip lays itself out again right after this action, and would measure the
              // closed project's tab too if the tabs weren't set here.
              UpdateControls();
            },
        .add = [&workspace] { workspace.Run('new '); },
        .move = [&workspace](int from, int to) { workspace.MoveDocument(from, to); },
        .addText = kNewProject};
  }

 private:
  void UpdateControls() override {
    const JOV_VektDataList& documents = GetWorkspace().GetDocuments();
    std::vector<TabStrip::Tab> tabs;
    // The loop has no count: it ends at the first index for which GetAt gives null.
    for (int i = 0; const JOV_VektData* data = documents.GetAt(i); ++i)
      tabs.push_back({.title = documents.GetShownTitle(*data),
                      .bChanged = documents.GetUndoManager(data)->IsModified(),
                      .toolTip = data->GetFilePath().GetPathText()});
    m_Tabs.SetTabs(std::move(tabs), documents.IndexOf(documents.GetCurrent()));
  }

  TabStrip m_Tabs{this, 'tabs'};
};

std::vector<MenuListEntry> ListDocuments(Workspace& workspace) {
  std::vector<MenuListEntry> entries;
  const JOV_VektDataList& documents = workspace.GetDocuments();
  // Same order as the tabs; the flag marks the current project's entry.
  for (int i = 0; const JOV_VektData* data = documents.GetAt(i); ++i)
    entries.push_back({documents.GetShownTitle(*data), data == workspace.GetCurrentData()});
  return entries;
}

const FramePaneRow kRow({FramePlace::kProjectBar, "JOVNS_VektProjectBarViewController",
                         Make<JOV_VektControlProjectBar>});
const MenuListRow kDocuments({.tag = 'lDoc',
                              .entries = ListDocuments,
                              .choose = &Workspace::SelectDocument});

}  // namespace
