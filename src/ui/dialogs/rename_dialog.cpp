#include "ui/dialogs/rename_dialog.h"

void JOV_VektRenameDialog::UpdateControls() {
  SetTitleById(m_Request.nTitleId);
  m_Label.SetTextFromId(m_Request.nLabelId);
  m_Name.SetText(m_Request.sName);
  m_Name.SetFocus();
}

bool JOV_VektRenameDialog::UpdateData() {
  const JOV_String name = m_Name.GetText();
  if (m_Request.validator && !m_Request.validator(name, this)) return false;
  m_Request.sName = name;
  return true;
}
