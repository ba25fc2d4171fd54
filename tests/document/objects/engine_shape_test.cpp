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
  EXPECT_EQ(shape.GetPathCount(), 2u);
  EXPECT_EQ(shape.GetZList(), source.GetZList());
  const JOV_Rect<double> box = shape.GetBounds();
  EXPECT_NEAR(box.right, 150, 0.1);
  for (const auto& path : shape.GetOwnPaths().GetPaths()) EXPECT_TRUE(path->IsClosed());
}

TEST(EngineShape, SmoothsEachPathOnItsOwn) {
  JOV_VektObjectShape source;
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
