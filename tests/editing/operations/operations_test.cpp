/*
 * Runs editing operations on small shapes whose results can be worked out by hand, and compares
 * areas, lengths, positions and path counts. A typical test puts shapes on the fixture's layer,
 * passes the operation's result to Do, and then reads the changed layer through At and All; where
 * only a refusal or a proposed change matters, the result is examined without Do. Shapes are drawn
 * in units of which 96 make one unit of GetPosition and of the grid, mirror, knife, bridge and
 * weed line arguments, so 0.5 there means 48 here. Indices passed to At follow the order of the
 * layer, so adding or removing a shape shifts later expectations.
 */
#include <functional>
#include <random>

#include <gtest/gtest.h>

#include "document/operations/boolean.h"
#include "document/operations/offset.h"
#include "editing/operations/duplicate.h"
#include "editing/operations/hull.h"
#include "editing/operations/knife.h"
#include "editing/operations/mirror.h"
#include "editing/operations/object_on_path.h"
#include "editing/operations/split_path.h"
#include "editing/operations/stencil_bridge.h"
#include "editing/operations/stroke_outline.h"
#include "editing/operations/weed_box.h"
#include "geometry/concave_hull.h"
#include "geometry/lines.h"
#include "geometry/plane.h"
#include "support/test_shapes.h"

namespace {

using JOV_VektObjectUtilsObjectOnPath::PlaceOnPath;
using JOV_VektObjectUtilsSymmetricalMirror::Mirror;
using Point = JOV_Point<double>;

// GoogleTest builds a new fixture for each test, so layer contents never pass from one test to the
// next. Tests that loop over cases within one fixture have to clear the layer or address the
// newest object themselves.
struct Operations : testing::Test, TestShapes {};

TEST_F(Operations, DuplicatesLieInAGridOrAroundACentre) {
  Do(GridDuplicate(ObjectList{Box({0, 0, 96, 96})}, {2, 3}));
  ASSERT_EQ(All().size(), 6u);
  // Two rows of three put index 5 in the second row and third column. With a step of 1.2 per box
  // of width 1, that is 2 * 1.2 = 2.4 across and 1.2 down.
  EXPECT_TRUE(IsNear(At(5).GetPosition(), {2.4, 1.2}, 1e-9));
  EXPECT_EQ(At(5).GetName(), " <dup>");
  Do(RotatedDuplicate(ObjectList{&At(0)},
                      {.nCopies = 4, .nCentreH = 0, .nCentreV = 0, .bGroup = true}));
  // A quarter turn about the origin takes the box from 0..1 across to -1..0, while it still spans
  // 0..1 down, hence the corner at (-1, 0).
  EXPECT_TRUE(IsNear(At(0).GetChild(1)->GetPosition(), {-1, 0}, 1e-9));
  const ObjectList square{&At(1)};
  // A grid of one by one adds nothing, so Do reports false. The excessive count and the NAN below
  // are turned down by the operation itself.
  EXPECT_FALSE(Do(GridDuplicate(square, {1, 1})));
  EXPECT_TRUE(GridDuplicate(square, {1000, 1000}).IsRefused());
  EXPECT_TRUE(GridDuplicate(square, {1, 2, NAN}).IsRefused());
}

TEST_F(Operations, PathsSplitAtOneOrTwoNodes) {
  JOV_VektPath& path = *Box({0, 0, 10, 10})->GetOwnPaths().GetPath(0);
  // The two refusals differ: 3130 comes with no node selected and 3129 with three. One or two
  // selected nodes are accepted.
  EXPECT_EQ(SplitPathObject(All()).refusal, 3130);
  for (const size_t node : {1, 2, 3}) path.SelectNode(node, true);
  EXPECT_EQ(SplitPathObject(All()).refusal, 3129);
  path.SelectNode(3, false);
  Do(SplitPathObject(All()));
  // Nodes 1 and 2 bound a single side of 10, so the other piece keeps the remaining three sides.
  EXPECT_DOUBLE_EQ(Length(At(0)), 30);
  EXPECT_DOUBLE_EQ(Length(At(1)), 10);
  EXPECT_EQ(At(1).GetName(), " (Split 2)");
}

TEST_F(Operations, AStrokeBecomesTheBandThatItCovers) {
  Box({0, 0, 20, 20});
  Line({{0, 0}, {20, 0}})->SetStrokeCap(StrokeCap::kRound);
  // Set on the layer before the third box exists, so the width reaches the first two shapes.
  layer.SetStrokeWidth(4);
  const JOV_VektObject* bare = Box({0, 0, 5, 5});
  At(2).SetStrokeType(StrokeType::kNone);
  Do(JOV_VektObjectUtilsStrokePath::OutlineAll(All()));
  // Half of the width lies on either side of the edge, so the band runs from a square of 24 to one
  // of 16. Child 0 is the fill, now without a stroke, and child 1 is the band.
  EXPECT_DOUBLE_EQ(Area(*At(0).GetChild(1)), 24 * 24 - 16 * 16);
  EXPECT_FALSE(At(0).GetChild(0)->HasStroke());
  // The straight part covers 20 * 4 = 80, and the two round caps make up one disc of radius 2. The
  // tolerance allows for curves that are approximated.
  EXPECT_NEAR(Area(At(1)), 80 + 4 * M_PI, 1);
  EXPECT_EQ(At(1).GetPathCount(), 1u) << "the line itself would slit its band";
  EXPECT_EQ(&At(2), bare);
}

TEST_F(Operations, SmallOutlinesAreTrueEnoughToBeEnlarged) {
  // Measures from the circle's centre at (12, 12) to the points of the flattened path, so a single
  // stray point fails the check.
  const auto expectRadius = [this](double radius) {
    for (const Point point : PathToPolyline(PathOf(At(0))))
      EXPECT_NEAR(GetPointDistance(point, {12, 12}), radius, 0.04);
  };
  Circle(12, 12, 9)->SetStrokeWidth(2);
  ASSERT_TRUE(Do(JOV_VektObjectUtilsOffset::Run(All(), {.nJoinType = 1, .fDistance = 2})));
  // Radius 9 plus the distance of 2 gives 11. The stroke of width 2 then reaches 1 further, to 12.
  expectRadius(11);
  // Without a fill the band becomes the object itself instead of the second child of a group, so
  // At(0) can be measured directly.
  At(0).SetFillType(FillType::kNone);
  ASSERT_TRUE(Do(JOV_VektObjectUtilsStrokePath::OutlineAll(All())));
  expectRadius(12);
}

TEST_F(Operations, DashesGoAroundTheCornerWhereTheirOutlineBegins) {
  const struct {
    std::array<double, 10> dashes;
    // The perimeter is 80. A pattern of 30 and 5 gives dashes at 0..30, 35..65 and 70..80, which
    // is 70; the last one meets the first at the starting corner. A dash of 100 covers the whole
    // 80.
    double length;  // of all of them
  } kCases[] = {{{10, 30}, 20}, {{30, 5}, 70}, {{30, 20}, 60}, {{100, 5}, 80}};
  for (const auto& [dashes, length] : kCases) {
    JOV_VektStrokeDash dash;
    dash.Set(dashes);
    JOV_VektObject* box = Box({0, 0, 20, 20});
    box->SetStrokeWidth(4);
    box->SetDashSettings(&dash);
    Do(JOV_VektObjectUtilsStrokePath::OutlineAll(ObjectList{box}));
    // A mitred corner gains outside what it loses inside, so the area is exactly width times
    // length. If the dashes meeting at the start were not joined, the corner would spoil this sum.
    // Earlier outlines stay on the layer, so only the last child is read.
    EXPECT_NEAR(Area(*layer.GetChildren().back()), 4 * length, 1e-6) << dashes[0];
  }
}

TEST_F(Operations, AFilledShapeThatIsOpenedGetsAStrokeToBeSeenBy) {
  JOV_VektObjectShape rubber;
  rubber.GetOwnPaths().AddRect({40, -10, 50, 110});
  // Four ways to end up with open paths: a knife cut, a boolean cut that leaves lines, a split at
  // one node, and a union with an open line. They are stored as functions because each must run on
  // a freshly drawn box.
  const std::function<OperationResult()> openings[] = {
      [&] {
        return JOV_VektObjectUtilsKnife::Cut(All(), {0.5, -1}, {0.5, 2});
      },
      [&] { return JOV_VektObjectUtilsBoolOp::CutWithFirst(rubber, All(), {.bLinesOnly = true}); },
      [&] {
        At(0).GetOwnPaths().GetPath(0)->SelectNode(2, true);
        return SplitPathObject(All());
      },
      [&] {
        Line({{200, 0}, {300, 0}});
        return JOV_VektObjectUtilsBoolOp::Union(All(), {});
      },
  };
  for (const auto& open : openings) {
    // Reports the index of the failing entry in openings, since the lambdas have no names.
    SCOPED_TRACE(&open - openings);
    layer.DeleteAllChildren();
    Box({0, 0, 96, 96})->SetStrokeType(StrokeType::kNone);
    At(0).SetFillColor(JOV_Color::kRed);
    Do(open());
    for (const JOV_VektObject* piece : GetLeaves(All())) {
      EXPECT_TRUE(piece->HasStroke());
      // The box was red with no stroke, so the new stroke must take over the fill colour for the
      // open pieces to stay visible.
      EXPECT_EQ(piece->GetAppearance().strokeColor, JOV_Color(JOV_Color::kRed));
    }
  }
}

TEST_F(Operations, HullsBridgeOrFollowABay) {
  Line({{0, 0}, {30, 0}, {30, 70}, {100, 70}, {100, 100}, {0, 100}}, true);
  // Of the six corners only (30, 70) lies inside the convex hull. The concave hull must follow the
  // bay: the shape covers 5100, while bridging the bay would add a triangle of 2450.
  EXPECT_EQ(PathOf(*JOV_VektObjectUtilsHull::ConvexHull(All())).CountOnCurveNodes(), 5u);
  EXPECT_NEAR(Area(*JOV_VektObjectUtilsHull::ConcaveHull(All())), Area(At(0)), 120);
}

TEST_F(Operations, AConcaveHullIsSimpleAndHoldsEveryPoint) {
  std::mt19937 random(5);
  std::uniform_real_distribution<double> at(-100, 100);
  Polygon points;
  // Points with x >= 0 and |y| <= 40 are rejected, leaving an empty bay of 100 by 80. The square
  // of 40000 thus shrinks to 32000, the bound a hull must stay under by entering the bay.
  while (points.size() < 1500)
    if (const Point p{at(random), at(random)}; p.x < 0 || std::abs(p.y) > 40) points.push_back(p);
  const Polygon hull = ComputeConcaveHull(points, 10);
  EXPECT_LT(std::abs(polygons::GetArea({hull})), 32'000);
  const PolygonRegion region({hull});
  // Hull corners lie on the boundary, where Contains need not report them as inside, so they are
  // accepted by direct comparison.
  for (const Point p : points) ASSERT_TRUE(region.Contains(p) || std::ranges::count(hull, p));
  Point crossing;
  // Compares pairs of hull segments with at least one segment between them, as neighbours share an
  // end. Touching is tolerated; only a true crossing fails.
  for (size_t i = 3; i + 1 < hull.size(); ++i)
    for (size_t j = 1; j + 1 < i; ++j)
      ASSERT_NE(IntersectSegments(crossing, hull[i - 1], hull[i], hull[j - 1], hull[j]),
                SegmentMeeting::kCrossing);
  // Collinear and repeated points enclose no area, yet must still give a result, while empty input
  // gives an empty hull.
  EXPECT_EQ(ComputeConcaveHull({{0, 0}, {1, 1}, {2, 2}, {1, 1}}, 1).size(), 3u);
  EXPECT_TRUE(ComputeConcaveHull({}, 1).empty());
}

TEST_F(Operations, AMirrorThroughNodesGivesOneClosedOutline) {
  for (int direction = 0; direction < 4; ++direction) {
    layer.DeleteAllChildren();
    // The axis at 1 runs through the centre at 96, so half the circle and its reflection must add
    // up to the length measured here.
    const double length = Length(*Circle(96, 96, 50));
    Box({10, 10, 20, 20});
    Do(Mirror(All(), {direction, 1}));
    ASSERT_EQ(At(0).GetPathCount(), 1u);
    EXPECT_TRUE(PathOf(At(0)).IsClosed());
    EXPECT_NEAR(Length(At(0)), length, 1e-6);
    // The small box lies above and to the left of both axes. Even directions keep that side,
    // giving the circle, the box and its reflection; odd ones drop it.
    EXPECT_EQ(layer.GetPathCount(), direction % 2 ? 1u : 3u);
  }
  Do(Mirror(All(), {0, 1, true}));
  // The third argument adds the cut line as a second child, here as long as the diameter of 2 *
  // 50.
  EXPECT_NEAR(Length(*At(0).GetChild(1)), 100, 0.05);
  EXPECT_TRUE(Mirror(All(), {0, -5}).IsRefused());
}

TEST_F(Operations, AMirrorJoinsEndsThatLieJustBesideItsAxis) {
  Line({{95.7, 10}, {40, 10}, {40, 80}, {96, 80}});
  Line({{95.7, 20}, {95.8, 70}});  // runs along the axis, and would be cut there and back
  ASSERT_TRUE(Do(Mirror(All(), {0, 1})));
  EXPECT_TRUE(PathOf(At(0)).IsClosed());
  EXPECT_EQ(PathOf(At(0)).CountOnCurveNodes(), 6u);
  // The end at 95.7 is moved onto the axis at 96, so each half measures 56 + 70 + 56 and both
  // horizontal runs are continuous across the axis.
  EXPECT_NEAR(Length(At(0)), 2 * (112 + 70), 1e-6);
  EXPECT_EQ(At(1).GetPathCount(), 2u);
}

TEST_F(Operations, WeedLinesStopAtOverlappingArtwork) {
  Box({0, 0, 40, 96})->GetOwnPaths().AddRect({5, 10, 15, 90});
  Box({30, 0, 60, 96});
  Line({{62, 96}, {66, 48}, {70, 96}}, true);  // its tip grazes the line
  Box({80, 0, 96, 96});
  JOV_VektObjectWeedBox box;
  ASSERT_TRUE(box.SetObjects(All(), 0.25, 0.25));
  box.SetFrameEnabled(false);
  EXPECT_FALSE(box.MakeWeedObject());
  EXPECT_FALSE(box.AddWeedLineHorizontal(box.kNormal, 0, 2));
  // The line runs at y = 48 from -24 to 120. Outside the artwork it has 24 + 20 + 24 = 68, inside
  // 50 + 16 = 66, between shapes 20, and with the hole of 10 it has 68 + 10 = 78.
  for (const auto& [kind, length] :
       {std::pair(box.kNormal, 68), {box.kInvert, 66}, {box.kShort, 20}, {box.kDetail, 78}}) {
    ASSERT_TRUE(box.AddWeedLineHorizontal(kind, 0.75, 0.5));
    EXPECT_NEAR(Length(*box.MakeWeedObject()), length, 1e-6) << kind;
    // Removed so that the next kind is measured alone. The search point lies about 2 units below
    // the line, and value() throws if no line is found.
    box.RemoveLine(box.FindLineNear(0, 0.52).value());
  }
  box.AddWeedLineVertical(box.kShort, 0.5, 0.5);  // placed on the artwork
  EXPECT_FALSE(box.MakeWeedObject());
}

TEST_F(Operations, TheKnifeLeavesARingOpenThatItDoesNotTouch) {
  JOV_VektObject& shape = *Box({0, 0, 96, 96});
  shape.GetOwnPaths().AddRect({0, 200, 96, 296});
  shape.GetOwnPaths().AddRect({50, 220, 80, 276});  // beyond the end of the cut, on its other side
  Do(JOV_VektObjectUtilsKnife::Cut(All(), {0.48, -1}, {0.48, 1.5}));
  ASSERT_EQ(At(0).GetChildren().size(), 2u);
  double area = 0;
  for (const JOV_VektObject* piece : GetLeaves(All()))
    area += polygons::GetArea(JOV_VektShapeClipper::ObjectToPolygons(*piece).area);
  // The cut at x = 46.08 ends at y = 144, above the second ring. The cut square is now open and
  // adds no area, so the sum is that ring less its hole, which must stay in the same piece.
  EXPECT_DOUBLE_EQ(area, 96 * 96 - 30 * 56);
}

TEST_F(Operations, ABridgeCutsAGapOrJoins) {
  Box({0, 0, 96, 96})->GetOwnPaths().AddRect({24, 24, 72, 72});
  const JOV_VektObject* missed = Box({200, 0, 210, 10});
  Do(JOV_VektObjectUtilsStencilBridge::Apply(All(), {{0.5, -1}, {0.5, 2}, 0.125}));
  // The gap runs through both bars of the frame and leaves two halves. The second call, with its
  // last argument false, lays a bar across the opening and makes them one outline again.
  EXPECT_EQ(At(0).GetPathCount(), 2u);
  Do(JOV_VektObjectUtilsStencilBridge::Apply(All(), {{0.1, 0.5}, {0.9, 0.5}, 0.125, false}));
  EXPECT_EQ(At(0).GetPathCount(), 1u);
  EXPECT_EQ(&At(1), missed);
}

TEST_F(Operations, ABridgeHoldsTheIslandOfAStencilThatIsOnePiece) {
  const auto addRing = [this](JOV_VektObject& shape) {
    shape.GetOwnPaths().AddRect({24, 24, 72, 72});
    shape.GetOwnPaths().AddRect({36, 36, 60, 60});
  };
  const auto bridge = [this](double top, double bottom) {
    Do(JOV_VektObjectUtilsStencilBridge::Apply(All(),
                                               {{0.5, top / 96}, {0.5, bottom / 96}, 0.125}));
  };
  // Plate less opening plus island is 7488. The space between opening and island is 12 and the
  // bridge is 12 wide, so each bar across it adds 144.
  const double stencil = 96 * 96 - 48 * 48 + 24 * 24, gap = 12 * 12;
  addRing(*Box({0, 0, 96, 96}));
  bridge(10, 48);
  EXPECT_DOUBLE_EQ(Area(At(0)), stencil + gap);
  EXPECT_EQ(At(0).GetPathCount(), 2u) << "the island hangs on";
  bridge(10, 58);
  bridge(61, 86);  // misses the island by a little
  // The first of these two calls repeats an existing bar and adds nothing. The second starts 1
  // below the island but still joins it, which splits the opening into two holes.
  EXPECT_DOUBLE_EQ(Area(At(0)), stencil + 2 * gap);
  EXPECT_EQ(At(0).GetPathCount(), 3u);
  bridge(90, 100);
  // From 90 to 100 the bridge leaves the plate at 96, so it cuts a notch 6 deep and 12 wide
  // instead of adding a bar.
  EXPECT_DOUBLE_EQ(Area(At(0)), stencil + 2 * gap - 6 * 12) << "it ends beside the plate";

  layer.DeleteAllChildren();
  const JOV_VektObject* plate = Box({0, 0, 96, 96});
  addRing(*Add());
  bridge(10, 48);
  EXPECT_EQ(&At(0), plate) << "nothing is cut out of what holds the letter";
  // With the letter as an object of its own, the bridge cuts its gap of 144 out of the letter and
  // leaves the plate untouched.
  EXPECT_DOUBLE_EQ(Area(At(1)), 48 * 48 - 24 * 24 - gap);
}

TEST_F(Operations, ABridgeReachesAnIslandThatTheHandHasMissed) {
  // The narrow island is only as wide as the bar, the other is wide; both must be reached and stay
  // whole.
  for (const double width : {3.0, 24.0}) {
    layer.DeleteAllChildren();
    JOV_VektObject& shape = *Box({0, 0, 96, 96});
    shape.GetOwnPaths().AddRect({24, 24, 72, 72});
    shape.GetOwnPaths().AddRect({36, 36, 36 + width, 60});
    const double stencil = Area(shape);
    const auto bridge = [&](double reach) {
      // The stroke ends at 34, 2 short of the island at 36 and within the reach of 6. The bar
      // fills 24..36 at a width of 3, hence 12 * 3.
      return JOV_VektObjectUtilsStencilBridge::Apply(
          All(), {{10 / 96.0, 0.5}, {34 / 96.0, 0.5}, 3 / 96.0, true, reach / 96});
    };
    Do(bridge(6));
    EXPECT_NEAR(Area(At(0)), stencil + 12 * 3, 1e-6) << "it is held by a bar, and whole";
    EXPECT_EQ(At(0).GetPathCount(), 2u);
  }
}

TEST_F(Operations, ABridgeLeavesNoThreadAtAnEdge) {
  const auto expectPieces = [this](double from, double to, size_t pieces) {
    Do(JOV_VektObjectUtilsStencilBridge::Apply(
        All(), {{from / 96, 0.5}, {to / 96, 0.5}, 12 / 96.0, true, 3 / 96.0}));
    EXPECT_EQ(At(0).GetPathCount(), pieces) << from << " to " << to;
    layer.DeleteAllChildren();
  };
  // The reach is 3. Ending at 94 or starting at 2 leaves 2 units, so the cut goes right through
  // and gives two pieces; 6 units are left standing, and the box stays one piece.
  for (const auto& [from, to, pieces] :
       {std::tuple(-5, 94, 2), {2, 101, 2}, {-5, 90, 1}, {6, 101, 1}}) {
    Box({0, 0, 96, 96});
    expectPieces(from, to, pieces);
  }
  Box({0, 0, 96, 96})->GetOwnPaths().AddRect({4, 4, 92, 92});
  expectPieces(2, 94, 3);  // a bar from one side of a narrow frame to the other
}

TEST_F(Operations, CopiesFollowAPathAndEndWithIt) {
  const JOV_VektObject& path = *Line({{0, 0}, {0, 100}});
  const ObjectList model{Box({500, 500, 530, 510})};
  Do(PlaceOnPath(path, model, {.nRepeatMode = 1, .fCopySpacing = 5 / 96.0, .bFollowPath = true}));
  // Three copies of 30 with two gaps of 5 fill the 100 exactly. The third starts at 70 and, turned
  // along the path, straddles it from -5 to 5.
  ASSERT_EQ(At(2).GetChildren().size(), 3u) << "the last one needs no gap";
  EXPECT_TRUE(IsNear(At(2).GetChild(2)->GetPosition() * 96, {-5, 70}, 1e-6));
  // Not passed to Do, so the layer gains no object and the welded result below is At(3). Its area
  // of 900 is three copies of 300.
  EXPECT_EQ(PlaceOnPath(path, model, {.nRepeat = 9}).change.guides.size(), 7) << "left out";
  Do(PlaceOnPath(path, model, {.nRepeat = 9, .bWeld = true}));
  EXPECT_NEAR(Area(At(3)), 900, 1e-6);
  Do(PlaceOnPath(path, model, {.nRepeatMode = 1, .fCopySpacing = 9}));
  EXPECT_EQ(At(4).GetChildren().size(), 1u);
  // Twenty copies need 600. A path short by 0.04 still takes them all, while one short by 0.1
  // loses the last.
  for (const auto& [length, count] : {std::pair(599.96, 20u), {600.1, 20u}, {599.9, 19u}}) {
    Do(PlaceOnPath(*Line({{0, 0}, {length, 0}}), model, {.nRepeatMode = 1}));
    EXPECT_EQ(All().back()->GetChildren().size(), count);
  }
}

TEST_F(Operations, AGroupGoesOntoAPathAsOneAndAWordLetterByLetter) {
  const JOV_VektObject& bend = *Circle(0, 0, 20);
  auto group = std::make_unique<JOV_VektObjectGroup>();
  for (const double left : {500, 520}) {
    auto box = std::make_unique<JOV_VektObjectShape>();
    box->GetOwnPaths().AddRect({left, 500, left + 10, 510});
    group->AddChild(std::move(box));
  }
  JOV_VektObject& motif = *layer.AddChild(std::move(group));
  const auto getDistance = [&] {
    Do(PlaceOnPath(bend, ObjectList{&motif}, {.bFollowPath = true}));
    const SeenLeaves placed = GetSeenLeaves(*All().back());
    const Point way = (*placed.begin())->GetBounds().Center() -
                      (*std::next(placed.begin()))->GetBounds().Center();
    return std::hypot(way.x, way.y);
  };
  // The box centres are 20 apart in the group, and a group placed as one keeps that distance.
  EXPECT_NEAR(getDistance(), 20, 1e-6);
  motif.GetChild(0)->SetName("A");
  // Only the names change between the two measurements, so one-character names are what make the
  // group a word. On a radius of 20, an arc of 20 has a chord of about 19.2, below the limit.
  motif.GetChild(1)->SetName("ß");
  EXPECT_LT(getDistance(), 19.5) << "the bend brings them together";
}

TEST_F(Operations, AGroupIsBentAndLeftOutAsAWhole) {
  const JOV_VektObject& path = *Line({{0, 0}, {95, 0}});
  auto group = std::make_unique<JOV_VektObjectGroup>();
  const JOV_VektObject& motif = *layer.AddChild(std::move(group));
  for (const double left : {0, 30}) Box({left, 0, left + 10, 10}, &At(1));
  // The group is 40 wide, so two copies need 80 of the 95. Each copy keeps both members, which
  // gives four paths.
  Do(PlaceOnPath(path, ObjectList{&motif}, {.nRepeat = 2, .bWarpToPath = true}));
  EXPECT_EQ(All().back()->GetChildren().size(), 2u);
  EXPECT_EQ(All().back()->GetPathCount(), 4u);
}

TEST_F(Operations, CopiesOnAPathAreCroppedWithTheirLockedMembers) {
  const JOV_VektObject& path = *Box({0, 0, 100, 100});
  JOV_VektObject& motif = *layer.AddChild(std::make_unique<JOV_VektObjectGroup>());
  for (const double left : {0, 30}) Box({left, 200, left + 10, 210}, &motif);
  motif.GetChild(1)->SetLocked(true);
  Do(PlaceOnPath(path, ObjectList{&motif}, {.nRepeat = 1, .nCrop = 1}));
  EXPECT_EQ(All().back()->GetPathCount(), 4u);
  // The path's upper edge lies at y = 0, so this shows that no member, locked or not, stands out
  // above it.
  EXPECT_NEAR(All().back()->GetBounds().top, 0, 1e-6);
}

TEST_F(Operations, AWarpedBarBecomesARing) {
  const JOV_VektObject& circle = *Circle(0, 0, 100);
  Do(PlaceOnPath(circle, ObjectList{Box({0, 0, 30, 10})},
                 {.nRepeat = 1,
                  .bStretchToPath = true,
                  .bWarpToPath = true,
                  .bRemovePath = true,
                  .bRemoveOriginal = true}));
  ASSERT_EQ(All().size(), 1u);
  // The bar of height 10 is stretched over the circumference, about 628, so the ring covers about
  // 6283. The node limit keeps the bending from flooding the outline with points.
  EXPECT_NEAR(Area(At(0)), 2 * M_PI * 100 * 10, 100);
  EXPECT_LT(At(0).GetNodeCount(), 70u);
}

}  // namespace
