/*
 * Tells from a table of rings whether each is empty, flat or convex, and which way it turns; the
 * closing point may be repeated or left out.
 */
#include "geometry/convexity.h"

#include <vector>

#include <gtest/gtest.h>

TEST(Convexity, TellsRingsByHowTheyTurn) {
  using enum Convexity;
  // Clockwise is meant with y pointing down. The pentagram turns one way at each corner but goes
  // around twice, so the turns alone don't settle it.
  const std::pair<std::vector<JOV_Point<double>>, Convexity> kCases[] = {
      {{}, kEmpty},
      {{{1, 1}}, kFlat},
      {{{0, 0}, {1, 1}, {3, 3}}, kFlat},
      {{{0, 0}, {3, 0}, {1, 0}, {2, 0}}, kFlatAndFolded},
      {{{0, 0}, {1, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}, kClockwise},
      {{{0, 0}, {0, 2}, {2, 2}, {2, 0}}, kAnticlockwise},
      {{{0, 0}, {2, 2}, {2, 0}, {0, 2}}, kNotConvex},
      {{{0, 0}, {4, 0}, {1, 1}, {0, 4}}, kNotConvex},
      {{{0, -10}, {6, 8}, {-10, -3}, {10, -3}, {-6, 8}}, kNotConvex},  // a pentagram
  };
  for (const auto& row : kCases)
    EXPECT_EQ(ClassifyPolygon(row.first), row.second) << "case " << &row - kCases;
}
