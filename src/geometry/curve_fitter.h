#pragma once

#include <span>

#include "geometry/engine/curve_path.h"

/// Turns a dense run of points into few curves and straight lines.
namespace CurveFitter {

/// The path along the points, within the tolerance of them; empty for fewer than two points. Three
/// points alone make one curve that bends towards the middle one.
CurvePath FitPoints(std::span<const JOV_Point<double>> points, double tolerance);

}  // namespace CurveFitter
