/*
 * Checks what remains of artwork that is seen through a frame: the lines sent to the cutter, the
 * bounds, hits and searches, and the results of operations on such groups. Clip makes a group
 * whose frame isn't cut itself, while MakeClipPath alone leaves the frame to be cut too. ExpectCut
 * then puts the layer through a cut job and compares total length and the numbers of closed and
 * open paths. Tests change the same layer step by step and measure again, so the order of their
 * steps matters.
 */
#include <numbers>

#include <gtest/gtest.h>

#include "document/objects/clip_area.h"
#include "document/objects/clip_groups.h"
#include "document/operations/boolean.h"
#include "document/operations/break_apart.h"
#include "document/operations/crop.h"
#include "document/operations/offset.h"
#include "document/output/cut_job_objects.h"
#include "document/output/cut_once.h"
#include "support/test_shapes.h"

namespace {

using Object = JOV_VektObject;
using Rect = JOV_Rect<double>;
constexpr double kPi = std::numbers::pi;
// Two lines have four ends that may each run on; the remainder is slack for measuring.
constexpr double kRunOns = 4 * kLeastRunOn + 0.7;  // of two lines that others cut in part

class ClipsTest : public testing::Test, public TestShapes {
 protected:
  /// As a file has it: the frame, which comes last, isn't cut.
  Object* Clip(const std::vector<Object*>& objects) {
    objects.back()->SetCutDrawType(CutDrawType::kPrintCutPrint);
    return MakeClipPath(objects);
  }

  struct Cut {
    double length = 0;
    int closed = 0, open = 0;
  };
  // Builds a new job at each call, so the result reflects the layer as it is now. Images are left
  // out.
  Cut GetCut() {
    JOV_VektCutJobObjects output;
    output.AddCuttableObjects(layer);
    output.SetUp({});
    Cut cut;
    output.VisitCut(output.FilterObjects(output.kSkipImages), [&cut](const auto& path, auto&) {
      cut.length += path.GetLength();
      ++(path.IsClosed() ? cut.closed : cut.open);
    });
    return cut;
  }
  void ExpectCut(double length, int closed, int open) {
    const Cut cut = GetCut();
    EXPECT_NEAR(cut.length, length, kRunOns);
    EXPECT_EQ(cut.closed, closed);
    EXPECT_EQ(cut.open, open);
  }
};

TEST_F(ClipsTest, AreasAreClosedAlongTheClipLinesEndThereAndReleaseBringsAllBack) {
  Object* unfilled = Box({150, 180, 400, 220});
  unfilled->SetFillType(FillType::kNone);
  Object* group = Clip({unfilled, Box({50, 110, 150, 130}), Line({{0, 250}, {400, 250}}),
                        Circle(200, 150, 10), Circle(500, 500, 10), Box({100, 100, 300, 300})});
  // The unfilled box shows 150 + 40 + 150 = 340 and stays open at the frame. The filled one is
  // closed along it, 2 * (50 + 20) = 140. The line keeps 200, and the circle at 500 lies outside.
  // Without a stroke the first box is closed as well, 340 + 40 = 380.
  ExpectCut(340 + 140 + 200 + 20 * kPi, 2, 2);
  EXPECT_EQ(group->GetBounds(), Rect(100, 110, 300, 250));
  // What isn't painted at all is there for its piece.
  unfilled->SetStrokeType(StrokeType::kNone);
  ExpectCut(380 + 140 + 200 + 20 * kPi, 3, 1);
  ReleaseClip({group});
  ExpectCut(580 + 240 + 400 + 40 * kPi, 4, 1);
}

TEST_F(ClipsTest, DashesBeginWhereTheyAreDrawnAlsoAtTheEdgeOfTheMat) {
  JOV_VektStrokeDash dash;
  dash.Set({96, 48});
  // The pattern starts at x = -90, off the mat: a dash to 6, a gap to 54, a dash to 150. On the
  // mat that leaves 6 and 96. Starting it at 0 would give other dashes.
  Line({{-90, 100}, {190, 100}})->SetDashSettings(&dash);
  ExpectCut(6 + 96, 0, 2);
}

TEST_F(ClipsTest, PerforatedNeighboursKeepTheGapsOfTheDenserOne) {
  const auto perforate = [](Object* object, double on, double off) {
    JOV_VektStrokeDash dash;
    dash.Set({on, off});
    object->SetDashSettings(&dash);
  };
  Object *cover = Box({100, 100, 400, 700}), *spine = Box({400, 100, 460, 700});
  cover->SetFillType(FillType::kNone);
  spine->SetFillType(FillType::kNone);
  constexpr double kSlack = 24;  // a dash at each end of the edge
  perforate(cover, 20, 10);
  perforate(spine, 20, 10);
  // The outlines measure 1800 and 1320 and share an edge of 600, which is cut once. With equal
  // patterns either may have it; after that it goes to the box with the larger share of dashes,
  // first the cover with 2/3, then the spine with 1/3 against 1/6.
  EXPECT_NEAR(GetCut().length, (1800 + 1320 - 600) * 2. / 3, kSlack);
  perforate(spine, 10, 20);
  EXPECT_NEAR(GetCut().length, 1800 * 2. / 3 + (1320 - 600) / 3., kSlack);
  perforate(cover, 5, 25);
  EXPECT_NEAR(GetCut().length, (1800 - 600) / 6. + 1320 / 3., kSlack);

  // Where the denser one isn't seen, the other is cut as ever.
  Object* group = Clip({spine, Box({0, 0, 1000, 400})});
  EXPECT_NEAR(GetCut().length, (1800 - 300) / 6. + (300 + 60 + 300) / 3., kSlack);
  ReleaseClip({group});

  // Pens draw their own lines.
  cover->SetStrokeColor(JOV_Color(JOV_Color::kGreen));
  for (Object* object : {cover, spine}) object->SetCutDrawType(CutDrawType::kDraw);
  EXPECT_NEAR(GetCut().length, 1800 / 6. + 1320 / 3., kSlack);
  cover->SetDashSettings(nullptr);
  EXPECT_NEAR(GetCut().length, 1800 + (1320 - 600) / 3., kSlack) << "dashes on a whole line";
}

TEST_F(ClipsTest, ClipsWithinClipsAndALineOnTheEdge) {
  Object* inner = Clip({Box({10, 10, 500, 500}), Box({100, 100, 300, 300})});
  Object* border = Box({200, 200, 400, 400});
  border->SetFillType(FillType::kNone);
  // Through both frames the inner box shows as a square from 200 to 300. Its left and top sides
  // lie on the border, so an open line of 100 + 100 is left beside the border's 800.
  Clip({inner, border, Box({200, 200, 400, 400})});
  // Two sides of the small square are the border's.
  ExpectCut(800 + 200, 1, 1);
  EXPECT_EQ(inner->GetBounds(), Rect(100, 100, 300, 300));
}

TEST_F(ClipsTest, NoEdgeIsCutTwice) {
  Object* frame = Circle(200, 200, 50);
  Object *first = Box({100, 100, 300, 300}), *bar = Box({100, 170, 300, 230});
  frame->BringToFront();
  Object* group = MakeClipPath({first, bar, frame});
  // The first box covers the whole frame, so its visible edge is the circle itself and adds
  // nothing. The bar lies 30 above and below the centre, which gives two chords of 2 * sqrt(50² -
  // 30²) = 80.
  ExpectCut(100 * kPi + 2 * 80, 1, 2);
  EXPECT_EQ(group->GetOutputBounds(), frame->GetBounds());
  frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  EXPECT_NEAR(GetCut().length, 100 * kPi + 2 * 80, kRunOns);
  // A pen doesn't spare the blade its way.
  first->SetCutDrawType(CutDrawType::kDraw);
  ExpectCut(100 * kPi + 2 * 80 + 200 * std::asin(0.6), 2, 0);
}

TEST_F(ClipsTest, AFrameIsNeitherWeldedWithItsArtworkNorWokenByItsGroup) {
  Object* frame = nullptr;
  Object* group = MakeClipPath(
      {Box({50, 150, 200, 200}), Box({150, 150, 250, 200}), frame = Box({100, 100, 300, 300})});
  group->SetWeld(true);
  // Welded, the boxes show from 100 to 250, an outline of 400 whose left side of 50 is already cut
  // with the frame. Had the frame been welded too, just its 800 would remain.
  ExpectCut(800 + 350, 1, 1);
  frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  group->SetCutDrawType(CutDrawType::kCut);
  ExpectCut(400, 1, 0);
}

TEST_F(ClipsTest, MaskedOutlinesAreCutWhole) {
  Object* group = Clip({Box({10, 10, 110, 110}), Circle(50, 50, 10)});
  EXPECT_FALSE(HasMaskedOutlines(layer));
  group->SetClipType(Object::kClipMask);
  EXPECT_TRUE(HasMaskedOutlines(layer));
  ExpectCut(400, 1, 0);
}

TEST_F(ClipsTest, BoxesAndSearchesGoByWhatIsSeen) {
  Object* holder = Add<JOV_VektObjectGroup>();
  Object* picture = Box<Picture>({10, 10, 500, 500}, holder);
  Object* group = Clip({holder, Circle(200, 200, 50)});
  EXPECT_EQ(layer.GetBounds(), Rect(150, 150, 250, 250));
  EXPECT_NEAR(GetArtworkBounds(All()).Width(), 100, 0.2);
  EXPECT_TRUE(group->HitTestPaths({200, 200}, 1));
  // The point lies in the circle's bounding box but about 63.6 from its centre, so the outline of
  // the frame counts, not its box.
  EXPECT_FALSE(group->HitTestPaths({155, 155}, 1));
  EXPECT_FALSE(group->IntersectsRect({140, 140, 160, 160}));
  JOV_VektPathList lasso;
  EXPECT_TRUE(group->IsInLasso(*lasso.AddOval({140, 140, 260, 260})));
  picture->TransformPaths(Matrix3x3::Translation(190, 0));
  EXPECT_EQ(layer.GetBounds().left, 200);
}

TEST_F(ClipsTest, OperationsTakeWhatIsSeen) {
  using namespace JOV_VektObjectUtilsBoolOp;
  const auto check = [this](OperationResult (*run)(Sources), double area) {
    layer.DeleteAllChildren();
    Clip({Box({10, 10, 500, 200}), Box({100, 100, 300, 300})});
    Box({250, 150, 350, 250});
    ASSERT_TRUE(Do(run(All())));
    EXPECT_NEAR(Area(layer), area, 1);
    layer.VisitTree([](const Object& object) { EXPECT_FALSE(GetClipFrame(object)); });
  };
  // What is seen of the group is 200 x 100, the other box has 10,000, and they overlap by 50 x 50:
  // 20,000 + 10,000 - 2500 = 27,500. The merge and the offset take the group alone, yet an overlap
  // with the box left beside it still counts once in Area(layer).
  check([](Sources all) { return Union(all, {}, {}); }, 27'500);
  check([](Sources all) { return BackMinusFront(all, {}, {}); }, 17'500);
  check([](Sources all) { return JOV_VektObjectUtilsMerge::Merge(all.first(1)); }, 27'500);
  check(
      [](Sources all) {
        return JOV_VektObjectUtilsOffset::Run(all.first(1), {.fDistance = -10}, {});
      },
      180 * 80 + 10'000 - 40 * 40);
}

TEST_F(ClipsTest, APictureKeepsItsClipWhenTheShapesBesideItAreWelded) {
  Object* group =
      Clip({Box<Picture>({10, 10, 500, 500}), Box({10, 10, 500, 200}), Box({100, 100, 300, 300})});
  Box({250, 150, 350, 250});
  ASSERT_TRUE(Do(JOV_VektObjectUtilsBoolOp::Union(All(), {}, {})));
  EXPECT_EQ(group->GetChildren().size(), 2);
  EXPECT_EQ(group->GetBounds(), Rect(100, 100, 300, 300));
  ExpectCut(800, 1, 0);
}

TEST_F(ClipsTest, ChoppingKeepsTheGroupAndEndsItsFrameAtTheEdge) {
  MakeClipPath({Box({50, 150, 350, 200}), Box({100, 100, 300, 300})});
  ASSERT_TRUE(Do(JOV_VektObjectUtilsChop::ChopToRect(All(), {10, 10, 200, 400})));
  EXPECT_EQ(layer.GetBounds(), Rect(100, 150, 200, 200));
  // The frame is now 100 x 200 and closed, 600 in length. The artwork's left and right sides lie
  // on it, which leaves two open lines of 100.
  ExpectCut(600 + 200, 1, 2);
}

}  // namespace
