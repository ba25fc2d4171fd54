#pragma once

#include <optional>
#include <vector>

#include "geometry/bezier_curve.h"

/// A cubic B-spline of the plane, as some drawing formats store their curves.
///
/// It takes at least four control points and four knots more than those, in rising order. The curve
/// runs from the fourth knot to the fourth from the end.
struct BSpline {
  std::vector<JOV_Point<double>> controlPoints;
  std::vector<double> knots;

  /// The point at the parameter u; nothing outside the curve or when the numbers make no spline.
  std::optional<JOV_Point<double>> Evaluate(double u) const;

  /// The same curve as Bézier segments, each starting where the one before ends; none when the
  /// numbers make no spline.
  std::vector<JOV_BezierCurve> ToBeziers() const;
};
