/*
 * Runs editing operations on small drawings and checks the lengths, areas, counts and order that
 * come out. Helpers such as Box, Line and Circle put shapes on a test layer, Do carries an
 * operation out there and tells whether anything was done, and All() and At(i) read the result
 * back. Where a test calls Do more than once, the later call works on what the earlier one left,
 * so the steps can't be reordered.
 */
#include <random>

#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "document/operations/break_apart.h"
#include "document/operations/convert.h"
#include "document/operations/counters.h"
#include "document/operations/crop.h"
#include "document/operations/join.h"
#include "document/operations/refit.h"
#include "document/operations/split.h"
#include "document/text/text_object.h"
#include "support/test_shapes.h"

namespace {

using namespace JOV_VektObjectUtilsCrop;
using JOV_VektObjectUtilsChop::ChopToRect;
using Point = JOV_Point<double>;

struct Pieces : testing::Test, TestShapes {};

// The line through a and b has no ends: {0, 0} to {0, 1} lies well inside the circle and still
// gives two pieces. A line that merely touches leaves the path whole, like the tangent at x = 50
// or the one through the box's corner (50, 50). Running along the box's right side does divide it.
TEST_F(Pieces, SplitPiecesAddUpAlsoThroughNodes) {
  const JOV_VektPath& circle = PathOf(*Circle(0, 0, 50));
  const JOV_VektPath& box = PathOf(*Box({-50, -50, 50, 50}));
  const struct {
    const JOV_VektPath& path;
    Point a, b;
    size_t pieces;
  } kCases[] = {{circle, {0, 0}, {0, 1}, 2},   {circle, {0, 0}, {1, 0}, 2},
                {circle, {50, 0}, {50, 1}, 1}, {circle, {7, 3}, {9, 8}, 2},
                {box, {0, 0}, {1, 1}, 2},      {box, {50, 50}, {60, 40}, 1},
                {box, {50, 0}, {50, 1}, 2}};
  for (const auto& [path, a, b, count] : kCases) {
    const std::vector<PathPiece> pieces = SplitAtLine(path, a, b);
    ASSERT_EQ(pieces.size(), count) << a.x << " " << b.x;
    double length = 0;
    for (const PathPiece& piece : pieces) length += piece.path.GetLength();
    EXPECT_NEAR(length, path.GetLength(), 0.02);
    EXPECT_EQ(pieces[0].path.IsClosed(), count == 1);
    EXPECT_TRUE(count == 1 || pieces[0].side != pieces[1].side);
  }
}

TEST_F(Pieces, AKnifeCutsOnlyAlongItsLength) {
  const JOV_VektPath& zigzag = PathOf(*Line({{0, -5}, {10, 5}, {20, -5}, {30, 5}}));
  EXPECT_EQ(SplitAtSegment(zigzag, {0, 0}, {20, 0}).size(), 3u);
  const JOV_VektPath& circle = PathOf(*Circle(0, 0, 50));
  // Starting inside, the knife meets the circle just once. One crossing can't divide a ring but
  // opens it, and the new start lies on the knife at y = 3. The shorter knife to x = 9 reaches
  // nothing.
  const auto opened = SplitAtSegment(circle, {0, 3}, {90, 3});
  ASSERT_EQ(opened.size(), 1u);
  EXPECT_FALSE(opened[0].path.IsClosed());
  EXPECT_NEAR(opened[0].path.GetNodes()[0].m_dY, 3, 1e-6);
  EXPECT_TRUE(SplitAtSegment(circle, {0, 3}, {9, 3})[0].path.IsClosed());
}

TEST_F(Pieces, TilesAddUpToTheWhole) {
  const JOV_VektObject* circle = Circle(0, 0, 50);
  for (const Point at : {Point(0, 0), Point(13, -27)}) {
    double length = 0, area = 0;
    for (const JOV_Rect<double> tile : {JOV_Rect<double>(-99, -99, at.x, at.y),
                                        {at.x, -99, 99, at.y},
                                        {-99, at.y, at.x, 99},
                                        {at.x, at.y, 99, 99}}) {
      length += Length(*CropToRect(*circle, kLines, tile));
      area += Area(*CropToRect(*circle, kArea, tile));
    }
    EXPECT_NEAR(length, Length(*circle), 0.02);
    EXPECT_NEAR(area, Area(*circle), 15);
  }
  // The tile overlaps the circle's bounding box, but its nearest corner is about 63.6 from the
  // centre, beyond the radius of 50.
  EXPECT_FALSE(CropToRect(*circle, kArea, {45, 45, 99, 99}));
}

TEST_F(Pieces, SidesFlushWithTheEdgeAreKept) {
  const JOV_VektObject* box = Box({0, 0, 10, 10});
  EXPECT_TRUE(PathOf(*CropToRect(*box, kLines, {0, 0, 99, 99})).IsClosed());
  // The left side on the edge counts 10 and the halves of top and bottom 5 each; the cut at x = 5
  // adds no line.
  EXPECT_DOUBLE_EQ(Length(*CropToRect(*box, kLines, {0, 0, 5, 99})), 20);
}

TEST_F(Pieces, ChoppingKeepsPicturesAndWhatIsLockedAndAMissDeletesNothing) {
  const JOV_VektObject* inside = Circle(10, 10, 5);
  const int64_t id = Box({15, 0, 40, 10})->GetObjectId();
  // Touches the rectangle along x = 20 without any area inside, so it goes, and four of the five
  // objects remain.
  Box({20, 0, 30, 10});
  Box({50, 0, 60, 10})->SetLocked(true);
  Box<Picture>({10, 10, 90, 90});
  EXPECT_TRUE(ChopToRect(All(), {200, 200, 300, 300}).IsRefused());
  EXPECT_TRUE(ChopToRect(All(), {0, 0, NAN, 20}).IsRefused());
  Do(ChopToRect(All(), {0, 0, 20, 20}));
  ASSERT_EQ(All().size(), 4u);
  EXPECT_EQ(&At(0), inside);
  EXPECT_EQ(At(1).GetObjectId(), id);
  EXPECT_DOUBLE_EQ(Area(At(1)), 50);
  EXPECT_EQ(At(3).GetClipType(), JOV_VektObject::kClipPath);
  EXPECT_EQ(At(3).GetChild(0)->GetKind(), JOV_VektObject::kImage);
}

TEST_F(Pieces, ShuffledShortSegmentsJoinInOrderAndClose) {
  std::mt19937 random(3);
  std::vector<Polygon> segments;
  const auto at = [](int i) {
    return Point(std::cos(i * M_PI / 100), std::sin(i * M_PI / 100)) * 10;
  };
  for (int i = 0; i < 200; ++i) {
    // Neighbours meet almost but not exactly, and about half of the segments are reversed, so
    // joining needs a tolerance and has to try both ends of a line.
    segments.push_back({at(i) + Point(0.01, 0), at(i + 1)});
    if (random() % 2) std::ranges::reverse(segments.back());
  }
  std::ranges::shuffle(segments, random);
  for (const Polygon& segment : segments) Line(segment);
  Do(JoinOpenPathEnds(All()));
  ASSERT_EQ(layer.GetPathCount(), 1u);
  EXPECT_TRUE(PathOf(At(0)).IsClosed());
  EXPECT_NEAR(Length(At(0)), 20 * M_PI, 0.2);
}

TEST_F(Pieces, EndsJoinWithinTheTolerance) {
  Line({{-10, 0}, {0, 0}});
  Line({{0.8, 0}, {20, 0}});
  // The gap of 0.8 is too wide. The third line ends 0.3 from the origin and does join; the joint
  // takes the first line's point, so (0, 0.3) disappears.
  EXPECT_FALSE(Do(JoinOpenPathEnds(All())));
  Line({{0, 30}, {0, 0.3}});
  Do(JoinOpenPathEnds(All()));
  ASSERT_EQ(All().size(), 2u);
  EXPECT_EQ(PathToPolyline(PathOf(At(0))), (Polygon{{-10, 0}, {0, 0}, {0, 30}}));
}

TEST_F(Pieces, LinesThatAreThereTwiceJoinOnce) {
  const Polygon corners{{0, 0}, {30, 0}, {30, 30}, {0, 30}};
  for (const double gap : {0.0, 0.001, 0.5}) {
    layer.DeleteAllChildren();
    // Every side occurs twice. Lines added when the layer holds 0, 3 or 6 objects keep their
    // direction and the others are reversed, so the copies of sides 0, 1 and 2 run opposite ways.
    for (const size_t side : {0, 2, 0, 1, 1, 3, 2, 3}) {
      Polygon line{corners[side] + Point(gap, gap), corners[(side + 1) % 4]};
      if (All().size() % 3) std::ranges::reverse(line);
      Line(line);
    }
    Do(JoinOpenPathEnds(All()));
    ASSERT_EQ(layer.GetPathCount(), 1u) << gap;
    EXPECT_TRUE(PathOf(At(0)).IsClosed());
    EXPECT_NEAR(Area(At(0)), 900, 20);
  }
  Line({{50, 0}, {60, 0}});
  Line({{60, 0}, {50, 0}});
  Do(JoinOpenPathEnds(All()));
  EXPECT_EQ(layer.GetPathCount(), 2u);
}

TEST_F(Pieces, NeighboursKeepTheLineThatBothHave) {
  // Both squares draw the border at x = 30. Unlike a doubled side of a single square, it has to
  // survive twice, or one of them couldn't close.
  for (const double x : {0, 30}) {
    const Polygon corners{{x, 0}, {x + 30, 0}, {x + 30, 30}, {x, 30}};
    for (size_t side = 0; side < 4; ++side) Line({corners[side], corners[(side + 1) % 4]});
  }
  Do(JoinOpenPathEnds(All()));
  ASSERT_EQ(All().size(), 2u);
  for (const JOV_VektObject* square : All()) EXPECT_NEAR(Area(*square), 900, 1e-6);
}

TEST_F(Pieces, BreakingApartAndMergingKeepPictures) {
  JOV_VektObject* group = Add<JOV_VektObjectGroup>();
  Box<Picture>({0, 0, 9, 9}, group);
  JOV_VektObject* ring = Box({0, 0, 30, 30}, group);
  ring->GetOwnPaths().AddRect({10, 10, 20, 20});
  ring->SetName("ring");
  Box({0, 0, 1, 1});

  // The nested mode is tried on a clone outside the layer, which leaves the group itself intact
  // for the flat mode that follows.
  const ObjectPointer nested = group->Clone();
  ReplaceInTree(
      *nested, BreakApart(ObjectList{nested.get()}, JOV_VektObjectUtilsBreakApart::kNested).change);
  EXPECT_EQ(nested->GetChild(1)->GetName(), "ring <break>");

  Do(JOV_VektObjectUtilsBreakApart::BreakApart(ObjectList{group}));
  ASSERT_TRUE(At(0).IsLayer());
  ASSERT_EQ(At(0).GetChildren().size(), 3u);
  EXPECT_EQ(At(0).GetChild(0)->GetKind(), JOV_VektObject::kImage);
  EXPECT_EQ(At(0).GetChild(2)->GetName(), "ring (2)");

  Do(JOV_VektObjectUtilsMerge::Merge(ObjectList{&At(0)}));
  ASSERT_EQ(At(0).GetChildren().size(), 2u);
  EXPECT_EQ(At(0).GetChild(0)->GetKind(), JOV_VektObject::kImage);
  EXPECT_DOUBLE_EQ(Area(*At(0).GetChild(1)), 800);
}

TEST_F(Pieces, MergedShapesAreFilledAsTheyAreCut) {
  const JOV_Rect<double> plate{0, 0, 100, 100}, hole{20, 20, 60, 60}, piece{30, 30, 50, 50},
      beside{90, 0, 120, 30}, twice{300, 0, 310, 10};
  // Nesting decides what is a hole, although the rule is winding: plate 10,000, less hole 1600,
  // plus piece 400. The box beside overlaps the plate by 10 x 30 and adds 900 - 300 = 600; the
  // doubled box counts once.
  for (const JOV_Rect<double>& rect : {piece, plate, hole, beside, twice, twice})
    Box(rect)->SetFillRule(ObjectFillRule::kWinding);
  Box({200, 0, 250, 50})->GetOwnPaths().AddRect({210, 10, 240, 40});
  Do(JOV_VektObjectUtilsMerge::Merge(All()));
  ASSERT_EQ(All().size(), 1u);
  EXPECT_NEAR(Area(At(0)), (10'000 - 1600 + 400) + 600 + 100 + (2500 - 900), 1);
}

TEST_F(Pieces, MergedLettersAreNotCutThroughEachOther) {
  for (const JOV_Rect<double> rect : {JOV_Rect<double>(-500, -500, 500, 500), {600, 0, 700, 100}})
    for (const ObjectFillRule rule : {ObjectFillRule::kEvenOdd, ObjectFillRule::kWinding}) {
      Box(rect)->SetFillRule(rule);
      JOV_VektTextStyle style{.size = 1, .tracking = 0.3};
      style.font.SetSystemFont("Liberation Serif Italic");
      layer.AddChild(std::make_unique<JOV_VektObjectGroupText>())->InsertText("lll", style);
      Do(JOV_VektObjectUtilsMerge::Merge(All()));
      EXPECT_EQ(At(0).GetPathCount(), 2u);
      layer.DeleteChild(&At(0));
    }
}

TEST_F(Pieces, MergingLeavesAFoldItsTool) {
  Box({0, 0, 100, 50});
  JOV_VektObject* fold = Line({{50, 0}, {50, 50}});
  fold->SetTool(1);
  Box({40, 10, 60, 40});
  Do(JOV_VektObjectUtilsMerge::Merge(All()));
  const ObjectList merged = GetLeaves(layer);
  ASSERT_EQ(merged.size(), 2u);
  EXPECT_EQ(merged[0]->GetPathCount(), 2u);
  EXPECT_EQ(merged[1]->GetAppearance().tool, 1);
}

TEST_F(Pieces, ConvertingMakesStonesAndDashesTheOutline) {
  const JOV_VektRhinestoneSettings stones;
  Line({{0, 0}, {40, 0}})->SetRhinestoneSettings(&stones);
  JOV_VektStrokeDash dash;
  dash.m_fLengths = {5, 5};
  dash.m_nCount = 2;
  // Dashes run from 0 to 5, 10 to 15 and 20 to 25, which makes three paths; the last 3 units fall
  // in a gap.
  Line({{0, 0}, {28, 0}})->SetDashSettings(&dash);
  JOV_VektObjectUtilsRhinestoneCounter::StoneTable table;
  JOV_VektObjectUtilsRhinestoneCounter::CountByColourAndSize(layer, table);
  EXPECT_EQ(table[0xFF888888][1.5], 4u);

  Do(JOV_VektObjectUtilsPath::MakeCompound(All()));
  EXPECT_EQ(At(0).GetPathCount(), 4u);
  EXPECT_FALSE(At(0).HasStroke()) << "stones would get thick rims";
  EXPECT_EQ(At(0).GetAppearance().fillType, FillType::kColor);
  EXPECT_EQ(At(1).GetPathCount(), 3u);
  EXPECT_FALSE(Do(JOV_VektObjectUtilsPath::MakeCompound(All())));
}

TEST_F(Pieces, OfDoubleLinesTheWiderStays) {
  JOV_VektObject* shape = Box({0.5, 0.5, 9.5, 9.5});
  shape->GetOwnPaths().AddRect({0, 0, 10, 10});
  shape->GetOwnPaths().AddRect({0, 0, 20, 10});
  JOV_VektObjectUtilsRemoveDoubleLines::RemoveAll(*shape, 1);
  // The 9 x 9 square lies 0.5 inside the 10 x 10 one, within the tolerance of 1, and goes. The 20
  // x 10 rectangle stays although it shares edges with the square: 40 + 60 = 100.
  EXPECT_DOUBLE_EQ(Length(*shape), 100);
}

}  // namespace
