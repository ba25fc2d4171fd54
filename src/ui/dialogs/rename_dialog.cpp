/*
 * Asks for a name in a modal window and hands it back only when a validator, if there is one, has
 * accepted it.
 */
#include "ui/dialogs/rename_dialog.h"

#include "ui/dialogs/message_box.h"

void JOV_VektRenameDialog::UpdateControls() {
  SetTitleById(m_Request.nTitleId);
  m_Label.SetTextFromId(m_Request.nLabelId);
  m_Name.SetText(m_Request.sName);
  m_Name.SetFocus();
}

bool JOV_VektRenameDialog::UpdateData() {
  JOV_String name = m_Name.GetText();
  // Comes before the validator, so a name of nothing but blanks counts as empty.
  name.Trim();
  if (m_Request.validator && !m_Request.validator(name, this)) return false;
  m_Request.sName = name;
  return true;
}

bool AskForName(JOV_Dialog* owner, const NameTexts& texts, JOV_String& name,
                const std::function<bool(const JOV_String&)>& isFree) {
  JOV_VektRenameRequest request{texts.nTitleId, texts.nLabelId, name, {}};
  request.validator = [&](const JOV_String& typed, JOV_Dialog* window) {
    // Emptiness is tested first, so isFree doesn't get an empty name.
    if (!typed.IsEmpty() && isFree(typed)) return true;
    JOV_MessageBox(window, 10000, typed.IsEmpty() ? texts.nEmptyId : texts.nTakenId);
    return false;
  };
  if (!JOV_VektRenameDialog(request).Run(owner)) return false;
  name = request.sName;
  return true;
}
