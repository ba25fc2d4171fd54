/*
 * Fits a cubic to a run of points by least squares, with the ends fixed and only the two handles
 * free. Each point is compared with the curve at its parameter, so the parameters, at first shares
 * of the chord length, must be set before a fit. FitWithinTolerance fits, improves the parameters,
 * fits again, and last checks the places between the points.
 */
#include "geometry/cubic_fit.h"

#include <algorithm>
#include <cmath>

#include "geometry/plane.h"

using Point = JOV_Point<double>;

double SetChordLengthParameters(std::span<const Point> points, std::vector<double>& parameters) {
  parameters.assign(points.size(), 0.0);
  for (std::size_t i = 1; i < points.size(); ++i)
    parameters[i] = parameters[i - 1] + GetPointDistance(points[i - 1], points[i]);
  const double length = parameters.empty() ? 0 : parameters.back();
  // A run of no length keeps its zeros. Points at 0, 3 and 4 on a line get 0, 0.75 and 1.
  if (length > 0)
    for (double& parameter : parameters) parameter /= length;
  return length;
}

std::optional<JOV_BezierCurve> FitHandles(std::span<const Point> points,
                                          std::span<const double> parameters) {
  const Point start = points.front(), end = points.back();
  // Sums for two linear equations whose unknowns are the handles, as offsets from the start.
  double c11 = 0, c12 = 0, c22 = 0;
  Point x1, x2;
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const double u = parameters[i], v = 1 - u;
    const double b1 = 3 * u * v * v, b2 = 3 * u * u * v;
    // Measured from the start, so that the place of the run in the drawing costs no digits.
    const Point rest = (points[i] - start) - (end - start) * (u * u * u);
    c11 += b1 * b1;
    c12 += b1 * b2;
    c22 += b2 * b2;
    x1 = x1 + rest * b1;
    x2 = x2 + rest * b2;
  }
  const double determinant = c11 * c22 - c12 * c12;
  // A single inner point gives a determinant of zero, as it can't settle two handles; the negated
  // test also catches NaN.
  if (!(std::abs(determinant) >= 1e-6)) return std::nullopt;
  return JOV_BezierCurve{start, start + (x1 * c22 - x2 * c12) * (1 / determinant),
                         start + (x2 * c11 - x1 * c12) * (1 / determinant), end};
}

double SumSquaredDistances(const JOV_BezierCurve& curve, std::span<const Point> points,
                           std::span<const double> parameters) {
  double sum = 0;
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const Point distance = curve.GetPointAtTFrom(parameters[i]) - points[i];
    sum += Dot(distance, distance);
  }
  return sum;
}

bool KeepsToLines(const JOV_BezierCurve& curve, std::span<const Point> points,
                  std::span<const double> parameters, double tolerance) {
  // A cubic that is close to a line in so many places is so all along.
  for (std::size_t i = 1; i < points.size(); ++i)
    for (double part : {0.25, 0.5, 0.75}) {
      const double t = std::lerp(parameters[i - 1], parameters[i], part);
      const Point between = curve.GetPointAtTFrom(t);
      if (!(GetPointSegmentDistance(between, points[i - 1], points[i]) <= tolerance)) return false;
    }
  return true;
}

std::optional<JOV_BezierCurve> FitWithinTolerance(std::span<const Point> points,
                                                  std::span<double> parameters, double tolerance,
                                                  CurveError error) {
  const auto first = FitHandles(points, parameters);
  if (!first) return std::nullopt;
  const double firstError = error(*first, points, parameters);
  if (!(firstError < tolerance * tolerance)) return std::nullopt;

  // In place, so the caller's parameters change. The one before, already moved, is the lower
  // limit, which keeps them in ascending order.
  for (std::size_t i = 1; i + 1 < points.size(); ++i)
    parameters[i] =
        std::clamp(first->NewtonRefine(points[i], parameters[i]), parameters[i - 1], 1.0);
  const auto second = FitHandles(points, parameters);
  const auto& best = second && error(*second, points, parameters) < firstError ? second : first;
  if (!KeepsToLines(*best, points, parameters, tolerance)) return std::nullopt;
  return best;
}

JOV_BezierCurve FitThreePoints(std::span<const Point> points) {
  // For (0, 0), (3, 3) and (6, 0) the handles are (1, 1) and (5, 1); the curve rises to 0.75 and
  // doesn't pass through the middle point.
  return {points[0], Interpolate(points[0], points[1], 1.0 / 3),
          Interpolate(points[2], points[1], 1.0 / 3), points[2]};
}
