/*
 * Builds small paths through a helper and checks how they close, what boxes they report and how
 * quadratic curves are stored. The points are chosen around the joining tolerances, so a changed
 * limit shows up as a different node count or result.
 */
#include "document/paths/path.h"

#include <gtest/gtest.h>

namespace {

using Rect = JOV_Rect<double>;
using Point = JOV_Point<double>;

JOV_VektPath Polyline(std::initializer_list<Point> points) {
  JOV_VektPath path;
  for (Point p : points) path.LineTo(p.x, p.y);
  return path;
}

TEST(Path, Closes) {
  // The last point is 0.005 from the first, so Close() moves it there: still 4 nodes. From 0.02
  // away it adds a fifth node, and a second Close() adds nothing.
  JOV_VektPath near = Polyline({{0, 0}, {10, 0}, {10, 10}, {0.005, 0}});
  near.Close();
  EXPECT_TRUE(near.IsClosed());
  EXPECT_EQ(near.GetNodeCount(), 4u);
  EXPECT_EQ(near.GetNodes().back().Position(), (Point{0, 0}));

  JOV_VektPath apart = Polyline({{0, 0}, {10, 0}, {10, 10}, {0.02, 0}});
  apart.Close();
  apart.Close();
  EXPECT_EQ(apart.GetNodeCount(), 5u);
  EXPECT_EQ(apart.GetNodes().back().Position(), (Point{0, 0}));

  JOV_VektPath single = Polyline({{3, 3}});
  single.Close();
  EXPECT_FALSE(single.IsClosed());
}

TEST(Path, ClosesWhereEndsMeet) {
  // The gap is measured along each axis: (0.4, 0.4) is 0.57 away in a straight line yet passes,
  // while (0.5, 0) does not.
  EXPECT_TRUE(Polyline({{0, 0}, {10, 0}, {10, 10}, {0.4, 0.4}}).CloseIfEndsMeet());
  EXPECT_FALSE(Polyline({{0, 0}, {10, 0}, {10, 10}, {0.5, 0}}).CloseIfEndsMeet());
  EXPECT_FALSE(JOV_VektPath().CloseIfEndsMeet());

  JOV_VektPath tail = Polyline({{0, 0}, {10, 0}, {10, 10}, {0.05, 0}, {0.02, 0}, {0, 0}});
  EXPECT_TRUE(tail.CloseIfEndsMeet());
  EXPECT_EQ(tail.GetNodeCount(), 4u);
  EXPECT_EQ(tail.GetNodes().back().Position(), (Point{0, 0}));

  // A wide curve whose second handle lies on its start is no remnant; a tiny one is.
  JOV_VektPath wide = Polyline({{0, 0}, {10, 10}});
  wide.CurveTo(20, 0, 10, 10, 0, 0);
  EXPECT_TRUE(wide.CloseIfEndsMeet());
  EXPECT_EQ(wide.GetNodeCount(), 5u);
  JOV_VektPath tiny = Polyline({{0, 0}, {10, 10}, {0.05, 0}});
  tiny.CurveTo(0.04, 0, 0.02, 0, 0, 0);
  EXPECT_TRUE(tiny.CloseIfEndsMeet());
  EXPECT_EQ(tiny.GetNodeCount(), 3u);
}

TEST(Path, BoxesFollowTheOutline) {
  JOV_VektPath path = Polyline({{0, 0}});
  EXPECT_EQ(JOV_VektPath().GetNodeBounds(), Rect{});
  path.CurveTo(0, 100, 100, 100, 100, 0);
  EXPECT_EQ(path.GetNodeBounds(), (Rect{0, 0, 100, 100}));
  // The curve's height is 300·t·(1−t), at most 75 where t is 0.5, though its handles reach 100.
  EXPECT_EQ(path.GetCurveBounds(), (Rect{0, 0, 100, 75}));
  // Two nodes are no curve.
  path.AddNode({500, 500, JOV_VektPoint::kControl});
  path.AddNode({500, 500});
  EXPECT_EQ(path.GetNodeBounds(), (Rect{0, 0, 100, 100}));
  path.TransformAndBake(Matrix3x3::Translation(10, 0));
  EXPECT_EQ(path.GetCurveBounds(), (Rect{10, 0, 110, 75}));
}

TEST(Path, RaisesQuadraticCurves) {
  JOV_VektPath path;
  path.QuadTo(1, 1, 2, 2);
  EXPECT_TRUE(path.IsEmpty());
  path.MoveTo(0, 0);
  // At t = 0.5 the quadratic gives y = 0.5·60 = 30, which the raised curve must match.
  path.QuadTo(30, 60, 60, 0);
  path.VisitSegments([](const JOV_VektPath::Segment& segment) {
    EXPECT_EQ(segment.GetCurve().GetPointAtTFrom(0.5), (Point{30, 30}));
  });
}

}  // namespace
