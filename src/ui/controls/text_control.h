#pragma once

#include "ui/control.h"

/// What labels and text fields have in common: other forms of SetText.
class JOV_TextControl : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;

  void ClearText() { SetText({}); }
  /// printf's rules.
  void FormatText(const char* format, ...) __attribute__((format(printf, 2, 3)));
  virtual void SetInt(long value);
  /// With so many decimals, and blanks in front up to the width.
  virtual void SetDouble(double value, int decimals = 6, int width = 0);
};
