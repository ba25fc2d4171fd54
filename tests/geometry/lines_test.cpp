/*
 * Checks the helpers for lines and segments on inputs small enough to work out by hand. The cases
 * sit at the borders between answers: segments that touch, points past an end, a vertical fit, and
 * boxes with a corner missing or out of turn.
 */
#include "geometry/lines.h"

#include <gtest/gtest.h>

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

TEST(Lines, SegmentsMeetInFourWays) {
  Point at;
  EXPECT_EQ(IntersectSegments(at, {0, 0}, {2, 2}, {0, 2}, {2, 0}), SegmentMeeting::kCrossing);
  EXPECT_EQ(at, Point(1, 1));
  // Sharing just an end point counts as crossing too.
  EXPECT_EQ(IntersectSegments(at, {0, 0}, {1, 0}, {1, 0}, {1, 5}), SegmentMeeting::kCrossing);
  EXPECT_EQ(IntersectSegments(at, {0, 0}, {1, 0}, {2, 0}, {3, 0}), SegmentMeeting::kCollinear);
  EXPECT_EQ(IntersectSegments(at, {0, 0}, {1, 0}, {0, 1}, {1, 1}), SegmentMeeting::kParallel);
  // The lines would meet at (2, 0), but the first segment ends at (1, 0).
  EXPECT_EQ(IntersectSegments(at, {0, 0}, {1, 0}, {2, -1}, {2, 1}), SegmentMeeting::kApart);
}

TEST(Lines, PointsBesideAndAlong) {
  EXPECT_EQ(GetPerpendicularPoint({0, 0}, {1, 0}, true, 1), Point(0, -1));
  EXPECT_EQ(PointAtDistance({0, 0}, {3, 4}, 10), Point(6, 8));
  EXPECT_DOUBLE_EQ(GetAngleBetweenLines({0, 0}, {1, 0}, {0, 0}, {0, 1}), 90);
  EXPECT_EQ(ProjectPointOnSegment({15, 5}, {0, 0}, {10, 0}, false), Point(15, 0));
  EXPECT_EQ(ProjectPointOnSegment({15, 5}, {0, 0}, {10, 0}, true), Point(10, 0));
  EXPECT_EQ(DistanceToSegment({5, 5}, {0, 0}, {10, 0}), 5);
  // The foot of the perpendicular, (15, 0), lies past the end, so there is no distance at all.
  EXPECT_FALSE(DistanceToSegment({15, 5}, {0, 0}, {10, 0}));
}

TEST(Lines, ALineIsFittedWhereThereIsOne) {
  using Numbers = std::vector<double>;
  // The means are 2 and 4 and the slope is (1 + 3) / 2 = 2, which gives 2, 4, 6.
  EXPECT_EQ(FitLeastSquaresLine(Numbers{1, 2, 3}, Numbers{3, 2, 7}), (Numbers{2, 4, 6}));
  // Equal x values have no slope, so the y values come back unchanged.
  EXPECT_EQ(FitLeastSquaresLine(Numbers{1, 1, 1}, Numbers{3, 2, 7}), (Numbers{3, 2, 7}));
}

TEST(Lines, TheCornersOfABoxComeOneSideAfterTheOther) {
  using Points = std::vector<Point>;
  const JOV_Rect<double> box{0, 0, 10, 5};
  EXPECT_TRUE(AreCornersOf(box, Points{{10, 5}, {0, 5}, {0, 0.1}, {10, 0}, {10, 5}}, 0.2));
  // Three corners, corners taken across the diagonal, and an extra point on a side.
  for (const Points& others : {Points{{0, 0}, {10, 0}, {10, 5}},
                               {{0, 0}, {10, 5}, {0, 5}, {10, 0}},
                               {{0, 0}, {10, 0}, {10, 5}, {5, 5}, {0, 5}}})
    EXPECT_FALSE(AreCornersOf(box, others, 0.2));
}

}  // namespace
