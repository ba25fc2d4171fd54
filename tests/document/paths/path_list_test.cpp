/*
 * Checks the list that owns paths: building shapes, drawing a path step by step, notifying an
 * owner, transforms, telling inner paths from outer ones, and finding what lies at a place. A path
 * drawn step by step stays apart from the finished ones until it is ended or another shape is
 * added. Paths that are in the list report their edits through it to the owner, and its bounds
 * follow them.
 */
#include "document/paths/path_list.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "random_paths.h"

namespace {

using Rect = JOV_Rect<double>;
using Point = JOV_Point<double>;

std::vector<Point> Positions(const JOV_VektPath& path) {
  std::vector<Point> points;
  for (const JOV_VektPoint& node : path.GetNodes()) points.push_back(node.Position());
  return points;
}

// Counts the notifications, so that tests can tell how often an edit is announced before and after
// it happens.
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
  // The closing node repeats the first corner and is not counted again.
  EXPECT_EQ(rect->CountOnCurveNodes(), 4u);

  const JOV_VektPath* rounded = list.AddRoundedRect({0, 0, 100, 20}, 30);
  EXPECT_EQ(rounded->GetCurveBounds(), (Rect{0, 0, 100, 20}));
  // The radius is limited separately in each direction: 30 fits the width, but half the height
  // allows only 10.
  EXPECT_EQ(rounded->GetNodes()[3].Position(), (Point{30, 0}));
  EXPECT_EQ(rounded->GetNodes()[0].Position(), (Point{0, 10}));

  // The width sets the diameter: a radius of 50 about the middle at y = 25 reaches from -25 to 75.
  // The oval keeps to its box.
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
  // The path under construction does not count yet.
  EXPECT_TRUE(list.IsEmpty());
  list.AddCircle({0, 0, 1, 1});
  // A path started by LineTo stays open when another shape ends it, while one started by MoveTo,
  // as below, gets closed.
  EXPECT_FALSE(list.GetPath(0)->IsClosed());

  list.MoveTo(0, 0);
  list.LineTo(10, 0);
  list.LineTo(10, 10);
  list.AddOval({0, 0, 1, 1});
  EXPECT_TRUE(list.GetPath(2)->IsClosed());

  list.MoveTo(5, 5);
  // Takes the path out before it joins the list, so nothing is left to end and the count stays at
  // four.
  const auto taken = list.TakeCurrentPath();
  EXPECT_EQ(taken->GetNodeCount(), 1u);
  EXPECT_EQ(list.EndPath(), nullptr);
  EXPECT_EQ(list.GetPathCount(), 4u);
}

TEST(PathList, TakesWholeNodesWithTheirKinds) {
  using Node = JOV_VektPoint;
  JOV_VektPathList list;
  list.CurveToNodes({1, 0, Node::kControl}, {2, 0, Node::kControl}, {3, 0});
  EXPECT_EQ(list.EndPath(), nullptr) << "nowhere to start from";
  list.MoveTo(0, 0);
  // Ends the lone MoveTo as a path of its own, which is why two are counted below.
  list.BeginPathFromPoint({10, 0, Node::kOnCurve, Node::kSmooth}, JOV_VektPathList::kOpen);
  list.CurveToNodes({11, 0, Node::kControl}, {12, 5, Node::kControl},
                    {13, 5, Node::kOnCurve, Node::kSymmetric});
  const JOV_VektPath* path = list.EndPath();
  EXPECT_EQ(list.GetPathCount(), 2u);
  EXPECT_EQ(Positions(*path), (std::vector<Point>{{10, 0}, {11, 0}, {12, 5}, {13, 5}}));
  EXPECT_EQ(path->GetNodes()[0].m_nKind, Node::kSmooth);
  EXPECT_EQ(path->GetNodes()[3].m_nKind, Node::kSymmetric);
}

TEST(PathList, TellsItsOwner) {
  Owner owner;
  JOV_VektPathList list(&owner);
  JOV_VektPath* path = list.AddRect({0, 0, 10, 10});
  EXPECT_GT(owner.edits, 0);
  EXPECT_TRUE(path->IsFilled());
  EXPECT_EQ(list.GetNodeBounds(), (Rect{0, 0, 10, 10}));

  // Resets the counters only; the list still points to the same owner.
  owner = {};
  path->EditNodes()[2].SetPosition(30, 40);
  EXPECT_EQ(owner.edits, 1);
  // Both notifications have come by the end of the statement, and the bounds already include the
  // moved node.
  EXPECT_EQ(owner.changes, 1);
  EXPECT_EQ(list.GetNodeBounds(), (Rect{0, 0, 30, 40}));

  owner = {};
  const auto taken = list.TakePath(path);
  EXPECT_EQ(owner.changes, 1);
  EXPECT_EQ(taken->GetList(), nullptr);
  // A path that was taken out is no longer the list's to remove.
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
  // A transform replaces the previous one instead of adding to it. CopyFrom keeps the original
  // points, so an empty transform brings back the 10 by 10 square.
  copy.ApplyTransform({});
  EXPECT_EQ(copy.GetCurveBounds(), (Rect{0, 0, 10, 10}));
  copy.AppendCopies(list);
  copy.ApplyTransform({});
  // Appended copies have the scaling worked into their points, and taking the transform away no
  // longer undoes it.
  EXPECT_EQ(copy.GetCurveBounds(), (Rect{0, 0, 20, 30}));
}

TEST(PathList, RefusesNumbersThatMeanNothing) {
  constexpr double kNan = std::numeric_limits<double>::quiet_NaN();
  JOV_VektPathList list;
  // Ignored, so the next LineTo starts the path. The curve with one bad number is dropped whole,
  // and so is the huge line, which leaves a single node.
  list.MoveTo(kNan, 0);
  list.LineTo(1, 1);
  list.CurveTo(1, 2, kNan, 3, 4, 4);
  list.LineTo(1e300, 1);
  EXPECT_EQ(list.EndPath()->GetNodeCount(), 1u);
  list.AddRect({0, kNan, 1, 1});
  list.AddRoundedRect({5, 5, 5, 5}, 3);
  list.AddOval({});
  const Rect& box = list.GetNodeBounds();
  // Only (1, 1) and places around (5, 5) may count; a refused number must not stretch the bounds.
  EXPECT_TRUE(box.left >= 0 && box.top >= 0 && box.right <= 5 && box.bottom <= 5);
}

std::vector<int> Places(const JOV_VektPathList& list) {
  std::vector<int> places;
  for (const auto& path : list.GetPaths()) places.push_back(path->GetPlace());
  return places;
}

TEST(PathList, TellsInnerPathsFromOuterOnes) {
  JOV_VektPathList list;
  list.AddCircle({0, 0, 100, 100});
  list.ClassifyPaths();
  EXPECT_EQ(Places(list), (std::vector<int>{JOV_VektPath::kOnly}));
  list.AddCircle({20, 20, 80, 80});
  list.AddCircle({40, 40, 60, 60});
  list.AddCircle({90, 40, 110, 60});
  list.AddCircle({0, 0, 100, 100});  // the first one again
  list.MoveTo(30, 30);
  list.LineTo(50, 50);
  list.EndPath();
  list.ClassifyPaths();
  // 2 marks the inner paths. The fourth circle crosses the first and stays an outer one. Of two
  // equal circles neither is inside the other. The open line counts as inner too.
  EXPECT_EQ(Places(list), (std::vector<int>{0, 2, 2, 0, 0, 2}));
  list.RemoveContainedPaths();
  EXPECT_EQ(list.GetPathCount(), 3u);
}

TEST(PathList, ClassifiesAsPairByPair) {
  RandomPaths random;
  size_t inner = 0;
  for (int round = 0; round < 20; ++round) {
    JOV_VektPathList list;
    for (int i = 0; i < 60; ++i) {
      // Radii run from 1 to about 148, spread evenly by ratio, so that small outlines often fall
      // into large ones.
      const double radius = std::exp(random.Number(0, 5));
      list.AddPath(std::make_unique<JOV_VektPath>(random.Blob(
          {random.Number(0, 400), random.Number(0, 400)}, radius, 3 + random.Index(30))));
    }
    list.ClassifyPaths();
    for (const auto& path : list.GetPaths()) {
      const auto liesInAnother = [&](double slack) {
        return std::ranges::any_of(list.GetPaths(), [&](const auto& other) {
          // One and the same path has to contain all the points. Each may be shifted by the slack
          // along a diagonal, so that points on a shared edge still count.
          return other != path && std::ranges::all_of(path->BuildFlattenedNodes(5), [&](Point p) {
                   return std::ranges::any_of(
                       std::array<Point, 5>{{{0, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}}},
                       [&](Point way) { return other->ContainsPoint(p + way * slack); });
                 });
        });
      };
      // An inner one may touch the other.
      const bool isInner = path->GetPlace() == JOV_VektPath::kInner;
      // Outer paths are tested without slack, so they must fail strictly, while inner ones may be
      // up to half a unit out along each axis.
      ASSERT_EQ(liesInAnother(isInner ? 0.5 : 0), isInner);
      inner += isInner;
    }
  }
  // Guards the test itself: of the 1200 paths, a fair number must be inner and a fair number
  // outer.
  EXPECT_GT(inner, 100u);
  EXPECT_LT(inner, 1100u);
}

TEST(PathList, IsHitInsideOrOnItsOutline) {
  Owner owner;
  JOV_VektPathList ring(&owner);
  ring.AddCircle({0, 0, 100, 100});
  ring.AddCircle({25, 25, 75, 75});
  EXPECT_TRUE(ring.HitTest({10, 50}, 4));
  // The hole of a filled ring is not hit, unless inner paths are left out and the large circle
  // counts alone.
  EXPECT_FALSE(ring.HitTest({50, 50}, 4));
  EXPECT_TRUE(ring.HitTest({50, 50}, 4, JOV_VektPathList::kSkipInner));

  JOV_VektPathList unfilled;
  unfilled.AddRect({0, 0, 100, 100});
  EXPECT_TRUE(unfilled.HitTest({50, 50}, 4));
  EXPECT_FALSE(unfilled.HitTest({50, 50}, 4, JOV_VektPathList::kUnfilledByOutline));
  // 3 units off the side is within the reach of 4, though outside the shape.
  EXPECT_TRUE(unfilled.HitTest({103, 50}, 4, JOV_VektPathList::kUnfilledByOutline));

  EXPECT_FALSE(unfilled.HitTestOutline({105, 50}, 4));
  // The last argument widens the reach as it gets smaller: 5 units are too far by default but not
  // at 0.5.
  EXPECT_TRUE(unfilled.HitTestOutline({105, 50}, 4, 0.5));
  EXPECT_EQ(unfilled.HitTestOutline({50, 97}, 4)->startIndex, 2u);
}

TEST(PathList, FindsNodes) {
  JOV_VektPathList list;
  JOV_VektPath* rect = list.AddRect({0, 0, 100, 100});
  JOV_VektPath* oval = list.AddOval({20, 20, 80, 80});
  using Node = JOV_VektNodeRef;
  // A closed path's first node is found as its last one.
  EXPECT_EQ(list.FindNodeAt({3, -3}), (Node{rect, 4}));
  // The reach is 3 along each axis, its edge included.
  EXPECT_FALSE(list.FindNodeAt({3.001, 0}));
  // Leaving out the last node hides the start of a closed path altogether, as its first copy is
  // never reported.
  EXPECT_FALSE(list.FindNodeAt({0, 0}, JOV_VektPathList::kSkipLast));

  // The corner (100, 100) is about 8.6 away, which is within 10 but not 6.
  EXPECT_EQ(list.FindNearestNode({95, 93}, 10), (Node{rect, 2}));
  EXPECT_FALSE(list.FindNearestNode({95, 93}, 6));
  const Point handle = oval->GetNodes()[1].Position();
  EXPECT_EQ(list.FindNearestNode(handle, 6), (Node{oval, 1}));
  EXPECT_FALSE(list.FindNearestNode(handle, 6, JOV_VektPathList::kSkipControls));
  EXPECT_FALSE(list.FindNearestNode(handle, 6, JOV_VektPathList::kSkipUnmarkedControls));
  oval->MarkNode(1);
  EXPECT_TRUE(list.FindNearestNode(handle, 6, JOV_VektPathList::kSkipUnmarkedControls));
  list.ClearNodeMarks();
  EXPECT_FALSE(list.FindNearestNode(handle, 6, JOV_VektPathList::kSkipUnmarkedControls));

  const unsigned anchors = JOV_VektPathList::kSkipControls;
  // Four corners and four points of the oval; the doubled starts count once.
  EXPECT_EQ(list.CollectNodesInRect({0, 0, 100, 100}, anchors).size(), 8u);
  rect->SelectNode(1, true);
  // The selected corner and the whole oval drop out. Node 4 stands for the corner at the start.
  EXPECT_EQ(list.CollectNodesInRect({0, 0, 100, 100}, anchors | JOV_VektPathList::kSkipSelected |
                                                          JOV_VektPathList::kSkipInner),
            (std::vector<Node>{{rect, 2}, {rect, 3}, {rect, 4}}));
}

}  // namespace
