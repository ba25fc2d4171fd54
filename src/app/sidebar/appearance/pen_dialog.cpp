/*
 * Lets the user choose a pen from several sets and edit the sets that aren't locked. The drop list
 * picks a set, ShowPens puts its pens in the view, and TakeSelected copies the selected one to
 * m_Current, which decides what is marked when the lists are filled again. The menu's commands
 * change a set in memory, pass new names on to the open documents and then save the set.
 */
#include "app/sidebar/appearance/pen_dialog.h"

#include <algorithm>

#include "app/sidebar/appearance/swatches.h"
#include "cutting/ui/window/job_dialog.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/rename_dialog.h"
#include "workspace/data_list.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kPenTitle = 1056,
  kPenLabel = 1057,
  kSetTitle = 1058,
  kSetLabel = 1059,
  kPenNameEmpty = 3088,
  kPenNameTaken = 3089,
  kSetNameTaken = 3091,
  kDeletePenQuestion = 3184,
  kDeletePenTitle = 3185,
  kDeleteSetQuestion = 3186,
  kDeleteSetTitle = 3187,
  kProgramName = 10000,
  kSetNameEmpty = 112016,
  kNotSaved = 112017,
  kNotDeleted = 112018,
};

}  // namespace

void JOV_VektControlPenColors::SetPenSet(JOV_VektPenSet* set, long selected) {
  // The set comes first, because the item count is taken from it.
  m_pSet = set;
  ItemsChanged();
  if (GetScrollView()) GetScrollView()->ScrollToOrigin();
  SelectItem(selected);
}

JOV_String JOV_VektControlPenColors::GetItemName(long item) const {
  const JOV_VektPen& pen = *m_pSet->GetAt(size_t(item));
  // A pen that names another set as its own is shown with the text of GetPenTitle instead of its
  // bare name.
  return pen.setName == m_pSet->GetName() ? JOV_String(TranslateName(pen.name)) : GetPenTitle(pen);
}

JOV_VektPen* JOV_VektControlPenColors::GetSelectedPen() const {
  // Without a selection the index is -1, which becomes a huge size_t. GetAt has to answer null for
  // it, since the callers test for that.
  return m_pSet ? m_pSet->GetAt(size_t(GetSelectedItem())) : nullptr;
}

void JOV_VektControlPenColors::DrawItem(const QV_DRAWITEM& item) {
  const JOV_VektPen& pen = *m_pSet->GetAt(size_t(item.nItem));
  const JOV_Rect<double> swatch(6, 4, 30, 20);
  item.context.SetFont({.sFaceName = {}, .dSize = 13});
  item.context.TextOut(GetItemName(item.nItem), 40, 17);
  item.context.FillRect(swatch, pen.color);
  FrameSwatch(item.context, swatch);
}

JOV_VektPenColorDialog::JOV_VektPenColorDialog(Workspace& workspace, JOV_VektPenSetList& sets,
                                               const JOV_VektPen* current)
    : m_Workspace(workspace), m_Sets(sets) {
  if (current) m_Current = *current;
}

std::optional<JOV_VektPen> JOV_VektPenColorDialog::Run(JOV_Dialog* owner) {
  // Pens that are found only in open documents can be chosen too, but they stay in the sets just
  // while the window is open.
  for (const JOV_VektPen& pen : m_Workspace.GetDocuments().GetForeignPens())
    m_Sets.AddPenToSet(pen);
  std::optional<JOV_VektPen> chosen;
  if (DoModal("JOVNS_VektPenColorWindowController", owner) == 'ok  ')
    chosen = *m_Pens.GetSelectedPen();
  m_Sets.RemoveProjectPens();
  return chosen;
}

void JOV_VektPenColorDialog::InitControls() {
  m_Pens.SetScrollView(&m_ScrollView);
  m_Menu.SetMenu("IDR_MENU_PENS_SETTINGS");
  m_Menu.SetImage("settings");
  // The items are enabled anew at each opening, since the set and the selection change in between.
  m_Menu.m_EventOpen.Attach([this](JOV_ControlButtonMenu& menu) { UpdateMenu(menu.GetMenu()); });

  const auto own = std::ranges::find_if(m_Sets.GetSets(),
                                        [this](const auto& set) { return FindCurrent(*set) >= 0; });
  FillSets(own == m_Sets.GetSets().end() ? m_Sets.GetDefaultSet() : own->get());
}

// The result is also the pen's row in the view. A pen with another id still matches if it is
// equal, and without a current pen nothing does.
long JOV_VektPenColorDialog::FindCurrent(const JOV_VektPenSet& set) const {
  const auto pen = std::ranges::find_if(set.GetPens(), [this](const JOV_VektPen& one) {
    return m_Current && (one.id == m_Current->id || one == *m_Current);
  });
  return pen == set.GetPens().end() ? -1 : pen - set.GetPens().begin();
}

void JOV_VektPenColorDialog::FillSets(const JOV_VektPenSet* shown) {
  m_SetList.ResetContent();
  for (const auto& set : m_Sets.GetSets()) {
    const long count = m_SetList.AddString(TranslateName(set->GetName()));
    // AddString's result is used as the number of entries so far. The first set is selected for a
    // start and gives way to the wanted one: if that is third, 0 is selected and then 2. The order
    // must remain that of GetSets, because GetShownSet looks a set up by its row.
    if (count == 1 || set.get() == shown) m_SetList.SetCurSel(count - 1);
  }
  ShowPens();
}

void JOV_VektPenColorDialog::ShowPens() {
  JOV_VektPenSet* set = GetShownSet();
  // The current pen has to be looked up before TakeSelected replaces it with whatever is selected
  // now.
  m_Pens.SetPenSet(set, set ? FindCurrent(*set) : -1);
  TakeSelected();
}

void JOV_VektPenColorDialog::TakeSelected() {
  const JOV_VektPen* pen = m_Pens.GetSelectedPen();
  m_Current = pen ? std::optional(*pen) : std::nullopt;
  m_Ok.Enable(pen);
}

void JOV_VektPenColorDialog::UpdateMenu(JOV_Menu& menu) const {
  const bool own = GetShownSet() && !GetShownSet()->IsLocked();
  for (const long id : {'cPsD', 'cPsR', 'cPnN'}) menu.EnableItem(id, own);
  for (const long id : {'cPnD', 'cPnR'}) menu.EnableItem(id, own && m_Pens.GetSelectedPen());
}

bool JOV_VektPenColorDialog::OnCommand(long id) {
  JOV_VektPenSet* set = GetShownSet();
  switch (id) {
    case 'mShw':
      ShowPens();
      return true;
    case 'uPtv':
      TakeSelected();
      return true;
    case 'cPsN':
      NewSet();
      return true;
    case 'cPsD':
    case 'cPsR':
      // The lock is tested here as well as in the menu, so the command alone can't change a locked
      // set.
      if (set && !set->IsLocked()) EditSet(id, *set);
      return true;
    case 'cPnN':
    case 'cPnD':
    case 'cPnR':
      if (set && !set->IsLocked()) EditPens(id, *set);
      return true;
  }
  return false;
}

void JOV_VektPenColorDialog::Save(JOV_VektPenSet& set) {
  // After a failure the set keeps its changes in memory.
  if (!m_Sets.SaveSet(set)) JOV_MessageBox(this, kProgramName, kNotSaved);
}

bool JOV_VektPenColorDialog::AskForSetName(JOV_String& name) {
  return AskForName(
      this, {kSetTitle, kSetLabel, kSetNameEmpty, kSetNameTaken}, name,
      [&](const JOV_String& typed) { return typed == name || m_Sets.IsSetNameFree(typed); });
}

bool JOV_VektPenColorDialog::AskForPenName(const JOV_VektPenSet& set, JOV_String& name) {
  return AskForName(this, {kPenTitle, kPenLabel, kPenNameEmpty, kPenNameTaken}, name,
                    [&](const JOV_String& typed) {
                      return typed.Equals(name, false) || set.IsPenNameFree(typed);
                    });
}

void JOV_VektPenColorDialog::NewSet() {
  JOV_String name;
  if (!AskForSetName(name)) return;
  JOV_VektPenSet& set = m_Sets.AddSet(JOV_VektPenSet(name));
  FillSets(&set);
  Save(set);
}

void JOV_VektPenColorDialog::EditSet(long command, JOV_VektPenSet& set) {
  JOV_String name = set.GetName();
  if (command == 'cPsR') {
    if (!AskForSetName(name) || name == set.GetName()) return;
    // The old pens are copied before the new name is set, so that RenameCopies can compare the two
    // states.
    const std::vector<JOV_VektPen> before = set.GetPens();
    set.SetName(name);
    RenameCopies(before, set);
    FillSets(&set);
    return Save(set);
  }
  if (!Ask(this, kDeleteSetTitle, kDeleteSetQuestion, name.GetString())) return;
  // The file goes first: if it can't be deleted, the set stays in the list. A set without a file
  // skips this.
  if (!set.GetFile().IsEmpty() && !set.GetFile().DeleteFile())
    return JOV_MessageBox(this, kProgramName, kNotDeleted);
  // The view holds a plain pointer to the set and must let go of it before the set is destroyed.
  m_Pens.SetPenSet(nullptr, -1);
  m_Sets.RemoveSet(set.GetId());
  FillSets(nullptr);
}

void JOV_VektPenColorDialog::EditPens(long command, JOV_VektPenSet& set) {
  JOV_VektPen* pen = m_Pens.GetSelectedPen();
  if (command == 'cPnN') {
    JOV_VektPen added;
    if (!PickColor(this, added.color) || !AskForPenName(set, added.name)) return;
    // As the current pen, the new one is selected by ShowPens.
    m_Current = set.AddPen(added);
    ShowPens();
  } else if (command == 'cPnR') {
    // AskForPenName writes straight into the pen of the set, so the old state is copied
    // beforehand.
    const std::vector<JOV_VektPen> before = set.GetPens();
    if (!pen || !AskForPenName(set, pen->name)) return;
    RenameCopies(before, set);
    m_Pens.Redraw();
  } else {
    if (!pen || !Ask(this, kDeletePenTitle, kDeletePenQuestion, pen->name.GetString())) return;
    // From here on the pointer to the pen must not be used.
    set.RemovePen(pen->id);
    ShowPens();
  }
  Save(set);
}

// Pens are paired by index, so none may be added, removed or moved between the copy and this call.
// If the second of three was renamed, only index 1 differs and is passed on.
void JOV_VektPenColorDialog::RenameCopies(const std::vector<JOV_VektPen>& before,
                                          const JOV_VektPenSet& set) {
  Boxed<JOV_VektPen>& usual = m_Workspace.GetDefaultAppearance().pen;
  for (size_t i = 0; i < before.size(); ++i) {
    const JOV_VektPen& renamed = set.GetPens()[i];
    if (renamed == before[i]) continue;
    m_Workspace.GetDocuments().UpdatePen(before[i], renamed);
    // The default appearance has its own copy of a pen, which the documents' update doesn't reach.
    if (usual && *usual == before[i]) usual = renamed;
  }
  m_Workspace.Notify(Workspace::kObjects);
}
