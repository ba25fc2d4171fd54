/*
 * Checks that a tangle of weighted edges between grid points becomes planar and keeps its winding
 * numbers. Each test adds points, then edges that name them by index, and calls Resolve before it
 * reads Points and Edges. ExpectPlanar inspects the result pair by pair, with WindingAt as an
 * independent count for the winding stored on an edge. One test compares with the contour as it
 * was before Resolve instead.
 */
#include "geometry/engine/arrangement.h"

#include <cmath>
#include <random>

#include <gmock/gmock.h>

namespace {

// Twice the signed area of the triangle, zero when c lies on the line through a and b. The
// products need 64 bits: two differences of 100,000 already multiply to 10^10.
int64_t Turn(GridPoint a, GridPoint b, GridPoint c) {
  return int64_t{b.x - a.x} * (c.y - a.y) - int64_t{b.y - a.y} * (c.x - a.x);
}

int Sign(int64_t value) { return (value > 0) - (value < 0); }

/// How often the edges wind around a place, counted along the row to the left of it.
int WindingAt(const Arrangement& arrangement, double x, double y) {
  int winding = 0;
  for (const auto& edge : arrangement.Edges()) {
    const GridPoint top = arrangement.Points()[edge.top];
    const GridPoint bottom = arrangement.Points()[edge.bottom];
    // The row includes the top and excludes the bottom, so an end shared by two stacked edges
    // counts once. Level edges never pass this test, which also keeps the division below from a
    // zero height.
    if (top.y <= y && y < bottom.y &&
        top.x + double(bottom.x - top.x) * (y - top.y) / (bottom.y - top.y) < x)
      winding += edge.weight;
  }
  return winding;
}

/// Every pair of edges meets in common ends only, no end lies in the way of another edge, and the
/// winding numbers are right.
void ExpectPlanar(const Arrangement& arrangement) {
  const auto& points = arrangement.Points();
  const auto& edges = arrangement.Edges();
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const GridPoint a = points[edges[i].top];
    const GridPoint b = points[edges[i].bottom];
    ASSERT_TRUE(a < b);
    for (std::size_t j = i + 1; j < edges.size(); ++j) {
      const GridPoint c = points[edges[j].top];
      const GridPoint d = points[edges[j].bottom];
      ASSERT_FALSE(a == c && b == d) << "twice the same edge";
      // Only a true crossing has both products negative. A mere touch gives a zero and is left to
      // the check of points below.
      ASSERT_FALSE(Sign(Turn(a, b, c)) * Sign(Turn(a, b, d)) < 0 &&
                   Sign(Turn(c, d, a)) * Sign(Turn(c, d, b)) < 0)
          << "a crossing";
    }
    for (GridPoint point : points) {
      if (point == a || point == b) continue;
      const bool between = a.y <= point.y && point.y <= b.y && std::min(a.x, b.x) <= point.x &&
                           point.x <= std::max(a.x, b.x);
      const int64_t reach = std::abs(int64_t{b.x} - a.x) + b.y - a.y;
      // Holds when the edge's line meets the unit square centred on the point. For the edge (0, 0)
      // to (10, 1), reach is 11: the point (5, 0) gives 2 * 5 = 10 and is in the way, (4, 1) gives
      // 2 * 6 = 12 and is not.
      ASSERT_FALSE(between && 2 * std::abs(Turn(a, b, point)) <= reach) << "a point in the way";
    }
    if (a.y == b.y) continue;
    const double y = a.y + 0.37 * (b.y - a.y);
    const double x = a.x + 0.37 * (b.x - a.x);
    // The step to the left grows with x, or rounding would swallow it; the stored winding is the
    // one on the left side of the edge.
    const double nothing = 1e-9 * (std::abs(x) + 1);
    ASSERT_EQ(edges[i].winding, WindingAt(arrangement, x - nothing, y));
  }
}

TEST(Arrangement, MakesAnythingPlanar) {
  std::mt19937 random(1);
  for (int run = 0; run < 4'000; ++run) {
    SCOPED_TRACE(run);
    // From a handful of grid cells, where everything coincides, to wide and to flat.
    const int width = std::array{4, 10, 40, 1'000, 100'000}[run % 5];
    const int height = run % 3 == 0 ? 3 : width;
    const int count = 3 + static_cast<int>(random() % 30);
    Arrangement arrangement;
    for (int i = 0; i < count; ++i)
      arrangement.AddPoint({int(random() % width), int(random() % height)});
    for (int i = 0; i < count; ++i) arrangement.AddEdge(i, (i + 1) % count, 1, i);
    arrangement.Resolve();
    ExpectPlanar(arrangement);
    // A failed ASSERT leaves only ExpectPlanar, so the loop has to stop itself.
    if (HasFatalFailure()) return;
  }
}

TEST(Arrangement, KeepsWindingNumbersAwayFromTheEdges) {
  std::mt19937 random(2);
  for (int run = 0; run < 3'000; ++run) {
    const int size = run % 2 == 0 ? 1'000 : 2 * kGridLimit;
    const auto coordinate = [&] { return int(random() % size) - size / 2; };
    std::vector<GridPoint> contour(3 + random() % 30);
    Arrangement arrangement;
    for (GridPoint& point : contour) {
      point = {coordinate(), coordinate()};
      arrangement.AddPoint(point);
    }
    for (std::size_t i = 0; i < contour.size(); ++i)
      arrangement.AddEdge(int(i), int((i + 1) % contour.size()), 1, 0);
    arrangement.Resolve();
    for (int probe = 0; probe < 20; ++probe) {
      // Half a unit off the grid, a probe never shares a row with a corner.
      const double x = coordinate() + 0.5;
      const double y = coordinate() + 0.5;
      int winding = 0;
      double distance = HUGE_VAL;
      for (std::size_t i = 0; i < contour.size(); ++i) {
        const GridPoint a = contour[i];
        const GridPoint b = contour[(i + 1) % contour.size()];
        const double dx = double(b.x) - a.x;
        const double dy = double(b.y) - a.y;
        const double length = dx * dx + dy * dy;
        const double t =
            length > 0 ? std::clamp(((x - a.x) * dx + (y - a.y) * dy) / length, 0.0, 1.0) : 0;
        distance = std::min(distance, std::hypot(a.x + t * dx - x, a.y + t * dy - y));
        if ((a.y <= y) != (b.y <= y) && a.x + dx * (y - a.y) / dy < x) winding += dy > 0 ? 1 : -1;
      }
      // Close to an edge the winding may differ, since resolving can shift edges slightly.
      if (distance < 2) continue;
      ASSERT_EQ(WindingAt(arrangement, x, y), winding) << "in run " << run;
    }
  }
}

/// Many edges that run nearly along a row and through each other.
TEST(Arrangement, SortsOutFlatBundles) {
  std::mt19937 random(3);
  for (int height : {2, 5, 50, 1'000}) {
    Arrangement arrangement;
    const int count = 80;
    for (int i = 0; i < count; ++i)
      arrangement.AddPoint({(i % 2) * 1'000'000 + int(random() % 1000), int(random() % height)});
    for (int i = 0; i < count; ++i) arrangement.AddEdge(i, (i + 1) % count, 1, i);
    arrangement.Resolve();
    ExpectPlanar(arrangement);
  }
}

TEST(Arrangement, OfNothingIsEmpty) {
  Arrangement arrangement;
  // Two equal points make an edge without length; it vanishes, and its points with it.
  arrangement.AddPoint({1, 1});
  arrangement.AddPoint({1, 1});
  arrangement.AddEdge(0, 1, 1, 0);
  arrangement.Resolve();
  EXPECT_TRUE(arrangement.Points().empty());
  EXPECT_TRUE(arrangement.Edges().empty());
}

}  // namespace
