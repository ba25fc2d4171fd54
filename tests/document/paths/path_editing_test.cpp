/*
 * Exercises editing of path nodes and drawing with the pen. Paths are flat node lists in which a
 * line adds one node and a curve adds two handles and an end, so most checks depend on exact
 * indices. The editing tests work on a path directly, first with known numbers and then with
 * random edits that must keep the list consistent. The pen tests go through a path list, which
 * remembers the path being drawn and its active node between calls.
 */
#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

#include "document/paths/path_list.h"
#include "geometry/plane.h"
#include "random_paths.h"

namespace {

using Point = JOV_Point<double>;
using Kind = JOV_VektPoint::Kind;

JOV_VektPath Polyline(std::initializer_list<Point> points) {
  JOV_VektPath path;
  for (Point p : points) path.LineTo(p.x, p.y);
  return path;
}

/// A curve to (100, 0), and one on to (200, 0).
JOV_VektPath TwoCurves() {
  // The nodes are 0 for the start, 1 and 2 for handles, 3 for the middle, 4 and 5 for handles, and
  // 6 for the end.
  JOV_VektPath path = Polyline({{0, 0}});
  path.CurveTo(10, 20, 70, 40, 100, 0);
  path.CurveTo(110, -10, 180, 30, 200, 0);
  return path;
}

Point At(const JOV_VektPath& path, size_t index) { return path.GetNodes()[index].Position(); }

std::vector<Point> Positions(const JOV_VektPath& path) {
  std::vector<Point> points;
  for (const JOV_VektPoint& node : path.GetNodes()) points.push_back(node.Position());
  return points;
}

void ExpectNear(Point a, Point b) {
  EXPECT_NEAR(a.x, b.x, 1e-9);
  EXPECT_NEAR(a.y, b.y, 1e-9);
}

TEST(PathEditing, KnowsWhichNodesHaveHandles) {
  JOV_VektPath path = TwoCurves();
  path.LineTo(300, 0);
  path.LineTo(300, 100);
  EXPECT_TRUE(path.IsCurveNode(0) && path.IsCurveNode(3) && path.IsCurveNode(6));
  EXPECT_FALSE(path.IsCurveNode(1) || path.IsCurveNode(7) || path.IsCurveNode(8));
  path.Close();
  EXPECT_TRUE(path.IsCurveNode(9));  // where the first curve starts
  // A handle belongs to the nearer end of its curve: 1 to the start, 2 to node 3. A node on the
  // outline has no anchor.
  EXPECT_EQ(path.GetAnchor(1), 0u);
  EXPECT_EQ(path.GetAnchor(2), 3u);
  EXPECT_FALSE(path.GetAnchor(3));
}

TEST(PathEditing, ConvertsNodesBetweenCurves) {
  JOV_VektPath path = TwoCurves();
  ASSERT_TRUE(path.SetNodeType(3, Kind::kSmooth));
  ExpectNear(At(path, 2), {70, 40});
  // The incoming handle stays and sets the direction: (70, 40) is (-30, 40) from the node, or
  // (-0.6, 0.8) at length 50. The outgoing one turns to the opposite direction but keeps its own
  // length, the root of 200.
  ExpectNear(At(path, 4), {100 + std::sqrt(200) * 0.6, -std::sqrt(200) * 0.8});
  ASSERT_TRUE(path.SetNodeType(3, Kind::kSymmetric));
  // Symmetric also takes over the length, so the offset is exactly (30, -40).
  ExpectNear(At(path, 4), {130, -40});
  ASSERT_TRUE(path.SetNodeType(3, Kind::kCorner));
  // A corner keeps its curve segments, with the handles hidden on top of the node.
  EXPECT_EQ(At(path, 2), (Point{100, 0}));
  EXPECT_EQ(At(path, 4), (Point{100, 0}));
  EXPECT_FALSE(path.GetNodes()[2].m_bVisible || path.GetNodes()[4].m_bVisible);
  // Without handles to go by, they get the direction from neighbour to neighbour.
  ASSERT_TRUE(path.SetNodeType(3, Kind::kSmooth));
  EXPECT_TRUE(path.GetNodes()[2].m_bVisible && path.GetNodes()[4].m_bVisible);
  // The neighbours at (0, 0) and (200, 0) give a horizontal direction, and each handle is a third
  // of the 100 units to its neighbour.
  ExpectNear(At(path, 2), {100 - 100.0 / 3, 0});
  ExpectNear(At(path, 4), {100 + 100.0 / 3, 0});
  EXPECT_FALSE(path.SetNodeType(2, Kind::kCusp));
  EXPECT_FALSE(path.SetNodeType(99, Kind::kCusp));
}

TEST(PathEditing, ConvertsNodesBetweenLines) {
  JOV_VektPath path = Polyline({{0, 0}, {40, 0}, {40, 80}});
  ASSERT_TRUE(path.SetNodeType(1, Kind::kCusp));
  // Both lines become curves of the same shape, with handles a quarter of the length from each
  // end: 10 and 30 on the line of 40, 20 and 60 on the one of 80.
  EXPECT_EQ(Positions(path),
            (std::vector<Point>{{0, 0}, {10, 0}, {30, 0}, {40, 0}, {40, 20}, {40, 60}, {40, 80}}));

  path = Polyline({{0, 0}, {30, 40}, {60, 0}});
  ASSERT_TRUE(path.SetNodeType(1, Kind::kSymmetric));
  ASSERT_EQ(path.GetNodeCount(), 7u);
  // The direction runs parallel to the line between the neighbours, and both sides are 50 long, so
  // a third is 50/3.
  ExpectNear(At(path, 2), {30 - 50.0 / 3, 40});
  ExpectNear(At(path, 4), {30 + 50.0 / 3, 40});
  EXPECT_FALSE(Polyline({{0, 0}, {1, 1}}).SetNodeType(0, Kind::kSmooth));
}

TEST(PathEditing, ConvertsTheEndsOfClosedAndOpenPaths) {
  JOV_VektPath closed = Polyline({{0, 0}, {40, 0}, {0, 40}});
  closed.Close();
  // The first and last node are one point here, so the first line and the closing line both turn
  // into curves, and the line between them stays.
  ASSERT_TRUE(closed.SetNodeType(0, Kind::kCusp));
  EXPECT_EQ(
      Positions(closed),
      (std::vector<Point>{{0, 0}, {10, 0}, {30, 0}, {40, 0}, {0, 40}, {0, 30}, {0, 10}, {0, 0}}));
  // An open path's ends are two points.
  JOV_VektPath open = TwoCurves();
  ASSERT_TRUE(open.SetNodeType(0, Kind::kCorner));
  EXPECT_EQ(At(open, 1), (Point{0, 0}));
  // The handle at the far end is untouched.
  EXPECT_EQ(At(open, 5), (Point{180, 30}));
}

TEST(PathEditing, DeletesNodes) {
  JOV_VektPath path = TwoCurves();
  ASSERT_TRUE(path.DeleteNode(3));
  // The two curves meet at an angle here; the handles beside the node go and the outer ones stay
  // where they were.
  EXPECT_EQ(Positions(path), (std::vector<Point>{{0, 0}, {10, 20}, {180, 30}, {200, 0}}));
  // Removing an end takes its whole segment along, handles included. The one node left after that
  // cannot be deleted.
  ASSERT_TRUE(path.DeleteNode(0));
  EXPECT_FALSE(path.DeleteNode(0));
  EXPECT_EQ(Positions(path), (std::vector<Point>{{200, 0}}));

  path = TwoCurves();
  path.LineTo(300, 0);
  ASSERT_TRUE(path.DeleteNode(6));  // a curve in and a line out
  EXPECT_EQ(Positions(path), (std::vector<Point>{{0, 0}, {10, 20}, {70, 40}, {100, 0}, {300, 0}}));

  JOV_VektPath triangle = Polyline({{0, 0}, {40, 0}, {0, 40}});
  triangle.Close();
  ASSERT_TRUE(triangle.DeleteNode(0));
  EXPECT_TRUE(triangle.IsClosed());
  // The start moves on to the next node, and the closing node has to move with it.
  EXPECT_EQ(Positions(triangle), (std::vector<Point>{{40, 0}, {0, 40}, {40, 0}}));

  JOV_VektPathList list;
  JOV_VektPath* circle = list.AddCircle({0, 0, 100, 100});
  const Point handle = At(*circle, 10) - At(*circle, 9);
  // The start is stored twice, as nodes 0 and 12. Without it the path begins at the old node 3, so
  // the old node 9 is now node 6. The merged curve spans two equal quarters and gets handles twice
  // as long.
  ASSERT_TRUE(circle->DeleteNode(12));  // the two curves beside the start become one
  EXPECT_EQ(circle->GetNodeCount(), 10u);
  ExpectNear(At(*circle, 7), At(*circle, 6) + handle * 2);
  ExpectNear(At(*circle, 8), At(*circle, 9) + handle * 2);
  EXPECT_EQ(At(*circle, 0), At(*circle, 9));
}

TEST(PathEditing, ANodeThatIsDeletedAgainLeavesTheCurveAsItWas) {
  RandomPaths random;
  for (int round = 0; round < 2000; ++round) {
    JOV_VektPath path = Polyline({{0, 0}});
    const Point a{random.Number(0, 50), random.Number(-60, 60)}, end{100, 0};
    const Point b{random.Number(50, 100), random.Number(-60, 60)};
    path.CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
    const JOV_BezierCurve curve{{0, 0}, a, b, end};
    const Point near = curve.GetPointAtTFrom(random.Number(0.1, 0.9));
    // Splitting a curve adds three nodes, and the new one on the outline lands at index 3.
    ASSERT_EQ(path.InsertNodeOnSegment(0, near), 3u);
    ASSERT_TRUE(path.DeleteNode(3));
    for (double t = 0; t <= 1; t += 0.25) {
      // Compares points at equal t, so the handles must come back too, not just a similar outline.
      const Point now =
          JOV_BezierCurve{At(path, 0), At(path, 1), At(path, 2), At(path, 3)}.GetPointAtTFrom(t);
      EXPECT_LT(GetPointDistance(now, curve.GetPointAtTFrom(t)), 0.01);
    }
  }
}

TEST(PathEditing, ALobeBetweenCornersStaysOneWithoutTheNodeInItsMiddle) {
  JOV_VektPath path = Polyline({{0, 0}});
  // The outer handles lie on their ends and have no length. Merely stretching them would give a
  // straight line and lose the bulge at (-60, 0).
  path.CurveTo(0, 0, -60, -40, -60, 0);
  path.CurveTo(-60, 40, 0, 100, 0, 100);
  ASSERT_TRUE(path.DeleteNode(3));
  EXPECT_LT(path.FindNearestSegment({-60, 0})->distance, 0.01);
}

TEST(PathEditing, InsertsNodesWithoutMovingTheOutline) {
  JOV_VektPath path = TwoCurves();
  path.LineTo(300, 0);
  const JOV_VektPath before = path;
  EXPECT_EQ(path.InsertNodeOnSegment(6, {250, 30}), 7u);
  // The given place is moved onto the segment, from (250, 30) to (250, 0).
  EXPECT_EQ(At(path, 7), (Point{250, 0}));
  EXPECT_EQ(path.InsertNodeOnSegment(0, {50, 25}), 3u);
  // One node for the split line and three for the split curve.
  EXPECT_EQ(path.GetNodeCount(), before.GetNodeCount() + 4);
  for (Point p : path.BuildFlattenedNodes(1)) {
    JOV_VektPath outline = before;
    EXPECT_LT(outline.FindNearestSegment(p)->distance, 1e-9);
  }
  // Only a node that starts a segment is accepted, so a handle and the last node are refused.
  EXPECT_FALSE(path.InsertNodeOnSegment(1, {0, 0}));
  EXPECT_FALSE(path.InsertNodeOnSegment(path.GetNodeCount() - 1, {0, 0}));
}

TEST(PathEditing, MovesHandlesTogether) {
  JOV_VektPath path = TwoCurves();
  path.SetNodeType(3, Kind::kSmooth);
  const double length = GetPointDistance(At(path, 3), At(path, 4));
  path.MoveHandleMirrored(2, {100, 70});
  // A smooth node passes on the direction only: the dragged handle points straight along y, and
  // the other keeps its length on the opposite side.
  ExpectNear(At(path, 4), {100, -length});
  path.MoveHandleMirrored(2, {100, 0});  // on the node: no direction to follow
  ExpectNear(At(path, 4), {100, -length});
  path.SetNodeType(3, Kind::kSymmetric);
  path.MoveHandleMirrored(4, {120, 10});
  ExpectNear(At(path, 2), {80, -10});
  // With its kind reset, the node no longer ties its handles together, and the next move leaves
  // handle 2 alone.
  path.ResetNodeKind(3);
  path.MoveHandleMirrored(4, {0, 0});
  ExpectNear(At(path, 2), {80, -10});

  JOV_VektPathList list;
  JOV_VektPath* circle = list.AddCircle({0, 0, 100, 100});
  circle->SetNodeType(0, Kind::kSymmetric);
  circle->MoveHandleMirrored(1, {-10, 20});  // across the start of a closed path
  // The start is at (0, 50), so (-10, 20) mirrors to (10, 80) on the handle before the closing
  // node.
  ExpectNear(At(*circle, 11), {10, 80});
}

TEST(PathEditing, KeepsPathsWhole) {
  RandomPaths random;
  for (int round = 0; round < 300; ++round) {
    JOV_VektPath path = random.Blob({}, 100, 3 + random.Index(8));
    if (round % 2) path.RemoveLastSegment();
    for (int edit = 0; edit < 60; ++edit) {
      // May be one past the end, which the edits have to refuse.
      const size_t index = random.Index(path.GetNodeCount() + 1);
      // The y values are multiples of 50, so that nodes often line up or coincide with others in
      // y.
      const Point p{random.Number(-100, 100), std::round(random.Number(-2, 2)) * 50};
      switch (random.Index(6)) {
        case 0:
          path.SetNodeType(index, static_cast<Kind>(random.Index(4)));
          break;
        case 1:
          path.DeleteNode(index);
          break;
        case 2:
        case 3:
          path.InsertNodeOnSegment(index, p);
          break;
        case 4:
          path.MoveHandleMirrored(index, p);
          break;
        case 5:
          path.ResetNodeKind(index);
          break;
      }
      const auto& nodes = path.GetNodes();
      // Counts the start, then one node per line and three per curve. A sum below the node count
      // would mean stray handles that belong to no segment.
      size_t segmentNodes = 1;
      path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
        segmentNodes += segment.endIndex - segment.startIndex;
      });
      ASSERT_EQ(segmentNodes, nodes.size());
      ASSERT_TRUE(std::ranges::all_of(nodes, [](const JOV_VektPoint& node) {
        return std::isfinite(node.m_dX) && std::isfinite(node.m_dY) &&
               node.Position() == node.BasePosition();
      }));
      ASSERT_TRUE(!path.IsClosed() || nodes.front().Position() == nodes.back().Position());
    }
  }
}

/// Presses at a place, drags to another one, and releases.
bool Place(JOV_VektPathList& list, Point p, Point dragged, bool bAllowClose = false) {
  // The order is that of a real click: the pointer moves there, the button goes down, a drag pulls
  // the handles, and the release commits.
  list.MoveDrawnHandles(p.x, p.y, false);
  list.AddDrawnNode(p.x, p.y);
  if (dragged != p) list.MoveDrawnHandles(dragged.x, dragged.y, true);
  return list.CommitDrawnNode(dragged != p, bAllowClose);
}

TEST(PenDrawing, DrawsLinesAndCurvesAndCloses) {
  JOV_VektPathList list;
  JOV_VektPath* path = list.StartDrawing(0, 0);
  Place(list, {0, 0}, {0, 0});
  Place(list, {100, 0}, {100, 0});
  Place(list, {100, 100}, {80, 120});
  EXPECT_EQ(list.GetActiveNode(), (JOV_VektNodeRef{path, 4}));
  EXPECT_TRUE(path->GetNodes()[4].m_bSelected);
  list.MoveDrawnHandles(50, 50, false);
  // The curve's second handle (120, 80) mirrors the dragged (80, 120) about (100, 100). The last
  // three nodes are the segment that still follows the pointer.
  EXPECT_EQ(Positions(*path),
            (std::vector<Point>{
                {0, 0}, {100, 0}, {100, 0}, {120, 80}, {100, 100}, {80, 120}, {50, 50}, {50, 50}}));
  EXPECT_TRUE(Place(list, {1, 1}, {1, 1}, true));
  EXPECT_FALSE(list.GetActiveNode());
  EXPECT_TRUE(path->IsClosed());
  // The click at (1, 1) closes the path exactly on its start, not where it was clicked.
  EXPECT_EQ(path->GetNodes().back().Position(), (Point{0, 0}));
  EXPECT_EQ(path->GetNodeCount(), 8u);
  EXPECT_EQ(list.GetPathCount(), 1u);
}

TEST(PenDrawing, KeepsCurvesThatEndAlongAnAxis) {
  // A quarter of an ellipse: each handle shares one coordinate with its end.
  JOV_VektPathList list;
  JOV_VektPath* path = list.StartDrawing(0, 0);
  Place(list, {0, 0}, {0, 50});
  Place(list, {100, 100}, {100, 100});
  // Four nodes for the curve and three for the segment that follows the pointer.
  EXPECT_EQ(path->GetNodeCount(), 7u);
  EXPECT_EQ(At(*path, 1), (Point{0, 50}));
}

TEST(PenDrawing, GoesOnFromEitherEnd) {
  JOV_VektPathList list;
  JOV_VektPath* path = list.AddPath(std::make_unique<JOV_VektPath>(Polyline({{0, 0}, {100, 0}})));
  EXPECT_FALSE(list.ResumePath({path, 5}));
  // Drawing only adds at the end, so going on from node 0 turns the path around; (100, 0) comes
  // first from here on.
  ASSERT_TRUE(list.ResumePath({path, 0}));
  Place(list, {0, 0}, {0, 0});
  Place(list, {0, 50}, {0, 50});
  list.AddDrawnNode(10, 10, true);  // the node placed last starts its segment anew
  EXPECT_EQ(path->GetNodes()[2].m_nKind, JOV_VektPoint::kCusp);
  list.MoveActiveNode(1, 1);

  // Takes the unplaced segment off the path and hands it back, so that the path can be edited in
  // between and drawing resumed with it.
  const auto following = list.SuspendDrawing();
  ASSERT_TRUE(following);
  EXPECT_EQ(Positions(*path), (std::vector<Point>{{100, 0}, {0, 0}, {1, 51}}));
  path->DeleteNode(1);
  ASSERT_TRUE(list.ResumeDrawing(path, *following));
  // The active node is the path's current end, not the index it had before the deletion.
  EXPECT_EQ(list.GetActiveNode(), (JOV_VektNodeRef{path, 1}));
  list.FinishDrawnPath(true);
  EXPECT_TRUE(path->IsClosed());
  EXPECT_EQ(Positions(*path), (std::vector<Point>{{100, 0}, {1, 51}, {100, 0}}));
  EXPECT_FALSE(list.ResumePath({path, 0}));
}

TEST(PenDrawing, ForgetsAPathThatIsGone) {
  JOV_VektPathList list;
  JOV_VektPath* path = list.StartDrawing(0, 0);
  Place(list, {0, 0}, {0, 0});
  ASSERT_TRUE(list.RemovePath(path));
  EXPECT_FALSE(list.GetActiveNode());
  // With the path gone, drawing calls must do nothing, neither touching the removed path nor
  // starting another.
  Place(list, {5, 5}, {6, 6});
  EXPECT_TRUE(list.IsEmpty());
  list.StartDrawing(0, 0);
  list.Clear();
  list.FinishDrawnPath(true);
  EXPECT_FALSE(list.SuspendDrawing());
}

}  // namespace
