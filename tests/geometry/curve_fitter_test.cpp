/*
 * Fits curves through runs of points and measures how far the two lie apart. The fitted path is
 * flattened finely first, so that distances can be taken to straight segments. Long runs test
 * accuracy and economy, corners test where a curve has to break, and tiny runs test the limits.
 */
#include "geometry/curve_fitter.h"

#include <numbers>

#include <gmock/gmock.h>

#include "geometry/plane.h"

namespace {

using Kind = CurvePathCommand::Kind;
using Point = JOV_Point<double>;

TEST(CurveFitter, FollowsThePointsWithFewCurves) {
  std::vector<Point> spiral;
  for (int i = 0; i <= 3000; ++i) {
    // Four full turns, with the radius growing from 20 to about 221, so the curvature changes all
    // along.
    const double angle = 8 * std::numbers::pi * i / 3000;
    spiral.push_back({(20 + angle * 8) * std::cos(angle), (20 + angle * 8) * std::sin(angle)});
  }
  CurvePath path = CurveFitter::FitPoints(spiral, 0.2);
  EXPECT_LE(path.GetCommands().size(), 40u);
  EXPECT_EQ((Point{path.GetCommands().back().x, path.GetCommands().back().y}), spiral.back());
  path.Flatten(0.01);
  const auto& points = path.GetPoints();
  for (std::size_t i = 0; i < spiral.size(); i += 20) {
    double distance = 1000;
    for (std::size_t j = 1; j < points.size(); ++j)
      distance =
          std::min(distance, GetPointSegmentDistance(spiral[i], {points[j - 1].x, points[j - 1].y},
                                                     {points[j].x, points[j].y}));
    EXPECT_LT(distance, 0.2);
  }
}

TEST(CurveFitter, WritesStraightRunsAsLinesAndKeepsTheirCorners) {
  std::vector<Point> points;
  // The first run stops at 99.5 and the second begins with the corner (100, 0), which is thus
  // there only once. The three commands are the start and one line for each side.
  for (int i = 0; i < 200; ++i) points.push_back({i * 0.5, 0});
  for (int i = 0; i <= 200; ++i) points.push_back({100, i * 0.5});
  const CurvePath path = CurveFitter::FitPoints(points, 0.2);
  const auto& commands = path.GetCommands();
  ASSERT_EQ(commands.size(), 3u);
  EXPECT_EQ(commands[1].kind, Kind::LineTo);
  EXPECT_EQ((Point{commands[1].x, commands[1].y}), (Point{100, 0}));
  EXPECT_EQ(commands[2].kind, Kind::LineTo);
}

TEST(CurveFitter, KeepsToALongEdgeAfterARoundCorner) {
  std::vector<Point> points;
  for (int i = 0; i <= 20; ++i) {
    const double angle = i / 20.0;
    points.push_back({5 * std::sin(angle), 5 - 5 * std::cos(angle)});
  }
  // The long edge leaves in the direction in which the arc ends, so there is no corner to break
  // at. It has no points in between, and a curve could swing out there unnoticed.
  points.push_back(points.back() + Point{std::cos(1), std::sin(1)} * 100);
  CurvePath path = CurveFitter::FitPoints(points, 0.2);
  path.Flatten(0.01);
  // Measures from the curve to the points, the reverse of the spiral test, because only this
  // direction sees a bulge along the bare edge.
  for (const FlatPoint& point : path.GetPoints()) {
    double distance = 1000;
    for (std::size_t i = 1; i < points.size(); ++i)
      distance =
          std::min(distance, GetPointSegmentDistance({point.x, point.y}, points[i - 1], points[i]));
    EXPECT_LT(distance, 0.25);
  }
}

TEST(CurveFitter, TakesShortRuns) {
  EXPECT_TRUE(CurveFitter::FitPoints({}, 0.2).GetCommands().empty());
  EXPECT_TRUE(CurveFitter::FitPoints(std::vector<Point>{{1, 1}}, 0.2).GetCommands().empty());
  const std::vector<Point> three{{0, 0}, {30, 30}, {60, 0}};
  const CurvePath bend = CurveFitter::FitPoints(three, 0.2);
  ASSERT_EQ(bend.GetCommands().size(), 2u);
  // The handle reaches a third of the way towards the middle point: (30, 30) / 3.
  EXPECT_LT(GetPointDistance(bend.GetCurve(1).control1, {10, 10}), 1e-9);
  // Equal points have no direction, yet still give a start and one command.
  const std::vector<Point> same(50, Point{3, 3});
  EXPECT_EQ(CurveFitter::FitPoints(same, 0.2).GetCommands().size(), 2u);
}

}  // namespace
