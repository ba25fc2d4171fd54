/*
 * Fits a chain of cubic curves to a stroke by least squares and splits it where one curve is not
 * enough. FitPoints keeps the open parts on a stack; for each, FitHandleLengths finds a curve and
 * FindWorstPoint the point it misses by most. A near miss is refined by moving the parameters and
 * fitting again. Otherwise the part is split at that point, and both halves get the same tangent
 * there, so the path stays smooth. Distances are compared squared, as the error is.
 */
#include "geometry/freehand_fitter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "geometry/cubic_fit.h"
#include "geometry/plane.h"

// After Philip J. Schneider, "An Algorithm for Automatically Fitting Digitized Curves".

namespace {

using Point = JOV_Point<double>;

/// A part of the stroke and the directions, into the part, of the curve at its ends.
struct Part {
  std::size_t first;
  std::size_t last;
  Point startDirection;
  Point endDirection;
};

struct WorstPoint {
  double squaredDistance = 0;
  // Counted within the run, not within the whole stroke.
  std::size_t index = 0;
};

/// The curve with these directions at its ends whose handles have the lengths that bring it closest
/// to the points. They are never longer than the run of points: points close together can ask for
/// a curve that passes them far out on its way.
JOV_BezierCurve FitHandleLengths(std::span<const Point> points, std::span<const double> parameters,
                                 double runLength, Point startDirection, Point endDirection) {
  const Point start = points.front(), end = points.back();
  double c11 = 0, c12 = 0, c22 = 0, x1 = 0, x2 = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const double u = parameters[i], v = 1 - u;
    const double b1 = 3 * u * v * v, b2 = 3 * u * u * v;
    const Point a1 = startDirection * b1, a2 = endDirection * b2;
    // What the handles have to make up for: the point less the share of the curve that its two
    // ends already fix.
    const Point rest = (points[i] - start) - (end - start) * (b2 + u * u * u);
    c11 += Dot(a1, a1);
    c12 += Dot(a1, a2);
    c22 += Dot(a2, a2);
    x1 += Dot(a1, rest);
    x2 += Dot(a2, rest);
  }
  // Cramer's rule for the two normal equations. In a run of two points the parameters are 0 and 1,
  // where b1 and b2 vanish, so the determinant is 0 and both handles become a third of the chord:
  // 3 for a distance of 9.
  const double determinant = c11 * c22 - c12 * c12;
  double startLength = determinant != 0 ? (x1 * c22 - x2 * c12) / determinant : 0;
  double endLength = determinant != 0 ? (c11 * x2 - c12 * x1) / determinant : 0;
  const double distance = GetPointDistance(start, end);
  const auto isSensible = [&](double length) {
    return length >= 1e-6 * distance && length <= runLength;
  };
  if (!isSensible(startLength) || !isSensible(endLength)) startLength = endLength = distance / 3;
  return {start, start + startDirection * startLength, end + endDirection * endLength, end};
}

WorstPoint FindWorstPoint(const JOV_BezierCurve& curve, std::span<const Point> points,
                          std::span<const double> parameters) {
  WorstPoint worst;
  // The curve passes through its ends, so they are not measured and never become a split.
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const Point distance = curve.GetPointAtTFrom(parameters[i]) - points[i];
    double squaredDistance = Dot(distance, distance);
    // NaN compares false with everything, so it would let a broken curve pass as a good one.
    if (std::isnan(squaredDistance)) squaredDistance = std::numeric_limits<double>::infinity();
    if (squaredDistance >= worst.squaredDistance) worst = {squaredDistance, i};
  }
  return worst;
}

}  // namespace

CurvePath FreehandFitter::FitPoints(std::span<const Point> stroke, double error, bool bLoop) {
  std::vector<Point> points;
  for (Point point : stroke)
    if (std::isfinite(point.x) && std::isfinite(point.y) &&
        (points.empty() || !(point == points.back())))
      points.push_back(point);

  CurvePath path;
  if (points.empty()) return path;
  path.MoveTo(points.front().x, points.front().y);
  if (points.size() < 2) return path;

  const std::size_t last = points.size() - 1;
  // On a loop the last point lies on the first, so the tangent there is taken across the seam,
  // from the last point but one to the second.
  const std::size_t beforeStart = bLoop ? last - 1 : 0, afterEnd = bLoop ? 1 : last;
  std::vector<Part> open{
      {0, last, Unit(points[1] - points[beforeStart]), Unit(points[last - 1] - points[afterEnd])}};
  std::vector<double> parameters;
  while (!open.empty()) {
    const Part part = open.back();
    open.pop_back();
    const auto run = std::span(points).subspan(part.first, part.last - part.first + 1);
    const double length = SetChordLengthParameters(run, parameters);
    const auto fit = [&] {
      return FitHandleLengths(run, parameters, length, part.startDirection, part.endDirection);
    };
    JOV_BezierCurve curve = fit();
    WorstPoint worst = FindWorstPoint(curve, run, parameters);
    // With an error of 4, a squared distance from 4 up to 16 is worth refining; a larger one is
    // split at once.
    const int rounds = worst.squaredDistance < error * error ? 20 : 0;
    for (int round = 0; round < rounds && worst.squaredDistance >= error; ++round) {
      for (std::size_t i = 0; i < run.size(); ++i)
        parameters[i] = std::clamp(curve.NewtonRefine(run[i], parameters[i]), 0.0, 1.0);
      curve = fit();
      worst = FindWorstPoint(curve, run, parameters);
    }
    if (run.size() == 2 || worst.squaredDistance < error) {
      path.CubicTo(curve);
      continue;
    }
    // An inner point of the run, so each half is shorter than the run yet has at least two points,
    // which brings the splitting to an end.
    const std::size_t split = part.first + worst.index;
    const Point direction = Unit(points[split - 1] - points[split + 1]);
    // The later half goes in first, so that the earlier one is taken next and the curves join the
    // path in order.
    open.push_back({split, part.last, direction * -1, part.endDirection});
    open.push_back({part.first, split, part.startDirection, direction});
  }
  return path;
}
