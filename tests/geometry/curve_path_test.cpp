/*
 * Covers a path of move, line, curve and close commands through its three uses: building,
 * flattening to points, and simplifying to fewer curves. The building calls return the index of a
 * command, or -1 when they add nothing. Flattening fills the points beside the commands, where
 * links and back data connect the two. PathOf, PointsOf and DistanceToPolyline turn these into
 * shapes that can be measured against the true curve.
 */
#include "geometry/engine/curve_path.h"

#include <limits>

#include <gmock/gmock.h>

#include "geometry/bezier_curve.h"
#include "geometry/plane.h"
#include "random_curves.h"

namespace {

using Kind = CurvePathCommand::Kind;
using Point = JOV_Point<double>;

CurvePath PathOf(const JOV_BezierCurve& curve) {
  CurvePath path;
  path.MoveTo(curve.start.x, curve.start.y);
  path.CubicTo(curve);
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
  // Without an open subpath the call becomes a MoveTo to its end point, so command 0 is no line.
  // The same happens to the CubicTo after Close, at index 4.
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
  // The length counts the MoveTo itself: move, two lines and close make 4.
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
  // After the refused calls there is no open subpath, or this line would bridge the place of the
  // missing point.
  path.LineTo(7, 7);
  EXPECT_EQ(path.GetCommands().back().kind, Kind::MoveTo) << "not joined to the subpath before";
}

TEST(CurvePath, FlattensWithinTheTolerance) {
  for (const JOV_BezierCurve& curve : RandomCurves(400))
    for (double tolerance : {0.03, 0.2, 1.0}) {
      CurvePath path = PathOf(curve);
      path.Flatten(tolerance);
      const auto points = PointsOf(path);
      // At most 256 pieces for a curve, plus its start.
      EXPECT_LE(points.size(), 257u);
      EXPECT_EQ(points.back(), curve.end);
      for (int i = 0; i <= 300; ++i)
        EXPECT_LE(DistanceToPolyline(curve.GetPointAtTFrom(i / 300.0), points), tolerance);
    }
}

TEST(CurvePath, FollowsHandlesThatReachBeyondTheChord) {
  // All four points lie on one line, but the curve runs past both ends of its chord. A flatness
  // test by distance from that line alone would reduce it to two points.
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
  // The limit is 4 * 0.25 = 1, so the line of 2.5 is cut at 1 and 2 and ends with a shorter piece.
  EXPECT_EQ(points[1], (Point{1, 0}));
  EXPECT_EQ(points[2], (Point{2, 0}));
  EXPECT_EQ(points[3], (Point{2.5, 0}));
  for (std::size_t i = 1; i < points.size(); ++i)
    EXPECT_LE(GetPointDistance(points[i - 1], points[i]), 1 + 1e-9);
  EXPECT_EQ(points.back(), points.front());
  for (const CurvePathCommand& command : path.GetCommands()) {
    // The link of a command is the index of the point where it ends.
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
  path.CubicTo(curve);
  path.Close();
  path.FlattenWithBackData(1);
  const auto& points = path.GetPoints();
  EXPECT_GT(points.size(), 5u);
  // The second line ends where it starts, so it shares the point of command 1.
  EXPECT_EQ(path.GetCommands()[2].link, 1) << "a line without length adds no point";
  for (const FlatPoint& point : points) {
    if (point.sourceCommand != 3) continue;
    EXPECT_LT(GetPointDistance(curve.GetPointAtTFrom(point.sourceT), {point.x, point.y}), 1e-9);
  }
  EXPECT_EQ(points.back().sourceCommand, 4);
  EXPECT_EQ(points.back().sourceT, 1);
  path.EnableBackData(false);
  // Points and back data belong together, so switching it off discards the points as well.
  EXPECT_TRUE(path.GetPoints().empty());
}

/// A closed outline of lines and curves, from smooth to crossing itself.
CurvePath RandomOutline(const std::vector<JOV_BezierCurve>& curves, std::size_t first) {
  CurvePath path;
  const Point start = curves[first].start;
  path.MoveTo(start.x, start.y);
  Point current = start;
  for (std::size_t i = first; i < first + 5; ++i) {
    const JOV_BezierCurve& curve = curves[i];
    if (i % 3 == 0)
      path.LineTo(curve.end.x, curve.end.y);
    else
      path.CubicTo({current, curve.control1, curve.control2, curve.end});
    current = curve.end;
  }
  path.Close();
  return path;
}

TEST(CurvePath, SimplifyStaysWithinTheToleranceAndKeepsOutlinesClosed) {
  const auto curves = RandomCurves(205, 30);
  for (double tolerance : {0.03, 0.2, 1.0})
    for (std::size_t i = 0; i < 200; i += 10) {
      CurvePath path = RandomOutline(curves, i);
      path.Simplify(tolerance);
      // Simplify leaves its points behind too. They are compared with the new curves in both
      // directions, so neither a missed stretch nor a stray bulge can pass.
      const auto points = PointsOf(path);
      const auto& commands = path.GetCommands();
      EXPECT_EQ(commands.back().kind, Kind::Close);
      EXPECT_LT(commands.size(), points.size());
      // Flattening replaces the points of a path, so the fine version is made from a copy.
      CurvePath smooth = path;
      smooth.Flatten(0.001);
      const auto smoothPoints = PointsOf(smooth);
      for (std::size_t j = 0; j < points.size(); j += 3)
        EXPECT_LE(DistanceToPolyline(points[j], smoothPoints), tolerance * 1.05);
      for (std::size_t j = 0; j < smoothPoints.size(); j += 5)
        EXPECT_LE(DistanceToPolyline(smoothPoints[j], points), tolerance * 1.05);
    }
}

TEST(CurvePath, SimplifyKeepsCorners) {
  const std::vector<Point> square{{0, 0}, {96, 0}, {96, 96}, {0, 96}, {0, 0}};
  for (double tolerance : {0.01, 0.2, 1.0}) {
    CurvePath path;
    for (std::size_t i = 0; i < 4; ++i) path.LineTo(square[i].x, square[i].y);
    path.Close();
    path.Simplify(tolerance);
    const auto& commands = path.GetCommands();
    // A start, four sides and the close: the side that Close drew becomes a curve of its own back
    // to (0, 0).
    ASSERT_EQ(commands.size(), 6u);
    for (int i = 1; i < 5; ++i) {
      EXPECT_EQ((Point{commands[i].x, commands[i].y}), square[i]);
      EXPECT_TRUE(path.GetCurve(i).IsFlat(1e-6));
    }
    EXPECT_EQ(commands.back().kind, Kind::Close);
  }
}

TEST(CurvePath, SimplifyGivesFewCurves) {
  CurvePath circle;
  // This form of CubicTo takes the end point and then the tangents at both ends. A tangent is
  // three times its handle, hence the factor 3 on the handle length that approximates a quarter
  // circle.
  const double r = 100, t = 3 * 0.5522847498 * r;
  circle.MoveTo(r, 0);
  circle.CubicTo(0, r, 0, t, -t, 0);
  circle.CubicTo(-r, 0, -t, 0, 0, -t);
  circle.CubicTo(0, -r, 0, -t, t, 0);
  circle.CubicTo(r, 0, t, 0, 0, t);
  circle.Close();
  circle.Simplify(0.2);
  // Start and close leave at most eight curves for the circle.
  EXPECT_LE(circle.GetCommands().size(), 10u);

  const JOV_BezierCurve curve{{0, 0}, {30, 10}, {60, 10}, {90, 0}};
  CurvePath arch = PathOf(curve);
  arch.Simplify(1);
  ASSERT_EQ(arch.GetCommands().size(), 2u);
  EXPECT_LT(GetPointDistance(arch.GetCurve(1).control1, curve.control1), 2);
  EXPECT_LT(GetPointDistance(arch.GetCurve(1).control2, curve.control2), 2);
}

TEST(CurvePath, SimplifiesEverySubpathForItself) {
  CurvePath path;
  path.MoveTo(5, 5);
  path.MoveTo(0, 0);
  path.LineTo(0.5, 0);
  path.MoveTo(10, 0);
  path.LineTo(20, 0);
  path.Simplify(1);
  std::vector<Kind> kinds;
  for (const CurvePathCommand& command : path.GetCommands()) kinds.push_back(command.kind);
  // The lone MoveTo is gone, the line of 0.5 is shorter than the tolerance and stays a line, and
  // the line of 10 becomes a curve.
  EXPECT_EQ(kinds, (std::vector{Kind::MoveTo, Kind::LineTo, Kind::MoveTo, Kind::CubicTo}));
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
      // NaN fails this comparison too, so Simplify gets only tolerances from 0.01 up.
      if (tolerance > 0.001) path.Simplify(tolerance);
    }
}

TEST(CurvePath, EvenPiecesHaveALimit) {
  CurvePath path;
  path.MoveTo(0, 0);
  path.LineTo(1e9, 0);
  path.Close();
  path.FlattenEven(0);
  // A tolerance of 0 would ask for endless pieces; the whole path is held to about a million
  // points.
  EXPECT_NEAR(path.GetPoints().size(), 1e6, 10);
}

}  // namespace
