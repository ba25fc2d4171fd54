/*
 * Checks how a gradient manages its colour stops, how it places its points in a box, and how those
 * points follow an object that is moved or stretched. The stops are independent of the geometry.
 * The points exist in a placed form and in a displayed form that includes the collected transform,
 * and CommitDisplayPoints turns the second into the first.
 */
#include "imaging/gradient.h"

#include <gtest/gtest.h>

#include "geometry/plane.h"

namespace {

std::vector<float> Offsets(const JOV_VektGradient& gradient) {
  std::vector<float> offsets;
  for (const auto& stop : gradient.GetStops()) offsets.push_back(stop.fOffset);
  return offsets;
}

TEST(Gradient, KeepsItsStopsInOrder) {
  JOV_VektGradient gradient;
  EXPECT_EQ(gradient, JOV_VektGradient());
  // A new gradient has two stops, and removing one of the last two changes nothing.
  EXPECT_EQ(gradient.RemoveStop(1), 0u);
  EXPECT_EQ(Offsets(gradient), (std::vector<float>{0, 1}));

  EXPECT_EQ(gradient.SetStop(JOV_Color::kRed, 0.25f), 1u);
  // An offset that is already taken replaces the colour there instead of adding a second stop.
  EXPECT_EQ(gradient.SetStop(gradient.GetStop(0).color, 0.25f, 0.5f), 1u);
  EXPECT_EQ(gradient.GetStops()[1].color.GetPacked(), 0xFF000000u);
  EXPECT_EQ(Offsets(gradient), (std::vector<float>{0, 0.25f, 1}));

  gradient.Reverse();
  EXPECT_EQ(Offsets(gradient), (std::vector<float>{0, 0.75f, 1}));
  EXPECT_EQ(gradient.GetStops()[0].color.GetPacked(), 0xFFFFFFFFu);
  EXPECT_EQ(gradient.RemoveStop(2), 1u);
  EXPECT_EQ(gradient.RemoveStop(1), 0u);
  EXPECT_EQ(gradient.GetStops().size(), 2u);
}

TEST(Gradient, AddsStopsInTheColourThatIsThere) {
  const struct {
    float offset;
    uint32_t packed;
  } cases[] = {{0.5f, 0xFF7F7F7Fu}, {-1, 0xFF000000u}, {2, 0xFFFFFFFFu}, {0, 0xFF000000u}};
  // Between the ends the colour is mixed, 255 * 0.5 giving 127 or 0x7F. Outside 0 to 1 it is that
  // of the nearer end, while the offset itself stays unclamped.
  for (const auto& [offset, packed] : cases) {
    JOV_VektGradient gradient;
    const size_t added = gradient.AddStopAt(offset);
    EXPECT_EQ(gradient.GetStop(added).color.GetPacked(), packed) << offset;
    EXPECT_EQ(gradient.GetStop(added).fOffset, offset);
  }

  JOV_VektGradient even;
  even.SetTwoStops(JOV_Color::kRed, JOV_Color::kRed);
  EXPECT_EQ(even.GetStop(even.AddStopAt(0.3f)).color.GetPacked(), 0xFF0000FFu);
  even.ClearStops();
  EXPECT_EQ(even.AddStopAt(0.3f), 0u);
}

TEST(Gradient, FitsABox) {
  JOV_VektGradient gradient;
  gradient.ResetPoints({0, 0, 10, 5});
  EXPECT_EQ(gradient.GetPoints().start, JOV_Point<double>(0, 2));
  EXPECT_EQ(gradient.GetPoints().end, JOV_Point<double>(10, 2));

  JOV_VektGradient other = gradient;
  // Only the last two points differ. A linear gradient does not use them for equality, but a
  // radial one does.
  other.SetPoints({{0, 2}, {10, 2}, {1, 1}, {1, 1}});
  EXPECT_EQ(gradient, other);
  gradient.SetKind(JOV_VektGradient::kRadial);
  other.SetKind(JOV_VektGradient::kRadial);
  EXPECT_FALSE(gradient == other);

  gradient.ResetPoints({0, 0, 101, 51});
  EXPECT_EQ(gradient.GetPoints().start, JOV_Point<double>(50, 25));
  EXPECT_EQ(gradient.GetStartRadius(), 0);
  EXPECT_EQ(gradient.GetEndRadius(), 51);
}

TEST(Gradient, FollowsItsObject) {
  JOV_VektGradient gradient;
  gradient.SetKind(JOV_VektGradient::kRadial);
  gradient.SetRadialPoints(0, 0, 1, 10, 0, 5);
  const JOV_VektGradient placed = gradient;
  gradient.Transform(Matrix3x3::Scale(2, 2));
  gradient.Transform(Matrix3x3::Translation(1, 3));
  EXPECT_EQ(gradient.GetPoints().end, JOV_Point<double>(21, 3));
  EXPECT_EQ(gradient.GetEndRadius(), 10);
  // Equality compares the points as placed, so the transform does not count: the end is shown at
  // (10 * 2 + 1, 0 * 2 + 3) = (21, 3), yet both are equal.
  EXPECT_EQ(gradient, placed);
  JOV_VektGradient baked = gradient;
  baked.CommitDisplayPoints();
  EXPECT_EQ(baked.GetPlacedPoints(), gradient.GetPoints());
  gradient.SetTransform({});
  EXPECT_EQ(gradient.GetPoints(), placed.GetPoints());
}

TEST(Gradient, LeavesEachColourOnItsPlaceHoweverItIsStretched) {
  using Point = JOV_Point<double>;
  const Matrix3x3 steps[] = {
      Matrix3x3::Scale(0.6, 1),     Matrix3x3::Affine(0.8, 0.6, -0.6, 0.8, 9, 0),
      Matrix3x3::Scale(1, -3),      Matrix3x3::Affine(1, 0, 1, 1, 0, 0),
      Matrix3x3::Scale(-0.5, 0.25), Matrix3x3::Affine(0, 1, 1, 0, 0, 0),
  };
  JOV_VektGradient linear, ball;
  linear.SetLinearPoints(0, 0, 10, 10);
  ball.SetKind(JOV_VektGradient::kRadial);
  ball.SetRadialPoints(3, 2, 0, 5, 5, 5);
  Matrix3x3 all;
  for (size_t step = 0; step < 2 * std::size(steps); ++step) {
    all = all * steps[step % std::size(steps)];
    linear.Transform(steps[step % std::size(steps)]);
    ball.Transform(steps[step % std::size(steps)]);
    // Committing halfway makes the second round start from new placed points, which must not shift
    // a colour.
    if (step == std::size(steps)) {
      linear.CommitDisplayPoints();
      ball.CommitDisplayPoints();
    }
    const Point start = linear.GetPoints().start, way = linear.GetPoints().end - start;
    // The quotient is the position along the gradient. Before any transform, (10, 0) lies at 100 /
    // 200 = 0.5 and (20, 0) at 1. Both are off the line itself, so stretching tests the direction
    // of the colour bands too.
    EXPECT_NEAR(Dot(all.Map({10, 0}) - start, way) / Dot(way, way), 0.5, 1e-9) << step;
    EXPECT_NEAR(Dot(all.Map({20, 0}) - start, way) / Dot(way, way), 1, 1e-9) << step;
    // Stretching makes the circle an ellipse, and the inverse aspect matrix makes it round again.
    // The three edge points start 5 away from the centre (5, 5), as (8, 9) does with sides 3 and
    // 4.
    const Matrix3x3 round = ball.GetAspectMatrix().Inverse();
    for (const Point edge : {Point(10, 5), {5, 0}, {8, 9}})
      EXPECT_NEAR(GetPointDistance(round.Map(all.Map(edge)), ball.GetPoints().end),
                  ball.GetEndRadius(), 1e-9)
          << step;
    EXPECT_TRUE(IsNear(ball.GetPoints().start, all.Map({3, 2}), 1e-9)) << step;
  }
}

}  // namespace
