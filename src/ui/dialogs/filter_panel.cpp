/*
 * Keeps a row of controls in step with each parameter of a picture filter. Row i belongs to
 * parameter i, and both OnCommand and UpdateControls rely on that order. The filter holds the
 * values; the controls are refilled from it after each change.
 */
#include "ui/dialogs/filter_panel.h"

void JOV_ImageFilterPanel::CreateControls(JOV_Dialog& dialog) {
  DestroyControls();
  for (const JOV_ImageFilter::Parameter& parameter : m_Filter.GetParameters()) {
    // Taken before the row is added: the third row gets 6, hence the ids 1006 to 1008.
    const long ids = 3 * std::ssize(m_Rows);
    Row& row = m_Rows.emplace_back();
    row.label.Create(dialog, ids + kLabel, {}, JOV_String(parameter.labelText));
    row.field.Create(dialog, ids + kField, {});
    row.field.SetFilter(row.field.kSignedInteger);
    row.slider.Create(dialog, ids + kSlider, {});
    row.slider.SetRange(parameter.least, parameter.most);
  }
  UpdateControls();
}

void JOV_ImageFilterPanel::DestroyControls() {
  for (Row& row : m_Rows) {
    row.label.RemoveFromParent();
    row.field.RemoveFromParent();
    row.slider.RemoveFromParent();
  }
  m_Rows.clear();
}

bool JOV_ImageFilterPanel::OnCommand(long id) {
  for (size_t i = 0; i < m_Rows.size(); ++i) {
    const Row& row = m_Rows[i];
    if (id != row.slider.GetId() && id != row.field.GetId()) continue;
    m_Filter.SetParameter(m_Filter.GetParameters()[i],
                          id == row.slider.GetId() ? row.slider.GetPos() : row.field.GetInt());
    // This carries the new value over to the row's other control.
    UpdateControls();
    return true;
  }
  return false;
}

void JOV_ImageFilterPanel::UpdateControls() {
  for (size_t i = 0; i < m_Rows.size(); ++i) {
    const long value = m_Filter.*m_Filter.GetParameters()[i].member;
    m_Rows[i].field.SetInt(value);
    m_Rows[i].slider.SetPos(value);
  }
}
