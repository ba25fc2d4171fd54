/*
 * Tries corner detection and perspective straightening on plain pictures drawn in memory, where
 * the right answer is known beforehand.
 */
#include "imaging/vision.h"

#include <gtest/gtest.h>

TEST(Vision, FindsACornerOfASquareAndNoneInAPlainPicture) {
  for (const int depth : {24, 32}) {
    JOV_Image picture, square;
    picture.Create(80, 60, depth), picture.Fill(0);
    JOV_Point<double> point(1, 2);
    EXPECT_FALSE(FindStrongestCorner(picture, point));
    // A failed search leaves the caller's point untouched.
    EXPECT_EQ(point, JOV_Point<double>(1, 2));

    square.Create(30, 30, depth), square.Fill(0xFFFFFF);
    square.Blit(picture, 20, 15);
    EXPECT_TRUE(FindStrongestCorner(picture, point));
    EXPECT_NEAR(point.x, 20, 4);
    EXPECT_NEAR(point.y, 15, 4);
  }
}

TEST(Vision, WarpsToNoSizeThatCannotBe) {
  JOV_Image photo;
  photo.Create(10, 10, 24), photo.Fill(0);
  const PhotoCorners corners = {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}};
  // Inches become 72 pixels each: 8.5 * 72 = 612.
  EXPECT_EQ(WarpScanCutImage(photo, {corners, 8.5, 11}).GetWidth(), 612);
  // NaN fails ordinary comparisons, so a check such as width <= 0 would let it through.
  for (const double width : {0.0, -1.0, 1e9, double(NAN)})
    EXPECT_TRUE(WarpScanCutImage(photo, {corners, width, 11}).IsEmpty());
}
