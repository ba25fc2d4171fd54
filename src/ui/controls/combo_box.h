#pragma once

#include "foundation/string.h"
#include "ui/controls/edit_box.h"

/// A text field with a list of suggestions, on an editable QComboBox. A suggestion that the user
/// picks reaches the dialog's OnCommand, what he types its OnEditEnd.
class JOV_ControlComboBox : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QComboBox"; }

  /// The field: its text or number, and what can be typed.
  JOV_ControlEditBox& GetEdit() { return m_Edit; }
  void SetText(const JOV_String& text) override { m_Edit.SetText(text); }

  void AddString(const JOV_String& text);
  void AddStringById(unsigned stringId) { AddString(JOV_String(stringId)); }
  void AddSeparator();
  void DeleteString(long index);
  void ResetContent();
  long GetCount() const;

  /// Puts a suggestion into the field.
  void SetCurSel(long index);
  /// The suggestion that stands in the field; -1 for any other text.
  long GetCurSel() const;

 protected:
  void OnCreate() override;

 private:
  JOV_ControlEditBox m_Edit;
};
