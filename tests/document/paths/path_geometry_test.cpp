/*
 * Checks the measuring side of paths: flattening, length, smoothing, containment, crossings and
 * nearest segments. Random outlines are compared with plain calculations on their flattened
 * points, which are slow but easy to follow, and hand-made cases cover the edges. Because
 * flattening is itself approximate, those comparisons allow for its error or skip points too close
 * to the outline. The last test feeds in damaged coordinates.
 */
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "document/paths/path_list.h"
#include "geometry/plane.h"
#include "random_paths.h"

namespace {

using Point = JOV_Point<double>;

JOV_VektPath Polyline(std::initializer_list<Point> points) {
  JOV_VektPath path;
  for (Point p : points) path.LineTo(p.x, p.y);
  return path;
}

JOV_VektPath Circle(double radius, Point center = {}) {
  JOV_VektPathList list;
  // Returns a copy, as the list that owns the circle ends with this function.
  return *list.AddCircle(
      {center.x - radius, center.y - radius, center.x + radius, center.y + radius});
}

double DistanceToPolyline(Point p, const std::vector<Point>& points) {
  // Needs at least one point; starting from it also covers a polyline without edges.
  double distance = GetPointDistance(p, points[0]);
  for (size_t i = 1; i < points.size(); ++i)
    distance = std::min(distance, GetPointSegmentDistance(p, points[i - 1], points[i]));
  return distance;
}

/// The odd-even rule on a polyline, edge by edge.
bool IsInside(Point p, const std::vector<Point>& polygon) {
  bool inside = false;
  // Starting with the last point includes the edge that closes the polygon.
  Point a = polygon.back();
  for (Point b : polygon) {
    // Counting y <= p.y on one side only makes a corner shared by two edges count once. Level
    // edges never pass the first test, which also keeps the division from having a zero divisor.
    if ((a.y <= p.y) != (b.y <= p.y) && b.x + (p.y - b.y) * (a.x - b.x) / (a.y - b.y) > p.x)
      inside = !inside;
    a = b;
  }
  return inside;
}

TEST(PathGeometry, FlattensLines) {
  const JOV_VektPath path = Polyline({{0, 0}, {12, 0}, {12, 4}, {12, 4.1}});
  EXPECT_EQ(path.BuildFlattenedNodes(5), (std::vector<Point>{{0, 0}, {12, 0}, {12, 4}, {12, 4.1}}));
  // With the flag, lines are divided too: the side of 12 gets points at 5 and 10, while the sides
  // of 4 and 0.1 are shorter than a step and stay whole.
  EXPECT_EQ(path.BuildFlattenedNodes(5, true),
            (std::vector<Point>{{0, 0}, {5, 0}, {10, 0}, {12, 0}, {12, 4}, {12, 4.1}}));
  JOV_VektPath refused = path;
  for (double step : {0.0, -1.0, std::nan("")}) {
    EXPECT_TRUE(path.BuildFlattenedNodes(step).empty());
    EXPECT_FALSE(refused.Flatten(step));
  }
  EXPECT_EQ(refused.GetNodeCount(), 4u);
  // A tiny step on a huge line asks for no more memory than there is.
  EXPECT_LT(Polyline({{0, 0}, {1e9, 0}}).BuildFlattenedNodes(1e-9, true).size(), 5'000'000u);
}

TEST(PathGeometry, FlattensCurvesWithinHalfAStep) {
  RandomPaths random;
  for (int i = 0; i < 200; ++i) {
    JOV_VektPath path = random.Blob({}, 100, 5);
    // Kept because flattening replaces the curves that the result is measured against.
    const JOV_VektPath curved = path;
    const double step = random.Number(0.5, 40);
    ASSERT_TRUE(path.Flatten(step));
    EXPECT_TRUE(path.IsClosed());
    const auto points = path.BuildFlattenedNodes(1);
    curved.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      if (!segment.IsCurve()) return;
      for (double t = 0; t <= 1; t += 0.01)
        ASSERT_LE(DistanceToPolyline(segment.GetCurve().GetPointAtTFrom(t), points), step / 2);
      // Exactly zero, since flattening must keep the ends of the segments and not just pass near
      // them.
      EXPECT_EQ(DistanceToPolyline(segment.end->Position(), points), 0);
    });
  }
}

TEST(PathGeometry, MeasuresLength) {
  EXPECT_EQ(Polyline({{0, 0}, {3, 4}, {3, 5}}).GetLength(), 6);
  // The circumference is 628.3; the tolerance covers the curves being only nearly a circle.
  EXPECT_NEAR(Circle(100).GetLength(), 628.3, 0.3);
  EXPECT_EQ(JOV_VektPath().GetLength(), 0);
}

TEST(PathGeometry, SmoothsPolylines) {
  JOV_VektPath circle = Circle(100);
  circle.Flatten(3);
  const size_t count = circle.GetNodeCount();
  ASSERT_TRUE(circle.Smooth());
  // Smoothing has to replace many short lines by a few curves, not just round each corner.
  EXPECT_LT(circle.GetNodeCount(), count / 4);
  EXPECT_TRUE(circle.IsClosed());
  EXPECT_EQ(circle.GetNodes().front().Position(), circle.GetNodes().back().Position());
  for (Point p : circle.BuildFlattenedNodes(1)) EXPECT_NEAR(Length(p), 100, 0.3);
  EXPECT_FALSE(Polyline({{1, 1}}).Smooth());
  EXPECT_FALSE(JOV_VektPath().Smooth());
}

TEST(PathGeometry, KnowsWhatIsInside) {
  RandomPaths random;
  for (int i = 0; i < 30; ++i) {
    const JOV_VektPath path = random.Blob({}, 100, 3 + i);
    const auto polygon = path.BuildFlattenedNodes(0.5);
    for (int k = 0; k < 100; ++k) {
      const Point p{random.Number(-130, 130), random.Number(-130, 130)};
      // The polygon may be off by half its step of 0.5, so closer than 0.25 both answers can be
      // right.
      if (DistanceToPolyline(p, polygon) < 0.25) continue;
      ASSERT_EQ(path.ContainsPoint(p), IsInside(p, polygon)) << p.x << ' ' << p.y;
    }
  }
  // Beside a circle, but within its control points.
  EXPECT_FALSE(Circle(100).ContainsPoint({73, 73}));
  // (70, 70) is 98.99 from the center and (73, 73) is 103.2, either side of the radius.
  EXPECT_TRUE(Circle(100).ContainsPoint({70, 70}));
  // For a single point, an open path counts as if it were closed, here along its missing left
  // side.
  EXPECT_TRUE(Polyline({{0, 0}, {10, 0}, {10, 10}, {0, 10}}).ContainsPoint({1, 5}));
  EXPECT_FALSE(JOV_VektPath().ContainsPoint({0, 0}));
}

TEST(PathGeometry, TellsCrossingFromContaining) {
  const JOV_VektPath large = Circle(100);
  const struct {
    JOV_VektPath other;
    bool crosses;
    bool contained;
  } cases[] = {
      {Circle(50), false, true},
      {Circle(99.5), false, true},
      {Circle(50, {80, 0}), true, false},
      {Circle(10, {90, 90}), false, false},
      {Circle(200), false, false},
      {Polyline({{-10, 0}, {10, 5}}), false, true},
      {Polyline({{-10, -10}, {10, 10}}), false, true},
      {Polyline({{-200, 0}, {200, 0}}), true, false},
      {Polyline({{5, 5}}), false, true},
      {JOV_VektPath(), false, false},
  };
  for (const auto& [other, crosses, contained] : cases) {
    // The box only tells in a failure message which case it was.
    const auto box = other.GetCurveBounds();
    SCOPED_TRACE(testing::Message() << box.left << ' ' << box.top << ' ' << box.right);
    EXPECT_EQ(large.IntersectsPath(other), crosses);
    // Crossing must not depend on the order of the two paths, whereas containing does: the circle
    // of 200 is not inside the one of 100.
    EXPECT_EQ(other.IntersectsPath(large), crosses);
    EXPECT_EQ(large.ContainsPath(other), contained);
  }
  // Sides in line with each other cross only where they overlap.
  const JOV_VektPath stairs = Polyline({{0, 0}, {10, 0}, {10, 10}});
  // Ends at x = 9, one short of the side at x = 10. The next line shares the stretch from 5 to 10.
  EXPECT_FALSE(stairs.IntersectsPath(Polyline({{-5, 10}, {9, 10}})));
  EXPECT_TRUE(stairs.IntersectsPath(Polyline({{5, 0}, {15, 0}})));
  EXPECT_FALSE(Polyline({{-50, -50}, {50, -50}, {0, 50}}).ContainsPath(Circle(5)));  // open
}

TEST(PathGeometry, FindsCrossingsOfLongOutlines) {
  RandomPaths random;
  int crossings = 0;
  for (int i = 0; i < 30; ++i) {
    const JOV_VektPath a = random.Blob({}, 100, 40);
    // Both outlines have a size of 100, so centers 150 to 260 apart give some pairs that cross and
    // some that do not.
    const JOV_VektPath b = random.Blob({random.Number(150, 260), 0}, 100, 40);
    const auto one = a.BuildFlattenedNodes(1), other = b.BuildFlattenedNodes(1);
    bool crossing = false;
    for (size_t k = 1; k < one.size() && !crossing; ++k)
      for (size_t m = 1; m < other.size() && !crossing; ++m) {
        const auto side = [](Point p, Point q, Point r) { return Cross(q - p, r - p) > 0; };
        // Two edges cross when each has the ends of the other on different sides.
        crossing = side(one[k - 1], one[k], other[m - 1]) != side(one[k - 1], one[k], other[m]) &&
                   side(other[m - 1], other[m], one[k - 1]) != side(other[m - 1], other[m], one[k]);
      }
    ASSERT_EQ(a.IntersectsPath(b), crossing);
    crossings += crossing;
  }
  // Guards the test itself: both answers have to turn up often enough among the 30 pairs.
  EXPECT_GT(crossings, 5);
  EXPECT_LT(crossings, 25);
}

TEST(PathGeometry, FindsTheNearestSegment) {
  RandomPaths random;
  for (int i = 0; i < 100; ++i) {
    JOV_VektPath path = random.Blob({}, 100, 12);
    const Point p{random.Number(-200, 200), random.Number(-200, 200)};
    const auto nearest = path.FindNearestSegment(p);
    ASSERT_TRUE(nearest);
    EXPECT_NEAR(nearest->distance, DistanceToPolyline(p, path.BuildFlattenedNodes(0.1)), 0.01);
    EXPECT_DOUBLE_EQ(nearest->distance, GetPointDistance(p, nearest->hitPoint));
    // The limit is exclusive: a segment exactly that far away is not found.
    EXPECT_FALSE(path.FindNearestSegment(p, nearest->distance));
  }
  JOV_VektPath line = Polyline({{0, 0}, {10, 0}, {20, 30}});
  EXPECT_EQ(line.FindNearestSegment({20, 30})->endIndex, 2u);
  // The flag leaves out the last segment, so the one before it is found, although it is farther
  // away.
  EXPECT_EQ(line.FindNearestSegment({20, 30}, 100, true)->endIndex, 1u);
  EXPECT_FALSE(Polyline({{1, 1}}).FindNearestSegment({1, 1}));
}

TEST(PathGeometry, SurvivesDamagedNumbers) {
  for (double bad : {std::nan(""), std::numeric_limits<double>::infinity(), 1e300}) {
    // A circle has 13 nodes, so handles and both copies of the start get their turn.
    for (size_t node = 0; node < 13; ++node) {
      JOV_VektPathList list;
      list.AddCircle({0, 0, 100, 100});
      JOV_VektPath* path = list.AddCircle({10, 10, 90, 90});
      path->EditNodes()[node].m_dX = bad;
      list.ClassifyPaths();
      // No results are checked from here on; the test passes if the calls return. Smoothing and
      // flattening come last because they change the damaged path.
      list.HitTest({50, 50}, 4);
      list.FindNearestSegment({50, 50});
      path->IntersectsPath(*list.GetPath(0));
      path->GetLength();
      path->Smooth();
      path->Flatten(1, true);
    }
  }
}

}  // namespace
