/*
 * Runs the shadow layer, drop shadow, cast shadow, extrusion and knockout makers on small drawings
 * and compares bounds, areas, path counts and cut types with values worked out by hand. A test
 * draws its sources on a shared layer, hands them to a maker, and then either reads the shape
 * straight from the returned change or applies that change and reads the layer. Applying it shifts
 * positions: a grown shadow layer goes in at index 0, beneath its sources, while inset layers and
 * print cut lines come after them. Tests that go through several cases empty the layer in between,
 * so that earlier results don't become sources.
 */
#include <numbers>

#include <gtest/gtest.h>

#include "document/objects/clip_groups.h"
#include "document/pictures/image_object.h"
#include "document/pictures/picture.h"
#include "effects/outlines/knockout.h"
#include "effects/outlines/shadows.h"
#include "effects/warps/warps.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "imaging/image.h"
#include "support/test_shapes.h"

namespace {

using JOV_VektFxExtrudeMaker::BuildExtrusion;
using Rect = JOV_Rect<double>;

class OutlineEffectsTest : public testing::Test, public TestShapes {
 protected:
  // A square of 192 with a square hole of 96 in its middle, both paths in one object. The ring is
  // 48 wide, and the hole closes once an outline grows by 48 or more.
  JOV_VektObject* AddFrame() {
    JOV_VektObject* frame = Box({0, 0, 192, 192});
    frame->GetOwnPaths().AddRect({48, 48, 144, 144});
    return frame;
  }
  // Takes the whole layer as source and applies the result to it, so a second call also meets what
  // the first one made. It returns false when there is no result to apply.
  bool Shadow(const JOV_VektShadowLayerSettings& settings) {
    return Do(JOV_VektShadowLayerMaker().Run(All(), settings));
  }
};

TEST_F(OutlineEffectsTest, ShadowLayersGrowAndFadeWithTheWidestAtTheBack) {
  AddFrame();
  ASSERT_TRUE(
      Shadow({.fSize = 0.125, .nLayers = 3, .fGrowth = 2, .color = JOV_Color(0.9, 0.0, 0.0)}));
  EXPECT_EQ(At(0).GetName(), "Shadow Layer");
  const ObjectList layers = GetLeaves(At(0));
  ASSERT_EQ(layers.size(), 3);
  // Each layer adds twice the width of the one before: 12, then 12 + 24 = 36, then 36 + 48 = 84.
  // The widest comes first, being at the back. Red climbs in thirds of 0.9 towards the front,
  // within one step of an 8-bit channel. Only the growth of 84 exceeds half the hole, so that
  // layer has one path and the others keep two.
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_NEAR(layers[i]->GetBounds().left, (std::array{-84, -36, -12})[i], 0.02);
    EXPECT_NEAR(layers[i]->GetAppearance().fillColor.fRed, 0.3 * double(i + 1), 1.0 / 255);
    EXPECT_EQ(layers[i]->GetPathCount(), i == 0 ? 1 : 2);
  }
}

TEST_F(OutlineEffectsTest, OneMakerServesBlackoutsAndInsets) {
  AddFrame();
  JOV_VektShadowLayerMaker maker;
  // Takes the settings by value to force the size to 12, and measures the result without applying
  // it, so the frame stays the only source for each variant.
  const auto getArea = [&](JOV_VektShadowLayerSettings settings) {
    settings.fSize = 0.125;
    return Area(*maker.Run(All(), settings).change.additions.at(0).objects.at(0));
  };
  // Growing by 12 makes the outside 192 + 24 = 216 and narrows the hole to 96 - 24 = 72. A
  // blackout drops the hole. An inset goes the other way: 192 - 24 = 168 outside and 96 + 24 = 120
  // for the hole.
  EXPECT_NEAR(getArea({}), 216 * 216 - 72 * 72, 1);
  EXPECT_NEAR(getArea({.bBlackout = true}), 216 * 216, 1);
  EXPECT_NEAR(getArea({.bInset = true}), 168 * 168 - 120 * 120, 1);
  // An inset of 96 eats up a ring that is 48 wide, so nothing would be left to add.
  EXPECT_TRUE(maker.Run(All(), {.fSize = 1, .bInset = true}).IsRefused());
  // Widths add up here too: ten layers that each triple the last come to 96 * (3^10 - 1) / 2, more
  // than 2.8 million units.
  EXPECT_TRUE(maker.Run(All(), {.fSize = 1, .nLayers = 10, .fGrowth = 3}).IsRefused());
  ASSERT_TRUE(Shadow({.bInset = true}));
  EXPECT_EQ(At(1).GetName(), "Shadow Layer");
}

TEST_F(OutlineEffectsTest, AShadowLayerGoesAroundWhatIsSeen) {
  JOV_VektObject* clipped = Add<JOV_VektObjectGroup>();
  Box({-500, -500, 500, 500}, clipped);
  Box({0, 0, 96, 96}, clipped);
  clipped->SetClipType(JOV_VektObject::kClipPath);
  Box({96, 0, 192, 96})->SetLocked(true);
  Circle(900, 900, 9)->SetVisible(false);
  ASSERT_TRUE(Shadow({.fSize = 0.125}));
  // The visible artwork spans 0 to 192 by 0 to 96, and 12 is added on each side. The clipped box
  // counts only inside its clip, the locked box counts in full, and the hidden circle at 900
  // doesn't count.
  EXPECT_EQ(At(0).GetBounds(), Rect(-12, -12, 204, 108));
}

TEST_F(OutlineEffectsTest, AShadowLayerFollowsWhatAPictureShows) {
  JOV_Image disc;
  disc.Create(200, 200, 32);
  for (long y = 0; y < 200; ++y)
    for (long x = 0; x < 200; ++x) {
      // Only alpha tells the disc from its ground, as the colour is black throughout. The disc has
      // a radius of 50 pixels in a picture 200 wide.
      const uint8_t pixel[] = {0, 0, 0, uint8_t(std::hypot(x - 100, y - 100) < 50 ? 255 : 0)};
      std::copy_n(pixel, 4, disc.GetPixelPtr(x, y));
    }
  AsImage(*Add<JOV_VektObjectImage>())->SetPicture(JOV_VektPicture::FromImage(disc));
  // The disc's radius is a quarter of the picture's width, plus 12 for the shadow. It must be read
  // before the shadow is made, because index 0 is the shadow afterwards.
  const double radius = At(0).GetBounds().Width() / 4 + 12;
  ASSERT_TRUE(Shadow({.fSize = 0.125}));
  EXPECT_NEAR(Area(At(0)) / (radius * radius), std::numbers::pi, 0.1);
}

TEST_F(OutlineEffectsTest, AShadowLayerFollowsWhatACropLeavesOfAPicture) {
  // The argument is the alpha of the ground between the stickers: 255 makes the sheet opaque
  // throughout, 0 leaves just the two squares visible.
  const auto shadow = [this](uint8_t ground) {
    layer.DeleteAllChildren();
    JOV_Image stickers;  // two white ones, 100 pixels wide
    stickers.Create(400, 200, 32);
    for (long y = 0; y < 200; ++y)
      for (long x = 0; x < 400; ++x) {
        const bool isOne = y >= 50 && y < 150 && x % 200 >= 50 && x % 200 < 150;
        const uint8_t pixel[] = {255, 255, 255, isOne ? uint8_t(255) : ground};
        std::copy_n(pixel, 4, stickers.GetPixelPtr(x, y));
      }
    const JOV_VektPicture::Ptr sheet = JOV_VektPicture::FromImage(stickers);
    // Both copies share one sheet, and each crop shows pixels 100 to 190 across and 10 to 190
    // down. That takes in the right half of the first sticker and none of the second.
    for (const double x : {0, 600}) {
      JOV_VektObject* picture = Add<JOV_VektObjectImage>();
      AsImage(*picture)->SetPicture(sheet);
      picture->TransformPaths(Matrix3x3::Affine(1, 0, 0, 1, x, 0));
      MakeClipPath({picture, Box({x + 100, 10, x + 190, 190})});
    }
    EXPECT_TRUE(Shadow({.fSize = 0.125}));
    return At(0).GetBounds();
  };
  // With an opaque ground the crops themselves are followed: from 100 - 12 = 88 to 790 + 12 = 802
  // across, and from 10 - 12 = -2 to 190 + 12 = 202 down.
  EXPECT_EQ(shadow(255), Rect(88, -2, 802, 202));
  // With a clear ground only the half stickers remain, 100 to 150 and 700 to 750 across and 50 to
  // 150 down. Grown by 12 they reach from 88 to 762 and from 38 to 162. The tolerance allows for
  // tracing pixels.
  const Rect box = shadow(0);
  for (const auto& [side, place] :
       {std::pair(&Rect::left, 88), {&Rect::top, 38}, {&Rect::right, 762}, {&Rect::bottom, 162}})
    EXPECT_NEAR(box.*side, place, 0.5);

  layer.DeleteAllChildren();
  JOV_Image dot;  // one pixel, as drawings have for a plain colour
  dot.Create(1, 1, 24);
  JOV_VektObject* picture = Add<JOV_VektObjectImage>();
  AsImage(*picture)->SetPicture(JOV_VektPicture::FromImage(dot));
  // The single pixel is stretched over 200 by 200, so the crop covers a fraction of a pixel. The
  // outline must still come from the crop's edges and not from whole pixels.
  picture->TransformPaths(Matrix3x3::Scale(200, 200));
  MakeClipPath({picture, Box({100, 10, 190, 190})});
  ASSERT_TRUE(Shadow({.fSize = 0.125}));
  EXPECT_EQ(At(0).GetBounds(), Rect(88, -2, 202, 202));
}

TEST_F(OutlineEffectsTest, AStickersCutLineTakesThePlaceOfItsPicturesFrame) {
  const auto getLine = [this](const Rect& logo, const Rect& line) {
    layer.DeleteAllChildren();
    JOV_GfxContext2d paper;
    paper.Create(200, 100);
    paper.Erase(0xFFFFFF);
    paper.FillRect(logo, 0x2020D0);
    JOV_VektObject* sticker = Add<JOV_VektObjectGroup>();
    auto picture = std::make_unique<JOV_VektObjectImage>();
    picture->SetBitmap(paper.CreateImage());
    sticker->AddChild(std::move(picture));
    Box(line, sticker)->SetCutDrawType(CutDrawType::kPrintCutCut);
    EXPECT_TRUE(Shadow({.fSize = 0.125, .bPrintCut = true}));
    // The sticker stays at index 0 and its new line lies above it.
    return At(1).GetBounds();
  };
  const Rect frame(0, 0, 200, 100), logo(70, 30, 130, 70), around(58, 18, 142, 82);
  // A cut line equal to the picture's frame gives way to the logo's own outline: 70 - 12 = 58 to
  // 130 + 12 = 142. A line that differs from the frame is kept and grown instead, from 10 - 12 =
  // -2. A logo that touches the picture's edge also falls back to the frame, since its outline
  // can't be closed inside the picture.
  EXPECT_TRUE(AreEdgesNear(getLine(logo, frame), around, 1));
  EXPECT_EQ(getLine(logo, {10, 10, 190, 90}), Rect(-2, -2, 202, 102)) << "the user's own";
  EXPECT_TRUE(AreEdgesNear(getLine({0, 30, 130, 70}, frame), {-12, -12, 212, 112}, 1)) << "bleeds";
}

TEST_F(OutlineEffectsTest, TheKnifeGoesAroundAStickerAndNotAroundWhatIsLockedInIt) {
  JOV_VektObject* sticker = Add<JOV_VektObjectGroup>();
  Box({0, 0, 96, 96}, sticker);
  Box({20, 20, 50, 50}, sticker)->SetLocked(true);
  ASSERT_TRUE(Shadow({.fSize = 0.1, .bPrintCut = true}));
  // Both parts end up printed without being cut, the locked one included, which leaves the cutting
  // to the new line.
  for (const auto& part : At(0).GetChildren())
    EXPECT_EQ(part->GetAppearance().cutDrawType, CutDrawType::kPrintCutPrint);
}

TEST_F(OutlineEffectsTest, TheKnifeLeavesOutSpecksInAPrintAndCutsItsSlits) {
  for (const bool isInset : {false, true}) {
    layer.DeleteAllChildren();
    Box({0, 0, 200, 200});
    Line({{50, 20}, {50, 180}}, true);
    Line({{9, 9}, {9, 9}});
    Line({{300, 0}, {320, 0}}, true);
    // The slit is recognised by its id after the run, when the layer holds the five sources and
    // one shadow layer.
    const int64_t slit = Line({{100, 50}, {100, 150}})->GetObjectId();
    ASSERT_TRUE(Shadow({.fSize = 0.1, .bInset = isInset, .bPrintCut = true}));
    ASSERT_EQ(All().size(), 6);
    // Around the outside only the new layer may be cut. With an inset the slit inside the box
    // stays cuttable as well.
    for (const JOV_VektObject* object : All())
      EXPECT_EQ(object->CanBeCut(),
                object->GetName() == "Shadow Layer" || (isInset && object->GetObjectId() == slit));
  }
  layer.DeleteAllChildren();
  Line({{50, 20}, {50, 180}}, true);
  EXPECT_FALSE(Shadow({.fSize = 0.1, .bPrintCut = true})) << "nothing else is printed";
}

TEST_F(OutlineEffectsTest, ASoftenedShadowLayerClosesNarrowGaps) {
  Box({0, 0, 96, 96});
  Box({98, 0, 192, 96});
  // The gap is 2 wide and a growth of 0.096 from either side can't bridge it, so a single path
  // shows that the softening closed it.
  ASSERT_TRUE(Shadow({.fSize = 0.001, .bSoftened = true}));
  EXPECT_EQ(At(0).GetPathCount(), 1);
}

TEST_F(OutlineEffectsTest, ASoftenedShadowLayerOfACircleIsRound) {
  Circle(95, 95, 94.5)->SetStrokeType(StrokeType::kNone);
  ASSERT_TRUE(Shadow({.fSize = 0.125, .nCorner = 1, .bSoftened = true}));
  // The circle has a radius of 94.5 and no stroke, so points of the outline must lie 94.5 + 12 =
  // 106.5 from its centre. Checking points catches flat spots that bounds would miss.
  for (const JOV_Point<double>& point : PathOf(At(0)).BuildFlattenedNodes(1, true))
    EXPECT_NEAR(std::hypot(point.x - 95, point.y - 95), 106.5, 0.4);
}

TEST_F(OutlineEffectsTest, ASoftenedShadowLayerHasRoundCorners) {
  Box({0, 0, 192, 96});
  const auto getArea = [this](int corner) {
    const auto result = JOV_VektShadowLayerMaker().Run(
        All(), {.fSize = 0.25, .nCorner = corner, .fMiterLimit = 4, .bSoftened = true});
    return Area(*result.change.additions.at(0).objects.at(0));
  };
  // Compared exactly: once softened, the choice of corner must make no difference at all.
  EXPECT_EQ(getArea(JOV_VektShadowLayerSettings::kMiter),
            getArea(JOV_VektShadowLayerSettings::kRound));
}

TEST_F(OutlineEffectsTest, ASoftenedShadowLayerGoesAroundHairlines) {
  Box({0, 0, 96, 96});
  Box({90, 47.5, 300, 48.5})->SetStrokeType(StrokeType::kNone);
  ASSERT_TRUE(Shadow({.fSize = 0.1, .nCorner = 1, .bSoftened = true}));
  EXPECT_EQ(At(0).GetPathCount(), 1);
  // The bar is 1 high and sticks out of the box to 300. Softening mustn't wear it away, so the
  // shadow has to reach its far end plus 9.6.
  EXPECT_NEAR(At(0).GetBounds().right, 300 + 9.6, 1);
}

TEST_F(OutlineEffectsTest, PicturesGetShadowsAndClipsAreKnockedOutAsSeen) {
  const auto getAdded = [](const OperationResult& result) {
    return Area(*result.change.additions.at(0).objects.at(0));
  };
  JOV_VektObject* picture = Box<Picture>({0, 0, 200, 200});
  EXPECT_NEAR(getAdded(RunDropShadow(All(), {})), 200 * 200, 1);
  MakeClipPath({picture, Box({50, 50, 150, 150})});
  EXPECT_NEAR(getAdded(RunDropShadow(All(), {})), 100 * 100, 1);
  // An extrusion sweeps the visible square along, so it covers more than the 100 by 100 that the
  // clip shows.
  EXPECT_GT(getAdded(BuildExtrusion(All(), {})), 100 * 100);

  layer.DeleteAllChildren();
  MakeClipPath({Box({0, 0, 200, 100}), Box({50, 50, 150, 150})});
  Box({100, 0, 300, 300});
  ASSERT_TRUE(Do(JOV_VektObjectUtilsKnockout::Execute(All(), {.fGap = 0}, {})));
  // The front box begins at x = 100, which moves the frame's right edge from 150 to 100. Its
  // bottom stays at 150, although the clipped box ends at 100: the clip path is what gets cut.
  EXPECT_EQ(layer.GetChild(0)->GetBounds(), Rect(50, 50, 100, 150)) << "the frame";
  EXPECT_TRUE(AreEdgesNear(layer.GetChild(1)->GetBounds(), Rect(50, 50, 150, 100), 1e-9));
}

TEST_F(OutlineEffectsTest, ADropShadowKeepsItsDistance) {
  Box({0, 0, 60, 96});
  Box({40, 0, 96, 96});
  const auto getArea = [&](const JOV_VektFxDropShadowSettings& settings) {
    return Area(*RunDropShadow(All(), settings).change.additions.at(0).objects.at(0));
  };
  // The two boxes overlap but together cover 96 by 96, and their shadow is that one square moved
  // by 24. Without the foreground it loses the overlap of 96 - 24 = 72 squared. A distance of 12
  // widens the overlap to 84 squared.
  EXPECT_NEAR(getArea({0.25, 0.25}), 96 * 96, 1);
  EXPECT_NEAR(getArea({.fXOffset = 0.25, .fYOffset = 0.25, .bRemoveForeground = true}),
              96 * 96 - 72 * 72, 1);
  EXPECT_NEAR(getArea({0.25, 0.25, 0.125}), 96 * 96 - 84 * 84, 1);
  // With no offset the shadow lies wholly inside the artwork grown by 9.6, so nothing remains.
  EXPECT_TRUE(RunDropShadow(All(), {0, 0, 0.1}).IsRefused());
}

TEST_F(OutlineEffectsTest, AShadowOfWhatIsOnlyPrintedOrDrawnIsNotCut) {
  const auto getLook = [this](const OperationResult& result) {
    return result.change.additions.at(0).objects.at(0)->GetAppearance();
  };
  JOV_VektObject* picture = Box<Picture>({0, 0, 96, 96});
  EXPECT_EQ(getLook(RunDropShadow(All(), {})).cutDrawType, CutDrawType::kPrintCutPrint);
  EXPECT_EQ(getLook(RunDropShadow(All(), {})).strokeType, StrokeType::kNone);
  JOV_VektObject* box = Box({0, 0, 96, 96});
  for (const auto& [own, shadow] : {std::pair(CutDrawType::kCut, CutDrawType::kCut),
                                    {CutDrawType::kPrintCutPrint, CutDrawType::kPrintCutPrint},
                                    {CutDrawType::kDraw, CutDrawType::kDraw}}) {
    box->SetCutDrawType(own);
    // The box decides the cut type even when a picture is among the sources. A shadow layer,
    // checked after this loop, is cut whatever the box's type is.
    for (const ObjectList& sources : {ObjectList{box}, {picture, box}}) {
      EXPECT_EQ(getLook(RunDropShadow(sources, {})).cutDrawType, shadow);
      EXPECT_EQ(getLook(BuildExtrusion(sources, {})).cutDrawType, shadow);
    }
    EXPECT_EQ(getLook(JOV_VektShadowLayerMaker().Run(ObjectList{box}, {})).cutDrawType,
              CutDrawType::kCut);
  }
  const JOV_VektObject* line = Line({{0, 0}, {96, 0}});
  // A line encloses no area, so its shadow needs a stroke to be seen, unlike that of the picture.
  EXPECT_EQ(getLook(RunDropShadow(ObjectList{line}, {})).strokeType, StrokeType::kColor);

  // A print with the line by which it is cut out, as a picture is imported, and the line alone.
  box->SetCutDrawType(CutDrawType::kPrintCutCut);
  // The unary plus turns each lambda into a plain function pointer, giving the list one common
  // type.
  for (const auto& run : {+[](Sources sources) { return RunDropShadow(sources, {}); },
                          +[](Sources sources) { return RunCastShadow(sources, {}); },
                          +[](Sources sources) { return BuildExtrusion(sources, {}); }}) {
    EXPECT_EQ(getLook(run(ObjectList{picture, box})).cutDrawType, CutDrawType::kPrintCutPrint);
    EXPECT_EQ(getLook(run(ObjectList{box})).cutDrawType, CutDrawType::kCut);
  }
}

TEST_F(OutlineEffectsTest, EachStickerGetsItsOwnCutLine) {
  // Two corners that lie in each other's box, each with a dot of its own.
  for (const auto& [sign, at] : {std::pair(1, 0.0), {-1, 400.0}}) {
    const auto place = [=](double x, double y) { return JOV_Point(at + sign * x, at + sign * y); };
    AddPolygon(
        Add()->GetOwnPaths(),
        {place(0, 0), place(300, 0), place(300, 40), place(40, 40), place(40, 300), place(0, 300)},
        true);
    const JOV_Point<double> dot = place(60, 60);
    Circle(dot.x, dot.y, 25);
  }
  ASSERT_TRUE(Shadow({.fSize = 0.1, .bPrintCut = true}));
  ASSERT_EQ(All().size(), 6);
  for (const size_t line : {4, 5}) {
    EXPECT_EQ(At(line).GetAppearance().cutDrawType, CutDrawType::kPrintCutCut);
    EXPECT_EQ(At(line).GetPathCount(), 1);
    EXPECT_TRUE(At(line).GetBounds().Contains(At(2 * line - 8).GetBounds()));
  }

  // Lines that are made anew take the place of the former, and go around no waste.
  Box({-50, -50, 450, 450})->SetName("<Weeding>");
  ASSERT_TRUE(Shadow({.fSize = 0.125, .bPrintCut = true}));
  ObjectList lines = GetLeaves(All(), kCollectVisible);
  std::erase_if(lines, [](const JOV_VektObject* leaf) { return leaf->IsPrinted(); });
  ASSERT_EQ(lines.size(), 2);
  // The distance is 12 from the artwork and not 9.6 + 12, which shows that the former lines
  // weren't taken as sources.
  for (const size_t i : {0, 1})
    EXPECT_TRUE(AreEdgesNear(lines[i]->GetBounds(), Grown(At(2 * i).GetBounds(), 12), 0.1));
}

TEST_F(OutlineEffectsTest, AShadowLayerCanBeStoppedAtAnyMoment) {
  AddFrame();
  Circle(400, 96, 48);
  JOV_VektShadowLayerMaker maker;
  OperationResult result;
  int patience = 0, asked;
  // Each round lets the maker ask once more before it is told to stop, so it is interrupted at
  // each question in turn. The count goes on after a refusal, so the answer stays the same. The
  // loop ends with the first run that asks no more often than allowed and thus finishes, with one
  // line for the frame and one for the circle.
  do {
    asked = 0;
    result = maker.Run(All(), {.fSize = 0.1, .bPrintCut = true},
                       Cancel([&] { return ++asked > patience; }));
  } while (asked > patience++);
  EXPECT_EQ(result.change.additions.size(), 2);
}

TEST_F(OutlineEffectsTest, AnExtrusionIsWhatTheArtworkSweeps) {
  const JOV_VektObject* box = Box({0, 0, 96, 96});
  const JOV_VektObject* circle = Circle(0, 0, 48);
  const JOV_VektObject* line = Line({{0, 0}, {96, 0}});
  // By default shapes are swept by 48 both ways: the box gains 96 * (48 + 48) and the line covers
  // 96 * 48. The circle moved by 192 gains its diameter times that, 192 * 96. With the last flag
  // set the sides converge: the box gains a triangle on its side of 96, with a height of 240 - 96
  // = 144, which is 96 * 72.
  const struct {
    const JOV_VektObject* source;
    JOV_VektFxExtrudeMaker::EXTRUDE_SETTINGS settings;
    double area;
  } cases[] = {
      {box, {}, 2 * 96 * 96},
      {box, {.bRemoveForeground = true}, 96 * 96},
      {box, {.fDepth = 0}, 96 * 96},
      {box, {0, 0, 0.5, true}, 96 * 96},
      {box, {2.5, 0, 1, true}, 96 * 96 + 96 * 72},
      {circle, {2, 0, 1}, std::numbers::pi * 48 * 48 + 192 * 96},
      {line, {}, 96 * 48},
  };
  for (const auto& [source, settings, area] : cases) {
    const OperationResult result = BuildExtrusion(ObjectList{source}, settings);
    const JOV_VektObject& solid = *result.change.additions.at(0).objects.at(0);
    // The tolerance is 0.2 percent of the area. One path and at most eight nodes mean that the
    // sweep came out as a single clean outline rather than a pile of pieces.
    EXPECT_NEAR(Area(solid), area, area / 500);
    EXPECT_EQ(solid.GetPathCount(), 1);
    EXPECT_LE(PathOf(solid).CountOnCurveNodes(), 8);
  }
}

TEST_F(OutlineEffectsTest, AKnockoutLeavesItsGapAndThePictures) {
  // The squares overlap by 48 by 48, and the front piece is just that part, not its full 96 by 96.
  // A gap of 12 widens the hole in the back to 60. A negative gap leaves the hole at 48 and
  // shrinks the front piece to 36 instead.
  for (const auto& [gap, back, front] : {std::tuple(0.0, 96 * 96 - 48 * 48, 48 * 48),
                                         {0.125, 96 * 96 - 60 * 60, 48 * 48},
                                         {-0.125, 96 * 96 - 48 * 48, 36 * 36}}) {
    layer.DeleteAllChildren();
    const JOV_VektObject* picture = Box<Picture>({0, 0, 200, 200});
    Box({0, 0, 96, 96});
    Box({48, 48, 144, 144})->SetFillColor(JOV_Color::kRed);
    ASSERT_TRUE(Do(JOV_VektObjectUtilsKnockout::Execute(All(), {gap})));
    ASSERT_EQ(All().size(), 2);
    // The picture lies under both squares, yet it stays the same object outside the new group.
    EXPECT_EQ(&At(0), picture);
    EXPECT_NEAR(Area(*At(1).GetChild(0)), back, 1);
    EXPECT_NEAR(Area(*At(1).GetChild(1)), front, 1);
    EXPECT_EQ(GetLeaves(At(1)).back()->GetAppearance().fillColor, JOV_Color::kRed);
  }
  // With the group gone, a picture and one circle remain. As pictures aren't knocked out, there is
  // no pair to work on.
  layer.DeleteChild(&At(1));
  Circle(0, 0, 9);
  EXPECT_TRUE(JOV_VektObjectUtilsKnockout::Execute(All(), {}).IsRefused());
}

TEST_F(OutlineEffectsTest, AKnockoutLeavesNoSliversAndNoHairlineShorter) {
  Box({0, 0, 96.4, 60});     // ends a tenth of a millimetre beyond the front
  Box({96.1, 0, 96.4, 60});  // a hairline along its edge
  Box({0, 20, 200, 20.4});   // one across it
  Box({10, -10, 96, 70});
  ASSERT_TRUE(Do(JOV_VektObjectUtilsKnockout::Execute(All(), {})));
  const JOV_VektObject& made = At(0);
  // Cutting would leave a strip 0.4 wide and 60 high at the right, an area of 24, which must be
  // dropped. The hairlines are just as thin but were drawn that way, so they stay: one lies
  // outside the front altogether, and the other loses only the stretch from 10 to 96, keeping 10 +
  // 104.
  EXPECT_NEAR(Area(*made.GetChild(0)), 10 * 60, 0.5);
  EXPECT_NEAR(Area(*made.GetChild(1)), 0.3 * 60, 0.5);
  EXPECT_NEAR(Area(*made.GetChild(2)), 0.4 * (10 + 104), 0.5);
}

TEST_F(OutlineEffectsTest, AKnockoutFillsTheNarrowCornersOfLetters) {
  Box({0, 0, 100, 100});
  AddPolygon(Add()->GetOwnPaths(),
             {{20, 20}, {47, 20}, {50, 40}, {53, 20}, {80, 20}, {80, 60}, {20, 60}}, true);
  ASSERT_TRUE(Do(JOV_VektObjectUtilsKnockout::Execute(All(), {})));
  // The notch is 6 wide and 20 deep, an area of 3 * 20. The back must keep it down to the tip,
  // even though it gets as thin there as a sliver.
  EXPECT_NEAR(Area(*At(0).GetChild(0)), 100 * 100 - 60 * 40 + 3 * 20, 0.1);
}

}  // namespace
