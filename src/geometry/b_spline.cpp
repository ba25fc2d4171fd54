#include "geometry/b_spline.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

constexpr std::size_t kDegree = 3;

/// Knots come from files in single precision: so close together they are one knot.
bool IsSameKnot(double a, double b) {
  return std::abs(a - b) <= std::max(1e-7, 1e-5 * std::max(std::abs(a), std::abs(b)));
}

/// The knots with those that count as one made equal; empty when the numbers make no spline.
std::vector<double> CleanKnots(const BSpline& spline) {
  if (spline.controlPoints.size() <= kDegree ||
      spline.knots.size() != spline.controlPoints.size() + kDegree + 1)
    return {};
  for (Point point : spline.controlPoints)
    if (!std::isfinite(point.x) || !std::isfinite(point.y)) return {};

  std::vector<double> knots = spline.knots;
  for (std::size_t i = 0; i < knots.size(); ++i) {
    if (!std::isfinite(knots[i])) return {};
    if (i > 0 && IsSameKnot(knots[i - 1], knots[i])) knots[i] = knots[i - 1];
    if (i > 0 && knots[i] < knots[i - 1]) return {};
    // A knot repeated more often than the curve has degrees of freedom tears it apart.
    if (i > kDegree && knots[i] == knots[i - kDegree - 1]) return {};
  }
  return knots;
}

/// The spline's polar form on the span after a knot. With the same value three times it is the
/// point of the curve there; with the two ends of the span in turn it gives the span's Bézier
/// points.
Point Blossom(const BSpline& spline, const std::vector<double>& knots, std::size_t span,
              std::array<double, kDegree> values) {
  std::array<Point, kDegree + 1> points;
  std::copy_n(spline.controlPoints.begin() + (span - kDegree), kDegree + 1, points.begin());
  for (std::size_t round = 1; round <= kDegree; ++round)
    for (std::size_t i = kDegree; i >= round; --i) {
      const double from = knots[span - kDegree + i], to = knots[span + 1 + i - round];
      points[i] = Interpolate(points[i - 1], points[i], (values[round - 1] - from) / (to - from));
    }
  return points[kDegree];
}

}  // namespace

std::optional<Point> BSpline::Evaluate(double u) const {
  const std::vector<double> cleaned = CleanKnots(*this);
  if (cleaned.empty()) return std::nullopt;
  const auto first = cleaned.begin() + kDegree, last = cleaned.end() - (kDegree + 1);
  if (!(u >= *first && u <= *last) || *first == *last) return std::nullopt;
  // The span that holds u; the end of the curve belongs to the last one.
  const auto next = u < *last ? std::upper_bound(first, last, u) : std::lower_bound(first, last, u);
  return Blossom(*this, cleaned, next - cleaned.begin() - 1, {u, u, u});
}

std::vector<JOV_BezierCurve> BSpline::ToBeziers() const {
  std::vector<JOV_BezierCurve> curves;
  const std::vector<double> cleaned = CleanKnots(*this);
  for (std::size_t span = kDegree; span + kDegree + 1 < cleaned.size(); ++span) {
    const double a = cleaned[span], b = cleaned[span + 1];
    if (a == b) continue;
    curves.push_back(
        {Blossom(*this, cleaned, span, {a, a, a}), Blossom(*this, cleaned, span, {a, a, b}),
         Blossom(*this, cleaned, span, {a, b, b}), Blossom(*this, cleaned, span, {b, b, b})});
    if (curves.size() > 1) curves.back().start = curves[curves.size() - 2].end;
  }
  return curves;
}
