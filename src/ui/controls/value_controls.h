#pragma once

#include "ui/control.h"

/// Two arrows on their own; their clicks reach the dialog's OnSpin. A text field gets its arrows
/// from JOV_ControlEditBox::AttachSpinner instead.
class JOV_ControlStepper : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_EditNSStepper"; }
};

/// What slider and progress bar have in common: a whole number within a range.
class JOV_RangeControl : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;

  void SetRange(long min, long max);
  void GetRange(long& min, long& max) const;
  void SetPos(long pos);
  long GetPos() const;
};

/// Its moves reach the dialog's OnCommand.
class JOV_ControlSlider : public JOV_RangeControl {
 public:
  using JOV_RangeControl::JOV_RangeControl;
  const char* GetViewClass() const override { return "QSlider"; }

  /// Moves it and answers the new position.
  long Step(long delta);
};

class JOV_ControlProgressBar : public JOV_RangeControl {
 public:
  using JOV_RangeControl::JOV_RangeControl;
  const char* GetViewClass() const override { return "QProgressBar"; }

  void StepIt() { SetPos(GetPos() + 1); }
  void SetPosToMax();
  /// An empty range, 0 to 0, shows that something goes on and not how far it is.
  using JOV_RangeControl::SetRange;
};
