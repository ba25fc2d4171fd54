/*
 * Checks the conversion of an object's outlines into clean ones. SetFromObject has to resolve
 * overlaps, keep sharp corners exactly and describe circles with few curves, while SetSourceObject
 * is given a tolerance and thins out paths one at a time. Sources are built from plain outlines,
 * and the tests then count paths, segments or nodes in the result.
 */
#include "document/objects/engine_shape.h"

#include <cmath>

#include <gtest/gtest.h>

namespace {

TEST(EngineShape, CleansOverlappingOutlines) {
  JOV_VektObjectShape source;
  source.GetOwnPaths().AddRect({0, 0, 100, 100});
  source.GetOwnPaths().AddRect({50, 50, 150, 150});  // the common part is no area
  source.AddZ(7);
  JOV_VektObjectEngineShape shape;
  shape.SetFromObject(source);
  // Without the common square, two L-shaped areas remain, which touch only at (100, 50) and (50,
  // 100).
  EXPECT_EQ(shape.GetPathCount(), 2u);
  EXPECT_EQ(shape.GetZList(), source.GetZList());
  const JOV_Rect<double> box = shape.GetBounds();
  EXPECT_NEAR(box.right, 150, 0.1);
  for (const auto& path : shape.GetOwnPaths().GetPaths()) EXPECT_TRUE(path->IsClosed());
}

TEST(EngineShape, KeepsTheCornersOfSmallThings) {
  const std::vector<JOV_Point<double>> outlines[] = {
      {{0, 0}, {20, 0}, {20, 2.5}, {0, 2.5}},
      {{0, 0}, {10, 0}, {10, 10}, {0, 10}},
      {{0, 0}, {9, 0}, {9, 1.5}, {2, 1.5}, {2, 6}, {8, 6}, {8, 7.5}, {2, 7.5}, {2, 15}, {0, 15}}};
  for (const auto& corners : outlines) {
    JOV_VektObjectShape source;
    for (const auto& corner : corners) source.GetOwnPaths().LineTo(corner.x, corner.y);
    source.GetOwnPaths().EndPath(JOV_VektPathList::kClosed);
    JOV_VektObjectEngineShape shape;
    shape.SetFromObject(source);
    ASSERT_EQ(shape.GetPathCount(), 1u);
    std::vector<JOV_Point<double>> kept;
    shape.GetOwnPaths().GetPath(0)->VisitSegments([&](const JOV_VektPath::Segment& segment) {
      EXPECT_FALSE(segment.IsCurve());
      // Taking only the end of each segment counts a corner of a closed path once. The comparison
      // is exact but ignores order, so the result may start at another corner or run the other way
      // round.
      kept.emplace_back(segment.end->m_dX, segment.end->m_dY);
    });
    EXPECT_TRUE(std::ranges::is_permutation(kept, corners)) << kept.size() << " corners";
  }
}

TEST(EngineShape, MakesFewCurvesOfACircle) {
  for (const double radius : {2, 10, 60}) {
    JOV_VektObjectShape source;
    source.GetOwnPaths().AddOval({-radius, -radius, radius, radius});
    JOV_VektObjectEngineShape shape;
    shape.SetFromObject(source);
    int segments = 0;
    shape.GetOwnPaths().GetPath(0)->VisitSegments([&](const JOV_VektPath::Segment& segment) {
      ++segments;
      // A segment that ends where it starts would add to the count without drawing anything.
      EXPECT_FALSE(segment.start->m_dX == segment.end->m_dX &&
                   segment.start->m_dY == segment.end->m_dY);
    });
    EXPECT_LE(segments, 8) << radius;
  }
}

TEST(EngineShape, SmoothsEachPathOnItsOwn) {
  JOV_VektObjectShape source;
  // Half a circle in 201 points, left open. It must shrink to fewer than 40 nodes without being
  // closed, and the square after it must keep its corners: 5 nodes, as the first is repeated at
  // the end.
  for (int i = 0; i <= 200; ++i) {
    const double angle = M_PI * i / 200;
    source.GetOwnPaths().LineTo(100 * std::cos(angle), 100 * std::sin(angle));
  }
  source.GetOwnPaths().EndPath();
  source.GetOwnPaths().AddRect({200, 0, 300, 100});
  JOV_VektObjectEngineShape shape;
  shape.SetSourceObject(source, 0.1);
  ASSERT_EQ(shape.GetPathCount(), 2u);
  EXPECT_LT(shape.GetOwnPaths().GetPath(0)->GetNodeCount(), 40u);
  EXPECT_FALSE(shape.GetOwnPaths().GetPath(0)->IsClosed());
  EXPECT_EQ(shape.GetOwnPaths().GetPath(1)->GetNodeCount(), 5u);

  JOV_VektObjectShape nothing;
  JOV_VektObjectEngineShape empty;
  empty.SetFromObject(nothing);
  empty.SetSourceObject(nothing, 0);
  EXPECT_EQ(empty.GetPathCount(), 0u);
}

}  // namespace
