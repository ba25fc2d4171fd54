#include "geometry/engine/curve_path.h"

#include <limits>

#include "geometry/bezier_curve.h"
#include "geometry/plane.h"
#include "random_curves.h"

namespace {

using Kind = CurvePathCommand::Kind;
using Point = JOV_Point<double>;

void CurveTo(CurvePath& path, const JOV_BezierCurve& curve) {
  const Point out = (curve.control1 - curve.start) * 3, in = (curve.end - curve.control2) * 3;
  path.CubicTo(curve.end.x, curve.end.y, out.x, out.y, in.x, in.y);
}

CurvePath PathOf(const JOV_BezierCurve& curve) {
  CurvePath path;
  path.MoveTo(curve.start.x, curve.start.y);
  CurveTo(path, curve);
  return path;
}

std::vector<Point> PointsOf(const CurvePath& path) {
  std::vector<Point> points;
  for (const FlatPoint& point : path.GetPoints()) points.push_back({point.x, point.y});
  return points;
}

double DistanceToPolyline(Point point, const std::vector<Point>& polyline) {
  double distance = std::numeric_limits<double>::infinity();
  for (std::size_t i = 1; i < polyline.size(); ++i)
    distance = std::min(distance, GetPointSegmentDistance(point, polyline[i - 1], polyline[i]));
  return distance;
}

TEST(CurvePath, OpensAndFinishesSubpaths) {
  CurvePath path;
  EXPECT_EQ(path.Close(), -1);
  EXPECT_EQ(path.LineTo(1, 2), 0) << "starts a subpath";
  path.LineTo(5, 2);
  path.LineTo(5, 6);
  EXPECT_EQ(path.Close(), 3);
  EXPECT_EQ(path.Close(), -1);
  EXPECT_EQ(path.CubicTo(9, 9, 1, 1, 1, 1), 4);
  path.LineTo(10, 9);
  path.MoveTo(0, 0);
  const auto& commands = path.GetCommands();
  EXPECT_EQ(commands[0].kind, Kind::MoveTo);
  EXPECT_EQ(commands[0].subpathLength, 4);
  EXPECT_EQ(commands[4].kind, Kind::MoveTo);
  EXPECT_EQ(commands[4].subpathLength, 2);
}

TEST(CurvePath, TakesNoCoordinatesThatAreNoNumbers) {
  CurvePath path;
  path.MoveTo(0, 0);
  EXPECT_EQ(path.LineTo(std::nan(""), 1), -1);
  EXPECT_EQ(path.CubicTo(1, 1, std::numeric_limits<double>::infinity(), 0, 0, 0), -1);
  EXPECT_EQ(path.MoveTo(1, std::nan("")), -1);
  path.LineTo(7, 7);
  EXPECT_EQ(path.GetCommands().back().kind, Kind::MoveTo) << "not joined to the subpath before";
}

TEST(CurvePath, FlattensWithinTheTolerance) {
  for (const JOV_BezierCurve& curve : RandomCurves(400))
    for (double tolerance : {0.03, 0.2, 1.0}) {
      CurvePath path = PathOf(curve);
      path.Flatten(tolerance);
      const auto points = PointsOf(path);
      EXPECT_LE(points.size(), 257u);
      EXPECT_EQ(points.back(), curve.end);
      for (int i = 0; i <= 300; ++i)
        EXPECT_LE(DistanceToPolyline(curve.GetPointAtTFrom(i / 300.0), points), tolerance);
    }
}

TEST(CurvePath, FollowsHandlesThatReachBeyondTheChord) {
  const JOV_BezierCurve curve{{0, 0}, {-30, 0}, {90, 0}, {60, 0}};
  CurvePath path = PathOf(curve);
  path.Flatten(0.03);
  const auto points = PointsOf(path);
  EXPECT_NEAR(std::ranges::min(points, {}, &Point::x).x, curve.GetBounds().left, 0.03);
  CurvePath straight = PathOf({{0, 0}, {20, 0}, {30, 0}, {60, 0}});
  straight.Flatten(0.03);
  EXPECT_EQ(straight.GetPoints().size(), 2u);
}

TEST(CurvePath, EvenPiecesAreNoLongerThanFourTimesTheTolerance) {
  CurvePath path;
  path.MoveTo(0, 0);
  path.LineTo(2.5, 0);
  path.CubicTo(12.5, 10, 30, 0, 0, 30);
  path.LineTo(0, 3);
  path.Close();
  path.FlattenEven(0.25);
  const auto points = PointsOf(path);
  EXPECT_EQ(points[1], (Point{1, 0}));
  EXPECT_EQ(points[2], (Point{2, 0}));
  EXPECT_EQ(points[3], (Point{2.5, 0}));
  for (std::size_t i = 1; i < points.size(); ++i)
    EXPECT_LE(GetPointDistance(points[i - 1], points[i]), 1 + 1e-9);
  EXPECT_EQ(points.back(), points.front());
  for (const CurvePathCommand& command : path.GetCommands()) {
    const Point linked = points.at(command.link);
    EXPECT_EQ(linked, (Point{command.x, command.y}));
  }
}

TEST(CurvePath, BackDataNamesThePlaceOnTheCommand) {
  CurvePath path;
  path.MoveTo(-5, 0);
  path.LineTo(0, 0);
  path.LineTo(0, 0);
  const JOV_BezierCurve curve{{0, 0}, {0, 40}, {90, 40}, {90, 0}};
  CurveTo(path, curve);
  path.Close();
  path.FlattenWithBackData(1);
  const auto& points = path.GetPoints();
  EXPECT_GT(points.size(), 5u);
  EXPECT_EQ(path.GetCommands()[2].link, 1) << "a line without length adds no point";
  for (const FlatPoint& point : points) {
    if (point.sourceCommand != 3) continue;
    EXPECT_LT(GetPointDistance(curve.GetPointAtTFrom(point.sourceT), {point.x, point.y}), 1e-9);
  }
  EXPECT_EQ(points.back().sourceCommand, 4);
  EXPECT_EQ(points.back().sourceT, 1);
  path.EnableBackData(false);
  EXPECT_TRUE(path.GetPoints().empty());
}

TEST(CurvePath, EndsWhateverTheNumbers) {
  for (double size : {0.0, 1e-300, 1e-5, 1e7, 1e150, 1.7e308})
    for (double tolerance : {-1.0, 0.0, 1e-300, 0.01, 1e300, std::nan("")}) {
      CurvePath path;
      path.MoveTo(-size, 0);
      path.LineTo(size, size);
      path.CubicTo(size, 0, -size, size, size, size);
      path.Close();
      path.Flatten(tolerance);
      EXPECT_LE(path.GetPoints().size(), 300u);
      path.FlattenEven(tolerance);
      EXPECT_LE(path.GetPoints().size(), 2'001'000u);
    }
}

}  // namespace
