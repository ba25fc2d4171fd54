/*
 * Checks the operations that join, cut and offset shapes against geometry that can be worked out
 * by hand: areas, lengths of outlines, counts of nodes and distances. Many tests lay shapes into
 * the layer of the fixture, where a later one lies in front of an earlier one, pass All() to an
 * operation and apply its result with Do. An operation may refuse instead, which the result tells.
 * Calls to Clip::Combine work below that level and return a new object without touching the layer.
 * Others set up a cut job from the layer and look at what would really be cut.
 */
#include "document/operations/boolean.h"

#include <random>

#include <gtest/gtest.h>

#include "document/objects/engine_shape.h"
#include "document/objects/object_defaults.h"
#include "document/objects/shown_name.h"
#include "document/operations/offset.h"
#include "document/operations/refit.h"
#include "document/output/cut_job_objects.h"
#include "document/text/text_object.h"
#include "geometry/plane.h"
#include "support/test_shapes.h"

namespace {

using namespace JOV_VektObjectUtilsBoolOp;
namespace Clip = JOV_VektShapeClipper;

// GoogleTest makes a new fixture for each test, so the layer starts afresh; between the cases of
// one test it has to be emptied by hand.
struct Booleans : testing::Test, TestShapes {
  JOV_VektObject* Text(const char* words, double inches) {
    JOV_VektTextStyle style{.size = inches};
    style.font.SetSystemFont("Liberation Serif Italic");
    auto* text = layer.AddChild(std::make_unique<JOV_VektObjectGroupText>());
    text->InsertText(words, style);
    return text;
  }
  // Makes a closed outline of random curves, which may cross itself. Standard libraries may turn
  // the same seed into different coordinates, so tests can rely only on what holds for any such
  // outline.
  JOV_VektObject* Blob(std::mt19937& random) {
    std::uniform_real_distribution<double> at(0, 200);
    JOV_VektObject* shape = Line({{at(random), at(random)}, {at(random), at(random)}});
    JOV_VektPath& path = *shape->GetOwnPaths().GetPath(0);
    for (int i = 0; i < 4; ++i)
      path.CurveTo(at(random), at(random), at(random), at(random), at(random), at(random));
    path.Close();
    return shape;
  }
  /// How far the outline of a result strays from those of the sources at most.
  static double Deviation(const JOV_VektObject& result, const ObjectList& sources) {
    double worst = 0;
    for (const auto& path : result.GetOwnPaths().GetPaths())
      for (const auto point : path->BuildFlattenedNodes(3, true)) {
        // The search starts at 1 and shrinks to the best hit so far. A point with nothing within
        // reach counts as 1, far above the 0.19 that the tests allow.
        double nearest = 1;
        for (const JOV_VektObject* leaf : GetLeaves(sources))
          if (const auto hit = leaf->GetOwnPaths().FindNearestSegment(point, 0, nearest))
            nearest = hit->distance;
        worst = std::max(worst, nearest);
      }
    return worst;
  }
  // Leaves out the control points of curves and counts the start of a closed path once, so a
  // triangle has 3.
  static size_t Nodes(const JOV_VektObject& object) {
    size_t count = 0;
    for (const JOV_VektObject* leaf : GetLeaves(object))
      for (const auto& path : leaf->GetOwnPaths().GetPaths()) count += path->CountOnCurveNodes();
    return count;
  }
};

// There are 96 units to an inch of 25.4 mm, which makes this about 0.189 units.
constexpr double kTwentiethOfAMillimetre = 0.05 / 25.4 * 96;

TEST_F(Booleans, AreasAddUpAndOutlinesStayTrue) {
  std::mt19937 random(7);
  for (int round = 0; round < 8; ++round) {
    const JOV_VektObject *a = round < 2 ? Text("Sag&", 0.5 + round) : Blob(random),
                         *b = round < 2 ? Text("@eB", 0.6 + round) : Blob(random);
    const auto united = Clip::Combine(*a, *b, Clip::kUnion, true);
    const auto common = Clip::Combine(*a, *b, Clip::kIntersection, true);
    // Union and intersection together cover as much as both sources, since the common part counts
    // twice on either side.
    const double sum = Area(*a) + Area(*b);
    EXPECT_NEAR(Area(*united) + Area(*common), sum, sum * 0.01) << round;
    EXPECT_LT(Deviation(*united, {a, b}), kTwentiethOfAMillimetre) << round;
    // The comparison below copies the own paths of a and b, but lettering keeps its glyphs in
    // child objects.
    if (round < 2) continue;

    // By the odd-even rule the engine makes the exclusion of the two.
    JOV_VektObjectShape both;
    both.SetPathsFrom(a->GetOwnPaths());
    both.GetOwnPaths().AppendCopies(b->GetOwnPaths());
    JOV_VektObjectEngineShape opinion;
    opinion.SetFromObject(both);
    EXPECT_NEAR(Area(*united) - Area(*common), Area(opinion), sum * 0.01) << round;
  }
}

TEST_F(Booleans, WeldedLetteringHasFewNodesAndOpenCounters) {
  JOV_VektObject* text = Text("goodbye", 1.5);
  const JOV_Rect<double> box = text->GetBounds();
  const size_t nodes = Nodes(*text), letters = 7;
  // Each letter has one outer outline, so the paths beyond that are counters.
  const size_t counters = text->GetPathCount() - letters;
  Box({box.left, box.top, box.left + 1, box.top + 1});
  // Letter i moves by i times 0.085, so each ends up 0.085 closer to the one before it; the last
  // of the seven has moved 0.51.
  for (size_t i = 0; i < letters; ++i) text->GetChild(i)->Move(-0.085 * double(i), 0);
  // Taken after the letters have moved and before they are welded, as the union replaces its
  // sources.
  const ObjectPointer before = layer.Clone();

  ASSERT_TRUE(Do(Union(All(), {})));
  ASSERT_EQ(All().size(), 1u);
  EXPECT_EQ(At(0).GetName(), "<Union>");
  EXPECT_LT(Nodes(At(0)), nodes + 2 * letters);
  EXPECT_LT(Deviation(At(0), {before.get()}), kTwentiethOfAMillimetre);
  // Holes run against the outer outline and so have a negative area; those of less than 20 are
  // ignored.
  const auto isHole = [](const Polygon& polygon) { return polygons::GetArea({polygon}) < -20; };
  EXPECT_GE(size_t(std::ranges::count_if(GetShownArea(At(0)), isHole)), counters);
}

TEST_F(Booleans, ThirtyNicksInALetterMoveNoOutlineBesideThem) {
  Text("goodbye", 1.5);
  Do(Union(All(), {}));
  const ObjectPointer before = At(0).Clone();
  const Polygon letter = PathToPolyline(PathOf(*before));
  std::mt19937 random(7);
  Polygon nicks;
  for (int stroke = 0; stroke < 30; ++stroke) {
    // Each tip is centred on the original outline, not on the nicked one, so nicks can overlap.
    // The coordinates are copied, as the vector may move its elements when it grows.
    const auto [x, y] = nicks.emplace_back(letter[random() % letter.size()]);
    JOV_VektObjectShape tip;
    tip.GetOwnPaths().AddOval({x - 2, y - 2, x + 2, y + 2});
    Do(CutWithFirst(tip, All(), {}));
  }
  const auto isNicked = [&](auto point) {
    // The tips have a radius of 2; the extra 0.1 leaves out points right at the rim of a nick.
    return std::ranges::any_of(nicks,
                               [&](auto nick) { return GetPointDistance(nick, point) < 2.1; });
  };
  for (const auto& path : before->GetOwnPaths().GetPaths())
    for (const auto point : PathToPolyline(*path))
      if (!isNicked(point)) {
        // An error too small to notice after one cut would add up over thirty.
        ASSERT_LT(At(0).GetOwnPaths().FindNearestSegment(point)->distance, 0.0001);
      }
  EXPECT_LT(Nodes(At(0)), Nodes(*before) + 30 * 4);
}

TEST_F(Booleans, WhatTheEraserLeavesAloneKeepsItsCurves) {
  // The second oval belongs to the same object but lies far from the tip, which meets the circle
  // at (50, 0). Its coordinates aren't all round, so that snapping to a grid would show.
  Circle(0, 0, 50)->GetOwnPaths().AddOval({500.123, 500, 530, 520.456});
  const JOV_VektPath apart = PathOf(At(0), 1);
  JOV_VektObjectShape tip;
  tip.GetOwnPaths().AddOval({40, -10, 60, 10});
  Do(CutWithFirst(tip, All(), {}));
  ASSERT_EQ(At(0).GetPathCount(), 2u);
  // Control points are compared too. A node may come back at another index but not at another
  // place.
  for (const JOV_VektPoint& node : PathOf(At(0), 1).GetNodes())
    EXPECT_TRUE(std::ranges::any_of(apart.GetNodes(), [&node](const JOV_VektPoint& other) {
      return IsNear(node.Position(), other.Position(), 1e-9);
    }));
}

TEST_F(Booleans, HolesThatTheEraserLeavesAloneStayOpen) {
  JOV_VektObjectShape tip;
  tip.GetOwnPaths().AddRect({-5, 40, 5, 60});
  for (const auto rule : {ObjectFillRule::kEvenOdd, ObjectFillRule::kWinding})
    for (const bool isReversed : {false, true}) {
      layer.DeleteAllChildren();
      JOV_VektPathList& ring = Box({0, 0, 100, 100})->GetOwnPaths();
      ring.AddRect({20, 20, 80, 80});
      // Index 0 is the outer square and index 1 the hole. Reversing either makes them run against
      // each other, which keeps the hole open by the winding rule too.
      ring.GetPath(isReversed)->Reverse();
      At(0).SetFillRule(rule);
      Do(CutWithFirst(tip, All(), {}));
      // The square less its hole is 6,400; the tip reaches 5 units into the ring over a height of
      // 20 and takes 100.
      EXPECT_DOUBLE_EQ(Area(At(0)), 10'000 - 3'600 - 100);
    }
}

TEST_F(Booleans, WorkThatIsDoneAgainAddsNoNodes) {
  Circle(0, 0, 100);
  JOV_VektObjectShape tip;
  // Radius 20 around (101, 7), across the edge of the circle. Each round cuts this area out and
  // puts it back, so from the first round on the shape should stay the same.
  tip.GetOwnPaths().AddOval({81, -13, 121, 27});
  std::vector<size_t> nodes;
  for (int round = 0; round < 30; ++round) {
    Do(CutWithFirst(tip, All(), {}));
    layer.AddChild(tip.Clone());
    Do(Union(All(), {}));
    nodes.push_back(Nodes(layer));
  }
  EXPECT_EQ(nodes.back(), nodes.front());
}

TEST_F(Booleans, RefittingKeepsLinesCornersAndSmoothJoins) {
  // The shapes lie apart, so each keeps a path of its own: the rounded box, the circle from 352 to
  // 448, and two boxes that weld into an outline with eight corners.
  Add()->GetOwnPaths().AddRoundedRect({0, 0, 200, 100}, 20);
  Circle(400, 0, 48);
  Box({500, 0, 520, 20});
  Box({510, 10, 530, 30});
  Do(Union(All(), {}));
  for (const auto& path : At(0).GetOwnPaths().GetPaths()) {
    const auto& nodes = path->GetNodes();
    int kinks = 0;
    // A closed path repeats its first node at the end. So the loop stops one short, and the node
    // before index 0 is the one at size minus 2.
    for (size_t i = 0; i + 1 < nodes.size(); ++i) {
      const auto at = nodes[i].Position(), before = nodes[i ? i - 1 : nodes.size() - 2].Position();
      // A cosine below 0.9999 means a turn of more than about 0.8 degrees.
      kinks += !nodes[i].IsControlPoint() &&
               Dot(Unit(at - before), Unit(nodes[i + 1].Position() - at)) < 0.9999;
    }
    const double left = path->GetCurveBounds().left;
    EXPECT_EQ(kinks, left > 450 ? 8 : 0) << left;
    // A circle needs 4 nodes. The rounded box has two at each of its four corners, and the welded
    // boxes have eight corners.
    EXPECT_LE(path->CountOnCurveNodes(), left > 300 && left < 450 ? 4u : 8u) << left;
  }
}

TEST_F(Booleans, WeldFollowsEachFillRule) {
  JOV_VektObject* ring = Box({0, 0, 30, 30});
  ring->GetOwnPaths().AddRect({10, 10, 20, 20});
  Box({25, 0, 40, 30});
  // With its hole open the ring has 800, and the box adds 450 less the 150 they share. By the
  // winding rule, set below, the hole is filled and adds 100.
  EXPECT_DOUBLE_EQ(Area(*Clip::CombineAll(All(), false)), 1100);
  ring->SetFillRule(ObjectFillRule::kWinding);
  EXPECT_DOUBLE_EQ(Area(*Clip::CombineAll(All(), false)), 1200);
}

TEST_F(Booleans, AFrameThatIsCutIsTrimmedLikeWhatItFrames) {
  // For the union, the visible content has an outline of 292 and the front box one of 384; the 198
  // around their common part drop out, which leaves 478. Of the frame, 25 + 96 + 25 = 146 remain
  // above the content, and 21 + 24 = 45 below it, up to the box.
  const struct {
    decltype(&Union) combine;
    double length;  // of what is cut: the outline, and what is left of the frame around it
  } rows[] = {{Union, 478 + 146 + 45},
              {Intersection, 198 + 93 + 21},
              {Exclude, 676 + 146 + 45},
              {FrontMinusBack, 384},
              {BackMinusFront, 292 + 146 + 45 + 21}};
  for (const auto& [combine, length] : rows) {
    SCOPED_TRACE(length);
    layer.DeleteAllChildren();
    JOV_VektObject* clip = Add<JOV_VektObjectGroup>();
    // The box added after this one is the frame, so of this width of 144 just the part from 24 to
    // 120 is seen.
    Box({0, 25, 144, 75}, clip);
    Box({24, 0, 120, 96}, clip);
    clip->SetClipType(JOV_VektObject::kClipPath);
    Box({48, 48, 144, 144});
    // Default arguments don't come along with a function pointer, so the third one has to be
    // written out.
    Do(combine(All(), {}, {}));
    JOV_VektCutJobObjects output;
    output.AddCuttableObjects(layer);
    output.SetUp({});
    double cut = 0;
    output.VisitCut(output.FilterObjects(0), [&](auto& path, auto&) { cut += path.GetLength(); });
    EXPECT_NEAR(cut, length, 10) << "some ends run on";
  }
}

TEST_F(Booleans, ShapesThatShareAnEdgeWeldWithoutASlit) {
  for (const auto& [x, size] :
       {std::pair(0., 1.), {80., 1.}, {150., 1.}, {80., 0.1}, {150., 0.1}}) {
    layer.DeleteAllChildren();
    const JOV_VektObject* back = Circle(0, 0, 100 * size);
    const JOV_VektObject* front = Circle(x * size, 20 * size, 70 * size);
    // The length of a weld made straight from the sources. A slit left between the parts would add
    // both of its sides.
    const double whole = Length(*Clip::Combine(*back, *front, Clip::kUnion, false));
    ObjectPointer rest = Clip::Combine(*back, *front, Clip::kFirstMinusSecond, true);
    ObjectPointer inlay = Clip::Combine(*front, *back, Clip::kIntersection, true);
    ObjectPointer outside = Clip::Combine(*front, *back, Clip::kFirstMinusSecond, true);
    // The parts have to be made before this, because clearing the layer destroys the circles they
    // come from.
    layer.DeleteAllChildren();
    // With x at 0 the small circle lies inside the large one, as 20 + 70 is less than 100. Nothing
    // is left outside then, and the empty part is not added.
    for (ObjectPointer* part : {&rest, &inlay, &outside})
      if ((*part)->GetPathCount() > 0) layer.AddChild(std::move(*part));
    Do(Union(All(), {}));
    EXPECT_NEAR(Length(At(0)), whole, 2) << x << ' ' << size;
  }
  // Over a corner, and in the middle of an edge.
  for (const JOV_Rect<double> box : {JOV_Rect<double>{120, 20, 300, 170}, {80, -40, 120, 40}})
    for (const double angle : {1., 11., 17., 30., 44.}) {
      layer.DeleteAllChildren();
      JOV_VektObject *back = Box({0, 0, 200, 150}), *front = Box(box);
      // Tilted edges no longer have round coordinates, so the two sides of a shared edge needn't
      // agree to the last digit.
      for (JOV_VektObject* each : {back, front}) each->RotateAboutCenter(angle);
      const double whole = Length(*Clip::Combine(*back, *front, Clip::kUnion, false));
      // Made while front still exists: the next line takes it out of the layer and destroys it by
      // dropping the pointer.
      layer.AddChild(Clip::Combine(*front, *back, Clip::kFirstMinusSecond, true));
      (void)front->RemoveFromParent();
      Do(Union(All(), {}));
      EXPECT_NEAR(Length(At(0)), whole, 2) << box.left << ' ' << angle;
    }
}

TEST_F(Booleans, WhatIsMarkedForWeldingIsCutAsOneWhereItTouches) {
  // Up to a gap of 0.05 both shapes are cut as one. At 0.2 that takes the same colour, and at 1
  // they stay apart. Where they overlap, they are joined in any colour.
  const struct {
    JOV_Rect<double> box;
    size_t ofOneColour, ofTwo;  // objects that are cut, beside a ring
  } rows[] = {
      {{100 + 1e-9, 0, 200, 100}, 1, 1},  // snapped to it, before both were scaled
      {{100.05, 0, 200, 100}, 1, 1},
      {{100.2, 0, 200, 100}, 1, 2},
      {{101, 0, 200, 100}, 2, 2},
      {{40, -20, 60, 120}, 1, 1},  // no corner of either lies in the other
      {{5, 5, 15, 15}, 1, 1},
      {{-20, -20, 120, 120}, 1, 1},
      {{40, 40, 60, 60}, 1, 2},  // in the hole
  };
  for (const auto& [box, ofOneColour, ofTwo] : rows)
    for (const bool isColoured : {false, true}) {
      layer.DeleteAllChildren();
      Box({0, 0, 100, 100})->GetOwnPaths().AddRect({20, 20, 80, 80});
      JOV_VektObject* other = Box(box);
      if (isColoured) other->SetFillColor({255, 0, 0});
      layer.SetWeld(true);
      JOV_VektCutJobObjects output;
      output.AddCuttableObjects(layer);
      output.SetUp({});
      EXPECT_EQ(output.FilterObjects(0).size(), isColoured ? ofTwo : ofOneColour)
          << box.left << ' ' << box.top << ' ' << isColoured;
    }
}

TEST_F(Booleans, OnlySlitsBetweenShapesAreFilled) {
  // Two halves with a slit between them, and in the right one a slit that was drawn.
  Box({0, 0, 50, 100});
  // The gap between the halves is 0.1 wide, just like the slit drawn at x = 70, so width alone
  // can't tell them apart.
  Line({{50.1, 0}, {70, 0}, {70, 80}, {70.1, 80}, {70.1, 0}, {100, 0}, {100, 100}, {50.1, 100}},
       true);
  Do(Union(All(), {}));
  ASSERT_EQ(At(0).GetPathCount(), 1u);
  // 400 around the whole, and twice 80 for the sides of the drawn slit.
  EXPECT_NEAR(Length(At(0)), 400 + 160, 0.5);
}

TEST_F(Booleans, TipsThatNearlyAgreeWeldWithoutASpike) {
  for (const auto& [height, x, y] :
       {std::tuple(10., 0.03, 0.02), {20., 0.03, 0.02}, {20., 0.03, 0.05}}) {
    layer.DeleteAllChildren();
    // The long edges meet at about 6 or 11 degrees. With so flat an angle, a shift of a few
    // hundredths moves their crossing by several times as much, which could stretch the tip.
    Line({{0, 0}, {100, 0}, {100, height}}, true);
    Line({{x, y}, {100 + x, y}, {100 + x, height + y}}, true);
    Do(Union(All(), {}));
    EXPECT_NEAR(At(0).GetBounds().left, 0, 0.06) << height << ' ' << x << ' ' << y;
  }
}

TEST_F(Booleans, OfAStrokeBesideTheNewEdgeOnlyWhatLeavesItStays) {
  Box({0, 0, 100, 100});
  Box({50, 50, 150, 150});
  // Runs 1 unit outside the boxes, which is half its width, so the stroke reaches their edges. Its
  // end at 160 lies past the second box, which stops at 150.
  Line({{-1, 50}, {-1, -1}, {101, -1}, {101, 49}, {160, 49}})->SetStrokeWidth(2);
  Do(Union(All(), {}));
  ASSERT_EQ(At(0).GetPathCount(), 2u);
  // Two outlines of 400 less the 200 around their common part give 600; 60 of the line's 262 units
  // stay.
  EXPECT_NEAR(Length(At(0)), 600 + 60, 0.1);

  layer.DeleteAllChildren();
  Box({0, 0, 100, 100});
  // 50 of the 130 units stick out beyond the box. This line stays whole and in its place.
  Line({{-1, -50}, {-1, 80}})->SetStrokeWidth(2);
  Do(Union(All(), {}));
  ASSERT_EQ(At(0).GetPathCount(), 2u);
  EXPECT_EQ(At(0).GetBounds().left, -1);
  EXPECT_EQ(At(0).GetOwnPaths().GetPath(1)->GetLength(), 130) << "askew";
}

TEST_F(Booleans, WeldAndExcludeLeaveFoldsAndPenLinesAlone) {
  JOV_VektStrokeDash dash;
  dash.Set({4, 4});
  for (const auto combine : {Union, Exclude}) {
    layer.DeleteAllChildren();
    JOV_VektObject* card = Add<JOV_VektObjectGroup>();
    Box({0, 0, 100, 50}, card);
    JOV_VektObject* fold = Line({{50, -10}, {50, 60}});
    fold->SetDashSettings(&dash);
    // The pointer from RemoveFromParent goes straight to the card, so fold stays valid.
    card->AddChild(fold->RemoveFromParent());
    JOV_VektObject* drawn = Circle(50, 25, 10);
    drawn->SetCutDrawType(CutDrawType::kDraw);
    // The dashed line and the drawn circle don't take part, and the one area that remains is too
    // little to combine.
    EXPECT_FALSE(Do(combine(All(), {}, {})));
    Box({80, 0, 150, 50});
    ASSERT_TRUE(Do(combine(All(), {}, {})));
    ASSERT_EQ(GetLeaves(layer).size(), 3u);
    EXPECT_EQ(Length(*fold), 70);
    EXPECT_EQ(drawn->GetParent(), &layer);
    // Areas of 5,000 and 3,500 share 1,000, which makes 7,500 welded and 6,500 excluded. The weld
    // stays in the card, while the exclusion lies on top in the layer.
    EXPECT_DOUBLE_EQ(Area(*(combine == Union ? card : &At(2))), combine == Union ? 7500 : 6500);
  }
}

TEST_F(Booleans, WeedingFramesAreWeldedOnlyWithEachOther) {
  const auto addFrame = [this](const JOV_Rect<double>& box) {
    JOV_VektObject* frame = Box(box);
    frame->SetFillType(FillType::kNone);
    frame->SetName(kWeedingName);
  };
  const auto countCut = [this] {
    JOV_VektCutJobObjects output;
    output.AddCuttableObjects(layer);
    output.SetUp({});
    return output.FilterObjects(0).size();
  };
  Box({0, 0, 60, 50});
  Box({40, 0, 100, 50});
  addFrame({-10, -10, 110, 60});
  addFrame({100, -10, 150, 60});
  layer.SetWeld(true);
  // The two boxes are cut as one object and the two frames as another, although a frame encloses
  // the boxes.
  EXPECT_EQ(countCut(), 2u);
  layer.DeleteChild(&At(3));
  layer.SetWeld(false);
  ASSERT_TRUE(Do(Union(All(), {})));
  ASSERT_EQ(layer.GetChildren().size(), 2u);
  EXPECT_NEAR(Length(At(0)), 300, 0.1);
  EXPECT_TRUE(IsWeeding(At(1)));

  // Here the frame counts as an area: 120 by 70, less the welded 100 by 50.
  ASSERT_TRUE(Do(Exclude(All(), {}))) << "a plate";
  EXPECT_NEAR(Area(At(0)), 120 * 70 - 100 * 50, 1);

  layer.DeleteAllChildren();
  addFrame({0, 0, 60, 50});
  addFrame({40, 0, 100, 50});
  ASSERT_TRUE(Do(Union(All(), {})));
  EXPECT_EQ(layer.GetChildren().size(), 1u);

  layer.DeleteAllChildren();
  Box({0, 0, 60, 50});
  Line({{-10, 25}, {70, 25}})->SetName(kWeedingName);
  ASSERT_TRUE(Do(Union(All(), {})));
  ASSERT_EQ(layer.GetChildren().size(), 1u);
  // The box has an outline of 220, and the line sticks out of it by 10 on either side.
  EXPECT_NEAR(Length(At(0)), 220 + 20, 0.1) << "lines without a frame end at the artwork";
}

TEST_F(Booleans, WeldTakesAreasWithAnyToolAndNoFoldWithItsOwn) {
  JOV_VektObject* fold = Line({{50, -10}, {50, 60}});
  // With a tool of its own the line is left alone, whereas the boxes weld although their tools
  // differ, and the result has tool 0.
  fold->SetTool(1);
  Box({0, 0, 100, 50});
  Box({80, 0, 150, 50})->SetTool(2);
  ASSERT_TRUE(Do(Union(All(), {})));
  ASSERT_EQ(All().size(), 2u);
  EXPECT_EQ(Length(*fold), 70);
  EXPECT_DOUBLE_EQ(Area(At(1)), 7500);
  EXPECT_EQ(At(1).GetAppearance().tool, 0);
}

TEST_F(Booleans, IntersectMakesNoCutOfAFold) {
  const auto intersect = [this](CutDrawType type, bool isLineInFront) {
    layer.DeleteAllChildren();
    // What is added later lies in front. A score line behind the box is trimmed to it and stays a
    // score line; with the line in front the operation refuses.
    if (isLineInFront) Box({0, 0, 100, 50});
    Line({{20, -10}, {20, 60}})->SetCutDrawType(type);
    if (!isLineInFront) Box({0, 0, 100, 50});
    return Do(Intersection(All(), {}));
  };
  EXPECT_FALSE(intersect(CutDrawType::kScore, true));
  ASSERT_TRUE(intersect(CutDrawType::kScore, false));
  EXPECT_EQ(GetLeaves(layer)[0]->GetAppearance().cutDrawType, CutDrawType::kScore);
  EXPECT_NEAR(Length(layer), 50, 0.01);
  ASSERT_TRUE(intersect(CutDrawType::kCut, true));
  EXPECT_NEAR(Length(layer), 50, 0.01);
}

TEST_F(Booleans, WeldLeavesPicturesHiddenShapesAndTheStacking) {
  Box({0, 0, 1, 1})->SetName("below");
  JOV_VektObject* group = Add<JOV_VektObjectGroup>();
  Box<Picture>({0, 0, 50, 50}, group);
  Box({0, 0, 10, 10}, group)->SetFillColor({255, 0, 0});
  Box({0, 0, 90, 90}, group)->SetVisible(false);
  JOV_VektObject* other = Box({5, 0, 20, 10});
  // The box named below isn't passed, so it stays out of the weld. The result takes the place of
  // the red box at index 1, between the picture and the hidden box.
  Do(Union(ObjectList{group, other}, {}));
  ASSERT_EQ(All().size(), 2u);
  ASSERT_EQ(group->GetChildren().size(), 3u);
  EXPECT_EQ(group->GetChild(0)->GetKind(), JOV_VektObject::kImage);
  EXPECT_DOUBLE_EQ(Area(*group->GetChild(1)), 200);
  JOV_Color color;
  group->GetChild(1)->GetFillColor(color);
  EXPECT_EQ(color, JOV_Color(255, 0, 0));
}

TEST_F(Booleans, OperationsOnTwo) {
  // The areas are 100 behind and 200 in front, with 50 in common, so the exclusion has 50 + 150.
  const struct {
    decltype(&Exclude) run;
    const char* name;
    double area;
  } kCases[] = {{Intersection, "<Intersection>", 50},
                {Exclude, "<Exclude>", 200},
                {FrontMinusBack, "<F-B>", 150},
                {BackMinusFront, "<B-F>", 50}};
  for (const auto& [run, name, area] : kCases) {
    layer.DeleteAllChildren();
    Box({0, 0, 10, 10});
    EXPECT_TRUE(run(All(), {}, {}).IsRefused());
    Box({5, 0, 25, 10});
    Do(run(All(), {}, {}));
    ASSERT_EQ(All().size(), 1u);
    EXPECT_EQ(At(0).GetName(), name);
    EXPECT_DOUBLE_EQ(Area(At(0)), area) << name;
  }
  // The last case left a box from 0 to 5, which this one doesn't meet.
  Box({100, 0, 110, 10});
  EXPECT_TRUE(Intersection(All(), {}).IsRefused());
}

TEST_F(Booleans, WhatIsCutOutOfADesignLeavesItsGroupsAndAllThatItDoesNotMeet) {
  JOV_VektObject *sign = Add<JOV_VektObjectGroup>(), *word = Add<JOV_VektObjectGroup>(sign);
  const JOV_VektObject* letter = Box({0, 0, 10, 10}, word);
  Box({20, 0, 30, 10}, word)->SetName("n");
  JOV_VektObject* heart = Box({0, 20, 30, 50}, sign);
  heart->SetFillColor({255, 0, 0});
  const int64_t id = heart->GetObjectId();
  // The first box cuts the n down to the part from 20 to 25. The second starts at 27 and meets
  // nothing; it is used up all the same and has to leave the design as it was.
  for (const double left : {25, 27}) {
    Box({left, -5, 40, 15});
    ASSERT_TRUE(Do(BackMinusFront(All(), {})));
    ASSERT_EQ(All(), ObjectList{sign});
    ASSERT_EQ(sign->GetChildren().size(), 2u);
    ASSERT_EQ(word->GetChildren().size(), 2u);
    EXPECT_EQ(word->GetChild(0), letter);
    EXPECT_EQ(word->GetChild(1)->GetName(), "n");
    EXPECT_DOUBLE_EQ(Area(*word->GetChild(1)), 50);
    EXPECT_EQ(sign->GetChild(1)->GetObjectId(), id);
  }
  // Reaches to x = 20. The first letter stays whole with 100, the n merely touches the edge and
  // goes, and 20 of the heart's 30 units of width remain.
  Box({-5, -5, 20, 60});
  ASSERT_TRUE(Do(Intersection(All(), {})));
  ASSERT_EQ(All(), ObjectList{sign});
  EXPECT_EQ(word->GetChildren().size(), 1u);
  EXPECT_DOUBLE_EQ(Area(*sign), 100 + 20 * 30);
}

TEST_F(Booleans, AnOutlineBehindCropsWhatIsColoured) {
  // Each case alters one thing and tells whether the result is filled. Outline and band share 50
  // by 10 every time, so the area stays at 500.
  const auto intersect = [this](const auto& change) {
    layer.DeleteAllChildren();
    JOV_VektObject *back = Add<JOV_VektObjectGroup>(), *outline = Box({0, 0, 50, 50}, back);
    outline->SetFillType(FillType::kNone);
    JOV_VektObject* band = Box({-10, 10, 60, 20});
    band->SetFillColor({255, 0, 0});
    change(*back, *outline, *band);
    EXPECT_TRUE(Do(Intersection(All(), {})));
    EXPECT_DOUBLE_EQ(Area(layer), 500);
    return GetLeaves(layer).back()->HasFill();
  };
  // The unaltered band keeps its colour. It has to be filled, not white and without another tool,
  // and the outline has to be alone and in one piece; otherwise the result is unfilled like the
  // outline.
  EXPECT_TRUE(intersect([](auto&...) {}));
  EXPECT_FALSE(intersect([](auto&, auto&, auto& band) { band.SetFillColor({255, 255, 255}); }));
  EXPECT_FALSE(intersect([](auto&, auto&, auto& band) { band.SetFillType(FillType::kNone); }));
  EXPECT_FALSE(intersect([](auto&, auto&, auto& band) { band.SetTool(1); }));
  EXPECT_FALSE(intersect([this](auto& back, auto&, auto&) {
    Box<Picture>({0, 0, 9, 9}, &back);
  })) << "the cut line of a photo";
  EXPECT_FALSE(intersect([](auto&, auto& outline, auto&) {
    outline.GetOwnPaths().AddRect({80, 80, 90, 90});
  })) << "a line drawing";
}

TEST_F(Booleans, WhatIsLeftOfANamedShapeKeepsItsNameAndItsFreedomOfProportions) {
  const JOV_VektObjectDefaultsScope scope;
  // The opposite of what the boxes get, so a result that took this setting from the defaults and
  // not from its source would show.
  GetObjectDefaults().keepAspectRatio = true;
  for (const auto run : {BackMinusFront, Union}) {
    layer.DeleteAllChildren();
    for (const double x : {0, 5}) {
      JOV_VektObject* box = Box({x, 0, x + 10, 10});
      box->SetName("Roof");
      box->SetKeepAspectRatio(false);
    }
    Do(run(All(), {}, {}));
    EXPECT_FALSE(At(0).GetKeepAspectRatio());
    EXPECT_EQ(At(0).GetName(), run == Union ? "<Union>" : "Roof");
  }
}

TEST_F(Booleans, AStrokeThatIsPrintedBehindItsFillGoesAroundTheWhole) {
  for (const auto run : {Union, Exclude}) {
    layer.DeleteAllChildren();
    Box({5, 0, 25, 10});
    JOV_VektObject* letter = Add<JOV_VektObjectGroup>();
    JOV_VektObject *stroke = Box({0, 0, 10, 10}, letter), *fill = Box({0, 0, 10, 10}, letter);
    // So the letter lies behind the other box for the weld and in front of it for the exclusion.
    if (run == Union) letter->SendToBack();
    stroke->SetFillType(FillType::kNone);
    stroke->SetStrokeWidth(5);
    stroke->SetCutDrawType(CutDrawType::kPrintCutPrint);
    stroke->SetTypeAlone(CutDrawType::kCut);
    fill->SetStrokeType(StrokeType::kNone);
    // The second time the result itself, a group of stroke and fill, is combined with one more
    // box, so it has to serve as a source again.
    for (int again = 0; again < 2; ++again) {
      Do(run(All(), {}, {}));
      ASSERT_EQ(All().size(), 1u);
      ASSERT_EQ(At(0).GetChildren().size(), 2u);
      const JOV_VektObject &behind = *At(0).GetChild(0), &front = *At(0).GetChild(1);
      EXPECT_TRUE(behind.GetAppearance().strokeWidth == 5 && !behind.CanBeCut());
      EXPECT_TRUE(front.HasFill() && !front.HasStroke() && front.CanBeCut());
      EXPECT_EQ(behind.GetBounds(), front.GetBounds());
      Box({20, 0, 30, 10});
      if (run == Exclude) At(1).SendToBack();
    }
  }
}

TEST_F(Booleans, LetteringKeepsItsPrintedOutlineWhereAllStrokesLieBehindAllFills) {
  // The outer loop makes both strokes before both fills, so a stroke doesn't lie directly behind
  // the fill it belongs to.
  for (const bool isStroke : {true, false})
    for (const double x : {0, 20}) {
      JOV_VektObject* part = Box({x, 0, x + 15, 10});
      (isStroke ? part->SetFillType(FillType::kNone) : part->SetStrokeType(StrokeType::kNone));
      if (!isStroke) continue;
      part->SetCutDrawType(CutDrawType::kPrintCutPrint);
      part->SetTypeAlone(CutDrawType::kCut);
    }
  Do(Union(All(), {}));
  ASSERT_EQ(All().size(), 1u);
  ASSERT_EQ(At(0).GetChildren().size(), 2u);
  EXPECT_TRUE(At(0).GetChild(0)->HasStroke() && !At(0).GetChild(0)->CanBeCut());
  EXPECT_EQ(At(0).GetChild(0)->GetBounds(), At(0).GetChild(1)->GetBounds());
}

TEST_F(Booleans, WeldLooksLikeAnAreaAndNotLikeTheLineBehindIt) {
  // The lowest object is a line without a fill. The look has to come from the lowest area, the red
  // box.
  Line({{-10, 5}, {20, 5}})->SetFillType(FillType::kNone);
  Box({0, 0, 10, 10})->SetFillColor({255, 0, 0});
  Box({5, 0, 15, 10});
  Do(Union(All(), {}));
  ASSERT_EQ(All().size(), 1u);
  EXPECT_TRUE(At(0).HasFill());
  EXPECT_EQ(At(0).GetAppearance().fillColor, JOV_Color(255, 0, 0));
}

TEST_F(Booleans, OpenPathsKeepCurvesAndDirection) {
  const JOV_VektObject *box = Box({-60, -60, 0, 60}), *circle = Circle(0, 0, 50);
  // Keeps the circle's line where it lies outside the box, which is its right half. Two quarter
  // curves have one start and three nodes each, 7 with the control points.
  const auto half = Clip::Combine(*box, *circle, Clip::kSecondLinesMinusFirst, false);
  ASSERT_EQ(half->GetPathCount(), 1u);
  EXPECT_FALSE(PathOf(*half).IsClosed());
  EXPECT_EQ(half->GetNodeCount(), 7u);
  // Drawn from 20 to -90, the line lies inside the box from 0 to -60 and has to keep that
  // direction.
  const auto inside = Clip::Combine(*Line({{20, 5}, {-90, 5}}), *box, Clip::kIntersection, true);
  EXPECT_NEAR(PathOf(*inside).GetNodes().front().m_dX, 0, 1e-9);
  EXPECT_NEAR(PathOf(*inside).GetNodes().back().m_dX, -60, 1e-9);
}

TEST_F(Booleans, ACutterTouchesOnlyWhatItMeets) {
  // Its bounds overlap the cutter, but the nearest corner (8, 8) is about 11.3 from the centre,
  // beyond the radius of 10. So the very same object has to survive.
  const JOV_VektObject* missed = Circle(0, 0, 10);
  Box({9, 9, 11, 11});
  Box({10, 0, 30, 10});
  JOV_VektObjectShape cutter;
  cutter.GetOwnPaths().AddRect({8, 8, 12, 12});
  Do(CutWithFirst(cutter, All(), {}));
  ASSERT_EQ(All().size(), 2u);
  EXPECT_EQ(&At(0), missed);
  // The small box lies inside the cutter and is gone; this one loses a corner of 2 by 2 from its
  // 200.
  EXPECT_DOUBLE_EQ(Area(At(1)), 196);
}

TEST_F(Booleans, AnOutlineAroundTheCutterIsOnlyCutAlone) {
  JOV_VektObject* outline = Box({0, 0, 100, 100});
  outline->SetFillType(FillType::kNone);
  JOV_VektObjectShape cutter;
  cutter.GetOwnPaths().AddRect({45, 45, 55, 55});
  JOV_VektObject* heart = Box({50, 50, 60, 60});
  JOV_VektObject* stroke = Box({50, 50, 60, 60});
  stroke->SetFillType(FillType::kNone);
  stroke->SetCutDrawType(CutDrawType::kPrintCutPrint);
  stroke->SetTypeAlone(CutDrawType::kCut);
  // From the back the order is now outline, stroke, fill.
  heart->BringToFront();
  Do(CutWithFirst(cutter, All(), {}));
  ASSERT_EQ(All().size(), 3u);
  // The cutter lies inside the outline without touching its line and meets the other two, which
  // lose 5 by 5 each.
  EXPECT_EQ(&At(0), outline);
  EXPECT_DOUBLE_EQ(Area(At(1)), 75) << "printed with the fill";
  EXPECT_DOUBLE_EQ(Area(At(2)), 75);

  // The other shapes have nothing left under the cutter, so this time the outline itself loses
  // 100.
  Do(CutWithFirst(cutter, All(), {}));
  EXPECT_DOUBLE_EQ(Area(At(0)), 9'900) << "nothing else was met";
  // The added square crosses the right side and takes 5 by 10; the first one finds its hole
  // already there.
  cutter.GetOwnPaths().AddRect({95, 45, 105, 55});
  Do(CutWithFirst(cutter, All(), {}));
  EXPECT_DOUBLE_EQ(Area(At(0)), 9'850);
}

TEST_F(Booleans, TheCutLineAroundAPrintLosesWhatThatDoes) {
  JOV_VektObject* clip = Add<JOV_VektObjectGroup>();
  // This box has 14,400, of which the frame shows 10,000. The cutter takes the same 100 from print
  // and frame, so both end at 9,900.
  Box({-10, -10, 110, 110}, clip)->SetCutDrawType(CutDrawType::kPrintCutPrint);
  Box({0, 0, 100, 100}, clip);
  clip->SetClipType(JOV_VektObject::kClipPath);
  JOV_VektObjectShape cutter;
  cutter.GetOwnPaths().AddRect({45, 45, 55, 55});
  Do(CutWithFirst(cutter, All(), {}));
  const ObjectList leaves = GetLeaves(layer);
  ASSERT_EQ(leaves.size(), 2u);
  for (const JOV_VektObject* leaf : leaves) EXPECT_DOUBLE_EQ(Area(*leaf), 9'900);
}

TEST_F(Booleans, TheFrameAroundAPhotographStaysWhenItsCaptionIsRubbedOut) {
  const auto rub = [this](const auto& change) {
    layer.DeleteAllChildren();
    JOV_VektObject *clip = Add<JOV_VektObjectGroup>(), *inner = Add<JOV_VektObjectGroup>(clip);
    // The cutter takes 10 by 10 off the caption and also crosses the frame's right side. The
    // picture stays uncut, so the frame around it has to keep its 10,000.
    JOV_VektObject* picture = Box<Picture>({0, 0, 200, 200}, inner);
    JOV_VektObject* caption = Box({40, 40, 60, 60}, clip);
    caption->SetCutDrawType(CutDrawType::kPrintCutPrint);
    Box({0, 0, 100, 100}, clip);
    clip->SetClipType(JOV_VektObject::kClipPath);
    change(*inner, *picture);
    JOV_VektObjectShape cutter;
    cutter.GetOwnPaths().AddRect({50, 45, 110, 55});
    Do(CutWithFirst(cutter, All(), {}));
    EXPECT_DOUBLE_EQ(Area(*At(0).GetChild(1)), 300);
    const JOV_VektObject* frame = GetClipFrame(At(0));
    return frame && Area(*frame) == 10'000;
  };
  EXPECT_TRUE(rub([](auto&, auto&) {}));
  EXPECT_TRUE(rub([](auto&, auto& picture) { picture.SetLocked(true); }));
  EXPECT_TRUE(rub([this](auto& inner, auto&) {
    Box({0, 0, 90, 90}, &inner);
    inner.SetClipType(JOV_VektObject::kClipPath);
  }));
}

TEST_F(Booleans, OffsetsLieAtTheirDistance) {
  const JOV_VektObject* text = Text("Kg", 1);
  JOV_VektObjectUtilsOffset offset(All());
  for (const double distance : {3.0, 150.0}) {
    // This join rounds the corners: each point checked below lies at the same distance from the
    // glyphs, which the tip of a pointed corner wouldn't.
    const ObjectPointer around = offset.MakeOffset({.nJoinType = 1, .fDistance = distance});
    ASSERT_GT(around->GetPathCount(), 0u);
    EXPECT_LT(Nodes(*around), Nodes(*text));
    for (const auto point : PathOf(*around).BuildFlattenedNodes(8, true)) {
      // Starts without a limit, unlike in Deviation, because the distances reach 150.
      double nearest = HUGE_VAL;
      for (const JOV_VektObject* glyph : GetLeaves(*text))
        nearest = std::min(nearest, glyph->GetOwnPaths().FindNearestSegment(point)->distance);
      ASSERT_NEAR(nearest, distance, kTwentiethOfAMillimetre);
    }
  }
}

TEST_F(Booleans, MitredOffsetsHaveCornersWhereTheirSourceHas) {
  const auto offset = [](const JOV_VektObject& shape) {
    return JOV_VektObjectUtilsOffset::OffsetObject(shape, {.fDistance = 23, .fMiterLimit = 1});
  };
  for (const double size : {4.0, 40.0})
    for (const int sides : {3, 4, 8})
      for (double turn = 0; turn < 1; turn += 0.13) {
        // The sizes 4 and 40 lie on either side of the offset of 23, and the turns give the edges
        // many directions.
        Polygon regular;
        for (int i = 0; i < sides; ++i) {
          const double angle = turn + 2 * std::numbers::pi * i / sides;
          regular.emplace_back(size * std::cos(angle), size * std::sin(angle));
        }
        JOV_VektObjectShape shape;
        AddPolygon(shape.GetOwnPaths(), regular, true);
        EXPECT_EQ(Nodes(*offset(shape)), size_t(sides)) << size << " " << turn;
      }

  // A thin ellipse, and a drop with one corner.
  for (const bool isDrop : {false, true}) {
    JOV_VektObjectShape shape;
    if (isDrop) {
      shape.GetOwnPaths().MoveTo(0, 0);
      // The curve leaves (0, 0) and comes back to it from another direction, which makes the one
      // corner.
      shape.GetOwnPaths().CurveTo(10, 10, 10, -10, 0, 0);
      shape.GetOwnPaths().EndPath(JOV_VektPathList::kClosed);
    } else {
      shape.GetOwnPaths().AddOval({0, 0, 75, 7.5});
    }
    const Polygon points = PathToPolyline(PathOf(*offset(shape)), 0.01);
    int corners = 0;
    for (size_t i = 1; i < points.size(); ++i) {
      // The last point repeats the first, so the one that follows it is at index 1.
      const auto next = points[i + 1 < points.size() ? i + 1 : 1];
      // A cosine below 0.98 is a turn of more than about 11 degrees; the steps of a flattened
      // curve have to stay below that.
      corners += Dot(Unit(points[i] - points[i - 1]), Unit(next - points[i])) < 0.98;
    }
    EXPECT_EQ(corners, isDrop);
  }
}

TEST_F(Booleans, OffsetReplacesOutlinesAndRefusesNonsense) {
  const int64_t id = Box({0, 0, 10, 10})->GetObjectId();
  Text("ab", 2)->SetName("words");
  const JOV_VektObject* tiny = Box({0, 0, 1, 1});
  for (const double distance : {double(NAN), HUGE_VAL, 1e6})
    EXPECT_TRUE(JOV_VektObjectUtilsOffset::Run(All(), {.fDistance = distance}).IsRefused());
  // Inwards by 1, the box of 10 by 10 becomes 8 by 8, while nothing would be left of the one of 1
  // by 1. That one stays as it is, and the note tells of it.
  OperationResult result = JOV_VektObjectUtilsOffset::Run(All(), {.fDistance = -1});
  EXPECT_NE(result.note, 0) << "one is too thin";
  Do(std::move(result));
  EXPECT_EQ(At(0).GetObjectId(), id);
  EXPECT_DOUBLE_EQ(Area(At(0)), 64);
  // The lettering has become a plain group with a child for each of its two letters, under its old
  // name.
  EXPECT_EQ(At(1).GetKind(), JOV_VektObject::kGroup);
  EXPECT_EQ(At(1).GetName(), "words");
  EXPECT_EQ(At(1).GetChildren().size(), 2u);
  EXPECT_EQ(&At(2), tiny);
}

TEST_F(Booleans, OffsetLeavesFoldsAndSlitsLines) {
  const struct {
    Polygon line;
    bool isStripOutwards;
  } kCases[] = {{{{10, 50}, {90, 50}}, false},
                {{{-20, 50}, {110, 50}}, false},  // reaches beyond the card
                {{{100, 0}, {100, 100}}, false},  // where two cards meet
                {{{50, 90}, {50, 150}}, true},    // hangs from one
                {{{50, 100}, {50, 102}}, false},  // a notch for a seam
                {{{50, 100}, {50, 105}}, true},   // reaches beyond the seam
                // A mug's handle would lie on its border.
                {{{45, 100}, {45, 102}, {55, 102}, {55, 100}}, true},
                {{{50, 101.5}, {52, 101.5}}, true},
                {{{50, 150}, {90, 150}}, true}};
  // With -2 each line stays a line; with 2 those that the table marks become closed strips. A
  // notch of 2 just spans the new border, while one of 5 sticks out by 3.
  for (const auto& [line, isStripOutwards] : kCases)
    for (const double distance : {2.0, -2.0}) {
      layer.DeleteAllChildren();
      Line(line);
      Box({0, 0, 100, 100});
      Box({100, 0, 200, 100});
      Do(JOV_VektObjectUtilsOffset::Run(All(), {.fDistance = distance}));
      EXPECT_EQ(PathOf(At(0)).IsClosed(), isStripOutwards && distance > 0) << line[0].x;
      EXPECT_NEAR(Area(At(1)), std::pow(100 + 2 * distance, 2), 0.1);
    }
}

TEST_F(Booleans, OffsetJudgesEachNotchOfARoundedEdgeByItself) {
  // The new border lies at radius 25. The first line ends at 24.9 and stays a line; the second
  // ends at 30 and becomes a strip, which the result lists first.
  AddPolygon(Line({{20, 0}, {24.9, 0}})->GetOwnPaths(), {{-20, 0}, {-30, 0}}, false);
  Circle(0, 0, 20);
  Do(JOV_VektObjectUtilsOffset::Run(All(), {.fDistance = 5}));
  ASSERT_EQ(At(0).GetPathCount(), 2u);
  EXPECT_TRUE(PathOf(At(0)).IsClosed()) << "the one that is too long";
  EXPECT_DOUBLE_EQ(PathOf(At(0), 1).GetLength(), 4.9);
}

TEST_F(Booleans, OffsetKeepsTheLinesOfAnOutline) {
  // The side of the box afterwards: 20 + 6, 20 - 6, and still 20 for -30, where nothing would be
  // left. The line inside keeps its length of 10.
  for (const auto& [distance, side] : {std::pair(3.0, 26.0), {-3.0, 14.0}, {-30.0, 20.0}}) {
    layer.DeleteAllChildren();
    AddPolygon(Box({0, 0, 20, 20})->GetOwnPaths(), {{5, 10}, {15, 10}}, false);
    Do(JOV_VektObjectUtilsOffset::Run(All(), {.fDistance = distance}));
    ASSERT_EQ(At(0).GetPathCount(), 2u) << distance;
    EXPECT_NEAR(Area(At(0)), side * side, 0.1);
    EXPECT_DOUBLE_EQ(PathOf(At(0), 1).GetLength(), 10);
  }
}

TEST_F(Booleans, WhatHardlyOverlapsHasNothingInCommon) {
  // The boxes are 300 tall, so even the refused overlap of 0.04 has an area of 12; a strip this
  // thin counts as none.
  const struct {
    double overlap;
    bool isRefused;
  } kCases[] = {{0.02, true}, {0.04, true}, {0.2, false}};
  for (const auto& [overlap, isRefused] : kCases) {
    layer.DeleteAllChildren();
    Box({0, 0, 100, 300});
    Box({100 - overlap, 0, 200, 300});
    EXPECT_EQ(Intersection(All(), {}, {}).IsRefused(), isRefused) << overlap;
  }
}

TEST_F(Booleans, SimplifyingFindsTheCurveAgain) {
  // Flattening leaves straight pieces, to which curves have to be fitted again. The true circle
  // has an area of about 31,416.
  Circle(0, 0, 100)->GetOwnPaths().Flatten(1);
  const JOV_VektObject* box = Box({0, 0, 50, 50});
  Do(JOV_VektPathCollector::Collect(All(), 0.1));
  EXPECT_LE(Nodes(At(0)), 6u);
  EXPECT_NEAR(Area(At(0)), M_PI * 1e4, 60);
  // A box has nothing to simplify, so the same object stays in place.
  EXPECT_EQ(&At(1), box);
}

}  // namespace
