/*
 * Checks how matrices combine, map points and are inverted. Points are row vectors, so a product
 * applies its factors from left to right. Failure is reported by a return value and leaves the
 * point as it was, while a singular matrix gives the identity as its inverse.
 */
#include "geometry/matrix.h"

#include <limits>

#include <gtest/gtest.h>

TEST(Matrix, AppliesTheLeftFactorFirst) {
  // (1, 1) moves to (6, 1) and then doubles to (12, 2); the other order would give (7, 2).
  const Matrix3x3 both = Matrix3x3::Translation(5, 0) * Matrix3x3::Scale(2, 2);
  EXPECT_EQ(both.Map({1, 1}), (JOV_Point<double>{12, 2}));
  EXPECT_EQ(Matrix3x3::Scale(2, 3).About({10, 10}).Map({11, 11}), (JOV_Point<double>{12, 13}));
}

TEST(Matrix, IsUndoneByItsInverse) {
  const Matrix3x3 affine = Matrix3x3::Affine(1.5, 0.25, -0.5, 2, 40, -7);
  const Matrix3x3 perspective{1, 0.1, 0.001, -0.2, 1, 0.002, 5, 6, 1};
  for (const Matrix3x3& matrix : {affine, perspective}) {
    JOV_Point<double> p{12, -34};
    ASSERT_TRUE(matrix.Transform(p));
    ASSERT_TRUE(matrix.Inverse().Transform(p));
    EXPECT_NEAR(p.x, 12, 1e-9);
    EXPECT_NEAR(p.y, -34, 1e-9);
  }
}

TEST(Matrix, KnowsWhatCanNotBeUndone) {
  const double infinity = std::numeric_limits<double>::infinity();
  // The last one has entries above zero, but its determinant of 1e-400 underflows to 0.
  for (const Matrix3x3& matrix :
       {Matrix3x3::Scale(0, 1), Matrix3x3::Affine(1, 2, 2, 4, 0, 0), Matrix3x3::Scale(infinity, 1),
        Matrix3x3::Translation(infinity, 0), Matrix3x3::Scale(std::nan(""), 1),
        Matrix3x3::Scale(1e-200, 1e-200)}) {
    EXPECT_FALSE(matrix.IsInvertible());
    EXPECT_TRUE(matrix.Inverse().IsIdentity());
  }
}

TEST(Matrix, LeavesPointsAtTheHorizonAlone) {
  // The divisor is 0.5 * x + 1: it is 2 at x = 2 and 0 at x = -2.
  const Matrix3x3 perspective{1, 0, 0.5, 0, 1, 0, 0, 0, 1};
  JOV_Point<double> p{2, 0};
  EXPECT_TRUE(perspective.Transform(p));
  EXPECT_EQ(p, (JOV_Point<double>{1, 0}));
  p = {-2, 3};
  EXPECT_FALSE(perspective.Transform(p));
  EXPECT_EQ(p, (JOV_Point<double>{-2, 3}));
}
