/*
 * Asks for the size of a mat, or of the material on it, and checks it before it is used. Sizes are
 * kept in thousandths of an inch and only shown in the chosen unit; a mat's width is y and its
 * height x. MatSizeDialog fills and reads the two fields. One dialog built on it also manages the
 * user's named sizes, and another makes a new document. Both call the base's UpdateData first,
 * since it stores the typed size that GetSize returns.
 */
#include "app/frame/mat_dialogs.h"

#include <algorithm>
#include <tuple>

#include "app/main/edition.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"
#include "ui/refused_edit.h"
#include "workspace/data_list.h"
#include "workspace/length_fields.h"
#include "workspace/settings/last_mat.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kCustomSize = 1128,
  kSavedSizes = 1163,
  kHorizontal = 1437,
  kVertical = 1438,
  kInches = 110011
};

// Must keep the order in which InitControls adds the unit names, since the row chosen there is the
// index here.
constexpr DocumentUnits kListedUnits[] = {DocumentUnits::kInch, DocumentUnits::kCentimeter,
                                          DocumentUnits::kMillimeter};

/// 0 for a field without a length.
int64_t ReadSide(const JOV_ControlEditBoxMeasure& field, DocumentUnits units) {
  double inches = 0;
  ReadLength(field, units, inches);
  return InchToMilliInch(inches);
}

// Both limits are allowed values. The message gives them in the user's unit, though they are
// compared in thousandths of an inch.
bool CheckSide(const JOV_Control& field, int64_t side, int64_t least, int64_t most,
               DocumentUnits units) {
  if (side >= least && side <= most) return true;
  const double factor = GetUnitsPerInch(units);
  RefuseInput(*field.GetParentDialog(), field.GetId(), 3121, MilliInchToInch(least) * factor,
              MilliInchToInch(most) * factor, GetUnitName(units));
  return false;
}

void OnNewProject(Workspace& workspace) {
  JOV_VektNewProjectDialog(workspace).DoModal("JOVNS_VektNewProjectWindowController",
                                              workspace.GetOwner());
}

const CommandRows kCommands{{.code = 'new ', .run = OnNewProject, .enabled = Always}};

}  // namespace

void MatSizeDialog::InitControls() {
  for (const JOV_String& name : {JOV_String(kInches), JOV_String("cm"), JOV_String("mm")})
    m_Units.AddString(name);
  // The spinners have to be attached before ShowSize, which replaces the range given here.
  m_Width.AttachSpinner(1, 2);
  m_Height.AttachSpinner(1, 2);
  ShowSize(m_Size, m_nUnits);
}

void MatSizeDialog::ShowSize(MatSize size, DocumentUnits units) {
  m_nUnits = units;
  m_Units.SetCurSel(std::ranges::find(kListedUnits, units) - kListedUnits);
  const double factor = GetUnitsPerInch(units);
  const MatSize largest = GetEdition().GetLargestMat();
  for (const auto& [field, side, most] :
       {std::tuple(&m_Width, size.y, largest.x), {&m_Height, size.x, largest.y}}) {
    // The lowest value is one inch in the chosen unit: 1, 2.54 or 25.4.
    field->SetSpinRange(factor, MilliInchToInch(most) * factor);
    ShowLength(*field, units, MilliInchToInch(side));
  }
}

MatSize MatSizeDialog::ReadSize() const {
  return {ReadSide(m_Height, m_nUnits), ReadSide(m_Width, m_nUnits)};
}

bool MatSizeDialog::UpdateData() {
  // Stored even if a check below fails, so GetSize counts only after this method has returned
  // true.
  m_Size = ReadSize();
  const MatSize most = GetEdition().GetLargestMat();
  return CheckSide(m_Width, m_Size.y, JOV_VektData::kMinMatSize, most.x, m_nUnits) &&
         CheckSide(m_Height, m_Size.x, JOV_VektData::kMinMatSize, most.y, m_nUnits);
}

bool MatSizeDialog::OnCommand(long id) {
  // ReadSize still uses the old unit, as ShowSize sets the new one only once it runs. A mat 12
  // inches wide thus becomes 30.48 cm and keeps its size.
  if (id == 'mUni') ShowSize(ReadSize(), kListedUnits[m_Units.GetCurSel()]);
  return id == 'mUni';
}

void MatSizeDialog::OnEditEnd(long id) {
  for (JOV_ControlEditBoxMeasure* side : {&m_Width, &m_Height}) {
    double inches = 0;
    // Text that gives no length stays as it was typed.
    if (id == side->GetId() && ReadLength(*side, m_nUnits, inches))
      ShowLength(*side, m_nUnits, inches);
  }
}

void JOV_VektCustomMatSizeDialog::InitControls() {
  MatSizeDialog::InitControls();
  m_Name.Enable(false);
  m_List.AppendColumn({.strTitle = JOV_String(kSavedSizes), .nWidth = 300});
  // The rows and the saved items have the same order, so a row is also an index; it is negative
  // when nothing is selected.
  m_List.m_EventSelChanged.Attach([this](long row) {
    m_Remove.Enable(row >= 0);
    if (row < 0) return;
    const JOV_VektMatSizeItem& item = JOV_VektMatSizeList::Get().items[size_t(row)];
    ShowSize(item.size, item.units);
  });
}

void JOV_VektCustomMatSizeDialog::UpdateControls() {
  m_List.DeleteAllItems();
  for (const JOV_VektMatSizeItem& item : JOV_VektMatSizeList::Get().items)
    m_List.AppendItem({.strText = item.GetTitle(" inch")});
  m_Remove.Enable(false);
  m_RemoveAll.Enable(m_List.GetItemCount() > 0);
}

bool JOV_VektCustomMatSizeDialog::OnCommand(long id) {
  std::vector<JOV_VektMatSizeItem>& items = JOV_VektMatSizeList::Get().items;
  if (id == 'cSav') {
    m_Name.Enable(m_Save.GetCheck());
    m_Name.SetFocus();
  }
  // This changes the shared list at once, so cancelling the dialog does not bring a size back.
  if (id == 'bRem' && m_List.GetSelectedItem() >= 0)
    items.erase(items.begin() + m_List.GetSelectedItem());
  if (id == 'bRma') items.clear();
  if (id == 'bRem' || id == 'bRma') UpdateControls();
  return MatSizeDialog::OnCommand(id);
}

bool JOV_VektCustomMatSizeDialog::UpdateData() {
  if (!MatSizeDialog::UpdateData()) return false;
  if (!m_Save.GetCheck()) return true;
  JOV_VektMatSizeItem item{m_Name.GetText(), GetSize(), GetUnits()};
  item.name.Trim();
  if (item.name.IsEmpty()) {
    RefuseInput(*this, m_Name.GetId(), 3169);
    return false;
  }
  JOV_VektMatSizeList& list = JOV_VektMatSizeList::Get();
  // A name that differs only in case is the same name. After a yes, the new item takes the old
  // one's place, spelling included.
  JOV_VektMatSizeItem* same = list.FindByName(item.name);
  if (same && !Ask(this, 10001, 3170, item.name.GetString())) return false;
  (same ? *same : list.items.emplace_back()) = item;
  return true;
}

// The last unit is used even when the last size is not to be remembered.
JOV_VektNewProjectDialog::JOV_VektNewProjectDialog(Workspace& workspace)
    : MatSizeDialog(workspace.GetSettings().remember_last_mat_size
                        ? GetLastMatSize(workspace.GetSettings())
                        : JOV_VektData::Mat().size,
                    DocumentUnits(workspace.GetSettings().last_mat_units)),
      m_Workspace(workspace) {}

void JOV_VektNewProjectDialog::InitControls() {
  MatSizeDialog::InitControls();
  m_Name.SetText(m_Workspace.GetDocuments().SuggestUntitledName());
  // m_Sizes and m_vSizes grow together, row by row. Only the closing kCustomSize row has no size,
  // so its index equals m_vSizes.size().
  for (const MatPresetRow& preset : kMatPresets) {
    m_Sizes.AddString(TranslateFormWords(preset.title));
    m_vSizes.push_back(preset.size);
  }
  for (const JOV_VektMatSizeItem& item : JOV_VektMatSizeList::Get().items) {
    m_Sizes.AddString(item.GetTitle());
    m_vSizes.push_back(item.size);
  }
  m_Sizes.AddStringById(kCustomSize);
  // Selects the row that fits the starting size.
  OnEditEnd('eMtw');
  m_Orientation.AddStringById(kHorizontal);
  m_Orientation.AddStringById(kVertical);
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  // Row 0 is horizontal and row 1 vertical. A remembered true gives 0; when nothing is to be
  // remembered, the result is 1.
  m_Orientation.SetCurSel(!settings.remember_last_mat_size || !settings.last_mat_orientation);
}

void JOV_VektNewProjectDialog::OnEditEnd(long id) {
  MatSizeDialog::OnEditEnd(id);
  // Without a match the search ends at m_vSizes.size(), the row of kCustomSize: with the seven
  // presets and two saved sizes, row 9. Of equal sizes the first is selected.
  if (id != 'eNam') m_Sizes.SetCurSel(std::ranges::find(m_vSizes, ReadSize()) - m_vSizes.begin());
}

bool JOV_VektNewProjectDialog::OnCommand(long id) {
  // The cast turns a negative row into a huge number, so having no selection fails the range
  // check, as the custom row does.
  if (const auto chosen = size_t(m_Sizes.GetCurSel()); id == 'mSiz' && chosen < m_vSizes.size())
    ShowSize(m_vSizes[chosen], GetUnits());
  return MatSizeDialog::OnCommand(id);
}

bool JOV_VektNewProjectDialog::UpdateData() {
  if (!MatSizeDialog::UpdateData()) return false;
  JOV_String name = m_Name.GetText();
  name.Trim();
  auto data = std::make_unique<JOV_VektData>();
  data->SetTitle(name.IsEmpty() ? m_Workspace.GetDocuments().SuggestUntitledName() : name);
  data->SetUnits(GetUnits());
  data->SetMatSizeRaw(GetSize().x, GetSize().y);
  // The row is cast straight to the enum, so both must keep the same order.
  data->SetOrientation(JOV_VektData::Orientation(m_Orientation.GetCurSel()), false);
  m_Workspace.AddDocument(std::move(data));
  // Reads the workspace's current document, so it comes after AddDocument.
  RememberMat(m_Workspace);
  return true;
}

void JOV_VektCustomMaterialSizeDialog::InitControls() {
  for (const auto& [field, side] : {std::pair(&m_Along, size.x), {&m_Across, size.y}}) {
    field->AttachSpinner(2, 40);
    ShowLength(*field, DocumentUnits::kInch, MilliInchToInch(side));
  }
}

bool JOV_VektCustomMaterialSizeDialog::UpdateData() {
  constexpr DocumentUnits kInch = DocumentUnits::kInch;
  const MatSize typed(ReadSide(m_Along, kInch), ReadSide(m_Across, kInch));
  // These limits are the 2 to 40 inches of the spinners. size changes only when both sides pass.
  if (!CheckSide(m_Along, typed.x, 2000, 40000, kInch) ||
      !CheckSide(m_Across, typed.y, 2000, 40000, kInch))
    return false;
  size = typed;
  return true;
}
