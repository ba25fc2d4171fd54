#pragma once

#include "foundation/string.h"
#include "ui/control.h"

/// A row of joined buttons of which one is pressed, as for the choice between a list and icons, on
/// a JOVNS_NSSegmentedControl. The user's choice reaches the dialog's OnCommand.
class JOV_ControlSegmentedView : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_NSSegmentedControl"; }

  /// Gives a segment its picture and the words for it, making it when it is the next one.
  void SetSegmentImage(long segment, const char* image, const JOV_String& toolTip);

  /// The first one until another is chosen.
  long GetSelectedSegment() const;
  void SetSelectedSegment(long segment);

 protected:
  void OnCreate() override;
};
