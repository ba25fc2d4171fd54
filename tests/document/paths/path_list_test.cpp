#include "document/paths/path_list.h"

#include <limits>

#include <gtest/gtest.h>

namespace {

using Rect = JOV_Rect<double>;
using Point = JOV_Point<double>;

std::vector<Point> Positions(const JOV_VektPath& path) {
  std::vector<Point> points;
  for (const JOV_VektPoint& node : path.GetNodes()) points.push_back(node.Position());
  return points;
}

struct Owner : JOV_VektPathListOwner {
  void BeforePathsEdited() override { ++edits; }
  void OnPathsChanged() override { ++changes; }
  bool HasFill() const override { return true; }
  int edits = 0;
  int changes = 0;
};

TEST(PathList, BuildsShapes) {
  JOV_VektPathList list;
  const JOV_VektPath* rect = list.AddRect({0, 0, 10, 20});
  EXPECT_TRUE(rect->IsClosed());
  EXPECT_EQ(Positions(*rect), (std::vector<Point>{{0, 0}, {10, 0}, {10, 20}, {0, 20}, {0, 0}}));
  EXPECT_EQ(rect->CountOnCurveNodes(), 4u);

  const JOV_VektPath* rounded = list.AddRoundedRect({0, 0, 100, 20}, 30);
  EXPECT_EQ(rounded->GetCurveBounds(), (Rect{0, 0, 100, 20}));
  EXPECT_EQ(rounded->GetNodes()[3].Position(), (Point{30, 0}));
  EXPECT_EQ(rounded->GetNodes()[0].Position(), (Point{0, 10}));

  EXPECT_EQ(list.AddCircle({0, 0, 100, 50})->GetCurveBounds(), (Rect{0, -25, 100, 75}));
  EXPECT_EQ(list.AddOval({0, 0, 100, 50})->GetCurveBounds(), (Rect{0, 0, 100, 50}));
  EXPECT_EQ(list.GetCurveBounds(), (Rect{0, -25, 100, 75}));
}

TEST(PathList, EndsThePathUnderConstruction) {
  JOV_VektPathList list;
  list.LineTo(0, 0);  // starts a path
  list.LineTo(10, 0);
  list.LineTo(10, 10);
  EXPECT_EQ(list.GetCurrentPoint(), (Point{10, 10}));
  EXPECT_TRUE(list.IsEmpty());
  list.AddCircle({0, 0, 1, 1});
  EXPECT_FALSE(list.GetPath(0)->IsClosed());

  list.MoveTo(0, 0);
  list.LineTo(10, 0);
  list.LineTo(10, 10);
  list.AddOval({0, 0, 1, 1});
  EXPECT_TRUE(list.GetPath(2)->IsClosed());

  list.MoveTo(5, 5);
  const auto taken = list.TakeCurrentPath();
  EXPECT_EQ(taken->GetNodeCount(), 1u);
  EXPECT_EQ(list.EndPath(), nullptr);
  EXPECT_EQ(list.GetPathCount(), 4u);
}

TEST(PathList, TellsItsOwner) {
  Owner owner;
  JOV_VektPathList list(&owner);
  JOV_VektPath* path = list.AddRect({0, 0, 10, 10});
  EXPECT_GT(owner.edits, 0);
  EXPECT_TRUE(path->IsFilled());
  EXPECT_EQ(list.GetNodeBounds(), (Rect{0, 0, 10, 10}));

  owner = {};
  path->EditNodes()[2].SetPosition(30, 40);
  EXPECT_EQ(owner.edits, 1);
  EXPECT_EQ(owner.changes, 1);
  EXPECT_EQ(list.GetNodeBounds(), (Rect{0, 0, 30, 40}));

  owner = {};
  const auto taken = list.TakePath(path);
  EXPECT_EQ(owner.changes, 1);
  EXPECT_EQ(taken->GetList(), nullptr);
  EXPECT_FALSE(list.RemovePath(path));
  EXPECT_EQ(list.GetNodeBounds(), Rect{});
}

TEST(PathList, CopiesKeepOrBakeTheTransform) {
  JOV_VektPathList list;
  list.AddRect({0, 0, 10, 10});
  list.ApplyTransform(Matrix3x3::Scale(2, 3));
  EXPECT_EQ(list.GetCurveBounds(), (Rect{0, 0, 20, 30}));

  JOV_VektPathList copy;
  copy.CopyFrom(list);
  EXPECT_EQ(copy.GetPath(0)->GetList(), &copy);
  copy.ApplyTransform({});
  EXPECT_EQ(copy.GetCurveBounds(), (Rect{0, 0, 10, 10}));
  copy.AppendCopies(list);
  copy.ApplyTransform({});
  EXPECT_EQ(copy.GetCurveBounds(), (Rect{0, 0, 20, 30}));
}

TEST(PathList, RefusesNumbersThatMeanNothing) {
  constexpr double kNan = std::numeric_limits<double>::quiet_NaN();
  JOV_VektPathList list;
  list.MoveTo(kNan, 0);
  list.LineTo(1, 1);
  list.CurveTo(1, 2, kNan, 3, 4, 4);
  list.LineTo(1e300, 1);
  EXPECT_EQ(list.EndPath()->GetNodeCount(), 1u);
  list.AddRect({0, kNan, 1, 1});
  list.AddRoundedRect({5, 5, 5, 5}, 3);
  list.AddOval({});
  const Rect& box = list.GetNodeBounds();
  EXPECT_TRUE(box.left >= 0 && box.top >= 0 && box.right <= 5 && box.bottom <= 5);
}

}  // namespace
