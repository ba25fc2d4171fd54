#pragma once

#include <optional>

#include "foundation/color.h"
#include "foundation/point.h"
#include "foundation/rect.h"

/// How objects become a picture. Lengths are inches.
struct JOV_VektRenderSettings {
  double resolution = 96;  // pixels to the inch
  bool transparent = false;
  JOV_Color backgroundColor = JOV_Color::kWhite;

  /// The picture shows the page, or of it the area, or with `crop` the objects and a border.
  std::optional<JOV_Rect<double>> area;
  bool crop = false;
  JOV_Point<double> border;

  bool shadow = false;
  bool shadowPerLayer = false;  // each object casts its own, also onto those below it
  JOV_Color shadowColor = JOV_Color::kBlack;
  JOV_Point<double> shadowOffset{0.5, 0.1};
  double shadowOpacity = 0.5;
  double shadowBlur = 5;  // standard deviation, in pixels
};
