/*
 * Draws small pictures, has them traced and compares the outlines with where the shapes were
 * drawn. Tests that go through Trace() run PrepareImage() and then RunTrace() on its result, while
 * others call the tracer classes directly to reach cancelling, SVG output or the bare curves. One
 * test takes the potrace program as its measure and needs it installed. The ObjectOutlines tests
 * start from image and shape objects instead and look at the outline around the whole artwork.
 * Expected boxes for the logo follow from the coordinates in DrawLogo().
 */
#include <random>
#include <sstream>

#include <gmock/gmock.h>

#include "document/objects/shape.h"
#include "document/operations/refit.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/image_object.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/media_importer.h"
#include "trace/autotrace.h"
#include "trace/object_outlines.h"
#include "trace/tracer.h"

namespace {

using Settings = JOV_TraceBitmapSettings;
using Box = JOV_Rect<double>;
using testing::HasSubstr;

// Packed colours hold red in the lowest byte, so kYellow, 0x20E0F0, appears in SVG as #f0e020.
// Yellow is brighter than the default threshold of 128 and black and red are darker, so a trace by
// brightness takes the yellow box for ground.
constexpr uint32_t kBlack = 0x101010, kRed = 0x2020D0, kYellow = 0x20E0F0;

/// A black ring, and a yellow box that lies partly over it and over a red disc.
JOV_Image DrawLogo(bool onWhite) {
  // The ring spans 10 to 110 by 30 to 130 and the disc 140 to 220 by 40 to 120, which gives the
  // bounds {10, 30, 220, 130} used in the tests. Without onWhite the ground stays transparent,
  // which the tests by opacity need.
  JOV_GfxContext2d context;
  context.Create(240, 160);
  if (onWhite) context.Erase(0xFFFFFF);
  // Both circles go into one path before the single Fill(), so the inner one becomes a hole.
  // Filling after each circle would paint the hole over.
  context.AddCircle(60, 80, 50);
  context.AddCircle(60, 80, 25);
  context.SetColor(kBlack);
  context.Fill();
  context.AddCircle(180, 80, 40);
  context.SetColor(kRed);
  context.Fill();
  // Edges at half pixels leave border pixels of mixed colour, so the expected boxes need a
  // tolerance.
  context.FillRect({95.5, 60.5, 160.5, 100.5}, kYellow);
  return context.CreateImage();
}

JOV_Image AsJpeg(const JOV_Image& image) {
  JOV_Image noisy;
  // ASSERT_TRUE cannot be used in a function that returns a value, so a failure here is reported
  // and the test goes on with whatever was loaded.
  EXPECT_TRUE(LoadPictureData(JOV_ImageJpg::WriteJpegMemory(image, {.nQuality = 60}), noisy));
  return noisy;
}

ObjectPointer Trace(const JOV_Image& image, Settings settings, const Matrix3x3& toPage = {}) {
  // An empty crop stands for the whole picture. The settings are taken by value so that the crop
  // can be filled in before both steps see it.
  if (settings.rcCrop.IsEmpty()) settings.rcCrop = image.GetRect();
  return RunTrace(PrepareImage(image, settings), settings, toPage);
}

void ExpectBox(const JOV_VektObject& object, const Box& box, double tolerance = 1) {
  const Box found = object.GetBounds();
  // The loop goes over pointers to members, so one line compares all four sides.
  for (const auto side : {&Box::left, &Box::top, &Box::right, &Box::bottom})
    EXPECT_NEAR(found.*side, box.*side, tolerance);
}

JOV_Image Blobs(long side) {
  // The generator keeps its default seed, so the same picture comes out in each run.
  std::minstd_rand random;
  JOV_Image image;
  image.Create(side / 4, side / 4, 8);
  // The noise is made at a quarter of the size and then enlarged, which turns single random pixels
  // into blobs with edges worth tracing.
  std::generate_n(image.GetData(), image.GetSize(), [&] { return random() >> 8 & 1 ? 255 : 0; });
  image.Resize(side, side, false);
  return image;
}

TEST(Tracer, GivesTheCurvesOfThePotraceProgram) {
  const JOV_Image image = Blobs(100);
  // The process id keeps test runs at the same time from writing to each other's files.
  const std::string file = testing::TempDir() + "blobs" + std::to_string(getpid());
  std::string bitmap = "P1 100 100\n";
  // In a plain PBM file 1 is black, hence the digit 1 for samples below 128. One digit is written
  // per byte, so the rows must have no padding, as with 100 pixels of 8 bits.
  for (size_t i = 0; i < image.GetSize(); ++i) bitmap += image.GetData()[i] < 128 ? "1 " : "0 ";
  ASSERT_TRUE(JOV_Path(file).WriteFile(bitmap, true));
  // The options ask for uncompressed EPS with operators written out in full, which the parser
  // below relies on, and for coordinates in units of a thousandth of a pixel.
  ASSERT_EQ(std::system(("potrace -b eps -cq -u 1000 -o " + file + ".eps " + file).c_str()), 0);
  std::istringstream program(JOV_Path(file + ".eps").ReadFile().value());
  // The files go before the comparisons, so that a failed one leaves nothing behind.
  for (const std::string& made : {file, file + ".eps"}) JOV_Path(made).DeleteFile();

  // Its curves are relative, in thousandths, with y up.
  std::vector<JOV_Point<double>> theirs, ours;
  JOV_Point<double> at;
  for (std::string line; std::getline(program, line);) {
    // Matching the end of the line also catches the relative operators rlineto and rcurveto, and
    // skips the rest of the EPS.
    if (!line.ends_with("moveto") && !line.ends_with("lineto") && !line.ends_with("curveto"))
      continue;
    // A moveto is absolute and so starts from zero. The start is held for the whole line, since
    // all three points of a curve are relative to the same place: from (1, 2), "500 0 1000 0 1000
    // 500 rcurveto" gives (1.5, 2), (2, 2) and (2, 2.5).
    const JOV_Point<double> from = line.ends_with("moveto") ? JOV_Point<double>() : at;
    std::istringstream numbers(line);
    // Reading stops at the operator's name, which is no number.
    for (double x, y; numbers >> x >> y;) theirs.push_back(at = from + JOV_Point(x, y) * 0.001);
  }
  const ObjectPointer shape = JOV_TraceBitmap4::TraceImage(image, {.rcCrop = image.GetRect()});
  for (const auto& path : shape->GetOwnPaths().GetPaths())
    for (const auto& node : path->GetNodes())
      ours.emplace_back(node.Position().x, 100 - node.Position().y);
  // This guards against a parser that finds nothing, as two empty lists would agree.
  ASSERT_GT(theirs.size(), 500);
  ASSERT_EQ(ours.size(), theirs.size());
  // The points are compared without regard to order, so a path may start at another node. Equal
  // counts, checked above, keep surplus points from going unnoticed.
  for (const auto& point : ours)
    ASSERT_TRUE(std::ranges::any_of(theirs, [&](JOV_Point<double> other) {
      return std::hypot(other.x - point.x, other.y - point.y) < 0.002;
    }));
}

TEST(Tracer, OutlinesLieOnTheirPixelsWhateverTheCropAndScale) {
  const JOV_Image logo = DrawLogo(true);
  // Halves the picture and turns it by a right angle: x becomes 500 - y / 2 and y becomes 10 + x /
  // 2.
  const Matrix3x3 turned = Matrix3x3::Affine(0, 0.5, -0.5, 0, 500, 10);
  for (const long scale : {100, 200, 300})
    for (const JOV_Rect<long> crop : {JOV_Rect<long>(0, 0, 120, 160), {7, 21, 125, 999}}) {
      // The second crop reaches below the picture's 160 rows and starts off the origin, yet the
      // ring must land in the same place on the page.
      const ObjectPointer ring = Trace(logo, {.nScale = scale, .rcCrop = crop}, turned);
      EXPECT_EQ(ring->GetPathCount(), 2);
      // The ring's 30 to 130 in y gives 500 - 65 to 500 - 15. In x it ends near 106 instead of
      // 110, because the yellow box covers its rightmost part from y 60.5 to 100.5, hence 10 + 53.
      ExpectBox(*ring, {500 - 65, 10 + 5, 500 - 15, 10 + 53}, 0.6);
    }
  EXPECT_FALSE(CanResample(logo, 4000));

  JOV_Image box;
  box.Create(20, 20, 24), box.Fill(0xFFFFFF);
  // Thirty bytes are ten pixels of 24 bits, so the black square covers 5 to 15 both ways.
  for (long y = 5; y < 15; ++y) std::fill_n(box.GetPixelPtr(5, y), 30, uint8_t(0));
  // With an alpha limit of 0 potrace makes corners of all its vertices, so the square is not
  // rounded and its sides can be held to 0.2 pixels.
  for (const long scale : {100, 200, 400})
    ExpectBox(*Trace(box, {.nScale = scale, .fAlphaMax = 0}), {5, 5, 15, 15}, 0.2);
}

TEST(Tracer, RoundEdgesOfEnlargedPicturesHaveNoBumps) {
  // Steps left over from enlarging would each cost extra nodes, so the node count shows them.
  for (const long scale : {200, 400})
    EXPECT_LT(JOV_VektPathCollector::CountNodes(*Trace(DrawLogo(true), {.nScale = scale})), 60u);
}

TEST(Tracer, ThinStrokesOfEnlargedPicturesKeepTheirRoundEnds) {
  JOV_GfxContext2d context;
  context.Create(200, 40);
  context.Erase(0xFFFFFF);
  // Each stroke is 1.6 pixels wide and starts 10.05 after the last, so its place within a pixel
  // shifts from 0 to 0.95 over the twenty strokes.
  for (int i = 0; i < 20; ++i)
    context.FillRect({10 * i + 3 + 0.05 * i, 8.3, 10 * i + 4.6 + 0.05 * i, 30.6}, 0);
  const ObjectPointer traced = Trace(context.CreateImage(), {.nScale = 200});
  for (const auto& path : traced->GetOwnPaths().GetPaths()) {
    // The fine tolerance splits curves into many short pieces with small turns between them, so
    // that a large turn means a real corner.
    const Polygon points = PathToPolyline(*path, 0.0001);
    for (size_t i = 2; i < points.size(); ++i) {
      const auto before = Unit(points[i - 1] - points[i - 2]),
                 after = Unit(points[i] - points[i - 1]);
      // A product of 0.8 between unit vectors is a turn of about 37 degrees.
      EXPECT_GT(Dot(before, after), 0.8);
    }
  }
}

TEST(Tracer, EverydayLogosAreCleanAtTheFirstTry) {
  for (const JOV_Image& logo : {DrawLogo(true), DrawLogo(false), AsJpeg(DrawLogo(true))}) {
    SCOPED_TRACE(std::to_string(logo.GetBitsPerPixel()) + " " + std::to_string(*logo.GetData()));
    // The first byte belongs to the corner pixel, which is plain ground in all three pictures.
    const bool onWhite = *logo.GetData() > 128;
    // The three paths are the ring, its hole and the disc, as yellow is too bright to count.
    EXPECT_EQ(Trace(logo, {})->GetPathCount(), 3);

    // On white the last colour is the paper and has to be dropped. The transparent logo has no
    // such colour, and dropping one there would lose artwork.
    const ObjectPointer layers =
        Trace(logo, {.nMode = Settings::kColors, .bDropLastColor = onWhite});
    ASSERT_EQ(layers->GetChildren().size(), 3);
    const uint32_t colors[] = {kYellow, kRed, kBlack};
    // Layers are stacked, each covering the shapes above it as well. Yellow is the whole
    // silhouette with the ring's hole, red is ring, hole and disc, and black is ring and hole.
    const size_t paths[] = {2, 3, 2};
    for (size_t i = 0; i < 3; ++i) {
      const JOV_VektObject& layer = *layers->GetChild(i);
      const JOV_Color found = layer.GetAppearance().fillColor, wanted(colors[i]);
      for (const auto channel : {&JOV_Color::fRed, &JOV_Color::fGreen, &JOV_Color::fBlue})
        EXPECT_NEAR(found.*channel, wanted.*channel, 0.03) << i;
      EXPECT_EQ(layer.GetPathCount(), paths[i]) << i;
    }
    // The lowest layer goes on under the others.
    ExpectBox(*layers->GetChild(0), {10, 30, 220, 130}, 1.2);
    // At y 80 the ring's right side, the box and the disc follow each other without a break from x
    // 85 to 220. Steps of a quarter pixel would find a thin seam between them.
    for (double x = 88; x < 215; x += 0.25)
      ASSERT_TRUE(layers->GetChild(0)->HitTestPaths({x, 80}, 0)) << x;
  }
}

TEST(Tracer, ModesAndOptions) {
  const JOV_Image logo = DrawLogo(false);
  const ObjectPointer yellow = Trace(logo, {.nMode = Settings::kOneColor, .nColor = kYellow});
  ExpectBox(*yellow, {96, 61, 160, 100});
  EXPECT_EQ(yellow->GetAppearance().fillColor, JOV_Color(kYellow));
  EXPECT_EQ(Trace(logo, {.bAlphaMask = true})->GetPathCount(), 2);
  // The crop cuts through the yellow box, so the left side is the crop's 130 and the others are
  // those of the disc.
  ExpectBox(*Trace(logo, {.bAlphaMask = true, .rcCrop = {130, 10, 240, 160}}), {130, 40, 220, 120});
  EXPECT_EQ(Trace(logo, {.bNormalizePaths = true})->GetPathCount(), 2);
  EXPECT_EQ(Trace(logo, {.bBreakApart = true})->GetChildren().size(), 3);
  EXPECT_EQ(Trace(logo, {.nMode = Settings::kPointChain})->GetPathCount(), 1);
  // Each side lies 9.6 outside the logo's bounds of {10, 30, 220, 130}.
  ExpectBox(*Trace(logo, {.nOffsetJoin = Settings::kRound}), {0.4, 20.4, 229.6, 139.6});

  Settings noRed{.nMode = Settings::kColors, .bStackLayers = false, .bDropLastColor = false};
  // The colours are numbered as in the test above, yellow 0, red 1 and black 2.
  noRed.abColorEnabled[1] = false;
  const ObjectPointer layers = Trace(logo, noRed);
  ASSERT_EQ(layers->GetChildren().size(), 2);
  // Without stacking the yellow layer is just the box and no longer runs under the others.
  ExpectBox(*layers->GetChild(0), {95.5, 60.5, 160.5, 100.5});
  // The name keeps the colour's number, 2 for black, although the layer is now the second of two.
  EXPECT_EQ(layers->GetChild(1)->GetName(), "2");
}

TEST(Tracer, GoesByOpacityWhereBrightnessLosesMore) {
  constexpr uint32_t kWhite = 0xFFFFFF;
  // Two squares stand on a clear ground, with a smaller one inside the left. Brightness misses
  // what is pale, and opacity misses an inner square that differs only in colour.
  const auto isByAlpha = [](uint32_t left, uint32_t right, uint32_t inside) {
    JOV_GfxContext2d context;
    context.Create(100, 50);
    context.FillRect({5, 5, 45, 45}, left);
    context.FillRect({55, 5, 95, 45}, right);
    context.FillRect({15, 15, 35, 35}, inside);
    return IsBetterTracedByAlpha(context.CreateImage(), 128);
  };
  EXPECT_TRUE(isByAlpha(kWhite, kWhite, kWhite));
  EXPECT_TRUE(isByAlpha(kBlack, kYellow, kBlack));
  EXPECT_FALSE(isByAlpha(kBlack, kBlack, kBlack));
  EXPECT_FALSE(isByAlpha(kBlack, kBlack, kWhite));
  // Both ways lose something here, brightness the yellow square and opacity the white inner one.
  // Brightness is still preferred, although the yellow square has 1600 pixels and the inner one
  // 400.
  EXPECT_FALSE(isByAlpha(kBlack, kYellow, kWhite));
}

TEST(Tracer, OnlyEdgesLeavesFlatAreasBlank) {
  const Settings edges{.bHighPass = true, .nFilterRadius = 2};
  ExpectBox(*Trace(DrawLogo(true), edges), {10, 30, 220, 130}, 2);
}

TEST(Tracer, CancelGivesNothing) {
  const JOV_Image image = Blobs(600);
  // The callback asks for the stop from its first call on, and the result must be null, not a
  // partial outline.
  EXPECT_FALSE(JOV_TraceBitmap::Trace(image, {}, Cancel([] { return true; })));
}

TEST(Tracer, WritesSvgWithHolesRelativeToTheirOutlines) {
  const JOV_Path file(testing::TempDir() + "ring" + std::to_string(getpid()) + ".svg");
  ASSERT_TRUE(JOV_TraceBitmap::WriteSvg(DrawLogo(true), file, {}));
  const std::string svg = file.ReadFile().value();
  file.DeleteFile();
  EXPECT_THAT(svg, HasSubstr(" width=\"240pt\" height=\"160pt\" viewBox=\"0 0 240 160\"\n >\n"));
  // The first M is the ring's outline, the small m its hole, given relative to it, and the next M
  // the disc, which starts anew.
  EXPECT_THAT(svg, testing::ContainsRegex("<path d=\"M[^Mm]*z m[^Mm]*z M[^Mm]*z \"/>"));
  EXPECT_FALSE(JOV_TraceBitmap::WriteSvg(DrawLogo(true), "/no/such/folder/ring.svg", {}));
  // An empty picture is refused as well as a folder that does not exist.
  EXPECT_FALSE(JOV_TraceBitmap::WriteSvg({}, file, {}));
}

TEST(Tracer, AlsoWritesItsResultWhenAsked) {
  const JOV_Path file(testing::TempDir() + "layers" + std::to_string(getpid()) + ".svg");
  // The colour tracer is called directly below, so the picture has to be prepared for the colour
  // mode first.
  const JOV_Image logo = DrawLogo(true),
                  prepared = PrepareImage(logo, {.nMode = Settings::kColors});
  // The crop is set by hand, since these calls bypass Trace(), which would fill it in.
  const Settings settings{.rcCrop = logo.GetRect(), .bWriteSvg = true};
  ASSERT_TRUE(JOV_TraceBitmap4::TraceImage(logo, settings, {}, file));
  EXPECT_THAT(file.ReadFile().value(), testing::ContainsRegex("#000000.*<path d=\"M.*z m"));
  ASSERT_TRUE(JOV_TraceBitmap4Color::TraceImage(prepared, settings, {}, file));
  // The second trace writes to the same file, so this also shows that the old content was
  // replaced. The colours stand in stacking order, lowest first.
  EXPECT_THAT(file.ReadFile().value(), testing::ContainsRegex("#f0e020.*#d02020.*#101010"));
  file.DeleteFile();
  // A trace whose file cannot be written gives no object either.
  EXPECT_FALSE(JOV_TraceBitmap4::TraceImage(logo, settings, {}, "/no/such/folder/a.svg"));
}

TEST(TraceSettings, RefuseWhatIsOutOfRange) {
  Settings settings;
  // The chain goes on only while each setter returns false, so all five are tried when all refuse.
  EXPECT_FALSE(settings.SetColors(1) || settings.SetColors(256) || settings.SetThreshold255(256) ||
               settings.SetCornerSmoothness(101) || settings.SetTurdSize(-1));
  // A refused value must leave the default in place.
  EXPECT_EQ(settings.nColors, 5);
  EXPECT_EQ(settings.GetCornerSmoothness(), 75);
  EXPECT_EQ(settings.GetThreshold255(), 128);
}

TEST(ObjectOutlines, BlurClosesNarrowGapsOnly) {
  for (const auto& [gap, outlines] : {std::pair(2., 1), {40., 2}}) {
    JOV_VektObjectShape left, right;
    left.GetOwnPaths().AddRect({-200, 100, -104, 196});
    // Both squares are 96 wide, and the right one is moved so that the gap is the sole difference
    // between the two cases.
    right.GetOwnPaths().AddRect({-104 + gap, 100, gap, 196});
    left.SetFillColor(JOV_Color::kWhite);
    // White and translucent on one side only, to show that the outline goes by shape and not by
    // how dark an object looks.
    left.SetFillAlpha(0.4);
    const ObjectPointer soft = JOV_VektObjectUtilsBlurTrace::Execute(ObjectList{&left, &right});
    EXPECT_EQ(soft->GetPathCount(), outlines);
    ExpectBox(*soft, {-200, 100, gap, 196}, 1.5);
  }
}

TEST(ObjectOutlines, LieOnTheirPicture) {
  JOV_VektObjectImage picture;
  picture.SetBitmap(DrawLogo(false));
  picture.TransformPaths(Matrix3x3::Affine(2, 0, 0, 2, 100, 0));
  // Doubled and moved by 100 in x, the logo's 10 to 220 becomes 120 to 540, and its 30 to 130
  // becomes 60 to 260.
  ExpectBox(*TraceImageObject(picture), {120, 60, 540, 260}, 2.5);
  const ObjectPointer both = MakePngCut(picture, true);
  ASSERT_EQ(both->GetChildren().size(), 2);
  // With true the result is a group whose second child is the cut line, kept out of print. With
  // false, as below, the outline comes alone.
  ExpectBox(*both->GetChild(1), {120, 60, 540, 260}, 2);
  EXPECT_FALSE(both->GetChild(1)->IsPrinted());

  picture.SetBitmap(DrawLogo(true));
  // An opaque picture is cut along its frame, white paper included, hence the tight tolerance.
  ExpectBox(*MakePngCut(picture, false), picture.GetBounds(), 0.01);

  // On a clear ground white is artwork, too.
  JOV_GfxContext2d sticker;
  sticker.Create(100, 100);
  sticker.FillRect({10, 10, 90, 90}, 0xFFFFFFu);
  sticker.FillRect({30, 30, 40, 40}, kBlack);
  JOV_VektObjectImage white;
  white.SetBitmap(sticker.CreateImage());
  ExpectBox(*TraceImageObject(white), {10, 10, 90, 90});

  // What is translucent throughout is artwork, and nothing is none.
  for (const double opacity : {0.5, 0.25, 0.0}) {
    JOV_GfxContext2d glass;
    glass.Create(100, 100);
    glass.FillRect({10, 10, 90, 90}, kBlack, opacity);
    JOV_VektObjectImage pale;
    pale.SetBitmap(glass.CreateImage());
    const ObjectPointer outline = MakePngCut(pale, false);
    ASSERT_EQ(outline != nullptr, opacity > 0);
    if (outline) ExpectBox(*outline, {10, 10, 90, 90});
  }
}

TEST(ObjectOutlines, APhotoStandsForItselfAndADrawingForWhatIsOnItsPaper) {
  const Box all(0, 0, 200, 100), logo(70, 30, 130, 70);
  constexpr uint32_t kPaper = 0xFFFFFF, kCream = 0xC8F0FF, kMeadow = 0x309040, kGrey = 0xB0B0B0;
  // The red logo is drawn last into each picture, over the areas listed. A drawing gets the box
  // around the logo and its areas, a photo the whole frame.
  const struct {
    const char* name;
    uint32_t ground;
    std::vector<std::pair<Box, uint32_t>> areas;
    Box outline;
  } kPictures[] = {
      {"logo", kPaper, {}, logo},
      {"on cream", kCream, {}, logo},
      {"unevenly lit", kPaper, {{{0, 0, 40, 10}, kGrey}}, {0, 0, 130, 70}},
      {"letter that fills the picture", kPaper, {{{0, 0, 200, 20}, kBlack}}, {0, 0, 200, 70}},
      {"landscape under a pale sky", kPaper, {{{0, 45, 200, 100}, kMeadow}}, all},
      {"flag", kMeadow, {{{50, 10, 150, 90}, kPaper}}, all},
      {"pavement", kGrey, {{{0, 0, 30, 15}, kPaper}}, all},
  };
  for (const auto& [name, ground, areas, outline] : kPictures) {
    SCOPED_TRACE(name);
    JOV_GfxContext2d context;
    context.Create(200, 100);
    context.Erase(ground);
    for (const auto& [box, color] : areas) context.FillRect(box, color);
    context.FillRect(logo, kRed);
    JOV_VektObjectImage picture;
    picture.SetBitmap(context.CreateImage());
    ExpectBox(*TraceImageObject(picture), outline);
  }
}

}  // namespace
