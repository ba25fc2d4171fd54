/*
 * Measures, cuts and searches cubic Bézier segments. Points, tangents, splits and the Newton step
 * come from one de Casteljau Division, while lengths come from walking a fixed number of straight
 * chords. Bounds, line crossings and the nearest point are each turned into a polynomial given by
 * its Bézier coefficients, whose zeros FindUnitRoots supplies. Walking from the end is done by
 * working on the reversed curve.
 */
#include "geometry/bezier_curve.h"

#include <algorithm>
#include <cmath>

#include "geometry/plane.h"
#include "geometry/unit_roots.h"

namespace {

using Point = JOV_Point<double>;

// ComputeLength and FindTAtLength walk the same chords, so that a length measured by one fits the
// other.
constexpr int kChords = 50;

/// The points that halving by de Casteljau's rule passes through at t.
struct Division {
  Point first1, middle, last1;
  Point first2, last2;
  Point point;

  // Members are initialised in the order of their declaration and the later ones read the earlier,
  // so the declarations must keep this order.
  Division(const JOV_BezierCurve& curve, double t)
      : first1(Interpolate(curve.start, curve.control1, t)),
        middle(Interpolate(curve.control1, curve.control2, t)),
        last1(Interpolate(curve.control2, curve.end, t)),
        first2(Interpolate(first1, middle, t)),
        last2(Interpolate(middle, last1, t)),
        point(Interpolate(first2, last2, t)) {}
};

/// Calls `visit` with the length of each chord.
template <class Visit>
void VisitChords(const JOV_BezierCurve& curve, Visit&& visit) {
  const auto& [p0, p1, p2, p3] = curve;
  // The curve as p0 + a t + b t² + c t³, so that each of the points takes only a few
  // multiplications.
  const Point a = (p1 - p0) * 3, b = (p0 - p1 * 2 + p2) * 3, c = p3 - p0 + (p1 - p2) * 3;
  Point previous = p0;
  for (int chord = 1; chord <= kChords; ++chord) {
    const double t = double(chord) / kChords;
    const Point point = p0 + (a + (b + c * t) * t) * t;
    visit(std::sqrt(Dot(point - previous, point - previous)));
    previous = point;
  }
}

double Largest(std::initializer_list<Point> points) {
  double largest = 0;
  for (Point p : points) largest = std::max({largest, std::abs(p.x), std::abs(p.y)});
  return largest;
}

}  // namespace

double JOV_BezierCurve::ComputeLength() const {
  double length = 0;
  VisitChords(*this, [&](double chord) { length += chord; });
  return length;
}

// Walks to the chord that passes the length and interpolates within it. With chords of 2 each and
// a length of 5, the third chord starts at 4, so t is (2 + 0.5) / 50 = 0.05.
std::optional<double> JOV_BezierCurve::FindTAtLength(double length, bool fromEnd) const {
  std::optional<double> t;
  double walked = 0, chords = 0;
  VisitChords(fromEnd ? Reversed() : *this, [&](double chord) {
    // The walk cannot be stopped, so the test of t keeps the first hit. A negative length gives 0.
    if (!t && walked + chord > length)
      t = (chords + std::max(0.0, (length - walked) / chord)) / kChords;
    walked += chord;
    ++chords;
  });
  return t;
}

Point JOV_BezierCurve::GetPointAtTFrom(double t, bool fromEnd) const {
  return Division(fromEnd ? Reversed() : *this, t).point;
}

JOV_BezierCurve::PointAndTangent JOV_BezierCurve::GetPointAndTangent(double t, bool fromEnd) const {
  const Division at(fromEnd ? Reversed() : *this, t);
  // Three times this difference is the derivative. With fromEnd it points the way the curve is
  // walked, towards its start.
  return {at.point, (at.last2 - at.first2) * 3};
}

std::pair<JOV_BezierCurve, JOV_BezierCurve> JOV_BezierCurve::Split(double t) const {
  const Division at(*this, t);
  // Both parts get the very same dividing point, so they join without a gap.
  return {{start, at.first1, at.first2, at.point}, {at.point, at.last2, at.last1, end}};
}

std::array<JOV_BezierCurve, 3> JOV_BezierCurve::GetSegment(double t0, double t1) const {
  const auto [upToT1, after] = Split(t1);
  // t0 counts along the whole curve and is rescaled to the part up to t1: 0.25 and 0.5 cut that
  // part at 0.5. For t1 = 0 the quotient would be 0 / 0.
  const auto [before, middle] = upToT1.Split(t1 > 0 ? t0 / t1 : 0);
  return {before, middle, after};
}

JOV_Rect<double> JOV_BezierCurve::GetBounds() const {
  JOV_Rect<double> bounds = BoxBetween(start, end);
  const auto include = [&](double t) { bounds = Enclose(bounds, GetPointAtTFrom(t)); };
  // The derivative's coefficients without their factor 3, which moves no zero. Heights 0, 3, 3, 0
  // give 3, 0, -3: the curve turns at t = 0.5, and the box reaches 2.25 instead of 3.
  const Point d0 = control1 - start, d1 = control2 - control1, d2 = end - control2;
  // Between control points that stay within its ends' box, so does the curve.
  const auto [left, top, right, bottom] = bounds;
  if (std::min(control1.x, control2.x) < left || std::max(control1.x, control2.x) > right)
    for (double t : FindUnitRoots(std::array{d0.x, d1.x, d2.x})) include(t);
  if (std::min(control1.y, control2.y) < top || std::max(control1.y, control2.y) > bottom)
    for (double t : FindUnitRoots(std::array{d0.y, d1.y, d2.y})) include(t);
  return bounds;
}

bool JOV_BezierCurve::IsFlat(double tolerance) const {
  return GetPointSegmentDistance(control1, start, end) <= tolerance &&
         GetPointSegmentDistance(control2, start, end) <= tolerance;
}

std::vector<JOV_BezierCurve::Place> JOV_BezierCurve::IntersectLine(Point a, Point b) const {
  std::vector<Place> places;
  const Point along = Unit(b - a);
  const double length = GetPointDistance(a, b);
  // The control points' signed distances from the endless line are the coefficients of the curve's
  // own distance from it, so the zeros are the crossings.
  const std::array distances{Cross(along, start - a), Cross(along, control1 - a),
                             Cross(along, control2 - a), Cross(along, end - a)};
  // A curve that runs along the line has no single places where it meets it.
  const double noise = 1e-12 * Largest({start, control1, control2, end, a, b});
  if (!(length > 0) ||
      std::ranges::all_of(distances, [&](double d) { return std::abs(d) <= noise; }))
    return places;

  // Where the segment begins or ends on the curve, rounding must not lose the place.
  const double slack = std::max(noise, 1e-9 * length);
  for (double t : FindUnitRoots(distances)) {
    const Point point = GetPointAtTFrom(t);
    // The zeros belong to the endless line; only those between a and b count.
    const double position = Dot(along, point - a);
    if (position >= -slack && position <= length + slack) places.push_back({point, t});
  }
  return places;
}

JOV_BezierCurve::Place JOV_BezierCurve::GetNearestPoint(Point point) const {
  // Seen from the point and brought to a common size, so that no product of coordinates overflows.
  std::array<Point, 4> p{start - point, control1 - point, control2 - point, end - point};
  const double size = Largest({p[0], p[1], p[2], p[3]});
  if (!(size > 0) || !std::isfinite(size)) return {start, 0};
  for (Point& q : p) q = {q.x / size, q.y / size};
  const std::array<Point, 3> d{p[1] - p[0], p[2] - p[1], p[3] - p[2]};

  // The curve is nearest at an end or where it runs across the line to the point: where the product
  // of its place and its derivative, a polynomial of the fifth degree, is zero.
  const std::array product{Dot(p[0], d[0]),
                           0.4 * Dot(p[0], d[1]) + 0.6 * Dot(p[1], d[0]),
                           0.1 * Dot(p[0], d[2]) + 0.6 * Dot(p[1], d[1]) + 0.3 * Dot(p[2], d[0]),
                           0.3 * Dot(p[1], d[2]) + 0.6 * Dot(p[2], d[1]) + 0.1 * Dot(p[3], d[0]),
                           0.6 * Dot(p[2], d[2]) + 0.4 * Dot(p[3], d[1]),
                           Dot(p[3], d[2])};

  const JOV_BezierCurve seen{p[0], p[1], p[2], p[3]};
  double bestT = 0;
  double best = Dot(p[0], p[0]);
  const auto consider = [&](double t) {
    const Point q = seen.GetPointAtTFrom(t);
    // On a tie the earlier candidate stays, and the start is the first of them.
    if (Dot(q, q) >= best) return;
    best = Dot(q, q);
    bestT = t;
  };
  for (double t : FindUnitRoots(product)) consider(t);
  consider(1);
  // Evaluated on the curve itself, so the shift and the scaling need not be undone.
  return {GetPointAtTFrom(bestT), bestT};
}

// Seeks the zero of the derivative of half the squared distance; slope is its second derivative.
// Where that is 0 there is no step to take, and t comes back unchanged.
double JOV_BezierCurve::NewtonRefine(Point point, double t) const {
  const Division at(*this, t);
  const Point distance = at.point - point;
  const Point first = (at.last2 - at.first2) * 3;
  const Point second = (at.last1 - at.middle * 2 + at.first1) * 6;
  const double slope = Dot(first, first) + Dot(distance, second);
  return slope == 0 ? t : t - Dot(distance, first) / slope;
}
