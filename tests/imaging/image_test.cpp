/*
 * Checks the image class from creation and copying through resizing, turning, blending and masking
 * to premultiplied alpha, and then the conversion of pixels to surface words. Make builds a
 * picture from packed bytes, Letters does so with readable grey values, and All and Text read the
 * bytes back for comparison. Expected values are exact where rounding is part of the contract and
 * loose elsewhere.
 */
#include "imaging/image.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

#include <gtest/gtest.h>

#include "imaging/pixels.h"

namespace {

using Bytes = std::vector<uint8_t>;

JOV_Image Make(long width, long height, int bitsPerPixel, const Bytes& bytes) {
  JOV_Image image;
  EXPECT_TRUE(image.Create(width, height, bitsPerPixel, bytes.data()));
  EXPECT_EQ(image.GetSize(), bytes.size());
  return image;
}

Bytes All(const JOV_Image& image) { return {image.GetData(), image.GetData() + image.GetSize()}; }

/// Grey pixels named by letters, one row after the other.
JOV_Image Letters(long width, long height, const std::string& letters) {
  return Make(width, height, 8, {letters.begin(), letters.end()});
}
std::string Text(const JOV_Image& image) {
  const Bytes bytes = All(image);
  return {bytes.begin(), bytes.end()};
}

TEST(Image, RefusesImpossibleSizes) {
  JOV_Image image;
  EXPECT_EQ(image.GetResolutionX(), 72);
  const long huge = std::numeric_limits<long>::max();
  const struct {
    long width, height;
    int bits;
  } cases[] = {{0, 5, 32}, {5, -1, 32}, {huge, huge, 32}, {1 << 20, 1 << 20, 8}, {5, 5, 16}};
  // Besides zero and negative sides, the cases cover a product that overflows, one of 2^40 bytes,
  // and a depth of 16 bits. A failed Create leaves the image empty, and the calls after the loop
  // must cope with that.
  for (const auto& [width, height, bits] : cases) {
    EXPECT_FALSE(image.Create(width, height, bits)) << width << " x " << height;
    EXPECT_TRUE(image.IsEmpty());
  }
  EXPECT_FALSE(image.Resize(10, 10, true));
  image.FlipHorizontal();
  image.Rotate90(90);
  uint32_t packed = 0;
  EXPECT_FALSE(image.GetPixel(0, 0, packed));
}

TEST(Image, CopiesKeepPixelsOfTheirOwn) {
  JOV_Image image = Make(1, 2, 24, {1, 2, 3, 4, 5, 6});
  image.SetResolution(300, 150);
  JOV_Image copy = image;
  image.Fill(0x00FF8000u);
  // A packed colour holds red in its lowest byte, so 0x00FF8000 is stored as 0, 128, 255.
  EXPECT_EQ(All(image), (Bytes{0, 128, 255, 0, 128, 255}));
  EXPECT_EQ(All(copy), (Bytes{1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(copy.GetResolutionY(), 150);

  ASSERT_TRUE(image.Create32(1, 2, 24, copy.GetData()));
  EXPECT_EQ(All(image), (Bytes{1, 2, 3, 255, 4, 5, 6, 255}));
  uint32_t packed = 0;
  EXPECT_TRUE(image.GetPixel(0, 1, packed));
  EXPECT_EQ(packed, 0xFF060504u);
  EXPECT_FALSE(image.GetPixel(1, 0, packed));
  EXPECT_FALSE(image.GetPixel(0, -1, packed));

  const auto pixels = image.DetachData();
  EXPECT_TRUE(image.IsEmpty());
  // Detaching takes the pixels but not the dimensions, so a height of 2 does not mean there is
  // data. Copying such an image must give an empty one.
  EXPECT_EQ(image.GetHeight(), 2);
  EXPECT_TRUE(JOV_Image(image).IsEmpty());
}

TEST(Image, FitsSizesIntoBoxes) {
  // The tighter side decides, small pictures are enlarged, and no side drops below 1: 1000 by 1 in
  // a box of 10 would be 0.01 high.
  const struct {
    long width, height, boxWidth, boxHeight;
    JOV_Point<long> fitted;
  } cases[] = {{100, 50, 40, 40, {40, 20}},
               {100, 50, 100, 10, {20, 10}},
               {1000, 1, 10, 10, {10, 1}},
               {1, 1000, 10, 10, {1, 10}},
               {2, 2, 6, 9, {6, 6}}};
  for (const auto& [width, height, boxWidth, boxHeight, fitted] : cases)
    EXPECT_EQ(JOV_Image::FitSize(width, height, boxWidth, boxHeight), fitted)
        << width << " x " << height;
}

TEST(Image, Resamples) {
  JOV_Image image = Make(1, 1, 24, {10, 20, 30});
  const uint8_t* before = image.GetData();
  EXPECT_TRUE(image.Resize(1, 1, true));
  // A resize to the same size keeps the very same buffer.
  EXPECT_EQ(image.GetData(), before);
  EXPECT_TRUE(image.Resize(3, 3, false));
  for (long i = 0; i < 9; ++i) EXPECT_EQ(image.GetPixelPtr(i % 3, i / 3)[1], 20);

  // The mean of 1, 2 and 1 parts, or of what there is of them at the edge.
  JOV_Image row = Make(6, 1, 8, {0, 30, 60, 120, 240, 240});
  ASSERT_TRUE(row.Resize(3, 1, false));
  // The centres are pixels 0, 2 and 4: (2 * 0 + 30) / 3 = 10, (30 + 2 * 60 + 120) / 4 = 67.5,
  // rounded to 68, and (120 + 2 * 240 + 240) / 4 = 210.
  EXPECT_EQ(All(row), (Bytes{10, 68, 210}));
  JOV_Image column = Make(1, 6, 8, {0, 30, 60, 120, 240, 240});
  ASSERT_TRUE(column.Resize(1, 3, false));
  EXPECT_EQ(All(column), All(row));

  EXPECT_TRUE(column.ResizeToWidth(10, true));
  EXPECT_EQ(column.GetHeight(), 30);
  EXPECT_TRUE(column.ResizeToHeight(5, false));
  EXPECT_EQ(column.GetWidth(), 10);
}

TEST(Image, HidesTheColourOfTransparentPixelsWhenResampling) {
  JOV_Image image = Make(4, 1, 32, {9, 9, 9, 255, 9, 9, 9, 255, 255, 0, 0, 0, 255, 0, 0, 0});
  JOV_Image smaller;
  ASSERT_TRUE(image.ResizeInto(smaller, 2, 1, false));
  // One opaque pixel with a weight of 1 in 4 gives alpha 255 / 4, rounded to 64. Colours must be
  // weighted by alpha as well, or the invisible 255 would lift red from 9 to about 193.
  EXPECT_EQ(smaller.GetPixelPtr(1, 0)[3], 64);
  EXPECT_NEAR(smaller.GetPixelPtr(1, 0)[0], 9, 2);
  EXPECT_FALSE(smaller.IsPremultiplied());
}

TEST(Image, FlipsAndTurns) {
  const JOV_Image image = Letters(3, 2, "abcdef");
  const struct {
    int angle;
    long width;
    const char* letters;
  } cases[] = {{0, 3, "abcdef"},   {90, 2, "daebfc"},  {-270, 2, "daebfc"}, {180, 3, "fedcba"},
               {-90, 2, "cfbead"}, {270, 2, "cfbead"}, {45, 3, "abcdef"}};
  // Positive angles turn clockwise, and 45 is no quarter turn, so Rotate90 leaves the picture
  // alone.
  for (const auto& [angle, width, letters] : cases) {
    JOV_Image turned = image;
    turned.Rotate90(angle);
    EXPECT_EQ(Text(turned), letters) << angle;
    EXPECT_EQ(turned.GetWidth(), width) << angle;
  }
  JOV_Image flipped = image;
  flipped.FlipHorizontal();
  EXPECT_EQ(Text(flipped), "cbafed");
  flipped.FlipVertical();
  EXPECT_EQ(Text(flipped), "fedcba");

  JOV_Image turned = Letters(3, 3, "abcdefghi");
  turned.Rotate(45);
  // The middle row now holds the old diagonal from the lower left to the upper right corner.
  EXPECT_EQ(Text(turned).substr(3, 3), "gec");
  turned.Rotate(-90);
  EXPECT_EQ(turned.GetPixelPtr(1, 1)[0], 'e');
}

TEST(Image, BlendsAndCopiesWithinItsEdges) {
  JOV_Image canvas = Make(2, 1, 32, {100, 100, 100, 7, 100, 100, 100, 7});
  const JOV_Image ink = Make(1, 1, 32, {200, 0, 0, 128});
  canvas.DrawBlended(ink, {0, 0, 1, 1}, 0);
  EXPECT_EQ(canvas.GetPixelPtr(0, 0)[0], 100);
  canvas.DrawBlended(ink, {0, 0, 1, 1}, 1);
  // Red is 100 + 100 * 128 / 255 = 150 and the others 100 - 100 * 128 / 255 = 49, both rounded
  // down. The canvas keeps its own alpha of 7.
  EXPECT_EQ(All(canvas), (Bytes{150, 49, 49, 7, 100, 100, 100, 7}));
  JOV_Image premultiplied = ink;
  premultiplied.Premultiply();
  canvas.DrawBlended(premultiplied, {1, 0, 5, 3}, 1);
  // Premultiplied ink has already lost a fraction, 200 * 128 / 255 becoming 100, so red ends one
  // lower. The part of the target beyond the canvas is cut off.
  EXPECT_EQ(All(canvas), (Bytes{150, 49, 49, 7, 149, 49, 49, 7}));

  canvas.DrawBlended(Make(1, 1, 24, {9, 9, 9}), {-3, -3, 1, 1}, 1);
  EXPECT_EQ(canvas.GetPixelPtr(0, 0)[0], 9);

  const JOV_Image square = Make(2, 2, 24, {1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4, 4});
  square.Blit(canvas, -1, -1);
  // At -1, -1 only the last pixel of the square lands on the canvas.
  EXPECT_EQ(canvas.GetPixelPtr(0, 0)[2], 4);
  EXPECT_EQ(canvas.GetPixelPtr(1, 0)[2], 49);
  square.Blit(canvas, 5, 5);
}

TEST(Image, MasksWhatIsTransparent) {
  const JOV_Image image = Make(4, 1, 32, {1, 1, 1, 0, 1, 1, 1, 255, 1, 1, 1, 200, 1, 1, 1, 100});
  JOV_Image mask;
  image.MakeAlphaMask(8, mask, nullptr, 120);
  // The mask is 255 minus alpha, and values above the limit become 255: alpha 100 gives 155, which
  // is over 120, while 200 gives 55 and stays. A limit of 255 changes nothing.
  EXPECT_EQ(All(mask), (Bytes{255, 0, 55, 255}));
  const JOV_Rect<long> rect{2, -5, 9, 9};
  image.MakeAlphaMask(24, mask, &rect, 255);
  EXPECT_EQ(All(mask), (Bytes{55, 55, 55, 155, 155, 155}));
  Make(1, 1, 24, {9, 9, 9}).MakeAlphaMask(8, mask, nullptr, 120);
  EXPECT_EQ(All(mask), Bytes{0});
}

TEST(Image, KeepsItsColoursWhenPremultipliedAgainAndAgain) {
  Bytes pixels;
  for (int alpha = 0; alpha < 256; ++alpha)
    for (int color = 0; color < 256; ++color)
      pixels.insert(pixels.end(), {uint8_t(color), uint8_t(255 - color), 255, uint8_t(alpha)});
  JOV_Image image = Make(256, 256, 32, pixels);
  image.Premultiply();
  // The second call must do nothing, or the colours would be darkened twice.
  image.Premultiply();
  uint32_t packed = 0;
  EXPECT_TRUE(image.GetPixel(100, 200, packed));
  EXPECT_NEAR(packed & 0xFF, 100, 1) << "the colour, however it is kept";
  const JOV_Image premultiplied = image;
  for (int alpha = 0; alpha < 256; ++alpha)
    for (int color = 0; color < 256; ++color)
      ASSERT_EQ(image.GetPixelPtr(color, alpha)[0], std::lround(color * alpha / 255.0));
  image.Unpremultiply();
  EXPECT_EQ(image.GetPixelPtr(77, 255)[1], 178);
  // 128 * 128 / 255 is stored as 64, and 64 * 255 / 128 comes back as 127. Multiplied again, 127
  // gives 64 once more, so later rounds lose nothing further. Alpha 0 keeps no colour and yields
  // 0.
  EXPECT_EQ(image.GetPixelPtr(128, 128)[0], 127);
  EXPECT_EQ(image.GetPixelPtr(5, 0)[0], 0);
  image.Premultiply();
  EXPECT_EQ(All(image), All(premultiplied));
}

TEST(Pixels, GoToTheSurfaceAndBack) {
  const uint8_t source[] = {200, 100, 50, 128, 1, 2, 3, 255};
  uint32_t words[2];
  pixels::ToSurface(source, 32, words, 2);
  // Surface words are premultiplied with alpha on top and red next: 200, 100 and 50 at alpha 128
  // become 100, 50 and 25, or 0x64, 0x32 and 0x19.
  EXPECT_EQ(words[0], 0x80643219u);
  EXPECT_EQ(words[1], 0xFF010203u);
  uint8_t back[8];
  pixels::SwapRedAndBlue(words, back, 2);
  // Swapping does not undo the premultiplying, so only the opaque second pixel comes back as it
  // was.
  EXPECT_TRUE(std::equal(back + 4, back + 8, source + 4));
  pixels::ToSurface(source, 24, words, 1);
  EXPECT_EQ(words[0], 0xFFC86432u);
  pixels::ToSurface(source, 8, words, 1);
  EXPECT_EQ(words[0], 0xFFC8C8C8u);
}

}  // namespace
