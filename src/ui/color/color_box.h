#pragma once

#include "ui/drawn_control.h"

/// A swatch that the user can click, which reaches the dialog's OnCommand. Among boxes side by side
/// the arrow keys move, and the space bar clicks.
class JOV_ControlColorPickerColorBox : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  void SetColor(const JOV_Color& color);
  const JOV_Color& GetColor() const { return m_Color; }

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 private:
  JOV_Color m_Color;
};

/// One that can be marked as the place that the next colour to keep goes to.
class JOV_ControlColorPickerColorBoxCustom : public JOV_ControlColorPickerColorBox {
 public:
  using JOV_ControlColorPickerColorBox::JOV_ControlColorPickerColorBox;

  void SetSelected(bool selected);

  void Render(JOV_GfxContext2d& context) override;

 private:
  bool m_bSelected = false;
};

/// The id of one of several numbered boxes: 'uC07' for 'uC00' and 7.
constexpr long NumberedId(long first, long number) {
  return first + (number / 10 << 8) + number % 10;
}
