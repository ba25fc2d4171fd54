#include "imaging/gradient.h"

#include <gtest/gtest.h>

namespace {

std::vector<float> Offsets(const JOV_VektGradient& gradient) {
  std::vector<float> offsets;
  for (const auto& stop : gradient.GetStops()) offsets.push_back(stop.fOffset);
  return offsets;
}

TEST(Gradient, KeepsItsStopsInOrder) {
  JOV_VektGradient gradient;
  EXPECT_EQ(gradient, JOV_VektGradient());
  EXPECT_EQ(gradient.RemoveStop(1), 0u);
  EXPECT_EQ(Offsets(gradient), (std::vector<float>{0, 1}));

  EXPECT_EQ(gradient.SetStop(JOV_Color::kRed, 0.25f), 1u);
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
  EXPECT_EQ(gradient, placed);
  JOV_VektGradient baked = gradient;
  baked.CommitDisplayPoints();
  EXPECT_EQ(baked.GetPlacedPoints(), gradient.GetPoints());
  gradient.SetTransform({});
  EXPECT_EQ(gradient.GetPoints(), placed.GetPoints());
}

}  // namespace
