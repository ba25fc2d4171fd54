/*
 * Checks the hull as a closed ring that repeats its first point, on chosen cases and on a random
 * cloud.
 */
#include "geometry/convex_hull.h"

#include <limits>
#include <random>

#include <gmock/gmock.h>

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Points = std::vector<Point>;

TEST(ConvexHull, RunsAroundTheOutermostPoints) {
  // Coordinates are cut to whole numbers, 9.5 to 9 and -1.9 to -1, and limited to 1e9 either way.
  // Points along a side are dropped, NaN is skipped, points on one line give a path there and
  // back, and two points give nothing.
  const struct {
    Points points;
    Points hull;
  } cases[] = {
      {{{0, 0}, {4, 0}}, {}},
      {{{4, 0}, {0, 0}, {2, 3}}, {{0, 0}, {4, 0}, {2, 3}, {0, 0}}},
      {{{0, 0}, {2, 2}, {1, 1}, {3, 3}}, {{0, 0}, {3, 3}, {0, 0}}},
      {{{1.9, -1.9}, {9.5, 0}, {9.5, 0}, {1, 9}}, {{1, -1}, {9, 0}, {1, 9}, {1, -1}}},
      {{{0, 0}, {2, 0}, {4, 0}, {4, 4}, {2, 2}, {0, 4}, {0, 2}, {2, 4}, {0, 0}},
       {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}},
      {{{-3e9, -3e9}, {3e9, -3e9}, {3e9, 3e9}, {0, 0}, {-3e9, 3e9}, {std::nan(""), 0}},
       {{-1e9, -1e9}, {1e9, -1e9}, {1e9, 1e9}, {-1e9, 1e9}, {-1e9, -1e9}}},
  };
  for (const auto& c : cases) EXPECT_EQ(ConvexHull::Build(c.points), c.hull);
}

TEST(ConvexHull, HoldsEveryPoint) {
  std::mt19937 random(3);
  std::normal_distribution<double> coordinate(0, 1000);
  Points points;
  for (int i = 0; i < 3000; ++i)
    points.push_back({std::trunc(coordinate(random)), std::trunc(coordinate(random))});
  const Points hull = ConvexHull::Build(points);
  for (std::size_t i = 1; i < hull.size(); ++i)
    for (Point point : points) EXPECT_GE(Cross(hull[i] - hull[i - 1], point - hull[i - 1]), 0);
}

}  // namespace
