/*
 * Adds, deletes and edits pages, and lists them for a menu. One dialog serves both a new page and
 * the properties of an existing one, and nothing in the document changes until it has been
 * accepted. Adding and deleting are wrapped in an undo scope, while an edited name or colour is
 * set on the page directly and reported with MarkChanged.
 */
#include "document/data.h"
#include "document/pages/page.h"
#include "ui/color/color_button.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/empty_texts.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kNewPage = 1129, kDeletePageStep = 4001, kPageProperties = 110005 };

/// Asks for a page's name and colour.
class JOV_VektPageDialog : public JOV_Dialog {
 public:
  // Both fields carry values in and out: the caller fills them before Run and should read them
  // only if it returned true, since a refused answer overwrites them as well.
  JOV_String name;
  JOV_Color color = JOV_Color::kWhite;

  bool Run(Workspace& workspace, unsigned title) {
    m_nTitle = title;
    return DoModal("JOVNS_VektPageWindowController", workspace.GetOwner()) == 'ok  ';
  }

 private:
  void UpdateControls() override {
    SetTitleById(m_nTitle);
    m_Name.SetText(name);
    m_Color.SetColor(color);
  }
  bool UpdateData() override {
    name = m_Name.GetText();
    // A name of nothing but spaces becomes empty here and is refused below.
    name.Trim();
    color = m_Color.GetColor();
    if (name.IsEmpty()) JOV_MessageBox(this, 10000, 3155);
    return !name.IsEmpty();
  }

  unsigned m_nTitle = 0;
  JOV_ControlEditBox m_Name{this, 'ePgn'};
  JOV_ControlColorButton m_Color{this, 'bPgc'};
};

void OnNewPage(Workspace& workspace) {
  JOV_VektPageDialog dialog;
  dialog.name = workspace.GetCurrentData()->NextPageName(false);
  if (!dialog.Run(workspace, kNewPage)) return;
  // Done only after the dialog is accepted, and before the scope opens, so the removal happens
  // outside the step for the new page.
  DeleteEmptyTexts(workspace);
  UndoScope step(workspace, kNewPage);
  JOV_VektPage& page = workspace.GetCurrentData()->AppendNewPage();
  page.SetName(dialog.name);
  page.SetColor(dialog.color);
  step.Commit();
}

void OnPageProperties(Workspace& workspace) {
  // The reference is held while the modal dialog runs, so the page must stay alive until it
  // closes.
  JOV_VektPage& page = *workspace.GetCurrentPage();
  JOV_VektPageDialog dialog;
  dialog.name = page.GetName();
  dialog.color = page.GetColor();
  if (!dialog.Run(workspace, kPageProperties)) return;
  // Accepting without a change doesn't mark the document as changed.
  if (dialog.name == page.GetName() && dialog.color == page.GetColor()) return;
  page.SetName(dialog.name);
  page.SetColor(dialog.color);
  workspace.MarkChanged(Workspace::kPages);
}

void OnDeletePage(Workspace& workspace) {
  if (!Ask(workspace.GetOwner(), 3151, 3150, workspace.GetCurrentPage()->GetName().GetString()))
    return;
  UndoScope step(workspace, kDeletePageStep);
  workspace.GetCurrentData()->DeletePage(workspace.GetCurrentPage());
  step.Commit();
}

// Gives an empty list without a document. The order is that of the document's pages, and the menu
// hands the choice to Workspace::SelectPage.
std::vector<MenuListEntry> ListPages(Workspace& workspace) {
  std::vector<MenuListEntry> entries;
  if (const JOV_VektData* data = workspace.GetCurrentData())
    for (const auto& page : data->GetPages())
      entries.push_back({page->GetName(), page.get() == data->GetCurrentPage()});
  return entries;
}

const CommandRows kCommands{
    {.code = 'mPgn', .run = OnNewPage},
    {.code = 'mPgd', .run = OnDeletePage},
    {.code = 'mPgp', .run = OnPageProperties},
};
const MenuListRow kPages({.tag = 'lPag', .entries = ListPages, .choose = &Workspace::SelectPage});

}  // namespace
