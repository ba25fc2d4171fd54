#pragma once

#include "ui/control.h"

/// A push button. Its clicks, like those of all buttons, reach the dialog's OnCommand.
class JOV_ControlButton : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QPushButton"; }

  void SetText(const JOV_String& text) override;
  /// Shows the program's picture of this name.
  void SetImage(const char* name);
};

/// A button that stays pressed until the next click.
class JOV_ControlButtonSticky : public JOV_ControlButton {
 public:
  using JOV_ControlButton::JOV_ControlButton;

  virtual void SetCheck(bool check);
  virtual bool GetCheck() const;
  void Toggle() { SetCheck(!GetCheck()); }

 protected:
  void OnCreate() override;
};

class JOV_ControlCheckBox : public JOV_ControlButtonSticky {
 public:
  using JOV_ControlButtonSticky::JOV_ControlButtonSticky;
  const char* GetViewClass() const override { return "QCheckBox"; }

  enum State : int { kOff = 0, kOn = 1, kMixed = 2 };
  /// Mixed is for several objects that differ; the user's first click ends it.
  void SetCheckState(int state);
  int GetCheckState() const;
  void SetCheck(bool check) override { SetCheckState(check ? kOn : kOff); }
  bool GetCheck() const override { return GetCheckState() == kOn; }

 protected:
  void OnCreate() override;
};

/// One of several choices: checking it unchecks the others in the same group box or pane.
class JOV_ControlRadioButton : public JOV_ControlButtonSticky {
 public:
  using JOV_ControlButtonSticky::JOV_ControlButtonSticky;
  const char* GetViewClass() const override { return "QRadioButton"; }
};
