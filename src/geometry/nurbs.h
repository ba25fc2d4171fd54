#pragma once

#include <array>
#include <vector>

#include "foundation/point.h"

/// The start, the two control points and the end of a cubic curve.
using CubicPoints = std::array<JOV_Point<double>, 4>;

/// A rational B-spline, as drawings from CAD programs have them.
struct NurbsCurve {
  using Point = JOV_Point<double>;
  static constexpr int kHighestDegree = 31;

  std::vector<Point> controlPoints;
  std::vector<double> knots;
  std::vector<double> weights;
  int degree = 3;

  /// Gives every control point a weight: 1 where it has none, or 0.
  void NormalizeWeights();
  /// There are enough points, weights and knots, in rising order. What follows needs that.
  bool IsValid() const;

  /// The knot at which the span of a parameter begins.
  size_t FindSpan(double u) const;
  Point PointInSpan(size_t span, double u) const;
  Point PointAt(double u) const { return PointInSpan(FindSpan(u), u); }
  /// Cubic curves from the first point to the last that stay within the tolerance: one for each
  /// span of a plain spline up to the third degree. None for a curve that isn't valid.
  std::vector<CubicPoints> ToBeziers(double tolerance) const;

 private:
  /// The knot at which the curve ends.
  size_t GetLastKnot() const;
  std::array<double, kHighestDegree + 1> BasisFunctions(size_t span, double u) const;
  void Fit(size_t span, double from, double to, double tolerance, int splits,
           std::vector<CubicPoints>& curves) const;
};

/// The smooth curve through points. It leaves and arrives in the directions given, or without
/// bending where they are (0, 0).
std::vector<CubicPoints> InterpolateSpline(std::vector<JOV_Point<double>> points,
                                           JOV_Point<double> startDirection = {},
                                           JOV_Point<double> endDirection = {});
/// The smooth closed curve through points, the last of which is the first again.
std::vector<CubicPoints> InterpolateClosedSpline(std::vector<JOV_Point<double>> points);
