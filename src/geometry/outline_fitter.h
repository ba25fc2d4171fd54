#pragma once

#include <span>
#include <vector>

#include "geometry/bezier_curve.h"

/// How closely polygons follow the curves that they are made from, for FitOutline to find these
/// again.
inline constexpr double kPolygonTolerance = 0.01;

/// A line, of which the ends alone count, or a curve.
struct OutlineSegment {
  JOV_BezierCurve curve;
  bool bStraight = false;
};

/// Gives a flattened outline its curves back: corners stay sharp, long edges stay lines, and what
/// lies between becomes few curves that join without a kink, all within the tolerance. A closed
/// outline may start anew at one of its corners.
std::vector<OutlineSegment> FitOutline(std::span<const JOV_Point<double>> points, bool bClosed,
                                       double tolerance);
