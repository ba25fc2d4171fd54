/*
 * Runs the dialogs for a text's size, for replacing a missing font and for full justification.
 * Lengths are held in inches throughout, and turned into the document's units just for the fields.
 * The first two dialogs hand an answer back to the caller and change no text. The third changes
 * the selected texts while it is open, inside an undo step that it holds from construction until
 * it closes.
 */
#include "editing/text/text_dialogs.h"

#include "document/pages/selection.h"
#include "document/text/text_selection.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTextJustification = 4081 };
using Settings = JOV_VektTextJustifySettings;

// Any length is tested by the rules for a text size, the width of a justified column too.
bool IsSize(double inches) { return JOV_VektTextStyle{.size = inches}.IsValid(); }

}  // namespace

// Must come before SetInches and GetInches, which convert by the units stored here. The control
// numbers its units one higher than DocumentUnits does. The lowest value comes in inches: 0.05 is
// 1.27 in millimetres.
void LengthField::SetUnits(DocumentUnits units, double lowest) {
  m_nUnits = units;
  SetUnit(int(units) + 1, false);
  AttachSpinner(lowest * GetUnitsPerInch(units), 99999,
                units == DocumentUnits::kMillimeter ? 1 : 0.1);
}

// The size.

bool JOV_VektFontSizeDialog::Run(JOV_Dialog* owner) {
  return DoModal("JOVNS_VektFontSizeWindowController", owner) == 'ok  ';
}

void JOV_VektFontSizeDialog::UpdateControls() {
  m_Size.SetUnits(m_nUnits, 0.05);
  m_Size.SetInches(m_dSize);
  m_Size.SetFocus();
}

bool JOV_VektFontSizeDialog::UpdateData() {
  // A length that can be read but is no valid size is already in m_dSize by then, so GetSize
  // counts only after Run has returned true.
  if (m_Size.GetInches(m_dSize) && IsSize(m_dSize)) return true;
  m_Size.SetFocus();
  return false;
}

// A missing font.

const JOV_VektFontRef* JOV_VektFontMissingDialog::Run(JOV_Dialog* owner) {
  if (DoModal("JOVNS_VektFontMissingWindowController", owner) != 'ok  ') return nullptr;
  // Points into the dialog's own list, so it is valid no longer than the dialog is.
  return &m_vFonts[size_t(m_Fonts.GetCurSel())];
}

void JOV_VektFontMissingDialog::InitControls() {
  m_Name.SetText(m_sName);
  // Rows are drawn by their index in m_vFonts, so the list must be filled in that order and not be
  // sorted by the control.
  m_Fonts.EnableCustomDraw(
      [this](const QV_DRAWITEM& item) { m_Samples.DrawRow(item, m_vFonts[size_t(item.nItem)]); },
      m_Samples.kRowWidth, m_Samples.kRowHeight);
  for (const JOV_VektFontRef& font : m_vFonts) m_Fonts.AddString(font.GetName(), true);
  // Proposes the neighbour by name, given a sorted list: for a missing B among A, C and D this is
  // C, at row 1. With no later name it is the first row.
  const auto next =
      std::ranges::find_if(m_vFonts, [this](const auto& font) { return m_sName < font.GetName(); });
  m_Fonts.SetCurSel(next == m_vFonts.end() ? 0 : next - m_vFonts.begin());
}

bool JOV_VektFontMissingDialog::OnCommand(long id) {
  if (id != 'bRep') return false;
  // Without a chosen row the dialog stays open, as Run uses the row as an index.
  if (m_Fonts.GetCurSel() >= 0) EndModal('ok  ');
  return true;
}

// Full justification.

JOV_VektTextJustificationDialog::JOV_VektTextJustificationDialog(Workspace& workspace)
    : m_Workspace(workspace), m_Step(workspace, kTextJustification) {
  const auto texts = CollectPlainTexts(workspace.GetSelection()->GetObjects());
  if (texts.empty()) return;
  m_Settings = texts.front()->GetJustifySettings();
  // The dialog shows the width as seen on the page, so the stretch of the first text is multiplied
  // in. ApplyToSelection divides by each text's own.
  m_Settings.fWidth *= texts.front()->GetStretch().x;
}

void JOV_VektTextJustificationDialog::Run(JOV_Dialog* owner) {
  // The texts may have been changed by previews. Cancelling puts them back first, so the commit
  // that follows either way has no change left to keep.
  if (DoModal("JOVNS_VektTextJustifyFullWindowController", owner) == 'ok  ')
    ApplyToSelection();
  else
    m_Step.Restore();
  m_Step.Commit();
}

void JOV_VektTextJustificationDialog::InitControls() {
  m_Adjust.SetCurSel(m_Settings.nAdjust);
  m_WidthMode.SetCurSel(m_Settings.nWidthMode);
  m_LastLine.SetCurSel(m_Settings.nLastLine);
  const DocumentUnits units = m_Workspace.GetCurrentData()->GetUnits();
  m_Width.SetUnits(units, 0.001);
  // No upper end: the lines of a banner are metres long.
  m_Width.AttachSpinner(0.001, 99999,
                        units == DocumentUnits::kMillimeter   ? 5
                        : units == DocumentUnits::kCentimeter ? 0.2
                                                              : 0.1);
  m_Width.SetInches(m_Settings.fWidth);
  ShowWidth();
}

void JOV_VektTextJustificationDialog::ShowWidth() {
  m_WidthLabel.Show(m_WidthMode.GetCurSel() == Settings::kCustom);
  m_Width.JOV_Control::Show(m_WidthMode.GetCurSel() == Settings::kCustom);
}

bool JOV_VektTextJustificationDialog::UpdateData() {
  // Collected in a copy, so a bad width leaves m_Settings whole. In the other modes the width
  // field isn't read, and the earlier width stays.
  Settings settings{Settings::Adjust(m_Adjust.GetCurSel()),
                    Settings::WidthMode(m_WidthMode.GetCurSel()),
                    Settings::LastLine(m_LastLine.GetCurSel()), m_Settings.fWidth};
  if (settings.nWidthMode == Settings::kCustom &&
      !(m_Width.GetInches(settings.fWidth) && IsSize(settings.fWidth)))
    return false;
  m_Settings = settings;
  return true;
}

bool JOV_VektTextJustificationDialog::OnCommand(long id) {
  // Left to the base class, which closes the dialog. Run does the last applying or restoring.
  if (id == 'ok  ' || id == 'not!') return false;
  ShowWidth();
  if ((id == 'bUpd' || m_AutoPreview.GetCheck()) && UpdateData()) ApplyToSelection();
  return true;
}

void JOV_VektTextJustificationDialog::ApplyToSelection() {
  for (auto* text : CollectPlainTexts(m_Workspace.GetSelection()->GetObjects())) {
    Settings own = m_Settings;
    // A width of 6 inches in a text stretched to 2 is stored as 3, so texts of different stretch
    // come out equally wide.
    own.fWidth /= text->GetStretch().x;
    text->SetJustifySettings(own);
  }
  m_Workspace.Notify(Workspace::kObjects);
}
