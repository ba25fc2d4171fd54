#pragma once

#include "foundation/color.h"
#include "ui/control.h"

/// A button that shows a colour. A click opens the colour picker; when the user has chosen another
/// one there, this reaches the dialog's OnCommand. In a form it is a custom widget of the class
/// JOVNS_NSColorButton, and needs a tool tip that says what the colour is for.
class JOV_ControlColorButton : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_NSColorButton"; }

  void SetColor(const JOV_Color& color);
  const JOV_Color& GetColor() const { return m_Color; }
  /// A locked button doesn't open the picker: the dialog hears of the click itself.
  void SetLocked(bool locked) { m_bLocked = locked; }

 protected:
  void OnCreate() override;

 private:
  void ChooseColor();

  JOV_Color m_Color;
  bool m_bLocked = false;
};
