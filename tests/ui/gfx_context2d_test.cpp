/*
 * Draws into small surfaces and reads the pixels back, or inspects the path that cairo holds. One
 * test repeats a drawing in plain cairo calls and expects identical bytes; others compare the box
 * of painted pixels with rectangles worked out by hand. Packed colours carry red in the low byte,
 * whereas a pixel read back has it above green and blue, so 0x0000FF returns as 0xFFFF0000. Sizes
 * and places are given in units, and a context with a scale has more pixels than units.
 */
#include "graphics/gfx_context2d.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include <cairo.h>
#include <gtest/gtest.h>

#include "foundation/files/path.h"
#include "imaging/png_image.h"

namespace {

/// What a pixel of the surface holds: 0xAARRGGBB, premultiplied.
uint32_t PixelAt(JOV_GfxContext2d& context, long x, long y) {
  // Drawing has to reach the memory before it is read directly.
  context.Flush();
  uint32_t word;
  // Four bytes per pixel are assumed, so this fits the 32-bit formats and not kA8. Coordinates are
  // pixels here, not units.
  std::memcpy(&word, context.GetData() + size_t(y) * context.GetStride() + size_t(x) * 4, 4);
  return word;
}

/// The box around everything that is not transparent.
JOV_Rect<long> Inked(JOV_GfxContext2d& context) {
  // Right and bottom lie one past the last painted pixel; with nothing painted the box stays
  // empty.
  JOV_Rect<long> box;
  for (long y = 0; y < context.GetPixelHeight(); ++y)
    for (long x = 0; x < context.GetPixelWidth(); ++x)
      if (PixelAt(context, x, y)) box = Unite(box, {x, y, x + 1, y + 1});
  return box;
}

TEST(GfxContext2d, KeepsItsSurfaceWhileNothingChanges) {
  JOV_GfxContext2d context;
  // Sizes below 1 are raised to 1, so 0 by -5 becomes a single pixel.
  ASSERT_TRUE(context.Create(0, -5));
  EXPECT_EQ(context.GetRect(), JOV_Rect<long>(0, 0, 1, 1));
  ASSERT_TRUE(context.Create(20, 10));
  context.Erase(0x0000FF);
  const cairo_t* before = context.GetCairo();
  // The same size again must keep both the cairo context and the red that was painted, rather than
  // start afresh.
  ASSERT_TRUE(context.Create(20, 10));
  EXPECT_EQ(context.GetCairo(), before);
  EXPECT_EQ(PixelAt(context, 19, 9), 0xFFFF0000u);

  ASSERT_TRUE(context.Create(20, 10, JOV_GfxContext2d::kA8));
  EXPECT_LT(context.GetStride(), 80u);
  ASSERT_TRUE(context.Create(20, 10, JOV_GfxContext2d::kArgb32, 1.5));
  EXPECT_EQ(context.GetPixelWidth(), 30);
  EXPECT_EQ(context.GetWidth(), 20);

  context.Save();
  // Cairo answers a scale of zero with an error that sticks to the context. The white Erase after
  // Restore shows that the context still works.
  context.Zoom(0, 0);
  context.Erase(0x0000FF);
  EXPECT_EQ(PixelAt(context, 29, 14), 0u) << "scaled to nothing";
  context.Restore();
  context.Erase(0xFFFFFF);
  EXPECT_EQ(PixelAt(context, 29, 14), 0xFFFFFFFFu);

  // 1 << 20 is 1048576 pixels, far beyond the 32767 that a cairo image surface allows on a side.
  // The failure leaves the context without a surface, not with the former one.
  EXPECT_FALSE(context.Create(1 << 20, 1));
  EXPECT_FALSE(context.IsValid());
}

// Without a surface, drawing does nothing, also when the context is the source or the target of a
// copy, and what is asked of it comes back empty or null.
TEST(GfxContext2d, TakesEveryCallWithoutASurface) {
  JOV_GfxContext2d none, other;
  ASSERT_TRUE(other.Create(4, 4));
  none.Save();
  none.Erase(0);
  none.TextOut("text", 0, 0);
  none.FillRect({0, 0, 5, 5}, 0xFFFFFF);
  none.DrawImage(other.CreateImage(), 0, 0);
  none.BlitTo(other, 0, 0);
  other.BlitTo(none, 0, 0);
  none.DrawMasked([] {}, [] {});
  none.Restore();
  EXPECT_TRUE(none.CreateImage().IsEmpty());
  EXPECT_EQ(none.EncodeImage(10, 10), "");
  EXPECT_EQ(none.GetData(), nullptr);
}

TEST(GfxContext2d, GivesThePixelsOfCairo) {
  JOV_GfxContext2d context, reference;
  ASSERT_TRUE(context.Create(64, 64));
  ASSERT_TRUE(reference.Create(64, 64));

  JOV_VektGradient gradient;
  gradient.SetTwoStops(JOV_Color::kRed, JOV_Color::kBlue, 1, 0.5f);
  gradient.SetLinearPoints(0, 0, 64, 0);
  context.EraseAlpha(0x00FF00, 0.25);
  context.Translate(2, 3);
  context.Rotate(10);
  context.AddCircle(30, 30, 20);
  // Fills the circle at once and keeps its path for Stroke below. The 0.5 multiplies the opacities
  // of the stops: 1 and 0.5 become the 0.5 and 0.25 of the reference.
  context.SetGradient(gradient, JOV_GfxContext2d::kKeepPath, 0.5);
  context.SetColorAlpha(0x102030, 0.75);
  context.SetLineWidth(3);
  context.SetLineStyle(1);
  context.Stroke();
  context.SetLineStyle(0);
  context.MoveTo(5, 5);
  context.CurveTo(20, 5, 50, 20, 50, 50);
  context.LineTo(5, 60);
  context.ClosePath();
  context.Fill();

  // The same picture by hand. Rotate took 10 degrees, which is pi / 18 here, and 0x102030 splits
  // into red 0x30, green 0x20 and blue 0x10.
  cairo_t* cairo = reference.GetCairo();
  cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
  cairo_set_source_rgba(cairo, 0, 1, 0, 0.25);
  cairo_paint(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
  cairo_translate(cairo, 2, 3);
  cairo_rotate(cairo, std::numbers::pi / 18);
  cairo_arc(cairo, 30, 30, 20, 0, 2 * std::numbers::pi);
  cairo_pattern_t* pattern = cairo_pattern_create_linear(0, 0, 64, 0);
  cairo_pattern_add_color_stop_rgba(pattern, 0, 1, 0, 0, 0.5);
  cairo_pattern_add_color_stop_rgba(pattern, 1, 0, 0, 1, 0.25);
  cairo_set_source(cairo, pattern);
  // The context holds its own reference to the pattern, so this one can be given up before the
  // fill.
  cairo_pattern_destroy(pattern);
  cairo_fill_preserve(cairo);
  const double dots[] = {2, 2};
  cairo_set_dash(cairo, dots, 2, 0);
  cairo_set_line_width(cairo, 3);
  cairo_set_source_rgba(cairo, 0x30 / 255.0, 0x20 / 255.0, 0x10 / 255.0, 0.75);
  cairo_stroke(cairo);
  cairo_move_to(cairo, 5, 5);
  cairo_curve_to(cairo, 20, 5, 50, 20, 50, 50);
  cairo_line_to(cairo, 5, 60);
  cairo_close_path(cairo);
  cairo_fill(cairo);

  context.Flush();
  reference.Flush();
  EXPECT_TRUE(std::equal(context.GetData(), context.GetData() + 64 * context.GetStride(),
                         reference.GetData()));
}

// The curve is all but a straight line, with handles far shorter than the stroke is wide. Even
// with a handle of 1 it strays less than 0.3 from its axis, so points 0.5 to either side lie well
// within a stroke that reaches 2 each way.
TEST(GfxContext2d, StrokesTheWholeOfAnEdgeWhoseHandlesAreAHairLong) {
  const struct {
    const char* what;
    double scale, zoomX, zoomY, degrees;
  } views[] = {{"plain", 1, 1, 1, 0},
               {"mirrored", 1, -1, 1, 0},
               {"turned", 1, 1, 1, 30},
               {"on a fine screen", 2, 1, 1, 0},
               {"squeezed", 1, 0.5, 2, 0}};
  for (const double handle : {0.03, 0.08, 0.3, 1.0})
    for (const auto& view : views) {
      JOV_GfxContext2d context;
      ASSERT_TRUE(context.Create(100, 100, JOV_GfxContext2d::kRgb24, view.scale));
      context.SetColor(0xFFFFFF);
      context.SetLineWidth(4);
      context.Translate(50, 50);
      context.Rotate(view.degrees);
      context.Zoom(view.zoomX, view.zoomY);
      context.MoveTo(-40, 0);
      context.CurveTo(-40, handle, 40, -handle, 40, 0);
      context.Stroke();
      for (double along = -36; along <= 36; along += 0.5)
        for (const double across : {-0.5, 0.5}) {
          double x = along, y = across;
          // This applies the rotation and zoom but not the scale of the surface, so that is
          // multiplied in afterwards.
          cairo_user_to_device(context.GetCairo(), &x, &y);
          ASSERT_GT(PixelAt(context, long(x * view.scale), long(y * view.scale)) & 0xFF, 0xF0u)
              << view.what << ", handle " << handle << ", at " << along << ", " << across;
        }
    }
}

TEST(GfxContext2d, StrokesTheWholeOfALongEdgeWhoseHandlePointsPastItsEnd) {
  for (double handle = 10; handle <= 45; handle += 0.25) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(1000, 20, JOV_GfxContext2d::kRgb24));
    context.SetColor(0xFFFFFF);
    context.SetLineWidth(8);
    context.MoveTo(50, 10);
    // The second handle lies past the end at 950, so the curve overshoots and turns back. Row 8 is
    // inside the stroke, which covers 6 to 14, and must be white along its whole length.
    context.CurveTo(90, 10, 950 + handle, 10, 950, 10);
    context.Stroke();
    for (long x = 60; x < 940; x += 20)
      ASSERT_EQ(PixelAt(context, x, 8) & 0xFF, 0xFFu) << "handle " << handle << ", at " << x;
  }
}

TEST(GfxContext2d, StrokesASmoothNodeWithHandlesAHairLongWithoutABarb) {
  for (const double handle : {0.03, 0.08, 0.3}) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(100, 100, JOV_GfxContext2d::kRgb24));
    context.SetColor(0xFFFFFF);
    context.SetLineWidth(20);
    // A mitre may now reach ten times half the width, here 100 pixels. If the node were taken for
    // a sharp corner, its spike would run up to the top of the picture.
    context.SetMiterLimit(10);
    // Both ways lead down from the node, where the outline runs level.
    context.MoveTo(45, 90);
    context.CurveTo(45, 70, 50 - handle, 50, 50, 50);
    context.CurveTo(50 + handle, 50, 55, 70, 55, 90);
    context.Stroke();
    // The stroke ends 10 above the node, at y = 40; rows 0 to 37 leave a little room for
    // smoothing.
    for (long y = 0; y < 38; ++y)
      ASSERT_EQ(PixelAt(context, 50, y) & 0xFF, 0u) << "handle " << handle << ", at " << y;
  }
}

TEST(GfxContext2d, LeavesTheCurvesBesideACornerWhole) {
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(100, 100, JOV_GfxContext2d::kRgb24));
  context.MoveTo(10.1, 90.3);
  context.CurveTo(10.1, 90.3, 40.2, 20.7, 50.3, 10.1);
  context.CurveTo(50.3, 10.1, 60.4, 20.9, 90.7, 90.3);
  cairo_path_t* path = cairo_copy_path(context.GetCairo());
  // Cairo counts a header and its points: 2 for the move and 4 for each curve. A curve that had
  // been split or turned into a line would change the sum.
  EXPECT_EQ(path->num_data, 2 + 4 + 4);
  cairo_path_destroy(path);
}

TEST(GfxContext2d, GivesFilesTheCurvesAsTheyAre) {
  cairo_surface_t* file = cairo_recording_surface_create(CAIRO_CONTENT_COLOR, nullptr);
  cairo_t* cairo = cairo_create(file);
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Attach(cairo, 100, 100));
  context.MoveTo(0, 0);
  // 0.0625 is 16/256, which cairo's fixed-point coordinates hold exactly, so the values can be
  // compared for equality.
  context.CurveTo(0, 0.0625, 50, 0.5, 50, 0);
  cairo_path_t* path = cairo_copy_path(cairo);
  ASSERT_EQ(path->num_data, 6);
  // Entries 0 and 1 are the move, 2 is the header of the curve, and 3 and 4 are its handles.
  EXPECT_EQ(path->data[2].header.type, CAIRO_PATH_CURVE_TO);
  EXPECT_EQ(path->data[3].point.y, 0.0625);
  EXPECT_EQ(path->data[4].point.y, 0.5);
  cairo_path_destroy(path);
  cairo_destroy(cairo);
  cairo_surface_destroy(file);
}

TEST(GfxContext2d, IgnoresDashesThatCantBe) {
  // Cairo refuses lengths that are negative or all zero with a lasting error, after which the
  // stroke would leave no mark. The black pixel shows that a solid line was drawn instead.
  const double bad[][2] = {{0, 0}, {-1, 5}, {std::nan(""), 1}};
  for (const auto& lengths : bad) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(10, 10));
    context.SetDash(lengths, 2);
    context.SetColor(0);
    context.SetLineWidth(10);
    context.MoveTo(0, 5);
    context.LineTo(10, 5);
    context.Stroke();
    EXPECT_EQ(PixelAt(context, 5, 5), 0xFF000000u);
  }
}

TEST(GfxContext2d, PaintsRectanglesInPackedAndOtherColours) {
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(10, 10));
  context.FillRect(JOV_Rect<long>{0, 0, 5, 5}, 0x0000FF);
  context.FillRect({5, 0, 10, 5}, 0xFF000000u);
  context.FillRect({0, 5, 5, 10}, JOV_Color(0.0, 1.0, 0.0), 0.5);
  context.FillRoundRect({5, 5, 10, 10}, 0xFFFFFF, 2);
  EXPECT_EQ(PixelAt(context, 4, 4), 0xFFFF0000u);
  EXPECT_EQ(PixelAt(context, 5, 0), 0xFF000000u);
  // Half opaque gives alpha 0x80, and the full green is premultiplied to 0x80 as well.
  EXPECT_EQ(PixelAt(context, 0, 9), 0x80008000u);
  EXPECT_EQ(PixelAt(context, 7, 7), 0xFFFFFFFFu);
  EXPECT_NE(PixelAt(context, 5, 5), 0xFFFFFFFFu);
  context.Clear();
  EXPECT_TRUE(Inked(context).IsEmpty());

  // The first function paints the mask and the second the content. The mask is painted in black,
  // so what counts is its opacity and not its colour.
  context.DrawMasked([&] { context.FillRect({0, 0, 3, 10}, 0); }, [&] { context.Erase(0x0000FF); });
  EXPECT_EQ(Inked(context), JOV_Rect<long>(0, 0, 3, 10));
  EXPECT_EQ(PixelAt(context, 0, 0), 0xFFFF0000u);
}

TEST(GfxContext2d, TakesPicturesAndGivesThemBack) {
  JOV_Image image;
  ASSERT_TRUE(image.Create(10, 10, 32));
  // Each fourth byte, the alpha, is 255: opaque pixels aren't changed by premultiplying, so the
  // bytes can come back exactly.
  for (size_t i = 0; i < image.GetSize(); ++i)
    image.GetData()[i] = i % 4 == 3 ? 255 : uint8_t(i * 7);
  for (const auto type : {JOV_GfxContext2d::kArgb32, JOV_GfxContext2d::kRgb24}) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(10, 10, type));
    context.DrawImage(image, 0, 0);
    const JOV_Image back = context.CreateImage();
    ASSERT_EQ(back.GetSize(), image.GetSize());
    EXPECT_TRUE(std::equal(back.GetData(), back.GetData() + back.GetSize(), image.GetData()));
  }

  // The same parts at both densities, though the pixels of the second go through cairo.
  for (const double scale : {1.0, 2.0}) {
    // The place is counted from the corner of the surface, whatever Translate has set. Parts
    // beyond the surface or the picture are cut off without moving the rest: source columns -5 to
    // 0 don't exist, so the ink of a part placed at 20 starts at 25.
    const struct {
      JOV_Rect<long> source;
      long x, y;
      JOV_Rect<long> drawn;
    } cases[] = {{{0, 0, 10, 10}, 95, 95, {95, 95, 100, 100}},
                 {{0, 0, 10, 10}, -4, -7, {0, 0, 6, 3}},
                 {{8, 8, 50, 50}, 20, 30, {20, 30, 22, 32}},
                 {{-5, 0, 5, 5}, 20, 30, {25, 30, 30, 35}},
                 {{0, 0, 10, 10}, 100, 0, {}}};
    for (const auto& [source, x, y, drawn] : cases) {
      JOV_GfxContext2d context;
      ASSERT_TRUE(context.Create(100, 100, JOV_GfxContext2d::kArgb32, scale));
      context.Translate(50, 50);
      context.DrawImageRect(image, source, x, y);
      const long s = long(scale);
      EXPECT_EQ(Inked(context),
                JOV_Rect<long>(drawn.left * s, drawn.top * s, drawn.right * s, drawn.bottom * s));
    }
  }
}

TEST(GfxContext2d, PremultipliesOnceOnly) {
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(1, 1));
  JOV_Image image;
  const uint8_t pixel[] = {128, 128, 128, 128};
  ASSERT_TRUE(image.Create(1, 1, 32, pixel));
  context.DrawImage(image, 0, 0);
  // 128 * 128 / 255 is 64, or 0x40.
  EXPECT_EQ(PixelAt(context, 0, 0), 0x80404040u);
  ASSERT_TRUE(context.CopyToImage(image));
  // CopyToImage hands over the premultiplied 64, whereas CreateImage divides by the alpha again:
  // 64 * 255 / 128 gives 127, one less than at the start through rounding.
  EXPECT_EQ(image.GetData()[0], 64);
  EXPECT_EQ(context.CreateImage().GetData()[0], 127);
  // The image now holds premultiplied pixels and must be drawn as such; a second multiplication
  // would turn 64 into 32.
  context.DrawImage(image, 0, 0);
  EXPECT_EQ(PixelAt(context, 0, 0), 0x80404040u);
}

TEST(GfxContext2d, CopiesToOtherContexts) {
  JOV_GfxContext2d source, target;
  ASSERT_TRUE(source.Create(10, 10, JOV_GfxContext2d::kArgb32, 2));
  source.FillRect({5, 5, 10, 10}, 0x0000FF);
  ASSERT_TRUE(target.Create(40, 40));
  // The copy keeps its size in units although the source has twice the pixels: 5 to 10 lands at 15
  // to 20 across and 25 to 30 down.
  source.BlitTo(target, 10, 20);
  EXPECT_EQ(Inked(target), JOV_Rect<long>(15, 25, 20, 30));
  target.Clear();
  // Goes to (1, 1), takes from (4, 4) and is 3 by 3. The ink starts at 5 in the source, one unit
  // into the part, and so at 2 in the target.
  source.BlitRectTo(target, 1, 1, 4, 4, 3, 3);
  EXPECT_EQ(Inked(target), JOV_Rect<long>(2, 2, 4, 4));
  target.Clear();
  source.BlitRectToRect({5, 5, 10, 10}, target, {0, 0, 40, 20});
  EXPECT_EQ(Inked(target), JOV_Rect<long>(0, 0, 40, 20));
  EXPECT_EQ(PixelAt(target, 39, 19), 0xFFFF0000u) << "stretched edges stay opaque";
}

TEST(GfxContext2d, PlacesText) {
  const JOV_Rect<long> rect{20, 10, 180, 60};
  const auto draw = [&](int alignment) {
    JOV_GfxContext2d context;
    context.Create(200, 100);
    context.SetFont({"", 30});
    context.DrawText("Hxn", rect, alignment);
    return Inked(context);
  };
  EXPECT_NEAR(double(draw(0).left), 22, 2);
  EXPECT_NEAR(double(draw(2).right), 180, 1);
  EXPECT_NEAR(double(draw(1).left - 20), double(180 - draw(1).right), 1);
  // Without descenders the ink stands on the lower edge of the rectangle.
  EXPECT_EQ(draw(1).bottom, 60);

  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(200, 100));
  context.SetFont({"", 12});
  long width = 0, height = 0;
  context.GetTextExtent("", width, height);
  // Even an empty text measures 1 wide, not 0.
  EXPECT_EQ(width, 1);
  context.DrawTextInRect("one two three four\nfive", {0, 0, 70, 100}, 0);
  const JOV_Rect<long> ink = Inked(context);
  EXPECT_LE(ink.right, 70);
  EXPECT_GT(ink.Height(), 30);
  // The wrapped lines are centred as one block in the height of 100.
  EXPECT_NEAR(double(ink.Center().y), 50, 4);

  // A character that the font lacks comes from another, and broken text harms nothing.
  context.GetTextExtent("A\xE2\x9C\x82\xFF\tB", width, height);
  EXPECT_GT(width, 20);
}

TEST(GfxContext2d, GoesOnAfterTextThatIsTooLarge) {
  // The size that can't be drawn comes first, so that the second round shows text still working
  // after it.
  for (const double size : {1e5, 12.0}) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(100, 100));
    context.SetFont({"", size});
    context.TextOut("Text", 5, 50);
    EXPECT_EQ(Inked(context).IsEmpty(), size > 12);
  }
}

TEST(GfxContext2d, ShowsPicturesLongerThanASurface) {
  JOV_Image image;
  // 40000 is wider than the 32767 a cairo image surface allows, so the picture can't be painted
  // from one surface of its full size.
  ASSERT_TRUE(image.Create(40000, 4, 24));
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(100, 10));
  context.PaintImage(image, {10, 0, 90, 5});
  EXPECT_EQ(Inked(context), JOV_Rect<long>(10, 0, 90, 5));
}

TEST(GfxContext2d, WritesPictures) {
  const struct {
    long width, height;
    JOV_Point<long> size;
  } cases[] = {{480, 240, {240, 120}}, {120, 120, {240, 240}}, {240, 600, {96, 240}}};
  for (const auto& [width, height, size] : cases) {
    JOV_GfxContext2d context;
    ASSERT_TRUE(context.Create(width, height, JOV_GfxContext2d::kRgb24));
    context.Erase(0x123456);
    JOV_ImagePng image;
    ASSERT_TRUE(image.LoadMemory(context.EncodeImage(240, 240)));
    EXPECT_EQ(JOV_Point<long>(image.GetWidth(), image.GetHeight()), size);
    EXPECT_EQ(image.GetPixelPtr(0, 0)[0], 0x56);
  }

  JOV_Path path;
  ASSERT_TRUE(path.SetTempFilePath("context.png", false));
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(2, 2));
  context.SetResolution(300);
  ASSERT_TRUE(context.SaveImage(path));
  JOV_ImagePng image;
  ASSERT_TRUE(image.LoadFile(path));
  // PNG stores whole pixels per metre, so 300 per inch becomes 11811 and reads back as 299.9994;
  // it has to be rounded, not cut off.
  EXPECT_EQ(image.GetResolutionX(), 300);
}

}  // namespace
