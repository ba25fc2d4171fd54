/*
 * Fits strokes with FreehandFitter and measures the curves that come back against the points that
 * went in. CurvesOf turns a fitted path into separate curves, so that the tests can look at
 * distances, bounds and joints. The shaky and random points come from seeded generators, so a
 * failure can be repeated. The last test compares no result and only needs fitting to return.
 */
#include "geometry/freehand_fitter.h"

#include <numbers>
#include <random>

#include <gmock/gmock.h>

#include "geometry/plane.h"

namespace {

using Kind = CurvePathCommand::Kind;
using Point = JOV_Point<double>;

std::vector<JOV_BezierCurve> CurvesOf(const CurvePath& path) {
  std::vector<JOV_BezierCurve> curves;
  // Command 0 only sets the start, so a path of n commands gives n - 1 curves, and an empty path
  // gives none.
  for (std::size_t i = 1; i < path.GetCommands().size(); ++i) {
    EXPECT_EQ(path.GetCommands()[i].kind, Kind::CubicTo);
    curves.push_back(path.GetCurve(static_cast<int>(i)));
  }
  return curves;
}

TEST(FreehandFitter, FollowsAStrokeSmoothly) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> shake(-0.3, 0.3);
  std::vector<Point> stroke;
  for (int i = 0; i <= 400; ++i)
    stroke.push_back({i + shake(random), 60 * std::sin(i / 40.0) + shake(random)});
  for (double error : {0.9, 20.0}) {
    const auto curves = CurvesOf(FreehandFitter::FitPoints(stroke, error));
    EXPECT_LT(curves.size(), error < 1 ? 60u : 12u);
    EXPECT_EQ(curves.front().start, stroke.front());
    EXPECT_EQ(curves.back().end, stroke.back());
    for (Point point : stroke) {
      double distance = 1000;
      for (const JOV_BezierCurve& curve : curves)
        distance = std::min(distance, GetPointDistance(point, curve.GetNearestPoint(point).point));
      // The error limits the squared distance: 20 lets a point lie about 4.47 away from the
      // curves.
      EXPECT_LE(distance * distance, error);
    }
    for (std::size_t i = 1; i < curves.size(); ++i) {
      const Point in = Unit(curves[i - 1].end - curves[i - 1].control2);
      const Point out = Unit(curves[i].control1 - curves[i].start);
      // A dot product of 0.999 between unit vectors allows a bend of about 2.6 degrees at a joint.
      EXPECT_GT(Dot(in, out), 0.999) << "curves share their direction";
    }
  }
}

TEST(FreehandFitter, StaysNearAShakyStroke) {
  const std::vector<Point> stroke{{0, 0}, {7, 1}, {8, 0}, {15, 2}, {16, 0}};
  for (double error : {0.3, 1.0, 20.0})
    for (const JOV_BezierCurve& curve : CurvesOf(FreehandFitter::FitPoints(stroke, error))) {
      const JOV_Rect<double> bounds = curve.GetBounds();
      EXPECT_GT(std::min(bounds.left, bounds.top), -3);
      EXPECT_LT(bounds.right, 19);
      EXPECT_LT(bounds.bottom, 5);
    }
}

TEST(FreehandFitter, TakesShortStrokesAndRepeatedPoints) {
  EXPECT_TRUE(FreehandFitter::FitPoints({}, 1).GetCommands().empty());
  const std::vector<Point> still(5, Point{3, 4});
  EXPECT_EQ(FreehandFitter::FitPoints(still, 1).GetCommands().size(), 1u);
  std::vector<Point> line{{0, 0}, {0, 0}, {0, 0}, {30, 0}, {30, 0}, {60, 0}, {60, 0}, {60, 0}};
  const auto curves = CurvesOf(FreehandFitter::FitPoints(line, 1));
  ASSERT_EQ(curves.size(), 1u);
  // Repeated points don't pull on the fit: the straight curve from 0 to 60 has its first control
  // point a third of the way along, at 20.
  EXPECT_LT(GetPointDistance(curves[0].control1, {20, 0}), 1e-9);
}

TEST(FreehandFitter, EndsWhateverThePoints) {
  std::mt19937 random(2);
  for (double size : {1e-300, 1.0, 1e160, 1e308}) {
    std::uniform_real_distribution<double> coordinate(-size / 2, size / 2);
    std::vector<Point> points;
    for (int i = 0; i < 300; ++i) points.push_back({coordinate(random), i % 7 ? 0 : std::nan("")});
    // Jumps the full size back and forth. Squared lengths overflow to infinity from 1e160 on and
    // vanish to 0 at 1e-300.
    for (int i = 0; i < 100; ++i) points.push_back({(i % 2) * size, 0});
    for (double error : {0.0, 1.0, -1.0, std::nan("")}) FreehandFitter::FitPoints(points, error);
  }
}

}  // namespace
