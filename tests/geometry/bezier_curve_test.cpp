/*
 * Holds each query on a cubic Bezier curve against a slow answer from dense sampling: length,
 * bounds, nearest point and crossings with a segment. Random curves cover the general case, and
 * small curves with known results cover ends, tangents and touching. Several queries can also
 * count t from the end of the curve, which must agree with counting from the start. The last test
 * feeds in extreme numbers, mostly to see that the calls return.
 */
#include "geometry/bezier_curve.h"

#include <limits>

#include <gmock/gmock.h>

#include "geometry/plane.h"
#include "random_curves.h"

namespace {

using Point = JOV_Point<double>;

constexpr double kInfinity = std::numeric_limits<double>::infinity();

/// The length along so many chords that it counts as the true one.
double DenseLength(const JOV_BezierCurve& curve, double to = 1) {
  double length = 0;
  Point previous = curve.start;
  for (int i = 1; i <= 2000; ++i) {
    const Point point = curve.GetPointAtTFrom(to * i / 2000);
    length += GetPointDistance(previous, point);
    previous = point;
  }
  return length;
}

TEST(BezierCurve, LengthAndItsInverseAgree) {
  for (const JOV_BezierCurve& curve : RandomCurves(400)) {
    const double length = DenseLength(curve);
    EXPECT_NEAR(curve.ComputeLength(), length, 0.001 * length);
    for (double part : {0.0, 0.01, 0.3, 0.5, 0.99}) {
      const auto t = curve.FindTAtLength(part * length);
      ASSERT_TRUE(t);
      EXPECT_NEAR(DenseLength(curve, *t), part * length, 0.001 * length);
      // Here t itself counts from the end, so the place is 1 - t in the usual direction and the
      // length left behind it is compared.
      const auto fromEnd = curve.FindTAtLength(part * length, true);
      ASSERT_TRUE(fromEnd);
      EXPECT_NEAR(length - DenseLength(curve, 1 - *fromEnd), part * length, 0.001 * length);
    }
    // The whole length is already out of reach: a result exists only for lengths below it.
    EXPECT_FALSE(curve.FindTAtLength(curve.ComputeLength()));
  }
}

TEST(BezierCurve, BoundsContainAndTouchTheCurve) {
  for (const JOV_BezierCurve& curve : RandomCurves(2000)) {
    const JOV_Rect<double> bounds = curve.GetBounds();
    // Sampled bounds can only be too small, as the true extreme may lie between two samples. The
    // real bounds must therefore contain them, yet by less than 0.05 to spare.
    JOV_Rect<double> seen{curve.start.x, curve.start.y, curve.start.x, curve.start.y};
    for (int i = 0; i <= 500; ++i) {
      const Point p = curve.GetPointAtTFrom(i / 500.0);
      seen = {std::min(seen.left, p.x), std::min(seen.top, p.y), std::max(seen.right, p.x),
              std::max(seen.bottom, p.y)};
    }
    for (auto side : {&JOV_Rect<double>::left, &JOV_Rect<double>::top})
      EXPECT_TRUE(bounds.*side <= seen.*side + 1e-9 && bounds.*side > seen.*side - 0.05);
    for (auto side : {&JOV_Rect<double>::right, &JOV_Rect<double>::bottom})
      EXPECT_TRUE(bounds.*side >= seen.*side - 1e-9 && bounds.*side < seen.*side + 0.05);
  }
}

TEST(BezierCurve, PartsLieOnTheCurveAndJoin) {
  for (const JOV_BezierCurve& curve : RandomCurves(400)) {
    // Cutting at 0.2 and 0.7 gives three parts, each with its own t from 0 to 1. The middle one
    // maps t to 0.2 + 0.5 * t, so its 0.5 is 0.45 on the whole curve.
    const auto parts = curve.GetSegment(0.2, 0.7);
    EXPECT_EQ(parts[0].start, curve.start);
    EXPECT_LT(GetPointDistance(parts[0].end, parts[1].start), 1e-9);
    EXPECT_EQ(parts[1].end, parts[2].start);
    EXPECT_EQ(parts[2].end, curve.end);
    for (double t : {0.0, 0.1, 0.5, 0.9, 1.0}) {
      const Point before = curve.GetPointAtTFrom(0.2 * t);
      const Point middle = curve.GetPointAtTFrom(0.2 + 0.5 * t);
      const Point after = curve.GetPointAtTFrom(0.7 + 0.3 * t);
      EXPECT_LT(GetPointDistance(parts[0].GetPointAtTFrom(t), before), 1e-9);
      EXPECT_LT(GetPointDistance(parts[1].GetPointAtTFrom(t), middle), 1e-9);
      EXPECT_LT(GetPointDistance(parts[2].GetPointAtTFrom(t), after), 1e-9);
    }
  }
}

TEST(BezierCurve, CountsFromTheEnd) {
  const JOV_BezierCurve curve{{0, 0}, {10, 40}, {50, 60}, {90, 0}};
  EXPECT_LT(GetPointDistance(curve.GetPointAtTFrom(0.3, true), curve.GetPointAtTFrom(0.7)), 1e-12);
  const auto forward = curve.GetPointAndTangent(0.7);
  const auto backward = curve.GetPointAndTangent(0.3, true);
  EXPECT_LT(GetPointDistance(forward.point, backward.point), 1e-12);
  // Seen from the end the tangent points the other way, so the two cancel out.
  EXPECT_LT(Length(forward.tangent + backward.tangent), 1e-12);
  // The tangent is the full derivative, not a unit vector: 3 * (control1 - start) = 3 * (10, 40).
  EXPECT_EQ(curve.GetPointAndTangent(0).tangent, (Point{30, 120}));
}

TEST(BezierCurve, NearestPointIsNeverWorseThanDenseSampling) {
  const auto curves = RandomCurves(1000);
  for (std::size_t i = 0; i < curves.size(); ++i) {
    const JOV_BezierCurve& curve = curves[i];
    const JOV_BezierCurve& other = curves[(i * 7 + 3) % curves.size()];
    for (Point point : {other.start, other.control1, curve.control2, curve.GetPointAtTFrom(0.4)}) {
      double sampled = kInfinity;
      for (int j = 0; j <= 500; ++j)
        sampled = std::min(sampled, GetPointDistance(point, curve.GetPointAtTFrom(j / 500.0)));
      const auto nearest = curve.GetNearestPoint(point);
      // Sampling can miss the best place but never beat it, hence the one-sided comparison.
      EXPECT_LE(GetPointDistance(point, nearest.point), sampled + 1e-9);
      EXPECT_EQ(nearest.point, curve.GetPointAtTFrom(nearest.t));
    }
    EXPECT_EQ(curve.GetNearestPoint(curve.start).t, 0);
  }
}

TEST(BezierCurve, FindsEveryCrossingWithALine) {
  const auto curves = RandomCurves(2000);
  for (std::size_t i = 0; i < curves.size(); ++i) {
    const JOV_BezierCurve& curve = curves[i];
    // A flat curve could run along the line, where crossings can't be counted.
    if (curve.IsFlat(1e-6)) continue;
    Point a = curves[(i * 5 + 1) % curves.size()].start;
    Point b = curves[(i * 3 + 1) % curves.size()].end;
    if (i % 3 == 0) b.y = a.y + 1e-13 * i;  // off the axis by no more than rounding
    std::size_t crossings = 0;
    Point previous = curve.start;
    for (int j = 1; j <= 2000; ++j) {
      const Point next = curve.GetPointAtTFrom(j / 2000.0);
      const double from = Cross(b - a, previous - a), to = Cross(b - a, next - a);
      const double ofA = Cross(next - previous, a - previous);
      const double ofB = Cross(next - previous, b - previous);
      // A chord crosses the segment when its ends lie on different sides of the line and a and b
      // lie on different sides of the chord. Zero counts as not negative, so a sample right on the
      // line is counted for one of its two chords only.
      crossings += (from < 0) != (to < 0) && (ofA < 0) != (ofB < 0);
      previous = next;
    }
    const auto places = curve.IntersectLine(a, b);
    EXPECT_EQ(places.size(), crossings);
    EXPECT_TRUE(std::ranges::is_sorted(places, {}, &JOV_BezierCurve::Place::t));
    for (const auto& place : places) EXPECT_LT(GetPointSegmentDistance(place.point, a, b), 1e-6);
  }
}

TEST(BezierCurve, MeetsASegmentThatBeginsOnItButNoneThatEndsShortOfIt) {
  const JOV_BezierCurve arch{{0, 0}, {0, 40}, {90, 40}, {90, 0}};
  // The top is at (45, 30), since y = (3 * 40 + 3 * 40) / 8. The next segment begins exactly
  // there, and the one after it stops 0.01 above.
  const Point top = arch.GetPointAtTFrom(0.5);
  EXPECT_EQ(arch.IntersectLine(top, {45, 100}).size(), 1u);
  EXPECT_EQ(arch.IntersectLine({45, 100}, {45, 30.01}).size(), 0u);
  EXPECT_EQ(arch.IntersectLine({0, 30}, {90, 30}).size(), 1u) << "touches the top";
  EXPECT_EQ(arch.IntersectLine({45, 0}, {45, 0}).size(), 0u);
  const JOV_BezierCurve line{{0, 0}, {30, 10}, {60, 20}, {90, 30}};
  EXPECT_EQ(line.IntersectLine({-30, -10}, {120, 40}).size(), 0u) << "runs along it";
}

TEST(BezierCurve, NewtonStepsLeadToTheNearestPoint) {
  const JOV_BezierCurve curve{{0, 0}, {10, 40}, {50, 60}, {90, 0}};
  const Point point{40, 60};
  double t = 0.4;
  for (int i = 0; i < 8; ++i) t = curve.NewtonRefine(point, t);
  EXPECT_NEAR(t, curve.GetNearestPoint(point).t, 1e-9);
  // On a curve without extent t comes back unchanged.
  EXPECT_EQ(JOV_BezierCurve{}.NewtonRefine(point, 0.4), 0.4);
}

TEST(BezierCurve, EndsWhateverTheNumbers) {
  const double numbers[] = {0, 1, -1e300, 1e300, 1e-300, kInfinity, std::nan("")};
  // The results don't matter here; overflow, infinity or NaN must just not keep a search from
  // ending.
  for (double x : numbers)
    for (double y : numbers)
      for (double z : numbers) {
        JOV_BezierCurve curve;
        curve.Set(x, y, z, x, y, z, 1, z);
        curve.GetBounds();
        curve.IsFlat(z);
        curve.FindTAtLength(x);
        curve.GetNearestPoint({y, z});
        curve.IntersectLine({z, x}, {y, 2});
        curve.GetSegment(0, 0);
      }
  // With no length at all, even 0 isn't below the whole length.
  EXPECT_EQ(JOV_BezierCurve{}.FindTAtLength(0), std::nullopt);
  // Squares of these coordinates overflow a double, so distances need scaling. By symmetry the
  // nearest place is the middle.
  const JOV_BezierCurve huge{{1e200, 0}, {1e200, 1e200}, {0, 1e200}, {0, 0}};
  EXPECT_NEAR(huge.GetNearestPoint({5e199, 1e200}).t, 0.5, 1e-9);
}

}  // namespace
