#pragma once

#include "foundation/color.h"
#include "imaging/image.h"
#include "ui/control.h"

/// Shows a picture, in the middle and shrunk to fit, or a plain colour. In a form it is a custom
/// widget of the class JOVNS_ControlImage.
class JOV_ControlImage : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_ControlImage"; }

  /// A small picture grows to the size of the well when `enlarge` is set.
  void SetImage(const JOV_Image& image, bool enlarge = false);
  void FillColor(const JOV_Color& color);
  /// What shows around a picture; the window does by default.
  void SetBackgroundColor(const JOV_Color& color);
};
