/*
 * Evaluates rational B-splines, rewrites them as cubic curves and lays smooth splines through
 * points. ToBeziers walks the spans between knots and has Fit halve each until a cubic follows it,
 * with points from PointInSpan and BasisFunctions. NormalizeWeights has to run first where weights
 * may be absent, since IsValid wants one for each control point. The closed interpolation unrolls
 * its ring of points and hands it to the open one.
 */
#include "geometry/nurbs.h"

#include "geometry/plane.h"

void NurbsCurve::NormalizeWeights() {
  weights.resize(controlPoints.size());
  std::ranges::replace(weights, 0.0, 1.0);
}

// The subtraction wraps around when there are too few knots, so IsValid compares the sizes before
// it calls this.
size_t NurbsCurve::GetLastKnot() const {
  return std::min(controlPoints.size(), knots.size() - size_t(degree) - 1);
}

bool NurbsCurve::IsValid() const {
  const size_t order = size_t(degree) + 1;
  return degree >= 1 && degree <= kHighestDegree && controlPoints.size() >= order &&
         knots.size() >= 2 * order && weights.size() == controlPoints.size() &&
         std::ranges::is_sorted(knots) && knots[degree] < knots[GetLastKnot()];
}

size_t NurbsCurve::FindSpan(double u) const {
  const auto first = knots.begin() + degree, last = knots.begin() + GetLastKnot();
  // At the end or beyond it, lower_bound steps back over repeated end knots to the last span that
  // isn't empty. With knots 0 0 0 0 1 1 1 1 and degree 3, both u = 0 and u = 1 give span 3.
  const auto end = u < *last ? std::upper_bound(first, last, std::max(u, *first))
                             : std::lower_bound(first, last, *last);
  return size_t(end - knots.begin()) - 1;
}

std::array<double, NurbsCurve::kHighestDegree + 1> NurbsCurve::BasisFunctions(size_t span,
                                                                              double u) const {
  std::array<double, kHighestDegree + 1> basis = {1};
  for (size_t j = 1; j <= size_t(degree); ++j) {
    double saved = 0;
    for (size_t r = 0; r < j; ++r) {
      // Added up, the two cover at least the span itself, so the division works for a span that
      // isn't empty. Knots 0 0 1 1, degree 1, span 1 and u = 0.25 give 0.75 and 0.25.
      const double right = knots[span + r + 1] - u, left = u - knots[span + 1 + r - j];
      const double share = basis[r] / (right + left);
      basis[r] = saved + right * share;
      saved = left * share;
    }
    basis[j] = saved;
  }
  return basis;
}

NurbsCurve::Point NurbsCurve::PointInSpan(size_t span, double u) const {
  const auto basis = BasisFunctions(span, u);
  Point sum;
  double total = 0;
  for (size_t k = 0, at = span - size_t(degree); at <= span; ++k, ++at) {
    sum = sum + controlPoints[at] * (weights[at] * basis[k]);
    total += weights[at] * basis[k];
  }
  return sum * (1 / total);
}

void NurbsCurve::Fit(size_t span, double from, double to, double tolerance, int splits,
                     std::vector<CubicPoints>& curves) const {
  const auto at = [&](double t) { return PointInSpan(span, from + (to - from) * t); };
  // The cubic that has four points in common with the piece.
  const Point a = at(0), b = at(1.0 / 3), c = at(2.0 / 3), d = at(1);
  const CubicPoints curve = {a, (b * 18 - a * 5 - c * 9 + d * 2) * (1.0 / 6),
                             (c * 18 - d * 5 - b * 9 + a * 2) * (1.0 / 6), d};
  // The curve meets the piece at 0, 1/3, 2/3 and 1, so one place in each gap between them is
  // compared.
  const auto strays = [&](double t) {
    const double s = 1 - t;
    const Point point = curve[0] * (s * s * s) + curve[1] * (3 * s * s * t) +
                        curve[2] * (3 * s * t * t) + curve[3] * (t * t * t);
    return GetPointDistance(point, at(t)) > tolerance;
  };
  // Eight splits bound a span to 256 curves; the last ones are kept even if they stray.
  if (splits == 0 || !(strays(0.13) || strays(0.5) || strays(0.87))) return curves.push_back(curve);
  Fit(span, from, (from + to) / 2, tolerance, splits - 1, curves);
  Fit(span, (from + to) / 2, to, tolerance, splits - 1, curves);
}

std::vector<CubicPoints> NurbsCurve::ToBeziers(double tolerance) const {
  constexpr size_t kPlenty = 100'000;  // curves, after which spans are no longer divided
  std::vector<CubicPoints> curves;
  if (!IsValid()) return curves;
  for (size_t span = size_t(degree); span < GetLastKnot(); ++span)
    if (knots[span] < knots[span + 1])
      Fit(span, knots[span], knots[span + 1], tolerance, curves.size() < kPlenty ? 8 : 0, curves);
  return curves;
}

namespace {

/// Leaves out what repeats the point before it, but for the last digits. A curve would turn there.
void LeaveOutRepeats(std::vector<JOV_Point<double>>& points) {
  double reach = 0;
  for (const auto& point : points) reach = std::max(reach, GetPointDistance(points[0], point));
  const auto repeats = [reach](auto a, auto b) { return GetPointDistance(a, b) <= reach * 1e-6; };
  points.erase(std::unique(points.begin(), points.end(), repeats), points.end());
}

}  // namespace

std::vector<CubicPoints> InterpolateSpline(std::vector<JOV_Point<double>> points,
                                           JOV_Point<double> startDirection,
                                           JOV_Point<double> endDirection) {
  using Point = JOV_Point<double>;
  LeaveOutRepeats(points);
  if (points.size() < 2) return {};
  const size_t last = points.size() - 1;
  const auto chord = [&](size_t i) { return GetPointDistance(points[i], points[i + 1]); };
  const auto way = [&](size_t i) { return Unit(points[i + 1] - points[i]); };

  // An equation for the tangent at each point, in which only its neighbours' appear: each is rid of
  // the one before as it is set up, and then they are solved from the end.
  std::vector<double> ofNext(points.size());
  std::vector<Point> tangents(points.size());
  for (size_t i = 0; i <= last; ++i) {
    // Each neighbour's tangent is weighted with the chord on the other side; the weights 0 and 1
    // at the ends give the equation of an end that doesn't bend.
    const double before = i == 0 ? 0 : i == last ? 1 : chord(i);
    const double after = i == last ? 0 : i == 0 ? 1 : chord(i - 1);
    const Point given = i == 0 ? startDirection : i == last ? endDirection : Point();
    // ofNext stays 0 here, so solving from the end leaves a given direction alone.
    if (given != Point()) {
      tangents[i] = Unit(given);
      continue;
    }
    const size_t previous = i - (i > 0);
    const Point sum = (way(previous) * before + way(std::min(i, last - 1)) * after) * 3;
    const double own = 2 * (before + after) - before * ofNext[previous];
    tangents[i] = (sum - tangents[previous] * before) * (1 / own);
    ofNext[i] = after / own;
  }
  std::vector<CubicPoints> curves(last);
  // The tangent at i + 1 is final by now. For the points (0, 0) and (3, 0) the first pass leaves
  // 1.5 and 1 in x; this one makes the first 1.5 - 1 * 0.5 = 1.
  for (size_t i = last; i-- > 0;) {
    tangents[i] = tangents[i] - tangents[i + 1] * ofNext[i];
    curves[i] = {points[i], points[i] + tangents[i] * (chord(i) / 3),
                 points[i + 1] - tangents[i + 1] * (chord(i) / 3), points[i + 1]};
  }
  return curves;
}

std::vector<CubicPoints> InterpolateClosedSpline(std::vector<JOV_Point<double>> points) {
  // So many points away, the ends of a curve no longer shape it.
  constexpr size_t kBeyond = 16;
  LeaveOutRepeats(points);
  if (points.size() < 3) return {};
  points.pop_back();
  const size_t count = points.size();
  std::vector<JOV_Point<double>> around;
  // Starts 16 points before points[0], counted around the ring, and ends 16 after its return, so
  // cutting 16 curves off both ends leaves one curve for each point.
  for (size_t i = 0; i <= count + 2 * kBeyond; ++i)
    around.push_back(points[(i + (count - 1) * kBeyond) % count]);
  const std::vector<CubicPoints> curves = InterpolateSpline(std::move(around));
  return {curves.begin() + kBeyond, curves.end() - kBeyond};
}
