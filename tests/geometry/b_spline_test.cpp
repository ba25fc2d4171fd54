/*
 * Compares cubic splines, given as points and knots, with the textbook sum of weighted points.
 * Weight computes that sum's factors by plain recursion, and both ToBeziers and Evaluate have to
 * agree with it. Further tests cover the spline that is already a single Bezier curve and input
 * that makes no spline, for which both methods return nothing.
 */
#include "geometry/b_spline.h"

#include <limits>

#include <gmock/gmock.h>

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

/// The definition of a spline's weights, term by term.
double Weight(const std::vector<double>& knots, std::size_t i, int degree, double u) {
  // The span excludes its right end, so every weight is zero at the last knot of a clamped spline.
  // That is why the samples below stop at t = 0.9.
  if (degree == 0) return u >= knots[i] && u < knots[i + 1];
  // Repeated knots give 0 / 0 here, which counts as 0 by convention.
  const auto share = [&](double part, double whole) { return whole > 0 ? part / whole : 0; };
  return share(u - knots[i], knots[i + degree] - knots[i]) * Weight(knots, i, degree - 1, u) +
         share(knots[i + degree + 1] - u, knots[i + degree + 1] - knots[i + 1]) *
             Weight(knots, i + 1, degree - 1, u);
}

const std::vector<Point> kPoints{{0, 0},   {10, 40},  {50, 60},  {90, 0},
                                 {120, 5}, {130, 70}, {150, 80}, {190, -20}};

TEST(BSpline, BecomesBezierCurvesOfTheSameShape) {
  const struct {
    std::vector<double> knots;
    std::size_t curves;
  } cases[] = {
      {{0, 0, 0, 0, 1, 2, 3, 4, 5, 5, 5, 5}, 5},
      {{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, 5},
      {{0, 0, 0, 0, 1, 1, 1, 2.5, 5, 5, 5, 5}, 3},
      {{0, 0, 0, 0, 1, 1 + 1e-6, 3, 4, 5, 5, 5, 5}, 4},
  };
  for (const auto& c : cases) {
    const BSpline spline{kPoints, c.knots};
    const auto curves = spline.ToBeziers();
    ASSERT_EQ(curves.size(), c.curves);
    for (std::size_t i = 1; i < curves.size(); ++i) EXPECT_EQ(curves[i].start, curves[i - 1].end);
    std::size_t curve = 0;
    // With 8 points of degree 3, the curve runs from knots[3] to knots[8]. Each span of some width
    // is one Bezier curve: in the third case 0 to 1, 1 to 2.5 and 2.5 to 5 make three.
    for (std::size_t i = 3; i < 8; ++i) {
      const double from = c.knots[i], to = c.knots[i + 1];
      // In the last case the span from 1 to 1 + 1e-6 gets no curve of its own, so the curve index
      // must not advance.
      if (to - from < 0.01) continue;
      for (double t : {0.0, 0.3, 0.9}) {
        const double u = from + t * (to - from);
        Point expected;
        for (std::size_t j = 0; j < kPoints.size(); ++j)
          expected = expected + kPoints[j] * Weight(c.knots, j, 3, u);
        EXPECT_LT(GetPointDistance(curves[curve].GetPointAtTFrom(t), expected), 1e-3);
        EXPECT_LT(GetPointDistance(*spline.Evaluate(u), expected), 1e-3);
      }
      ++curve;
    }
  }
}

TEST(BSpline, KeepsASingleBezierCurve) {
  const BSpline spline{{{0, 0}, {10, 40}, {50, 60}, {90, 0}}, {0, 0, 0, 0, 1, 1, 1, 1}};
  const JOV_BezierCurve curve{{0, 0}, {10, 40}, {50, 60}, {90, 0}};
  EXPECT_EQ(spline.ToBeziers(), std::vector{curve});
  // The end of the range still belongs to the spline, anything beyond it does not.
  EXPECT_EQ(spline.Evaluate(1), curve.end);
  EXPECT_EQ(spline.Evaluate(1.01), std::nullopt);
}

TEST(BSpline, RefusesNumbersThatMakeNoSpline) {
  const double nan = std::nan("");
  const std::vector<Point> four(kPoints.begin(), kPoints.begin() + 4);
  // Four points need 4 + 4 = 8 knots in rising order with knots[3] below knots[4]. In turn these
  // have no data, a knot too few, a falling knot, an empty range, a knot and a point that are no
  // numbers, and too few points.
  for (const BSpline& spline :
       {BSpline{}, BSpline{four, {0, 0, 0, 0, 1, 1, 1}}, BSpline{four, {0, 0, 0, 0, 2, 1, 1, 1}},
        BSpline{four, {0, 0, 0, 0, 0, 1, 1, 1}}, BSpline{four, {0, 0, 0, 0, nan, 1, 1, 1}},
        BSpline{{{nan, 0}, {0, 0}, {0, 0}, {0, 0}}, {0, 0, 0, 0, 1, 1, 1, 1}},
        BSpline{{{1, 0}, {0, 0}, {0, 0}}, {0, 0, 0, 1, 1, 1, 1}}}) {
    EXPECT_TRUE(spline.ToBeziers().empty());
    EXPECT_EQ(spline.Evaluate(0), std::nullopt);
  }
}

}  // namespace
