/*
 * Checks what attachments make of a shape: rhinestones, lattices, line fills and pierced holes.
 * The fixture builds shapes in a layer, With attaches settings to one and hands it back, and
 * helpers measure the outcome through stone centers, lengths, areas and output paths. Several
 * tests edit the owner afterwards and compare it with a clone, because the output has to follow
 * its shape and be the same for a copy. Others cover colors, compounds, refused settings and the
 * XML form. Shapes are measured in document units, 96 to the inch, while stone sizes are in
 * millimeters.
 */
#include "document/attachments/attachment.h"

#include <random>

#include <gtest/gtest.h>

#include "document/attachments/rhinestones.h"
#include "document/attachments/stone_list.h"
#include "document/drawing/draw_flags.h"
#include "document/drawing/painting.h"
#include "document/drawing/reference_picture.h"
#include "document/operations/convert.h"
#include "document/operations/crop.h"
#include "document/output/output_objects.h"
#include "document/text/text_object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/plane.h"
#include "support/source_folder.h"
#include "support/test_shapes.h"

namespace {

struct Attachments : testing::Test, TestShapes {
  // Expects the attachment to be accepted and returns the object, so that calls can be chained or
  // nested in a measurement. Calling it again on the same object replaces the settings given
  // before.
  static JOV_VektObject& With(JOV_VektObject* object, const JOV_VektAttachment& attachment) {
    EXPECT_TRUE(object->SetAttachment(&attachment));
    return *object;
  }
  // Goes down to the leaves, so a text or the whole layer is measured like a single shape. Centers
  // come in leaf order.
  static Polygon Centers(const JOV_VektObject& object) {
    Polygon centers;
    object.VisitLeaves([&](const JOV_VektObject& leaf) {
      for (const auto& box : GetStoneBoxes(leaf)) centers.push_back(box.Center());
    });
    return centers;
  }
  // Compares each pair once. With fewer than two centers the result is HUGE_VAL, which passes any
  // lower bound, so it takes a separate count check to notice missing stones.
  static double Nearest(const Polygon& centers) {
    double nearest = HUGE_VAL;
    for (size_t i = 0; i < centers.size(); ++i)
      for (size_t j = 0; j < i; ++j)
        nearest = std::min(nearest, GetPointDistance(centers[i], centers[j]));
    return nearest;
  }
  // Order matters here: the same stones listed in another sequence count as different, and so do
  // lists of unequal length.
  static bool AreSame(const Polygon& a, const Polygon& b) {
    return std::ranges::equal(a, b, [](auto p, auto q) { return IsNear(p, q, 0.15); });
  }
  JOV_VektObjectGroupText& Text(const char* letters, double size, double tracking) {
    JOV_VektTextStyle style{.size = size, .tracking = tracking};
    style.font.SetSystemFont("Liberation Sans");
    JOV_VektObjectGroupText& text = *AsText(Add<JOV_VektObjectGroupText>());
    text.InsertText(letters, style);
    return text;
  }
};

TEST_F(Attachments, NoTwoStonesAreNearerThanTheirPitch) {
  for (const JOV_VektRhinestoneSettings& settings : {JOV_VektRhinestoneSettings{},
                                                     {.bFillShape = true},
                                                     {.bAutoAdjustSpacing = true},
                                                     {.bSplitCircles = true}}) {
    JOV_VektObject* star = Line({{0, 0}, {200, 20}, {5, 30}, {100, 134}, {-40, 60}}, true);
    star->GetOwnPaths().AddOval({0, 0, 90, 90});
    const auto boxes = GetStoneBoxes(With(star, {settings}));
    ASSERT_GT(boxes.size(), 30u);
    for (size_t i = 0; i < boxes.size(); ++i) {
      // A stone of 1.5 mm is 1.5 / 25.4 * 96, or about 5.67 units, high.
      EXPECT_NEAR(boxes[i].Height(), 1.5 / 25.4 * 96, 1e-6);
      for (size_t j = 0; j < i; ++j)
        ASSERT_GE(GetPointDistance(boxes[i].Center(), boxes[j].Center()),
                  settings.GetPitch() - 0.011);
    }
  }
}

TEST_F(Attachments, OverlapsAreFoundAmongStonesOfAllSizes) {
  std::mt19937 random(7);
  const auto pick = [&random](double most) {
    return std::uniform_real_distribution<>(0, most)(random);
  };
  for (int round = 0; round < 300; ++round) {
    std::vector<JOV_Rect<double>> stones;
    // Each ninth candidate, beginning with the first, has a radius of up to 60, the others 3 to 6,
    // so small stones lie among much larger ones. Each third candidate uses angle 0, which makes
    // the rows.
    for (int i = 0; i < 100; ++i) {
      // Many touch the one before, in a row or at any angle.
      const double radius = i % 9 ? 3 + pick(3) : pick(60), angle = i % 3 ? pick(2 * M_PI) : 0;
      JOV_Point<double> center{pick(400), pick(400)};
      // Odd candidates are set against the stone accepted last, overlapping it by 0.1. The filter
      // below only rejects overlaps above 0.11, so these contacts stay in the list and must not be
      // reported.
      if (i % 2 && !stones.empty())
        center = stones.back().Center() + JOV_Point{std::cos(angle), std::sin(angle)} *
                                              (stones.back().Width() / 2 + radius - 0.1);
      const auto overlaps = [&](const JOV_Rect<double>& other) {
        return GetPointDistance(other.Center(), center) < other.Width() / 2 + radius - 0.11;
      };
      if (std::ranges::none_of(stones, overlaps))
        stones.push_back(Grown(BoxBetween(center, center), radius));
    }
    ASSERT_FALSE(DoStonesOverlap(stones)) << round;
    // One more stone is pushed 0.3 into an accepted one, and that must be reported. The tolerance
    // of DoStonesOverlap therefore has to lie between the slight contacts above and this overlap.
    const double radius = 1 + pick(5);
    const JOV_Rect<double>& other = stones[size_t(pick(double(stones.size())))];
    const JOV_Point<double> center =
        other.Center() + JOV_Point<double>{other.Width() / 2 + radius - 0.3, 0};
    stones.push_back(Grown(BoxBetween(center, center), radius));
    ASSERT_TRUE(DoStonesOverlap(stones)) << round;
  }
}

TEST_F(Attachments, StonesFillEveryRowAndCloseUpEvenly) {
  // Just over ten pitches high: rows squeezed by the inset would push each other out.
  EXPECT_EQ(
      GetStoneCount(With(Box({0, 0, 133, 133}), {JOV_VektRhinestoneSettings{.bFillShape = true}})),
      110u);
  // The last and first stones are neighbors on a closed outline, so the gap between them shows
  // whether the spacing was spread around the whole circle.
  const auto ring = GetStoneBoxes(
      With(Circle(0, 0, 41), {JOV_VektRhinestoneSettings{.bAutoAdjustSpacing = true}}));
  EXPECT_NEAR(GetPointDistance(ring.back().Center(), ring[0].Center()),
              GetPointDistance(ring[1].Center(), ring[0].Center()), 2.5);
}

TEST_F(Attachments, TheStonesOfLettersThatTouchKeepClearOfEachOther) {
  for (const JOV_VektRhinestoneSettings& settings :
       {JOV_VektRhinestoneSettings{}, {.bFillShape = true}, {.bAutoAdjustSpacing = true}}) {
    JOV_VektObjectGroupText& text = Text("HOME", 2, 0.6);
    With(&text, {settings});
    // The edits add up, each starting from what the previous one left. Letter 0 is first hidden
    // and then deleted, so stones must keep clear both while a neighbor is merely invisible and
    // after it is gone.
    const std::function<void()> edits[] = {[] {},
                                           [&] { text.Move(1.5, 0.25); },
                                           [&] { text.GetChild(1)->Move(0.07, 0.1); },
                                           [&] { text.GetChild(0)->SetVisible(false); },
                                           [&] { text.DeleteChild(text.GetChild(0)); },
                                           [&] { text.ScaleBy(1.2, 1); }};
    for (const auto& edit : edits) {
      edit();
      Polygon seen, exported;
      for (const auto& letter : text.GetChildren()) {
        if (!letter->IsVisible()) continue;
        // A letter cloned twice no longer stands among its neighbors, yet the copy must leave out
        // the same stones as the letter does in the text.
        std::ranges::copy(Centers(*letter->Clone()->Clone()), std::back_inserter(exported));
        std::ranges::copy(Centers(*letter), std::back_inserter(seen));
      }
      ASSERT_GT(seen.size(), 40u);
      EXPECT_GE(Nearest(seen), settings.GetPitch() - 0.011);
      EXPECT_TRUE(AreSame(exported, seen));
      EXPECT_TRUE(AreSame(Centers(*text.Clone()), Centers(text))) << &edit - edits;
    }
    // Counted before expanding, which turns the stones into plain paths, one for each.
    const size_t stones = Centers(text).size();
    text.ExpandAttachments();
    EXPECT_EQ(text.GetPathCount(), stones);
  }
}

TEST_F(Attachments, StonesOfLettersThatAreTextsOfTheirOwnKeepClearToo) {
  const JOV_VektRhinestoneSettings settings;
  for (int i = 0; i < 3; ++i) With(&Text("O", 2, 1), {settings}).Move(i * 1.1, 0);
  Polygon seen = Centers(layer);
  ASSERT_GT(seen.size(), 40u);
  EXPECT_GE(Nearest(seen), settings.GetPitch() - 0.011);
  // As with letters of one text, a copy taken out of the layer must show the stones that the
  // original shows beside its neighbors.
  EXPECT_TRUE(AreSame(Centers(*At(1).Clone()->Clone()), Centers(At(1))));
  At(2).Move(-0.3, 0.1);
  EXPECT_GE(Nearest(Centers(layer)), settings.GetPitch() - 0.011);
  const size_t beside = Centers(At(2)).size();
  // Hiding the middle text gives back the room it took, so the third one shows stones that it had
  // left out before.
  At(1).SetVisible(false);
  EXPECT_GT(Centers(At(2)).size(), beside);
}

TEST_F(Attachments, ALetterWithoutRoomForAStoneIsNotCutAsItsOutline) {
  With(&Text("..", 0.2, 1), {JOV_VektRhinestoneSettings{}});
  // Only one of the two dots gets a stone. The other must add nothing to the compound, where its
  // own outline would make a second path.
  ASSERT_EQ(Centers(layer).size(), 1u);
  ASSERT_TRUE(Do(JOV_VektObjectUtilsPath::MakeCompound(All())));
  EXPECT_EQ(layer.GetPathCount(), 1u);
}

TEST_F(Attachments, StonesOfUnfilledLettersKeepTheirColourAsOutlines) {
  JOV_VektObjectGroupText& text = Text("I", 1, 1);
  text.SetFillType(FillType::kNone);
  text.SetStrokeType(StrokeType::kColor);
  text.SetStrokeColor(JOV_Color::kRed);
  With(&text, {JOV_VektRhinestoneSettings{}});
  ASSERT_TRUE(Do(JOV_VektObjectUtilsPath::MakeCompound(All())));
  const JOV_VektObject& stones = *GetLeaves(All()).at(0);
  // The letters have no fill, only a red stroke. As outlines the stones are filled shapes, so the
  // stroke color has to move into their fill.
  EXPECT_TRUE(stones.HasFill());
  EXPECT_EQ(stones.GetAppearance().fillColor, JOV_Color::kRed);
}

TEST_F(Attachments, StonesAlongALineHaveItsColour) {
  JOV_VektObject& line = With(Line({{0, 0}, {96, 0}}), {JOV_VektRhinestoneSettings{}});
  line.SetFillColor(JOV_Color::kWhite);
  line.SetFillType(FillType::kNone);
  line.SetStrokeType(StrokeType::kColor);
  line.SetStrokeColor(JOV_Color::kRed);
  // The white fill color is set but its type is none, so it doesn't count and the stroke color is
  // used. With the stroke gone too, a grey of 136 takes over.
  EXPECT_EQ(GetPainting(line).fillColor, JOV_Color::kRed);
  line.SetStrokeType(StrokeType::kNone);
  EXPECT_EQ(GetPainting(line).fillColor, JOV_Color(136, 136, 136));
}

TEST_F(Attachments, AnAdjustedSpacingEndsALineWithAStone) {
  const JOV_VektRhinestoneSettings usual;
  // The lengths grow by 7 percent each time, so they rarely divide evenly by the pitch. However
  // the spacing is adjusted, n stones must split the length into n - 1 equal gaps, with the last
  // stone on the end.
  for (const int way : {usual.kEitherWay, usual.kDecrease, usual.kIncrease})
    for (double length = 60; length < 2000; length *= 1.07) {
      const Polygon row = Centers(With(
          Line({{0, 0}, {length, 0}}),
          {JOV_VektRhinestoneSettings{.nAutoAdjustSpacing = way, .bAutoAdjustSpacing = true}}));
      EXPECT_NEAR(row.back().x, length, 0.1) << way;
      EXPECT_NEAR(row[1].x, length / double(row.size() - 1), 0.1) << length;
    }
}

TEST_F(Attachments, ADecreasedSpacingMakesRoomForOneMoreStone) {
  const JOV_VektRhinestoneSettings usual,
      less{.nAutoAdjustSpacing = usual.kDecrease, .bAutoAdjustSpacing = true};
  // The outline is 2 * pi * 41, about 257.6 units, long. Closing up the usual spacing must turn
  // what is left over at the end into room for one more stone, with the closing gap like the
  // first.
  JOV_VektObject* circle = Circle(0, 0, 41);
  const size_t count = GetStoneCount(With(circle, {usual}));
  const Polygon ring = Centers(With(circle, {less}));
  EXPECT_EQ(ring.size(), count + 1);
  EXPECT_NEAR(GetPointDistance(ring.back(), ring[0]), GetPointDistance(ring[1], ring[0]), 1.1);

  // Stones of 6 mm with a gap of 0.4 mm have a pitch of 6.4 mm. Closing up has little room here:
  // more than 6.19 mm must remain between centers, so that the stones don't run into each other.
  const JOV_VektRhinestoneSettings tight{6, 0.4, 100, usual.kDecrease, false, true};
  EXPECT_GT(Nearest(Centers(With(circle, {tight}))), 6.19 / 25.4 * 96);
}

TEST_F(Attachments, FollowTheirOwnerAndAreTheSameForItsCopy) {
  for (const JOV_VektAttachment& attachment :
       {JOV_VektAttachment{JOV_VektRhinestoneSettings{.bFillShape = true}},
        {JOV_VektLatticeSettings{}},
        {JOV_VektLineFillSettings{.fAngle = 20}},
        {JOV_VektPierceData{}}}) {
    JOV_VektObject& shape = With(Box({0, 0, 100, 70}), attachment);
    // These also run one after another on the same shape, so the later ones meet an outline that
    // is already moved, turned and stretched.
    const std::function<void()> edits[] = {[&] { shape.Move(1.234, 0.77); },
                                           [&] { shape.RotateAboutCenter(33); },
                                           [&] { shape.ScaleBy(2, 1); },
                                           [&] {
                                             shape.GetOwnPaths().AddRect({0, 0, 40, 40});
                                           }};
    for (const auto& edit : edits) {
      // Measuring before the edit makes the shape work out its output. Output that the edit failed
      // to update would then differ from that of the fresh clone.
      Length(shape);
      edit();
      const ObjectPointer copy = shape.Clone();
      EXPECT_NEAR(Length(shape), Length(*copy), 0.5) << attachment.settings.index();
      EXPECT_NEAR(shape.GetOutputBounds().left, copy->GetOutputBounds().left, 0.05);
    }
  }
}

TEST_F(Attachments, LinesRunToAndFroAndAKeptOutlineIsCutOnce) {
  JOV_VektLineFillSettings settings{.fSpacing = 0.1};
  JOV_VektObject& box = With(Box({0, 0, 96, 96}), {settings});
  // A spacing of 0.1 inch is 9.6 units, so the square of 96 takes 10 lines, each 96 long.
  EXPECT_NEAR(Length(box), 10 * 96, 1e-6);
  const auto &first = PathOf(box, 0).GetNodes(), &second = PathOf(box, 1).GetNodes();
  EXPECT_NEAR(second[0].m_dY - first[0].m_dY, 9.6, 1e-9);
  // The second line starts at the side where the first one ends, which saves a cutter the way
  // back.
  EXPECT_NEAR(second[0].m_dX, first[1].m_dX, 1e-9);

  settings.nCrossHatch = 1;
  settings.bKeepOutline = true;
  std::vector<JOV_VektOutputPath> cut;
  CollectOutputPaths(With(&box, {settings}), cut);
  // Ten lines each way and the outline make 21. An outline collected twice would give 22.
  EXPECT_EQ(cut.size(), 21u);
}

TEST_F(Attachments, LinesAndHolesHaveTheFillsColourWhereTheStrokeShowsNone) {
  for (const JOV_VektAttachment& attachment :
       {JOV_VektAttachment{JOV_VektLineFillSettings{}}, {JOV_VektPierceData{}}}) {
    JOV_VektObject& shape = With(Circle(0, 0, 50), attachment);
    shape.SetFillColor(JOV_Color::kRed);
    const auto expectColor = [&shape](StrokeType type, JOV_Color stroke, JOV_Color seen) {
      shape.SetStrokeType(type);
      shape.SetStrokeColor(stroke);
      EXPECT_EQ(GetPainting(shape).strokeColor, seen);
    };
    // A stroke counts as showing nothing when its type is none or its color is white; in both
    // cases the red fill color is used. Blue is visible and wins over the fill.
    expectColor(StrokeType::kNone, JOV_Color::kBlack, JOV_Color::kRed);
    expectColor(StrokeType::kColor, JOV_Color::kWhite, JOV_Color::kRed);
    expectColor(StrokeType::kColor, JOV_Color::kBlue, JOV_Color::kBlue);
    shape.SetFillColor(JOV_Color::kWhite);
    // With a white fill as well, holes fall back to a grey of 172, while lines stay white.
    expectColor(StrokeType::kNone, JOV_Color::kBlack,
                shape.GetPierceSettings() ? JOV_Color(172, 172, 172) : JOV_Color::kWhite);
  }
}

TEST_F(Attachments, WhatIsMadeOfStonesAndLinesIsSeen) {
  JOV_VektObject& hatched = With(Circle(0, 0, 50), {JOV_VektLineFillSettings{}});
  JOV_VektObject& stones = With(Circle(0, 0, 50), {JOV_VektRhinestoneSettings{}});
  hatched.SetFillColor(JOV_Color::kRed);
  hatched.SetStrokeType(StrokeType::kNone);
  stones.SetFillColor(JOV_Color::kWhite);
  stones.SetStrokeType(StrokeType::kColor);
  stones.SetStrokeWidth(9);
  ASSERT_TRUE(Do(JOV_VektObjectUtilsPath::MakeCompound(All())));
  // As plain outlines the lines need a visible stroke, so they take the red fill color as stroke
  // color and lose their fill. The stones get a thin stroke of 0.15 mm, about 0.57 units, in place
  // of the 9 set above.
  const JOV_VektAppearance &lines = At(0).GetAppearance(), &rings = At(1).GetAppearance();
  EXPECT_EQ(std::pair(lines.strokeType, lines.strokeColor),
            std::pair(StrokeType::kColor, JOV_Color(JOV_Color::kRed)));
  EXPECT_FALSE(At(0).HasFill());
  EXPECT_EQ(rings.strokeType, StrokeType::kColor);
  EXPECT_NEAR(rings.strokeWidth, 0.15 / 25.4 * 96, 1e-9);
}

TEST_F(Attachments, ALatticeAndItsInverseMakeTheWhole) {
  JOV_VektObject* circle = Circle(0, 0, 100);
  // The order of the two declarations matters: the whole circle has to be measured before With
  // replaces its area by that of the bars.
  const double whole = Area(*circle), bars = Area(With(circle, {JOV_VektLatticeSettings{}}));
  // The openings take three quarters of the pitch in each direction, so they cover 0.75 * 0.75 =
  // 0.5625 of the area and the bars the remaining 0.4375.
  EXPECT_NEAR(bars / whole, 1 - 0.75 * 0.75, 0.03);
  EXPECT_NEAR(bars + Area(With(circle, {JOV_VektLatticeSettings{.bInverse = true}})), whole, 30);

  // The line is 500 long by Pythagoras. An open line is cut into the parts on the bars and,
  // inverted, into those between them, so the two lengths add up again.
  JOV_VektObject* line = Line({{0, 0}, {300, 400}});
  const double onBars = Length(With(line, {JOV_VektLatticeSettings{}}));
  EXPECT_GT(onBars, 100);
  EXPECT_NEAR(onBars + Length(With(line, {JOV_VektLatticeSettings{.bInverse = true}})), 500, 0.01);
}

TEST_F(Attachments, HolesAreEvenlySpacedAndStayHolesWhenCropped) {
  const JOV_VektPierceData pierce{0.125};
  // A spacing of 0.125 inch is 12 units. The open line of 96 has 8 gaps and thus 9 holes, while
  // the square's outline, also 96 long, is closed and needs only 8.
  EXPECT_EQ(PathOf(With(Line({{0, 0}, {96, 0}}), {pierce})).GetNodeCount(), 9u);
  EXPECT_EQ(PathOf(With(Box({0, 0, 24, 24}), {pierce})).GetNodeCount(), 8u);
  const auto ring = PathOf(With(Circle(0, 0, 31.2), {pierce})).GetNodes();  // 16.3 spacings
  ASSERT_EQ(ring.size(), 16u);
  EXPECT_NEAR(GetPointDistance(ring.back().Position(), ring[0].Position()),
              GetPointDistance(ring[0].Position(), ring[1].Position()), 0.05);
  // The holes of the line lie at 0, 12, 24, 36 and so on up to 96. Those at 12, 24, 36 and 48 are
  // inside 5 to 50.
  const auto part = CropToRect(At(0), JOV_VektObjectUtilsCrop::kLines, {5, -1, 50, 1});
  EXPECT_TRUE(PathOf(*part).IsPierce());
  EXPECT_EQ(part->GetNodeCount(), 4u);
}

TEST_F(Attachments, CountWhatFitsExactlyWhereverItLies) {
  // Units per millimeter. The positions below are hard to represent exactly, and 99.998 mm is just
  // short of a full 100, so counts must not drop by one through rounding.
  constexpr double k = 96 / 25.4;
  const JOV_VektRhinestoneSettings filled{1.5, 2.5, 30, 0, true}, row{1.5, 2.5};
  const JOV_VektRhinestoneSettings adjusted{1.5, 2.5, 30, 0, false, true};
  const JOV_VektLatticeSettings straight{5 / 25.4, 15 / 25.4, 0};
  for (const double at : {0.0, 0.1, 7.77, 33.3, 1000 / 7.0, 1e3 / 3}) {
    for (const double size : {100.0, 99.998}) {
      const double end = at + size * k;
      const JOV_Rect<double> box{at, at, end, end};
      EXPECT_EQ(GetStoneCount(With(Box(box), {filled})), 650u) << at;
      // Bars of 5 mm and openings of 15 mm repeat every 20 mm, which gives 5 by 5 openings in 100
      // mm. With the outer edge that makes 26 paths.
      EXPECT_EQ(With(Box(box), {straight}).GetOutputPathList().GetPathCount(), 1 + 25u) << at;
      // Stones of 1.5 mm with gaps of 2.5 mm have a pitch of 4 mm: 25 gaps in 100 mm, so 26
      // stones.
      for (const JOV_VektRhinestoneSettings& settings : {row, adjusted})
        EXPECT_EQ(GetStoneCount(With(Line({{at, at}, {end, at}}), {settings})), 26u) << at;
      EXPECT_EQ(
          PathOf(With(Line({{at, at}, {at, end}}), {JOV_VektPierceData{2 / 25.4}})).GetNodeCount(),
          51u);
    }
  }
  // Bars that end beyond the shape leave no corner out.
  JOV_VektObject& grid = With(Box({0, 0, 100, 100}), {JOV_VektLatticeSettings{.3, .1, 0}});
  EXPECT_TRUE(IsNear({grid.GetOutputBounds().right, grid.GetOutputBounds().bottom}, {100, 100}, 1));
  // Bars are 28.8 units wide and openings 9.6. Three bars and two openings need 105.6, more than
  // the 100 available, so the last bar is cut short and four openings are missing from the area.
  EXPECT_NEAR(Area(grid), 100 * 100 - 4 * 9.6 * 9.6, 1);
}

TEST_F(Attachments, LinesKeepOffTheEdgesThatTheyWouldLieOn) {
  for (const double spacing : {0.05, 0.1, 0.125, 0.25})
    for (const double angle : {0, 90})
      for (const double top : {0.0, 0.3, 100 / 7.0}) {
        JOV_VektObject& box =
            With(Box({top, top, top + 96, top + 96}), {JOV_VektLineFillSettings{angle, spacing}});
        const JOV_Rect<double> lines = box.GetOutputBounds();
        const double first = angle ? lines.left : lines.top,
                     last = angle ? lines.right : lines.bottom;
        // The outermost lines lie half a spacing inside the edges. At 0.1 inch that is 0.1 * 48 =
        // 4.8 units, leaving 10 lines in the 96 units.
        EXPECT_NEAR(first - top, spacing * 48, 0.01);
        EXPECT_NEAR(top + 96 - last, spacing * 48, 0.01);
      }
}

TEST_F(Attachments, NonsenseIsRefusedAndChangesNothing) {
  JOV_VektObject& shape = With(Box({0, 0, 96, 96}), {JOV_VektPierceData{}});
  // Each of these is refused by a nonzero result of CheckAttachment and by SetAttachment alike,
  // and the holes attached before must survive the attempts.
  for (const JOV_VektAttachment& bad : {JOV_VektAttachment{JOV_VektPierceData{0}},
                                        {JOV_VektLatticeSettings{.fAngle = NAN}},
                                        {JOV_VektLatticeSettings{0, 0}},
                                        {JOV_VektLineFillSettings{.fSpacing = 1e-9}},
                                        {JOV_VektLineFillSettings{.nCrossHatch = INT64_MAX}},
                                        {JOV_VektRhinestoneSettings{1, -1}}}) {
    EXPECT_NE(CheckAttachment(shape, bad), 0);
    EXPECT_FALSE(shape.SetAttachment(&bad));
  }
  EXPECT_TRUE(shape.GetPierceSettings());
  // Settings that were fine when attached can become too much once the shape grows. At 96 million
  // units a side the output is empty, and a new lattice is refused as well.
  shape.ScaleBy(1e6, 1e6);
  EXPECT_NE(CheckAttachment(shape, {JOV_VektLatticeSettings{}}), 0);
  EXPECT_TRUE(shape.GetOutputPathList().IsEmpty());
}

TEST_F(Attachments, AreRemovedByKindAndPassPicturesBy) {
  // Attaching to the layer reaches the shape but skips the picture, and still counts as a success.
  // Removing kind 1 leaves the lattice in place; kind 2 takes it away.
  const JOV_VektObject *picture = Box<Picture>({0, 0, 9, 9}), *shape = Box({0, 0, 9, 9});
  With(&layer, {JOV_VektLatticeSettings{}});
  EXPECT_FALSE(picture->GetAttachment());
  layer.RemoveAttachments(1);
  EXPECT_TRUE(shape->GetLatticeSettings());
  layer.RemoveAttachments(2);
  EXPECT_FALSE(layer.HasAttachments());
}

TEST_F(Attachments, ASingleStoneIsAsLargeAsItIsWide) {
  JOV_VektObjectRhinestone stone;
  With(&stone, {JOV_VektRhinestoneSettings{.fStoneSize = 4}});
  // Width and height are given different factors, and the stone follows the width: 4 mm * 1.5 = 6
  // mm. It stays round, so its height is 6 mm too, and the size outlasts the removal of the
  // attachment.
  stone.UniformResize(1.5, 0.9);
  stone.RemoveAttachments();
  EXPECT_NEAR(stone.GetStoneSettings().fStoneSize, 6, 1e-9);
  EXPECT_NEAR(GetStoneBoxes(stone).at(0).Height(), 6 / 25.4 * 96, 1e-9);
}

TEST_F(Attachments, StonesAreNamedLikeTheirFiles) {
  JOV_VektRhinestoneStoneList list;
  // The callback stands in for reading a drawing and returns the same group for each path, so the
  // names can only come from the files.
  list.LoadFile(JOV_Path(InSourceTree("resources/Rhinestones")), [](const JOV_Path&) {
    auto group = std::make_unique<JOV_VektObjectGroup>();
    group->AddChild(std::make_unique<JOV_VektObjectShape>());
    return group;
  });
  ASSERT_TRUE(list.FindByName("Stone Sq.svg"));
  EXPECT_FALSE(list.FindByName("stone sq.svg"));
  EXPECT_EQ(list.GetStone(0)->GetName(), "Stone Round.svg");
  // The callback returned a group around a single shape, but the list keeps a stone that is no
  // container.
  EXPECT_FALSE(list.GetStone(0)->IsContainer());
}

TEST_F(Attachments, AreDrawnInPlaceOfTheOutline) {
  // Each pass of the loop adds 100 before drawing, so the five circles are centered at 50, 150,
  // 250, 350 and 450.
  double x = -50;
  for (const JOV_VektAttachment& attachment : {JOV_VektAttachment{JOV_VektRhinestoneSettings{2, 1}},
                                               {JOV_VektRhinestoneSettings{.bFillShape = true}},
                                               {JOV_VektLatticeSettings{0.05, 0.15}},
                                               {JOV_VektLineFillSettings{30, 0.1, 1}},
                                               {JOV_VektPierceData{0.15}}})
    With(Circle(x += 100, 50, 42), attachment).SetFillColor({255, 120, 0});
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(500, 200));
  context.SetColor(0xFFFFFF);
  context.AddRect(0, 0, 500, 200);
  context.Fill();
  layer.Draw(context, kDrawFill | kDrawStroke);
  // The layer is drawn twice into one picture: with fills and strokes in the upper half, then by
  // cut types 100 units lower.
  context.Translate(0, 100);
  layer.Draw(context, kDrawCutTypes);
  ExpectLooksLike(context, "attachments");
}

TEST_F(Attachments, TheLatticeElementReadsBack) {
  // Each value differs from the others, so two attributes that were swapped would show up in the
  // text or after reading back.
  const JOV_VektLatticeSettings settings{0.25, 0.5,  45,
                                         10,   true, JOV_VektLatticeSettings::kVertical};
  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  settings.WriteXml(writer);
  // The writer is closed before its text is taken, so that the output is complete.
  writer.Close();
  EXPECT_TRUE(writer.GetText().starts_with(
      "<lattice line=\"v\" w=\"0.25\" g=\"0.5\" a=\"45\" r=\"10\" i=\"true\" />\n"));
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(writer.GetText()));
  JOV_VektLatticeSettings read;
  read.ReadXml(reader.GetRootNode());
  EXPECT_EQ(read, settings);
}

}  // namespace
