#pragma once

#include "ui/control.h"

/// A text of several lines, such as the notes of a project. While it is disabled its text can't be
/// changed, but still be scrolled.
class JOV_ControlTextViewBox : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QPlainTextEdit"; }

  void SetText(const JOV_String& text) override;
  void ClearText() { SetText({}); }
  JOV_String GetText() const;

 private:
  void OnCreate() override;
};
