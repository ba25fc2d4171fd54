/*
 * Lets the user build a list of own cutters from the catalogue and choose the current one.
 * CatalogueLists does the picking for two of the dialogs and hands the choice to AddUserCutter.
 * The list is shared through GetUserCutters, so the menu and the dialogs change it directly and
 * then call OnCutterChanged, which saves it and notifies the workspace. The manager puts that call
 * off until its window has closed, so several changes cost one save.
 */
#include "cutting/ui/cutters/cutter_manager.h"

#include "cutting/models/user_cutters.h"
#include "document/data.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/last_mat.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kMyCutters = 1213,
  kChoose = 1271,
  kFilesOnlyTitle = 3194,
  kFilesOnly = 3207,
  kModel = 111043,
  kChangeMat = 111044,
};

using Manager = JOV_VektCutterManagerDialog;

void OnCutterChanged(Workspace& workspace) {
  SaveUserCutters();
  workspace.Notify(Workspace::kCutter);
}

const CommandRows kCommands{
    {.code = 'mMgC',
     .run = [](Workspace& workspace) { Manager(workspace).Run(workspace.GetOwner()); },
     .enabled = Always}};

// Rows follow the order of GetCutters and there is no prompt among them, so the chosen index goes
// to SetCurrentByIndex unchanged.
const MenuListRow kCutters({
    .tag = 'lCut',
    .entries =
        [](Workspace&) {
          std::vector<MenuListEntry> entries;
          for (const JOV_VektCutter* cutter : GetUserCutters().GetCutters())
            entries.push_back({.title = cutter->GetCompanyName(),
                               .checked = cutter == GetUserCutters().GetCurrent()});
          return entries;
        },
    .choose =
        [](Workspace& workspace, int index) {
          if (GetUserCutters().SetCurrentByIndex(index)) OnCutterChanged(workspace);
        },
});

}  // namespace

// A cutter that is not offered goes into neither list, which keeps m_vOffered in step with the
// rows. Both are appended to and not cleared, so this is to be called once per dialog.
void CatalogueLists::Fill() {
  m_Company.AddStringById(kChoose);
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters()) {
    if (!cutter->IsOffered()) continue;
    m_vOffered.push_back(cutter);
    m_Company.AddString(cutter->GetCompanyName());
  }
  m_Company.SetCurSel(0);
  OnCompanyChanged();
}

JOV_VektCutter* CatalogueLists::GetCutter() const {
  // Row 0 is the prompt, so row 3 is m_vOffered[2].
  return m_Company.GetCurSel() > 0 ? m_vOffered[m_Company.GetCurSel() - 1] : nullptr;
}

void CatalogueLists::OnCompanyChanged() {
  m_Model.ResetContent();
  m_Model.Enable(GetCutter() != nullptr);
  if (!GetCutter()) return;
  for (const JOV_String& name : GetCutter()->GetModelNames()) m_Model.AddString(name);
  m_Model.SetCurSel(0);
}

// Needs a picked cutter, which the callers check. The notice does not stop the adding. The
// selection is reset last, because GetCutter reads it afresh on each call.
void CatalogueLists::AddToUserCutters(JOV_Dialog& owner) {
  if (GetCutter()->GetSettings().Has2(CAP2_NO_CUT)) ShowNotice(&owner, kFilesOnlyTitle, kFilesOnly);
  AddUserCutter(*GetCutter(), int(m_Model.GetCurSel()));
  m_Company.SetCurSel(0);
  OnCompanyChanged();
}

void Manager::Run(JOV_Dialog* owner) {
  DoModal("JOVNS_VektCutterManagerWindowController", owner);
  if (m_bModified) OnCutterChanged(m_Workspace);
  // The cutter added last may have been removed again before the window closed, so it is looked up
  // before its profile is read.
  if (GetUserCutters().IndexOf(m_pLastAdded) < 0) return;
  // The side of a square mat in inches; zero or less leaves the mat as it is. An open document
  // gets the size as an undo step, otherwise it goes into the settings.
  const double side = m_pLastAdded->GetProfile().ownMatSize;
  if (side <= 0) return;
  if (JOV_VektData* document = m_Workspace.GetCurrentData()) {
    UndoScope step(m_Workspace, kChangeMat);
    document->SetMatSize(side, side);
    step.Commit();
  } else {
    const JOV_Point<int64_t> mat{InchToMilliInch(side), InchToMilliInch(side)};
    SetLastMatSize(m_Workspace.GetSettings(), mat, mat);  // of the first project
  }
}

void Manager::InitControls() {
  m_Catalogue.Fill();
  m_Cutters.AppendColumn({.strTitle = JOV_String(kMyCutters), .nWidth = 230});
  m_Cutters.AppendColumn({.strTitle = JOV_String(kModel), .nWidth = 180});
  m_Cutters.m_EventSelChanged.Attach([this](long row) { m_Remove.Enable(row >= 0); });
}

// Rows are added in the order of GetCutters, and OnCommand relies on this when it removes by row
// number. The rebuilt list starts with Remove disabled until a row is selected.
void Manager::UpdateControls() {
  m_Cutters.DeleteAllItems();
  for (const JOV_VektCutter* cutter : GetUserCutters().GetCutters())
    m_Cutters.SetItemText(m_Cutters.AppendItem({.strText = cutter->GetCompanyName()}), 1,
                          cutter->GetModelName());
  m_Add.Enable(m_Catalogue.GetCutter() != nullptr);
  m_Remove.Enable(false);
  m_RemoveAll.Enable(m_Cutters.GetItemCount() > 0);
}

bool Manager::OnCommand(long id) {
  JOV_VektCutterList& cutters = GetUserCutters();
  // A cutter that was picked and not added is meant all the same.
  if ((id == 'bAdd' || id == 'ok  ') && m_Catalogue.GetCutter()) {
    m_Catalogue.AddToUserCutters(*this);
    // Adding has just made the new cutter the current one. Run needs it for the mat size.
    m_pLastAdded = cutters.GetCurrent();
  } else if (id == 'bRem') {
    cutters.Remove(cutters.GetAt(int(m_Cutters.GetSelectedItem())));
  } else if (id == 'bRma') {
    cutters.Clear();
  } else {
    // A new company brings other models, so they are refilled before Add is set to match the
    // choice.
    if (id == 'mCmp') m_Catalogue.OnCompanyChanged();
    m_Add.Enable(m_Catalogue.GetCutter() != nullptr);
    return false;
  }
  m_bModified = true;
  UpdateControls();
  // OK gives false even after adding, as for commands that are not handled here.
  return id != 'ok  ';
}

void JOV_VektChooseCutterDialog::UpdateControls() {
  const JOV_VektCutterList& cutters = GetUserCutters();
  m_Cutter.ResetContent();
  m_Cutter.AddStringById(kChoose);
  for (const JOV_VektCutter* cutter : cutters.GetCutters())
    m_Cutter.AddString(cutter->GetCompanyName());
  // The prompt shifts the rows by one: the cutter at index 2 stands in row 3, and UpdateData takes
  // the 1 off again.
  m_Cutter.SetCurSel(cutters.IndexOf(cutters.GetCurrent()) + 1);
}

bool JOV_VektChooseCutterDialog::UpdateData() {
  if (GetUserCutters().SetCurrentByIndex(int(m_Cutter.GetCurSel()) - 1))
    OnCutterChanged(m_Workspace);
  return true;
}

bool JOV_VektChooseCutterDialog::OnCommand(long id) {
  if (id != 'bMng') return false;
  Manager(m_Workspace).Run(this);
  // The manager may have changed the shared list. The rebuild also selects the current cutter,
  // replacing a choice that UpdateData has not yet taken.
  UpdateControls();
  return true;
}

bool JOV_VektCutterChooseDialog::UpdateData() {
  // Tested first, since AddToUserCutters uses the picked cutter without a check and returns the
  // lists to the prompt.
  if (!m_Catalogue.GetCutter()) return false;
  m_Catalogue.AddToUserCutters(*this);
  OnCutterChanged(m_Workspace);
  return true;
}

bool JOV_VektCutterChooseDialog::OnCommand(long id) {
  if (id == 'mCmp') m_Catalogue.OnCompanyChanged();
  return id == 'mCmp';
}
