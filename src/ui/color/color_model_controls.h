#pragma once

#include "ui/drawn_control.h"

/// A colour as hue in degrees, saturation and value.
struct JOV_ColorHsv {
  double hue = 0;
  double saturation = 0;
  double value = 0;
};

/// All hues from top to bottom. The user's choice reaches the dialog's OnCommand.
class JOV_ControlColorPickerModelBar : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  void SetHue(double hue);
  double GetHue() const { return m_dHue; }

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 private:
  void Choose(double hue);

  double m_dHue = 0;
};

/// All colours of one hue: saturated at the right, bright at the top. The user's choice reaches the
/// dialog's OnCommand.
class JOV_ControlColorPickerModelMap : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  void SetColor(const JOV_ColorHsv& color);
  const JOV_ColorHsv& GetColor() const { return m_Color; }

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 private:
  void Choose(double saturation, double value);

  JOV_ColorHsv m_Color;
};
