/*
 * Lets the user edit the current page's guides through two lists, one for each direction, and a
 * set of fields. Choosing a row makes its guide the current one and copies it into the fields; the
 * buttons read the fields and change the page's own guide list, so there is nothing to confirm or
 * cancel. Guides are kept in inches while the fields show the document's units, so lengths are
 * multiplied by the units per inch when shown and divided when read. m_pCurrent points into the
 * page's list and must be cleared or replaced whenever its guide is removed.
 */
#include "workspace/guides_dialog.h"

#include "document/data.h"
#include "document/pages/page.h"
#include "workspace/length_fields.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTextHorizontal = 1437, kTextVertical = 1438 };
constexpr int kDecimals = 3;

/// The rows are in inches, whatever the fields show.
JOV_String GetListTitle(unsigned textId) {
  return JOV_String(textId).Std() + " (" + GetUnitName(DocumentUnits::kInch) + ")";
}

void FillList(JOV_ControlListView& list, const JOV_VektGuidelineList::Guides& guides,
              const JOV_VektGuideline* current) {
  list.DeleteAllItems();
  for (const auto& guide : guides) {
    const long row = list.AppendItem({.strText = FormatString("%.2f, %.2f", guide->x, guide->y)});
    if (guide.Get() == current) list.SelectItem(row);
  }
}

void OnEditGuides(Workspace& workspace) {
  JOV_VektGuidelinesDialog(workspace).DoModal(JOV_VektGuidelinesDialog::kForm,
                                              workspace.GetOwner());
}

const CommandRows kCommands{{.code = 'mVGe', .run = OnEditGuides}};

}  // namespace

JOV_VektGuidelinesDialog::JOV_VektGuidelinesDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_Guides(workspace.GetCurrentPage()->GetGuides()),
      m_dUnitsPerInch(GetUnitsPerInch(workspace.GetCurrentData()->GetUnits())) {}

void JOV_VektGuidelinesDialog::InitControls() {
  // The order matters: an item's index serves as the guide's kind in ShowFields and ReadFields.
  m_Type.AddStringById(kTextHorizontal);
  m_Type.AddStringById(kTextVertical);
  m_Horizontals.AppendColumn({.strTitle = GetListTitle(kTextHorizontal), .nWidth = 180});
  m_Verticals.AppendColumn({.strTitle = GetListTitle(kTextVertical), .nWidth = 180});
  // Only one of the lists has a selection at a time. The row number works as the guide's index
  // because FillList appends the guides in their order.
  m_Horizontals.m_EventSelChanged.Attach([this](long row) {
    m_Verticals.DeselectAll();
    OnRowChosen(m_Guides.GetHorizontal(int(row)));
  });
  m_Verticals.m_EventSelChanged.Attach([this](long row) {
    m_Horizontals.DeselectAll();
    OnRowChosen(m_Guides.GetVertical(int(row)));
  });
  // A click on the row that is selected already shows its values again.
  for (JOV_ControlListView* list : {&m_Horizontals, &m_Verticals})
    list->m_EventClicked.Attach([this](long) { OnRowChosen(m_pCurrent); });

  // Sets unit and decimals once; ShowFields later changes the numbers alone.
  for (JOV_ControlEditBoxMeasure* field : {&m_X, &m_Y})
    ShowLength(*field, m_Workspace.GetCurrentData()->GetUnits(), 0, kDecimals);
  ShowFields({});
  m_Y.SetFocus();  // a horizontal one has no use for x
}

void JOV_VektGuidelinesDialog::UpdateControls() {
  FillList(m_Horizontals, m_Guides.GetHorizontals(), m_pCurrent);
  FillList(m_Verticals, m_Guides.GetVerticals(), m_pCurrent);
  m_RemoveHorizontals.Enable(!m_Guides.GetHorizontals().empty());
  m_RemoveVerticals.Enable(!m_Guides.GetVerticals().empty());
  OnRowChosen(m_pCurrent);
}

void JOV_VektGuidelinesDialog::OnRowChosen(JOV_VektGuideline* guide) {
  m_pCurrent = guide;
  // Without a guide the fields keep their values, so one just removed can be added again.
  if (guide) ShowFields(*guide);
  m_Modify.Enable(guide != nullptr);
  m_Remove.Enable(guide != nullptr);
}

void JOV_VektGuidelinesDialog::ShowFields(const JOV_VektGuideline& guide) {
  m_Type.SetCurSel(guide.kind);
  m_X.SetDouble(guide.x * m_dUnitsPerInch, kDecimals);
  m_Y.SetDouble(guide.y * m_dUnitsPerInch, kDecimals);
  m_Color.SetColor(guide.color);
  m_Locked.SetCheck(guide.locked);
  m_Visible.SetCheck(guide.visible);
}

JOV_VektGuideline JOV_VektGuidelinesDialog::ReadFields(JOV_VektGuideline guide) const {
  // The comparison gives 0 or 1, so anything but the vertical item, even no selection, becomes
  // kind 0.
  guide.kind = JOV_VektGuideline::Kind(m_Type.GetCurSel() == JOV_VektGuideline::kVertical);
  if (double x; m_X.GetDoubleChecked(x)) guide.x = x / m_dUnitsPerInch;
  if (double y; m_Y.GetDoubleChecked(y)) guide.y = y / m_dUnitsPerInch;
  guide.color = m_Color.GetColor();
  guide.locked = m_Locked.GetCheck();
  guide.visible = m_Visible.GetCheck();
  return guide;
}

void JOV_VektGuidelinesDialog::Modify() {
  // OnCommand makes sure that there is a current guide.
  const JOV_VektGuideline changed = ReadFields(*m_pCurrent);
  if (changed.kind == m_pCurrent->kind) {
    *m_pCurrent = changed;
    return;
  }
  // A guide of another kind belongs in the other list. The copy was read before, so it survives
  // the removal.
  m_Guides.Remove(m_pCurrent);
  m_pCurrent = m_Guides.Add(changed);
}

bool JOV_VektGuidelinesDialog::OnCommand(long id) {
  if (id == 'bAdd') {
    JOV_VektGuideline* added = m_Guides.Add(ReadFields({}));
    if (!added) return true;
    m_pCurrent = added;
    m_Workspace.GetCurrentPage()->SetGuidesVisible(true);
  } else if (id == 'bMod' && m_pCurrent) {
    Modify();
  } else if (id == 'bRem' && m_pCurrent) {
    // The pointer is cleared before the guide goes, so UpdateControls finds no current guide.
    m_Guides.Remove(std::exchange(m_pCurrent, nullptr));
  } else if (id == 'bRmh' || id == 'bRmv') {
    // Dropped whichever list is cleared, since the current guide may be in it.
    m_pCurrent = nullptr;
    id == 'bRmh' ? m_Guides.ClearHorizontal() : m_Guides.ClearVertical();
  } else {
    return false;
  }
  m_Workspace.MarkChanged(Workspace::kView);
  UpdateControls();
  return true;
}

void JOV_VektGuidelinesDialog::OnEditEnd(long id) {
  JOV_ControlEditBoxMeasure& field = id == 'eGlx' ? m_X : m_Y;
  if (double value; field.GetDoubleChecked(value))
    field.SetDouble(value, kDecimals);
  else
    field.Redisplay();
}
