// Send to Page: moves or copies the selection to another page of its document.

#include "document/data.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "editing/commands/object_clipboard.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kSendToPage = 4054 };

// Holds the page that was current when the dialog was made, and pointers to the other pages, so
// these must outlive the dialog. The drop list and the vector of targets are filled together and
// share their indices.
class JOV_VektSendLayerDialog : public JOV_Dialog {
 public:
  explicit JOV_VektSendLayerDialog(Workspace& workspace)
      : m_Workspace(workspace), m_Page(*workspace.GetCurrentPage()) {}

 private:
  void InitControls() override {
    const JOV_VektSelection& selection = m_Page.GetSelection();
    m_Name.SetText(selection.GetCount() == 1 ? GetShownName(*selection.GetAt(0)) : "-----");
    for (const auto& page : m_Page.GetData()->GetPages()) {
      // Skipping the current page makes list positions differ from page numbers: with pages A, B,
      // C and B current, position 1 is C. The choice must therefore be looked up in the vector,
      // not among the document's pages.
      if (page.get() == &m_Page) continue;
      m_vTargets.push_back(page.get());
      m_Target.AddString(page->GetName());
    }
    // There is at least one target, because CanSend asks for more than one page.
    m_Target.SetCurSel(0);
  }

  bool UpdateData() override {
    UndoScope step(m_Workspace, kSendToPage);
    // The check box decides between copying and moving, and one undo step covers either.
    CopyToPage(m_Page, *m_vTargets[m_Target.GetCurSel()], m_KeepCopy.GetCheck());
    step.Commit();
    return true;
  }

  Workspace& m_Workspace;
  JOV_VektPage& m_Page;
  std::vector<JOV_VektPage*> m_vTargets;
  JOV_ControlStaticText m_Name{this, 'sSll'};
  JOV_ControlDropList m_Target{this, 'mSlp'};
  JOV_ControlCheckBox m_KeepCopy{this, 'cSlc'};
};

void OnSendLayer(Workspace& workspace) {
  JOV_VektSendLayerDialog(workspace).DoModal("JOVNS_VektSendLayerWindowController",
                                             workspace.GetOwner());
}

bool CanSend(Workspace& workspace) {
  return HasSelection(workspace) && workspace.GetCurrentData()->GetPageCount() > 1;
}

const CommandRows kCommands{{.code = 'mLyv', .run = OnSendLayer, .enabled = CanSend}};

}  // namespace
