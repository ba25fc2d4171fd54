/*
 * Covers the points run by run from the start, looking for a long run that one curve can follow
 * within the tolerance. FindLongestWindow picks the length by trying runs, and a try that fits
 * leaves its curve behind for the path. Runs that are straight, or too short to try, become lines.
 */
#include "geometry/curve_fitter.h"

#include "geometry/cubic_fit.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// A run whose points all lie this close together along the way is a line.
constexpr double kShortestCurve = 1e-4;

/// Long runs are judged by the sum over their points, short ones by the mean along the way, the
/// places between the points included.
double RunError(const JOV_BezierCurve& curve, std::span<const Point> points,
                std::span<const double> parameters) {
  if (points.size() > 20) return SumSquaredDistances(curve, points, parameters);
  const auto squaredDistance = [&](double t, Point point) {
    const Point distance = curve.GetPointAtTFrom(t) - point;
    return Dot(distance, distance);
  };
  double error = 0;
  double previous = 0;
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const double between = squaredDistance((parameters[i - 1] + parameters[i]) / 2,
                                           Interpolate(points[i - 1], points[i], 0.5));
    const double at = squaredDistance(parameters[i], points[i]);
    // Weighted by its share of the way, so the sum compares with a squared distance however the
    // points are spaced.
    error += (previous + between + at) / 3 * (parameters[i] - parameters[i - 1]);
    previous = at;
  }
  return error;
}

}  // namespace

CurvePath CurveFitter::FitPoints(std::span<const Point> points, double tolerance) {
  CurvePath path;
  if (points.size() < 2) return path;
  path.MoveTo(points.front().x, points.front().y);
  std::vector<double> parameters;
  for (std::span<const Point> rest = points; rest.size() > 1;) {
    std::optional<JOV_BezierCurve> curve;
    const auto fits = [&](std::size_t count) {
      const std::span<const Point> run = rest.first(count);
      if (SetChordLengthParameters(run, parameters) < kShortestCurve) return true;
      const auto longer = points.size() == 3
                              ? FitThreePoints(run)
                              : FitWithinTolerance(run, parameters, tolerance, RunError);
      // Accepted runs only grow, so the curve kept last is that of the run chosen; a failed try
      // leaves it alone.
      if (longer) curve = longer;
      return longer.has_value();
    };
    // The last point of a run is also the first of the next, hence the one less; a run of two
    // still moves on by one.
    rest = rest.subspan(FindLongestWindow(2, rest.size(), 64, fits) - 1);
    if (curve && !curve->IsFlat(kStraight))
      path.CubicTo(*curve);
    else
      path.LineTo(rest.front().x, rest.front().y);
  }
  return path;
}
