/*
 * Draws pictures, alone or as the fill of a shape, and reads the result back as a few letters, so
 * that a turn, flip or shifted tile shows as a changed string. The picture comes from one helper
 * with a different colour in each quarter; another helper draws an object and samples the middle
 * of each square. The pattern tests share a fixture whose outline holds exactly two by two tiles,
 * and most compare the look before and after an operation on the shape. Other tests cover picture
 * bytes, sharing between copies, zoom, the binary record and the preview.
 */
#include <thread>

#include <cairo.h>
#include <gtest/gtest.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/boolean.h"
#include "document/operations/break_apart.h"
#include "document/operations/crop.h"
#include "document/pictures/fill_pattern.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "support/source_folder.h"
#include "support/test_home.h"

namespace {

/// Red and green above, blue and black below.
JOV_Image MakeQuarters(long width = 40, long height = 40) {
  JOV_Image image;
  image.Create(width, height, 24);
  // The black ground is needed: the loop sets one channel per pixel and leaves the last quarter,
  // number 3, as it is.
  image.Fill(0u);
  for (long y = 0; y < height; ++y)
    for (long x = 0; x < width; ++x)
      if (const int quarter = (2 * x >= width) + 2 * (2 * y >= height); quarter < 3)
        image.GetPixelPtr(x, y)[quarter] = 255;
  return image;
}

/// A letter for the colour in the middle of each square of 20 units, in rows.
std::string Look(const JOV_VektObject& object, long columns, long rows,
                 unsigned flags = kDrawFill) {
  JOV_GfxContext2d context;
  context.Create(20 * columns, 20 * rows);
  // Squares the object does not cover stay white and become dots in the result.
  context.Erase(0xFFFFFF);
  object.Draw(context, flags);
  const JOV_Image image = context.CreateImage();
  std::string letters;
  for (long y = 0; y < rows; ++y) {
    if (y > 0) letters += ' ';
    for (long x = 0; x < columns; ++x) {
      const uint8_t* pixel = image.GetPixelPtr(20 * x + 10, 20 * y + 10);
      // Red counts 1, green 2 and blue 4, so black is index 0, 'k', pure blue is 4, 'b', and white
      // is 7, a dot. Mixed colours give a question mark, which no expected string contains.
      letters += "krg?b??."[(pixel[0] > 127) + 2 * (pixel[1] > 127) + 4 * (pixel[2] > 127)];
    }
  }
  return letters;
}

JOV_Path Sample(const char* name) {
  return InSourceTree(std::string("tests/imaging/data/") + name);
}

TEST(ImageObject, ComesInItsTrueSizeAndKeepsAPhotographsBytes) {
  JOV_VektObjectImage photo, cropped;
  ASSERT_TRUE(photo.LoadFromFile(Sample("progressive.jpg")));
  // Sizes are in inches: 21 pixels at 300 to the inch across, 13 at 150 down. The two resolutions
  // differ, so mixing up the axes would fail.
  EXPECT_NEAR(photo.GetSize().x, 21.0 / 300, 1e-9);
  EXPECT_NEAR(photo.GetSize().y, 13.0 / 150, 1e-9);
  EXPECT_EQ(photo.GetName(), "progressive.jpg");
  EXPECT_EQ(photo.GetPicture()->GetData(), Sample("progressive.jpg").ReadFile());

  // The rectangle begins 5 pixels left of the picture, so it is cut to 0..10 by 3..8, which leaves
  // 10 by 5 pixels. The cropped picture can't keep the photograph's bytes and becomes a PNG, which
  // still carries both resolutions.
  const JOV_Rect<long> crop{-5, 3, 10, 8};
  ASSERT_TRUE(cropped.LoadFromFile(Sample("progressive.jpg"), &crop));
  EXPECT_EQ(cropped.GetPicture()->GetDataType(), JOV_VektPicture::kPng);
  const auto again = JOV_VektPicture::FromData(cropped.GetPicture()->GetData());
  EXPECT_EQ(JOV_Point(again->GetWidth(), again->GetHeight()), JOV_Point(10L, 5L));
  EXPECT_EQ(again->GetResolution(), JOV_Point(300L, 150L));

  // A file that is no picture must leave the object with the very picture it had.
  const auto before = photo.GetPicture();
  EXPECT_FALSE(photo.LoadFromFile(InSourceTree("README.md")));
  EXPECT_EQ(photo.GetPicture(), before);
}

TEST(ImageObject, FollowsItsFrameThroughEveryTransform) {
  JOV_VektObjectGroup group;
  auto* image = group.AddChild(std::make_unique<JOV_VektObjectImage>());
  image->SetBitmap(MakeQuarters());
  EXPECT_EQ(Look(group, 3, 2), "rg. bk.");
  group.RotateAboutCenter(90);
  // A positive angle turns counterclockwise on screen: green moves from the upper right to the
  // upper left.
  EXPECT_EQ(Look(group, 3, 2), "gk. rb.");
  group.TransformPathsInPlace(Matrix3x3::Translation(20, 0));
  EXPECT_EQ(Look(group, 3, 2), ".gk .rb");
  EXPECT_EQ(Look(group, 3, 2, kDrawFill | kDrawLayerColor), "... ...");
  EXPECT_EQ(Look(group, 3, 2, kDrawFill | kDrawSelected), "... ...");
}

TEST(ImageObject, CopiesShareThePixelsAndNeverSeeEachOthersChanges) {
  JOV_VektObjectImage image;
  image.SetBitmap(MakeQuarters());
  image.FlipHorizontal();
  const auto copy = image.Clone();
  EXPECT_EQ(AsImage(*copy)->GetPicture(), image.GetPicture());
  JOV_Image other = MakeQuarters();
  other.FlipVertical();
  // The new pixels go into the frame as it stands, still flipped: "bk rg" is seen as "kb gr". The
  // copy keeps the old picture, because SetBitmap replaces the shared one instead of writing into
  // it.
  image.SetBitmap(other);
  EXPECT_EQ(Look(image, 2, 2), "kb gr");
  EXPECT_EQ(Look(*copy, 2, 2), "gr kb");

  // Both threads use the one shared picture at the same time, one asking for its encoded bytes and
  // the other for its pixels. The thread is declared after the copy, so it is joined before the
  // copy is destroyed.
  std::jthread saving([&] { EXPECT_FALSE(AsImage(*copy)->GetPicture()->GetData().empty()); });
  EXPECT_EQ(AsImage(*copy)->GetPicture()->Decode().GetWidth(), 40);
}

TEST(ImageObject, IsNeverCutAndTakesNoLookOfAShape) {
  JOV_VektObjectImage image;
  image.SetBitmap(MakeQuarters());
  JOV_VektObjectShape shape;
  shape.SetWeld(true);
  shape.SetStyle(ObjectStyle::kShadow);
  shape.CopyAppearanceTo(image);
  // Taken after the appearance was copied, so that it covers just the two setters that follow.
  const int64_t before = image.GetChangeNumber();
  const JOV_VektGradient gradient;
  image.SetGradient(&gradient);
  image.SetFillColor(JOV_Color::kRed);
  EXPECT_EQ(image.GetChangeNumber(), before) << "there would be an undo step for nothing";
  EXPECT_FALSE(image.CanBeCut() || image.HasStroke() || image.GetAppearance().weld);
  EXPECT_TRUE(image.IsPrinted());
  EXPECT_EQ(image.GetBounds(), JOV_Rect<double>(0, 0, 40, 40));
}

TEST(Picture, IsDrawnFromASizeNearToWhatIsSeenAndAtAnyZoom) {
  const auto picture =
      JOV_VektPicture::FromData(JOV_ImagePng::WritePngMemory(MakeQuarters(4400, 8)));
  JOV_GfxContext2d context;
  context.Create(50, 50);
  // The picture is kept in halved sizes, and the smallest that is not narrower than what is seen
  // gets used. At 0.1 that is 440 units, so 550 serves and 275 would be too small; at 0.3 it is
  // 1320, so 2200. Enlarging never needs more than the full 4400.
  for (const auto& [scale, width] : {std::pair(0.1, 550), {0.3, 2200}, {0.6, 4400}, {9.0, 4400}})
    EXPECT_EQ(picture->GetSurface(context, Matrix3x3::Scale(scale, scale))->width, width);

  // Cairo keeps its first error for the life of the context, so the check in each round names the
  // scale that broke it. The last scale must stay 3000, since the pixel read below comes from that
  // drawing: it shows the point near (4000, 2), in the green quarter.
  for (const double scale : {1e-12, 1e-5, 1e9, 3000.0}) {
    picture->Paint(context, Matrix3x3::Translation(-4000, -2) * Matrix3x3::Scale(scale, scale), 1);
    ASSERT_EQ(cairo_status(context.GetCairo()), CAIRO_STATUS_SUCCESS) << scale;
  }
  uint32_t color = 0;
  context.CreateImage().GetPixel(25, 25, color);
  EXPECT_EQ(color, 0xFF00FF00u);
}

struct PatternFill : testing::Test {
  PatternFill() {
    pattern.SetPicture(JOV_VektPicture::FromImage(MakeQuarters()));
    // Pattern sizes are in inches and outlines in units of 1/96 inch. A tile is thus 40 units wide
    // and the outline, 80 by 80, holds two each way, with an empty column of squares to its left.
    pattern.m_fWidth = pattern.m_fHeight = 40.0 / 96;
    shape.GetOwnPaths().AddRect({20, 0, 100, 80});
    shape.SetFillType(FillType::kPattern);
  }
  // Changes a copy, so each call starts from the fixture's pattern and not from the one before.
  // The shape keeps the changed fill, which later lines of a test rely on.
  std::string Tiles(const std::function<void(JOV_VektPatternFill&)>& change) {
    JOV_VektPatternFill changed = pattern;
    change(changed);
    shape.SetPatternFill(&changed);
    return Look(shape, 5, 4);
  }
  JOV_VektPatternFill pattern;
  JOV_VektObjectShape shape;
};

TEST_F(PatternFill, TilesFromTheCornerOfTheOutline) {
  using Fill = JOV_VektPatternFill;
  EXPECT_EQ(Tiles([](Fill&) {}), ".rgrg .bkbk .rgrg .bkbk");
  // The origin moves by 100 units, two and a half tiles, so what is left is half a tile and the
  // columns swap.
  EXPECT_EQ(Tiles([](Fill& p) { p.m_fOriginX = -100.0 / 96; }), ".grgr .kbkb .grgr .kbkb");
  EXPECT_EQ(Tiles([](Fill& p) { p.m_bMirrorH = true; }), ".rggr .bkkb .rggr .bkkb");
  EXPECT_EQ(Tiles([](Fill& p) { p.m_bMirrorV = true; }), ".rgrg .bkbk .bkbk .rgrg");
  // The offset of 60 units is one and a half tiles, so the second row of tiles begins half a tile
  // further on.
  EXPECT_EQ(Tiles([](Fill& p) { p.m_nOffsetType = Fill::kRow, p.m_fOffset = 60.0 / 96; }),
            ".rgrg .bkbk .grgr .kbkb");
  EXPECT_EQ(Tiles([](Fill& p) { p.m_nOffsetType = Fill::kColumn, p.m_fOffset = 20.0 / 96; }),
            ".rgbk .bkrg .rgbk .bkrg");
  // 450 degrees act as 90, and here a positive angle turns clockwise, unlike the rotation of an
  // object.
  EXPECT_EQ(Tiles([](Fill& p) { p.m_fRotate = 450; }), ".brbr .kgkg .brbr .kgkg");
  // The slant leaves the middle of the outline where it is. The outer rows are sampled 30 units
  // from there and move by 30·tan 25° = 14, past the 10 that lead to the next colour; the inner
  // rows move by less than 5. Both signs therefore give the same letters, and 5 degrees move
  // nothing far enough.
  EXPECT_EQ(Tiles([](Fill& p) { p.m_fSkew = 25; }), ".grgr .bkbk .rgrg .kbkb");
  EXPECT_EQ(Tiles([](Fill& p) { p.m_fSkew = -25; }), ".grgr .bkbk .rgrg .kbkb");
  EXPECT_EQ(Tiles([](Fill& p) { p.m_fSkew = -5; }), ".rgrg .bkbk .rgrg .bkbk");
  // Nothing is compared here: the drawing just has to come to an end with values this large.
  Tiles([](Fill& p) { p.m_fRotate = p.m_fOriginY = p.m_fOffset = p.m_fWidth = 1e300; });
}

TEST_F(PatternFill, StaysInPlaceWhereTheOutlineIsCropped) {
  for (const auto& [turn, skew] : {std::pair(0, 0), {30, 0}, {-90, 25}}) {
    const std::string whole = Tiles([&](auto& p) { p.m_fRotate = turn, p.m_fSkew = skew; });
    const auto part = JOV_VektObjectUtilsCrop::CropToRect(shape, JOV_VektObjectUtilsCrop::kArea,
                                                          {35, 15, 85, 75});
    const std::string seen = Look(*part, 5, 4);
    // A row takes six characters with its blank, so these are the third and fourth squares of the
    // second to fourth rows. Their middles, x 50 and 70, y 30 to 70, lie inside the cropped area.
    for (const size_t square : {8, 9, 14, 15, 20, 21}) EXPECT_EQ(seen[square], whole[square]);
  }
  // Where an odd number of tiles goes, too.
  const std::string whole = Tiles([](auto& p) { p.m_bMirrorH = p.m_bMirrorV = true; });
  // The new corner lies one tile and 2 units further in both directions. Mirrored tiles repeat
  // after two, so dropping whole tiles from the origin would swap plain and mirrored ones.
  const auto part =
      JOV_VektObjectUtilsCrop::CropToRect(shape, JOV_VektObjectUtilsCrop::kArea, {62, 42, 100, 80});
  EXPECT_EQ(Look(*part, 5, 4).substr(21, 2), whole.substr(21, 2));
}

TEST_F(PatternFill, StaysInPlaceWhereAnotherShapeTakesAPartAway) {
  const std::string whole = Tiles([](auto& p) { p.m_fRotate = 30; });
  JOV_VektObjectShape front;
  front.GetOwnPaths().AddRect({0, 0, 50, 30});
  front.GetOwnPaths().AddRect({0, 0, 35, 100});
  // What is left begins at x 35 instead of 20, so the fill needs a new origin to stay where it
  // was.
  const auto rest = JOV_VektObjectUtilsBoolOp::BackMinusFront(ObjectList{&shape, &front}, {});
  const std::string seen = Look(*rest.change.replacements[0].objects[0], 5, 4);
  for (const size_t square : {8, 9, 14, 15, 20, 21}) EXPECT_EQ(seen[square], whole[square]);

  // The added piece moves the corner of the whole outline to x 0. Broken apart, each piece has a
  // corner of its own and must still show the part of the pattern it had.
  shape.GetOwnPaths().AddRect({0, 60, 15, 80});
  const std::string both = Look(shape, 5, 4);
  EXPECT_EQ(Look(*JOV_VektObjectUtilsBreakApart::BreakSingleToFolder(shape), 5, 4), both);
}

TEST_F(PatternFill, IsTurnedScaledAndFlippedWithItsShapeIfAsked) {
  const std::string upright = ".rrgg .rrgg .bbkk .bbkk";
  const auto fillWithOne = [](auto& p) { p.m_fWidth = p.m_fHeight = 80.0 / 96; };
  EXPECT_EQ(Tiles(fillWithOne), upright);
  shape.RotateAboutCenter(90);
  EXPECT_EQ(Look(shape, 5, 4), upright) << "cloth stays as it lies";

  pattern.m_bTransformSync = true;
  Tiles(fillWithOne);
  JOV_VektObjectGroup group;
  group.AddChild(shape.Clone());
  group.SaveTransformState();
  for (const int angle : {20, 55, 90}) {
    // Each angle starts from the saved state, so the three do not add up and the group leaves the
    // loop turned by 90 degrees.
    group.RestoreTransformState();
    EXPECT_EQ(Look(group, 5, 4), upright);
    group.RotateAboutCenter(angle);
  }
  EXPECT_EQ(Look(group, 5, 4), ".ggkk .ggkk .rrbb .rrbb");
  group.FlipHorizontal();
  EXPECT_EQ(Look(group, 5, 4), ".kkgg .kkgg .bbrr .bbrr");
  group.FlipVertical();
  EXPECT_EQ(Look(group, 5, 4), ".bbrr .bbrr .kkgg .kkgg");
  // Halving the width about the right edge leaves x 60 to 100, one square for each quarter of the
  // picture.
  group.TransformPaths(Matrix3x3::Scale(0.5, 1).About({100, 0}));
  EXPECT_EQ(Look(group, 5, 4), "...br ...br ...kg ...kg");
  group.RotateAboutCenter(-90);
  EXPECT_EQ(Look(group, 5, 4), "..... ..kkb ..ggr .....");
  group.AddChild(shape.Clone());
  std::shared_ptr<const JOV_VektPatternFill> common;
  // The added clone was never turned, so the two fills lie differently and yet count as the same.
  EXPECT_EQ(group.GetPatternFill(common), Common::kSame) << "they are cut as one colour";
}

TEST_F(PatternFill, AFlippedPictureStaysAtItsEdgeWhenItGetsAnotherSize) {
  for (const double side : {76, 80}) {  // a picture may be a little smaller than its shape
    Tiles([side](auto& p) { p.m_fWidth = p.m_fHeight = side / 96, p.m_bTransformSync = true; });
    shape.FlipHorizontal();
    EXPECT_EQ(Look(shape, 5, 4), ".ggrr .ggrr .kkbb .kkbb") << side;
    JOV_VektPatternFill wide = *shape.GetAppearance().pattern;
    // The left edge of the flipped picture holds still, so at double width its green and black
    // half covers the outline and the rest falls beyond the right side.
    wide.m_fWidth *= 2;
    shape.SetPatternFill(&wide);
    EXPECT_EQ(Look(shape, 5, 4), ".gggg .gggg .kkkk .kkkk") << side;
  }
}

TEST_F(PatternFill, GoesAlongWithTheLookAndBringsItsIds) {
  pattern.m_nDataId4 = 7;
  shape.SetPatternFill(&pattern);
  JOV_VektObjectGroup group;
  auto* other = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  group.AddChild(shape.Clone());
  std::shared_ptr<const JOV_VektPatternFill> common;
  EXPECT_EQ(group.GetPatternFill(common), Common::kMixed);
  // The copied fill takes its id along: the receiving shape now has the list as well, and loses it
  // together with the pattern when the fill type is set to none.
  shape.CopyAppearanceTo(*other, JOV_VektObject::kCopyFill);
  EXPECT_EQ(group.GetPatternFill(common), Common::kSame);
  EXPECT_TRUE(other->HasZList(JOV_VektObject::kZ2));
  group.SetFillType(FillType::kNone);
  EXPECT_FALSE(other->GetAppearance().pattern || group.HasZList(JOV_VektObject::kZ2));
}

TEST_F(PatternFill, ComesBackFromItsBinaryRecord) {
  pattern.m_fWidth = pattern.m_fHeight = 0.5;
  pattern.m_bMirrorV = true;
  JOV_BitStream stream;
  pattern.WriteBinary(stream);
  // The bytes are compared too, as a reader and a writer that changed in the same way would still
  // agree with each other. The length is given because the string contains zeros, at which it
  // would otherwise end.
  EXPECT_EQ(stream.GetData().substr(33, 8), std::string("\0\1\0\x28\0\x28\0\2", 8));
  JOV_BitReader reader;
  reader.OpenMemory(stream.GetData());
  JOV_VektPatternFill read;
  read.ReadBinary(reader);
  EXPECT_EQ(read, pattern);
}

TEST(FillPattern, ShowsItsPictureInTheMiddle) {
  const JOV_Path file(MakeTestFolder() + "/wide.png");
  JOV_ImagePng::WritePngFile(MakeQuarters(400, 200), file);
  JOV_VektFillPattern entry;
  EXPECT_FALSE(entry.SetFromLibraryFile(file));
  entry.SetFile(file);
  JOV_GfxContext2d context;
  context.Create(104, 104);
  entry.DrawPreview(context, context.GetRect());
  const JOV_Image image = context.CreateImage();
  // The picture is fitted to 100 by 50 and centred in the 104 pixels: 2 are free at each side and
  // 27 above and below, so rows 27 to 76 are covered.
  for (const auto& [y, alpha] : {std::pair(26, 0), {27, 255}, {76, 255}, {77, 0}})
    EXPECT_EQ(image.GetPixelPtr(2, y)[3], alpha);
}

}  // namespace
