// Where kinds meet each other, or an edit, in ways that the table of kinds_test.cpp doesn't reach.

#include "document/attachments/rhinestones.h"
#include "document/operations/counters.h"
#include "document/operations/crop.h"
#include "document/operations/results.h"
#include "document/output/cut_job_objects.h"
#include "editing/operations/duplicate.h"
#include "editing/operations/object_on_path.h"
#include "editing/text/text_defaults.h"
#include "editing/tools/selecting/snap_lines.h"
#include "effects/effect_window.h"
#include "effects/fills/attachment_dialog.h"
#include "effects/kinds.h"
#include "effects/nest/nest.h"
#include "effects/outlines/shadows.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using namespace kinds;

// The tests put objects on the page through Add, change them by a command, a dialog or a direct
// call of an operation, and then judge by what a cut job would put out. Positions and sides given
// to Box are inches, while raw rectangles added to a path are document units, 96 to the inch: the
// hole {192, 192, 384, 384} runs from 2 to 4 inches.
class KindsTogetherTest : public EffectWindowTest {
 protected:
  // The page takes ownership, and the pointer that comes back only serves to reach the object
  // while it stays in the tree. Tests that delete children or undo look their objects up again.
  Object* Add(ObjectPointer object) { return Page().AddObject(std::move(object)); }

  /// Pierced paths, open lines and closed outlines.
  std::array<int, 3> CountCuts() {
    // The job is built anew at each call, so a test can change the page between two counts and
    // compare them.
    JOV_VektCutJobObjects cut;
    cut.AddCuttableObjects(Page().GetRoot());
    cut.SetUp({});
    std::array<int, 3> counts{};
    // A pierced path is counted at index 0 whether it is closed or not. For the others the bool is
    // added to 1, so an open line goes to index 1 and a closed outline to index 2.
    for (const Object* object : cut.FilterObjects(0))
      object->VisitOutputPaths(
          [&](const JOV_VektPath& path) { ++counts[path.IsPierce() ? 0 : 1 + path.IsClosed()]; });
    return counts;
  }
};

// The two pierced boxes overlap and become one pierced outline. The plain box overlaps the second
// of them between 2.2 and 2.5 inches, yet it stays an outline of its own, which gives one pierced
// and one closed path.
TEST_F(KindsTogetherTest, WeldedShapesKeepTheirHolesAndTheirHatching) {
  for (const double x : {1.0, 1.5}) Add(Attached(Box(x, x, 1), kPierce));
  Add(Box(2.2, 2.2, 1));
  Page().GetRoot().SetWeld(true);
  EXPECT_EQ(CountCuts(), (std::array{1, 0, 1}));

  Page().GetRoot().DeleteAllChildren();
  for (const double x : {1.0, 1.5}) Add(Attached(Box(x, x, 1), kLineFill));
  // Counted before the weld, so that the expectation holds for whatever spacing the hatching has.
  // Afterwards the two outlines are one, but no hatch line may be lost or joined.
  const int lines = CountCuts()[1];
  Page().GetRoot().SetWeld(true);
  EXPECT_EQ(CountCuts(), (std::array{0, lines, 1}));
}

TEST_F(KindsTogetherTest, APickedMemberIsNestedWithItsClip) {
  const Object* clip = Add(ClippingGroup());
  JOV_VektNestSettings settings;
  settings.fSheetWidth = settings.fSheetHeight = 12;
  settings.bSelectedOnly = true;
  // Only the child's id is given, while the one move that comes back must name the group. Moving
  // the member alone would pull it out from under its frame.
  settings.selectedIds = {clip->GetChild(0)->GetObjectId()};
  const OperationResult result = JOV_VektObjectUtilsNest::Run(ObjectList{clip}, settings, {});
  ASSERT_EQ(result.change.moves.size(), 1u);
  EXPECT_EQ(result.change.moves[0].sourceId, clip->GetObjectId());
}

// The frame of the clip is only a little larger than the box, so copies added inside the group
// would be hidden by it. Three closed outlines show that the new ones lie outside the clip, and
// the last check that the source is still within it.
TEST_F(KindsTogetherTest, CopiesOfAPickedMemberAreNotClippedAway) {
  Selection().Select({Add(Clip(Object::kClipPath, Box(1.5, 1.5, 1)))->GetChild(0)});
  Open('mOdu', [this] {
    Enter('eCol', "3");
    ClickOn('ok  ');
  });
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 3}));
  EXPECT_NE(GetClipFrame(At(0)), nullptr) << "the picked one stays as it was seen";
}

TEST_F(KindsTogetherTest, CopiesLeaveTheOrderOfWhatTheyWereMadeOfAlone) {
  for (const auto& [command, field] : {std::pair('mOdu', 'eCol'), {'mOdr', 'eDup'}}) {
    Page().GetRoot().DeleteAllChildren();
    Object* card = Add(Box(1, 1, 3));
    // The locked and the hidden object lie between and above the sources in the stack. They aren't
    // copied, but they show where the copies are inserted.
    Add(Box(1.2, 1.2, 2.6))->SetLocked(true);
    Object* motif = Add(Box(2, 2, 1));
    Add(Box(2.2, 2.2, 0.3))->SetVisible(false);
    Select({card, motif});
    Open(command, [&, field = field] {
      Enter(field, "2");
      ClickOn('ok  ');
    });
    std::vector<double> widths;
    for (const ObjectPointer& object : Page().GetRoot().GetChildren())
      widths.push_back(std::round(object->GetSize().x * 10) / 10);
    // From back to front these are the card, the locked box and the motif, then the copies of card
    // and motif in their own order, and the hidden box still on top. Widths are rounded to tenths
    // of an inch above, so they can be compared exactly.
    EXPECT_EQ(widths, (std::vector<double>{3, 2.6, 1, 3, 1, 0.3}));
    // Two sources and one copy of each are selected.
    EXPECT_EQ(Selection().GetCount(), 4u);
  }
}

// The second box lies at 4 inches, far outside the frame around the first. A merged shape left in
// the clip would lose it, and only one outline would be counted.
TEST_F(KindsTogetherTest, AShapeThatIsMergedWithAClipsMemberIsNotClippedAway) {
  Object* member = Add(Clip(Object::kClipPath, Box(1.5, 1.5, 1)))->GetChild(0);
  Selection().Select({member, Add(Box(4, 4, 1))});
  workspace.Run('mOmg');
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 2}));

  Object* clip = Add(Clip(Object::kClipPath, Box(1, 1, 2)));
  Selection().Select({clip->GetChild(0), Add(Box(2, 2, 2))});
  workspace.Run('mNba');
  // The merged shape from the first half still holds index 0, so the second clip is looked for at
  // index 1.
  EXPECT_NE(GetClipFrame(At(1)), nullptr) << "what is only trimmed stays in its clip";
}

// The third box overlaps a corner of the first and has another type that is cut, so these two
// become one outline. The drawn box lies wholly inside the first and would vanish in a union; it
// makes the second outline.
TEST_F(KindsTogetherTest, WhatIsDrawnIsNotWeldedToWhatIsCut) {
  Add(Box(1, 1, 2));
  Add(Box(1.5, 1.5, 1))->SetCutDrawType(CutDrawType::kDraw);
  Add(Box(2.8, 2.8, 1))->SetCutDrawType(CutDrawType::kPrintCutCut);
  Page().GetRoot().SetWeld(true);
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 2}));
}

TEST_F(KindsTogetherTest, AWeldedCardSwallowsNothingThatIsWorkedAnotherWay) {
  // The card spans 0.5 to 5.5 inches and covers each object handed in, so a plain union would
  // swallow it. The count before the weld serves as the expectation, which lets one check do for
  // dashes, clips, stones and line types alike.
  const auto expectKept = [this](ObjectPointer inner) {
    Page().GetRoot().DeleteAllChildren();
    Add(Box(0.5, 0.5, 5));
    Add(std::move(inner));
    const auto unwelded = CountCuts();
    Page().GetRoot().SetWeld(true);
    EXPECT_EQ(CountCuts(), unwelded);
  };
  expectKept(Dashed());
  expectKept(Clip(Object::kClipPath, Dashed()));
  expectKept(Attached(Box(1, 1, 1), kStones));
  for (const CutDrawType type : {CutDrawType::kFlexCut, CutDrawType::kColorLayerCut})
    expectKept(With(Box(1, 1, 1), &Object::SetCutDrawType, type));
}

TEST_F(KindsTogetherTest, AnotherColourOrMaterialIsWeldedOnlyToWhatItTouches) {
  // The hole reaches from 2 to 4 inches and the inner box from 2.5 to 3.5, so there is half an
  // inch of air on each side.
  Add(Box(1, 1, 4))->GetOwnPaths().AddRect({192, 192, 384, 384});
  Object& inner = *Add(Box(2.5, 2.5, 1));
  Page().GetRoot().SetWeld(true);
  const auto countPieces = [this] {
    JOV_VektCutJobObjects cut;
    cut.AddCuttableObjects(Page().GetRoot());
    cut.SetUp({});
    // Objects are counted here and not paths, since the number of outlines is the same whether or
    // not the two were united into one piece.
    return cut.FilterObjects(0).size();
  };
  EXPECT_EQ(countPieces(), 1u);
  inner.SetCutMaterialPreset(nullptr);
  EXPECT_EQ(countPieces(), 2u);
  // The material is put back first, so that the colour is the only difference in the next count.
  inner.SetCutMaterialPreset(Shape()->GetCutMaterialPreset());
  inner.SetFillColor(JOV_Color(1, 2, 3));
  EXPECT_EQ(countPieces(), 2u);
  // Moved by 0.5, the inner box ends at 4 inches, just on the edge of the hole. Touching is enough
  // for the weld, even though the colours still differ.
  inner.Move(0.5, 0);
  EXPECT_EQ(countPieces(), 1u);
}

// A group of a shape and a picture reports the type of the shape, without counting as mixed. Only
// where there is nothing but a picture does the picture's own type come out, and it must overwrite
// the value left from the first query.
TEST_F(KindsTogetherTest, AStickersPictureHasNoSayInItsLineType) {
  const ObjectPointer sticker = Gather(Shape(), Picture()), pictures = Gather(Picture());
  CutDrawType type{};
  EXPECT_EQ(sticker->GetCutDrawType(type), Common::kSame);
  EXPECT_EQ(type, CutDrawType::kCut);
  EXPECT_EQ(pictures->GetCutDrawType(type), Common::kSame);
  EXPECT_EQ(type, CutDrawType::kPrintCutPrint);
}

// The hole becomes a shape that lies wholly inside the outer one. Were the two still welded to
// each other, it would be swallowed and one outline would be left instead of two.
TEST_F(KindsTogetherTest, TheHoleOfAWeldedLetterIsCutAfterBreakApart) {
  Select({Add(Box(1, 1, 4))});
  At(0).GetOwnPaths().AddRect({192, 192, 384, 384});
  At(0).SetWeld(true);
  ASSERT_TRUE(workspace.Run('mObb'));
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 2}));
}

// An open line has no area to fill, so the request to fill it has to fall back on a row along the
// line. Each stone is counted as a closed outline.
TEST_F(KindsTogetherTest, ALineThatIsToBeFilledWithStonesGetsThemAlongIt) {
  Add(Attached(OpenLine(), {JOV_VektRhinestoneSettings{.bFillShape = true}}));
  EXPECT_GT(CountCuts()[2], 2);
}

// The rectangles overlap from 150 to 192 units. The shape's fill rule decides what the weld makes
// of that part: at first it is left out, and with the winding rule both unite into one outline.
TEST_F(KindsTogetherTest, WeldUnitesTheStrokesOfALetterThatStandsAlone) {
  Object& letter = *Add(Box(1, 1, 1));
  letter.GetOwnPaths().AddRect({150, 150, 250, 250});
  letter.SetWeld(true);
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 2})) << "where they overlap is a hole";
  letter.SetFillRule(ObjectFillRule::kWinding);
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 1}));
  letter.GetOwnPaths().Clear();
  letter.GetOwnPaths().AddRect({100, 100, 1000, 120});
  // The two bars share only a square of 3 by 3 units at the corner, from 997 to 1000 and from 117
  // to 120. That must do to make one outline.
  letter.GetOwnPaths().AddRect({997, 117, 1017, 1000});
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 1})) << "one short seam in a long word";
  ChooseTool(ToolId::kCut);
  // The drag at 5 inches, or 480 units, crosses the upper and the lower edge of the long bar. Two
  // crossings divide the one closed outline into two open lines.
  Drag({5, 0.5}, {5, 2});
  EXPECT_EQ(CountCuts(), (std::array{0, 2, 0}));
}

TEST_F(KindsTogetherTest, JoinLeavesFoldsApartFromCuts) {
  for (int i = 0; i < 5; ++i) {
    Object& line = *Add(std::make_unique<JOV_VektObjectShape>());
    // Each line is 50 units long and starts where the last one ended, so by position alone all
    // five could be joined into one.
    AddPolygon(line.GetOwnPaths(), {{100.0 + 50 * i, 100}, {150.0 + 50 * i, 100}}, false);
    if (i == 0) line.SetDashSettings(Dashed()->GetDashSettings());
    if (i > 2) line.SetCutDrawType(CutDrawType::kScore);
    Selection().Add(&line);
  }
  ASSERT_TRUE(workspace.Run('mNjn'));
  ASSERT_EQ(Page().GetRoot().GetChildren().size(), 3u);
  // What is left is the dashed line, the two plain ones joined from 150 to 250 units, and the two
  // scored ones.
  EXPECT_EQ(At(1).GetBounds().Width(), 100);
  EXPECT_EQ(At(2).GetAppearance().cutDrawType, CutDrawType::kScore);
}

// The hatching is spaced at 0.3 and the shape then shrunk to 0.05, so it can fall between two
// lines. Without the outline as a substitute, nothing would be cut at all.
TEST_F(KindsTogetherTest, AShapeThatNoHatchLineMeetsIsCutAsItIsShown) {
  Add(Attached(Box(1, 1, 2), {JOV_VektLineFillSettings{.fSpacing = 0.3}}))->SetSize(0.05, 0.05);
  EXPECT_EQ(CountCuts(), (std::array{0, 0, 1}));
}

TEST_F(KindsTogetherTest, DashesWithoutAStrokeAreShown) {
  // The colour is read while the page is still empty, as that of the bare mat to compare with.
  const QColor mat = ColorAt({2.6, 2.6});
  Add(With(Dashed(), &Object::SetStrokeType, StrokeType::kNone));
  workspace.Notify(Workspace::kObjects);
  EXPECT_NE(ColorAt({2.6, 2.6}), mat) << "its fill is printed, too";
  // Both points lie on the upper edge, one on a dash and the other in a gap.
  EXPECT_NE(ColorAt({1.2, 1}), ColorAt({1.47, 1}));
}

// The pierced box overlaps the second one, yet they aren't united. The result is a group of two
// children: one keeps the pierced outline, the other holds both cut ones.
TEST_F(KindsTogetherTest, MergeLeavesEachOutlinePiercedOrCut) {
  Select({Add(Attached(Box(1, 1, 1), kPierce)), Add(Box(1.5, 1.5, 1)), Add(Box(3, 1, 1))});
  ASSERT_TRUE(workspace.Run('mOmg'));
  EXPECT_EQ(CountCuts(), (std::array{1, 0, 2}));
  EXPECT_EQ(At(0).GetChildren().size(), 2u);
}

// Folds and drawn shapes can't share one path with the card without losing how they are worked, so
// all three remain as children of one group and the counts don't change.
TEST_F(KindsTogetherTest, MergeLeavesTheFoldsOfACardAndWhatIsDrawnOnIt) {
  Select({Add(Box(1, 1, 3)), Add(Dashed()),
          Add(With(Box(2, 2, 1), &Object::SetCutDrawType, CutDrawType::kDraw))});
  const auto before = CountCuts();
  ASSERT_TRUE(workspace.Run('mOmg'));
  EXPECT_EQ(CountCuts(), before);
  EXPECT_EQ(At(0).GetChildren().size(), 3u);
}

TEST_F(KindsTogetherTest, TheDropShadowOfAHatchingIsCutOnlyAroundItsArea) {
  Object* shape = Add(Attached(Box(1, 1, 2), kLineFill));
  shape->SetFillType(FillType::kColor);
  // The plain copy must have no fill, although the source was given one just before.
  EXPECT_FALSE(MakePlainCopy(*shape)->HasFill()) << "it would hide the lines, which are cut";
  const auto before = CountCuts();
  Apply(workspace, 0, RunDropShadow(ObjectList{shape}, {}));
  // The hatch lines stay as they are and one closed outline is added. A shadow around each line
  // would add many.
  EXPECT_EQ(CountCuts(), (std::array{0, before[1], before[2] + 1}));
}

// The crop ends at the middle of the second letter, so the first stays whole and the second is cut
// in half. Both must still carry their stones.
TEST_F(KindsTogetherTest, CroppingLeavesTheLettersInsideTheirStones) {
  const JOV_Rect<double> last = Add(Attached(Text(), kStones))->GetChild(1)->GetBounds();
  Apply(workspace, 0,
        JOV_VektObjectUtilsChop::ChopToRect(ObjectList{&At(0)}, {0, 0, last.Center().x, 500}));
  ASSERT_EQ(At(0).GetChildren().size(), 2u);
  for (const ObjectPointer& letter : At(0).GetChildren())
    EXPECT_TRUE(letter->GetRhinestoneSettings());
}

// From back to front the boxes are back, between and the one made inside Select, which is listed
// first there. Index 0 for the middle one means that the weld has left the place of the rearmost
// box and lies above.
TEST_F(KindsTogetherTest, AWeldStandsWhereTheFirstSelectedShapeStood) {
  Object *back = AddBox(1, 1, 1, 1), *between = AddBox(4, 1, 1, 1);
  Select({AddBox(1.5, 1.5, 1, 1), back});
  ASSERT_TRUE(workspace.Run('mNun'));
  EXPECT_EQ(between->GetIndexInParent(), 0);
}

TEST_F(KindsTogetherTest, BentCopiesTakeTheirGradientAlong) {
  const ObjectPointer path = Box(4, 4, 6), tile = Shaded();
  // The result is only inspected and never applied to the page. It refers to the tile by a plain
  // pointer, whose owner lives until the end of the test.
  const OperationResult result = JOV_VektObjectUtilsObjectOnPath::PlaceOnPath(
      *path, ObjectList{tile.get()}, {.nRepeat = 4, .bWarpToPath = true});
  for (const ObjectPointer& copy : result.change.additions.at(0).objects.at(0)->GetChildren()) {
    const JOV_VektGradient::Points points = copy->GetAppearance().gradient->GetPoints();
    // A gradient left at the place of the tile would have its middle outside the bent copies.
    EXPECT_TRUE(copy->GetBounds().Contains((points.start + points.end) * 0.5));
  }
}

TEST_F(KindsTogetherTest, CopiesInAGridKeepTheirGapBetweenWhatIsCut) {
  // Here the frame is a plain box that is still cut, and it is larger than what it clips. Stones
  // likewise reach beyond the outline they sit on. In both cases the gap has to be measured from
  // the outer edge of what is put out.
  ObjectPointer framed = Gather(Box(1.5, 1.5, 1), Box(1, 1, 2));
  framed->SetClipType(Object::kClipPath);
  for (Object* source : {Add(std::move(framed)), Add(Attached(Shape(), kStones))}) {
    Select({source});
    Open('mOdu', [this] {
      Enter('eCol', "2");
      Enter('eHsp', "0.05");
      ClickOn('ok  ');
    });
    const std::vector<Object*> copies = Selection().GetObjectsInTreeOrder();
    ASSERT_EQ(copies.size(), 2u);
    // The dialog was given 0.05 inches, which is 0.05 * 96 = 4.8 units.
    EXPECT_NEAR(copies[1]->GetOutputBounds().left - copies[0]->GetOutputBounds().right, 4.8, 0.01);
  }
}

TEST_F(KindsTogetherTest, EachCopyOfAnImportIsAThingOfItsOwn) {
  const auto addLayer = [this](const char* label) {
    Object* layer = Add(std::make_unique<JOV_VektObjectGroupFolder>());
    layer->SetLabel(label);
    for (const double x : {1, 2}) layer->AddChild(Box(x, 1, 0.8));
    return layer;
  };
  // Returns the number of children of each object at the top level, which tells a new layer from
  // copies added within the old one. The command is undone at the end, so each call starts from
  // the same page.
  const auto duplicate = [this](long command, std::vector<Object*> sources) {
    Select(std::move(sources));
    Open(command, [&] {
      command == 'mOdu' ? Enter('eCol', "3") : Enter('eDup', "3");
      ClickOn('ok  ');
    });
    std::vector<size_t> counts;
    for (const ObjectPointer& top : Page().GetRoot().GetChildren())
      counts.push_back(top->GetChildren().size());
    workspace.Run('undV');
    return counts;
  };
  using Counts = std::vector<size_t>;
  const int64_t import = addLayer("flower.svg")->GetObjectId();
  // The layer is looked up by its id each time and no pointer is kept, since each call of
  // duplicate ends with an undo.
  const auto find = [&] { return Page().FindObjectById(import); };
  EXPECT_EQ(duplicate('mOdu', {find()}), (Counts{2, 2, 2}));
  // In braces this is a list with the single entry 6: one layer that holds three times two parts.
  EXPECT_EQ(duplicate('mOdr', {find()}), Counts{6}) << "one flower";
  EXPECT_EQ(duplicate('mOdu', {find()->GetChild(0)}), Counts{4}) << "a part of it";
  find()->SetLabel("");
  EXPECT_EQ(duplicate('mOdu', {find()}), Counts{6}) << "the user's own layer";
  find()->SetLabel("flower.svg");
  Add(Box(1, 3, 0.5));
  // A box has no children and counts as 0. The layer and the box are repeated as a set, so they
  // alternate.
  EXPECT_EQ(duplicate('mOdu', {find(), &At(1)}), (Counts{2, 0, 2, 0, 2, 0}));
}

TEST_F(KindsTogetherTest, AnOffsetOfAPickedFrameIsForWhatThePreviewShowed) {
  Select({Add(Clip(Object::kClipPath, Box(1.5, 1.5, 1)))->GetChild(1)});
  Open('mNof', [this] {
    Enter('eSiz', "0.1");
    ClickOn('ok  ');
  });
  // The picked frame is larger than the box in it. The offset goes around the visible box: 1 + 2 *
  // 0.1 = 1.2 inches.
  EXPECT_NEAR(At(0).GetSize().x, 1.2, 0.01);
}

TEST_F(KindsTogetherTest, AContourTakesThePlaceOfAFrameThatWasCut) {
  Add(Gather(Picture(), Box(1.5, 1.5, 1)))->SetClipType(Object::kClipPath);
  SelectAll();
  Open('mOsh', [this] {
    ClickOn('cPnc');
    ClickOn('ok  ');
  });
  JOV_VektCutJobObjects cut;
  cut.AddCuttableObjects(Page().GetRoot());
  cut.SetUp({});
  // With pictures and printed objects left out, a single object remains. If the old frame were
  // still cut beside the new contour, there would be two.
  EXPECT_EQ(cut.FilterObjects(cut.kSkipImages | cut.kSkipPrintOnly).size(), 1u);
}

// The filling is applied to the whole group, but only the shape has an area. The line must come
// through as the one open path, and the many closed ones are stones.
TEST_F(KindsTogetherTest, ALineIsStillCutWhenShapesAreFilledWithStones) {
  const Object* group = Add(Gather(Shape(), OpenLine()));
  const JOV_VektAttachment filling{JOV_VektRhinestoneSettings{.bFillShape = true}};
  Apply(workspace, 0, Attach(ObjectList{group}, filling));
  EXPECT_EQ(CountCuts()[1], 1);
  EXPECT_GT(CountCuts()[2], 100);
}

TEST_F(KindsTogetherTest, APenGoesWithItsStrokeAndAPenLineIsAlwaysSeen) {
  EXPECT_FALSE(With(Drawn(), &Object::SetStrokeType, StrokeType::kColor)->GetAppearance().pen);

  // With this default a line drawn with the pen would have neither stroke nor area and couldn't be
  // seen, so the tool has to give it a stroke.
  workspace.GetDefaultAppearance().strokeType = StrokeType::kNone;
  ChooseTool(ToolId::kDraw);
  ClickAt({1, 1});
  ClickAt({3, 1});
  EXPECT_TRUE(At(0).HasStroke());
}

TEST_F(KindsTogetherTest, NewLettersAreCutAsTheOthersAreOrWere) {
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("A A");
  Apply(workspace, 0, Attach(GetSelectedSources(workspace), kStones));
  JOV_VektObjectGroupText& text = *GetSelectedText(workspace);
  text.SetWeld(true);
  text.SetCutDrawType(CutDrawType::kDraw);
  // The cursor stands after the space, so the new letter becomes child 2: the first letter is 0
  // and the space 1.
  text.SetCursor(2);
  TypeText("B");
  EXPECT_TRUE(text.GetChild(2)->GetRhinestoneSettings());

  // Now no letter is left from which the next one could take its settings, so the text itself has
  // to remember stones, weld and line type.
  text.SelectAll();
  Press(Qt::Key_Backspace);
  TypeText("C");
  ASSERT_EQ(text.GetText().Std(), "C");
  EXPECT_TRUE(text.GetChild(0)->GetRhinestoneSettings());
  EXPECT_TRUE(text.GetChild(0)->GetAppearance().weld);
  EXPECT_EQ(text.GetChild(0)->GetAppearance().cutDrawType, CutDrawType::kDraw);
}

TEST_F(KindsTogetherTest, AGradientGrowsWithItsTextUntilItIsDragged) {
  workspace.GetDefaultAppearance() = Shaded()->GetAppearance();
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("HELLO");
  const auto getEnd = [this] {
    return At(0).GetChild(0)->GetAppearance().gradient->GetPoints().end;
  };
  // The gradient of the first letter ends at the right edge of the whole word, so it spans the
  // text and not the single letter.
  EXPECT_NEAR(getEnd().x, At(0).GetBounds().right, 0.01);
  At(0).SetGradientGeometry(1, 1, 2, 2);
  TypeText("O");
  // The geometry set by hand ends at 2 inches, or 192 units, and another letter no longer
  // stretches it.
  EXPECT_NEAR(getEnd().x, 192, 0.01);
}

// The click turns the shape into the path of a text, and no letter is ever typed. After a change
// to another page and back it must be cut as a plain shape again, or it would be missing from the
// job.
TEST_F(KindsTogetherTest, AShapeThatGotNoLettersIsCutAgainOnceItsPageIsLeft) {
  const Object* layer = Add(Gather<JOV_VektObjectGroupFolder>(Box(1, 1, 2)));
  Select({&At(0)});
  ChooseTool(ToolId::kTextPath);
  ClickAt({2, 2});
  ASSERT_EQ(layer->GetChild(0)->GetKind(), Object::kGroupPath);
  Answer('ok  ');
  ASSERT_TRUE(workspace.Run('mPgn'));
  workspace.SelectPage(0);
  EXPECT_EQ(CountCuts()[2], 1);
}

TEST_F(KindsTogetherTest, LettersStandOnTheOutlineThatIsSeen) {
  Object* shape = Add(With(Box(2, 2, 2), &Object::SetStyle, ObjectStyle::kShadow));
  shape->SetShadowSize(0.5);
  // The box now spans 2.5 to 4.5 inches across and starts at 2 inches from the top. Its shadow of
  // 0.5 puts the visible upper edge at 1.5, which is where the click goes.
  shape->Move(0.5, 0);
  ChooseTool(ToolId::kTextPath);
  ClickAt({3, 1.5});
  TypeText("H");
  const Object& text = *GetSelectedText(workspace);
  EXPECT_NEAR(text.GetPosition().x, 3, 0.8);
  // The letter may stand on either side of the edge, so either its top or its bottom has to lie at
  // 1.5 inches.
  EXPECT_NEAR(std::min(std::abs(text.GetPosition().y - 1.5),
                       std::abs(text.GetPosition().y + text.GetSize().y - 1.5)),
              0, 0.02);
}

TEST_F(KindsTogetherTest, CopiesKeepClearOfEachOthersCutFrames) {
  Object* group = Add(Clip(Object::kClipPath, Box(1.8, 1.8, 0.4)));
  // The content is 0.4 inches wide and its frame much wider. Once the frame is cut too, a distance
  // measured from the content would let neighbouring frames overlap.
  group->GetChild(1)->SetCutDrawType(CutDrawType::kCut);
  const OperationResult grid = GridDuplicate(ObjectList{group}, {.nCopyColumns = 2});
  EXPECT_FALSE(grid.change.additions.at(0).objects.at(0)->GetOutputBounds().Touches(
      group->GetOutputBounds()));

  Select({group});
  ASSERT_TRUE(workspace.Run('cut ') && workspace.Run('mPsf'));
  const JOV_Rect<double> first = At(0).GetChild(0)->GetOutputBounds();
  EXPECT_FALSE(first.Touches(At(0).GetChild(1)->GetOutputBounds()));
  EXPECT_GT(std::min(first.left, first.top), 0);
}

TEST_F(KindsTogetherTest, FramesThatAreCutStayOnTheMatAndClearOfEachOther) {
  // The frames are all 3 inches wide and stand 0.2 apart, but their contents differ in size and
  // place. Arranging by the contents would give uneven gaps.
  for (const auto& [x, side] : {std::pair(1.0, 1.0), {4.2, 2.6}, {7.4, 0.5}})
    Add(Gather(Box(x + 0.2, 1.2, side), Box(x, 1, 3)))->SetClipType(Object::kClipPath);
  const auto getCut = [this](size_t index) { return At(index).GetOutputBounds(); };
  SelectAll();
  ASSERT_TRUE(workspace.Run('mODs') && workspace.Run('mODx'));
  EXPECT_NEAR(getCut(1).left - getCut(0).right, 0.2 * kDocumentUnitsPerInch, 1e-6);
  EXPECT_NEAR(getCut(2).left - getCut(1).right, 0.2 * kDocumentUnitsPerInch, 1e-6);
  ASSERT_TRUE(workspace.Run('mOlB'));
  EXPECT_NEAR(getCut(2).bottom, 4 * kDocumentUnitsPerInch, 1e-6);

  ASSERT_TRUE(workspace.Run('mOtF'));
  const JOV_Rect<double> area = Data().GetCutAreaOriented();
  EXPECT_NEAR(getCut(0).left / kDocumentUnitsPerInch, area.left, 0.1);
  EXPECT_NEAR(getCut(2).right / kDocumentUnitsPerInch, area.right, 0.1);
  EXPECT_NEAR(getCut(2).bottom / kDocumentUnitsPerInch, area.bottom, 0.1);
}

// A group can't simply be switched as a whole: the visible box and the hidden line inside it have
// to change places, while the group itself stays visible. A second run must restore the page to
// the same XML.
TEST_F(KindsTogetherTest, SwappingShownAndHiddenReachesIntoGroupsAndClips) {
  const auto makeHidden = [] { return With(OpenLine(), &Object::SetVisible, false); };
  Add(Gather(Box(5, 1, 1), makeHidden()));
  Add(Clip(Object::kClipPath, Box(1.5, 1.5, 1), makeHidden()));
  Add(With(ClippingGroup(), &Object::SetVisible, false));
  Add(TextOnPath());
  const std::string before = GetPageXml();
  ASSERT_TRUE(workspace.Run('mLvt'));
  for (const size_t index : {0, 1, 2}) EXPECT_TRUE(At(index).IsVisible());
  EXPECT_FALSE(At(3).IsVisible());
  EXPECT_GT(CountCuts()[1], 1) << "the line in the group, and pieces of that in the clip";
  ASSERT_TRUE(workspace.Run('mLvt'));
  EXPECT_EQ(GetPageXml(), before);
}

TEST_F(KindsTogetherTest, NothingSnapsToWhatIsClippedAway) {
  Add(ClippingGroup());
  workspace.GetSettings().snap_obj = workspace.GetSettings().snap_objl = true;
  const JOV_VektSnapLines lines(Page(), workspace.GetSettings());
  // Of these five left edges only 1.3 and 2.7 lie strictly between 1 and 3, and only they may find
  // a line to snap to. The reach of 0.01 is too small to catch a neighbouring line.
  for (const double x : {0.5, 1.0, 1.3, 2.7, 3.0})
    EXPECT_EQ(lines.Snap({x, 9, 9, 9}, lines.kLeft, 0.01).axes[0][0].has_value(), x > 1 && x < 3)
        << x;
}

TEST_F(KindsTogetherTest, AMemberTakenOutOfTheSelectionIsNotDeletedWithItsFrame) {
  Object* group = Add(ClippingGroup());
  Select({group});
  // The selection named only the group. Taking out one child has to split that up, or the child
  // would be deleted along with its group.
  Selection().Remove(group->GetChild(0));
  ASSERT_TRUE(workspace.Run('mLyd'));
  EXPECT_EQ(CountCuts()[2], 2);
}

TEST_F(KindsTogetherTest, UndoLeavesKeepProportionsAsItWasTickedSince) {
  Object* shape = Add(Shape());
  UndoScope step(workspace, "Rename");
  shape->SetName("Other");
  step.Commit();
  const bool keep = !shape->GetKeepAspectRatio();
  // Changed after the step was committed, so it belongs to no step. Undoing the rename must not
  // bring back the older value that was stored with the object.
  shape->SetKeepAspectRatio(keep);
  ASSERT_TRUE(workspace.Run('undV'));
  EXPECT_EQ(At(0).GetKeepAspectRatio(), keep);
}

TEST_F(KindsTogetherTest, WhatIsDroppedIntoAClippingGroupLiesUnderItsFrame) {
  Object* group = Add(ClippingGroup());
  const Object* frame = GetClipFrame(*group);
  Select({Add(Box(1, 1, 1))});
  Page().MoveSelectionInto(group, frame);
  // The frame is the last child, after two others. Dropping onto it inserts the box below, so the
  // frame moves from index 2 to 3 and keeps its role.
  EXPECT_EQ(frame->GetIndexInParent(), 3);
  Select({group->GetChild(0)});
  Page().MoveSelectionInto(group, frame);
  EXPECT_EQ(GetClipFrame(*group), frame);
}

TEST_F(KindsTogetherTest, AFrameLetsThroughNoMoreThanWasSeenOfIt) {
  for (const auto make : {ClippingGroup, TextOnPath}) {
    Page().GetRoot().DeleteAllChildren();
    Add(Box(0.5, 0.5, 4));
    Add(make());
    // Measured beforehand, since the command turns both objects into one clip whose bounds must
    // then match what was visible of the upper object.
    const JOV_Rect<double> seen = GetArtworkBounds(ObjectList{&At(1)});
    SelectAll();
    ASSERT_TRUE(workspace.Run('mCPm'));
    EXPECT_NEAR(At(0).GetBounds().Width(), seen.Width(), 0.1);
    EXPECT_NEAR(At(0).GetBounds().Height(), seen.Height(), 0.1);
  }
}

TEST_F(KindsTogetherTest, NoFrameStaysBehindWhenItsContentIsClippedAnew) {
  const Object* clip = Add(ClippingGroup());
  // With both members picked, only the old frame would be left in the old group. It has to go, so
  // the page holds just the new clip.
  Select({clip->GetChild(0), clip->GetChild(1), Add(Box(1, 1, 3))});
  ASSERT_TRUE(workspace.Run('mCPm'));
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1u);
}

// Both lines are made by the same helper and lie on each other, so their ends meet. Still they
// must not be joined, because one of them is clipped and the other isn't.
TEST_F(KindsTogetherTest, JoinTakesNoLineIntoAClipOrOutOfIt) {
  Select({Add(Clip(Object::kClipPath, OpenLine())), Add(OpenLine())});
  const auto before = CountCuts();
  ASSERT_TRUE(workspace.Run('mNjn'));
  EXPECT_EQ(CountCuts(), before);
}

TEST_F(KindsTogetherTest, StonesThatAreClippedAwayAreNotCounted) {
  using JOV_VektObjectUtilsRhinestoneCounter::CountStones;
  const Object* group = Add(Clip(Object::kClipPath, Attached(Box(1.5, 1.5, 1), kStones),
                                 Attached(Box(4, 4, 1), kStones)));
  EXPECT_GT(CountStones(*group), 0u);
  EXPECT_EQ(CountStones(*group), CountStones(*group->GetChild(0)));
}

TEST_F(KindsTogetherTest, HolesAndStonesRunAlongTheEdgeThatAClipGives) {
  const JOV_Rect<double> edge = Box(1.3, 1.3, 1.4)->GetBounds();
  for (const bool isFrameCut : {false, true})
    for (const JOV_VektAttachment& attachment : {kPierce, kStones}) {
      Page().GetRoot().DeleteAllChildren();
      // The content spans 1 to 3 inches and sticks out from the frame on all sides, so the visible
      // edge is the frame's, 1.3 to 2.7. It must be used whether or not the frame itself is cut.
      Object* group = Add(Gather(Clip(Object::kClipPath, Box(1, 1, 2))));
      if (isFrameCut) group->GetChild(0)->GetChild(1)->SetCutDrawType(CutDrawType::kCut);
      OperationResult result = Attach(ObjectList{group}, attachment);
      ReplaceInTree(Page().GetRoot(), std::move(result.change));
      EXPECT_EQ(CountCuts()[1], 0);
      size_t count = 0;
      for (const Object* leaf : GetLeaves(At(0))) {
        EXPECT_TRUE(AreEdgesNear(leaf->GetBounds(), edge, 0.1));
        count += leaf->GetPierceSettings() ? leaf->GetOutputPathList().GetPath(0)->GetNodeCount()
                                           : GetStoneCount(*leaf);
      }
      // The edge is 4 * 1.4 = 5.6 inches long. That makes 28 holes at 0.2 inches, or 8 stones at
      // 0.7, with the corners hit in both cases.
      EXPECT_EQ(count, attachment.Get<JOV_VektPierceData>() ? 28u : 8u) << isFrameCut;
    }
}

TEST_F(KindsTogetherTest, AClipLeavesNoPartsOfStones) {
  // The box reaches past the frame on the right and below, so the edge of the clip runs through
  // its rows of stones.
  Add(Clip(Object::kClipPath, Attached(Box(1.5, 1.6, 2), kStones)));
  JOV_VektCutJobObjects cut;
  cut.AddCuttableObjects(Page().GetRoot());
  cut.SetUp({});
  size_t count = 0;
  for (const Object* object : cut.FilterObjects(0))
    object->VisitOutputPaths([&count](const JOV_VektPath& stone) {
      // A whole stone measures 5 mm, or about 18.9 units. One trimmed by the frame would be
      // narrower or lower, so it must have been left out altogether.
      EXPECT_NEAR(stone.GetCurveBounds().Width(), 5 / 25.4 * 96, 0.01);
      EXPECT_NEAR(stone.GetCurveBounds().Height(), 5 / 25.4 * 96, 0.01);
      ++count;
    });
  EXPECT_GT(count, 1u);
  EXPECT_EQ(count, JOV_VektObjectUtilsRhinestoneCounter::CountStones(At(0)));
}

TEST_F(KindsTogetherTest, UndoLeavesLettersAsVisibleAsTheirText) {
  Object* text = Add(With(Text(), &Object::SetVisible, false));
  UndoScope step(workspace, "Rename");
  text->SetName("Other");
  step.Commit();
  // The text is shown again outside the step, while the step was recorded with everything hidden.
  // If undo restored only the letters to that state, a visible text would have nothing to cut.
  text->SetVisible(true);
  ASSERT_TRUE(workspace.Run('undV'));
  EXPECT_GT(CountCuts()[2], 0);
}

}  // namespace
