/*
 * Runs the filters, the colour quantizer and the convolution helpers on small pictures made from
 * byte lists or repeatable noise, and compares the results with known bytes, with bounds or with a
 * slow calculation written out in the test. Picture builds an image, Noise fills one through it,
 * and Filtered converts a copy and returns its bytes. Many tests keep one filter object and change
 * its fields between runs, so the order of statements matters.
 */
#include <numeric>
#include <random>

#include <gmock/gmock.h>

#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "imaging/filters/convolution.h"
#include "imaging/filters/dither.h"
#include "imaging/filters/quantize.h"
#include "imaging/filters/smoothing.h"
#include "imaging/filters/tone.h"

namespace {

using Bytes = std::vector<uint8_t>;
using Dither = JOV_ImageFilterDitherBase;

// The height follows from the byte count, so rows are packed without padding: 6 bytes at width 2
// and 24 bits give 6 / 2 / 3 = 1 row.
JOV_Image Picture(long width, int bits, const Bytes& bytes) {
  JOV_Image image;
  image.Create(width, long(bytes.size()) / width / (bits / 8), bits, bytes.data());
  return image;
}

// The default seed makes a given size and depth yield the same bytes in every call.
JOV_Image Noise(long width, long height, int bits) {
  std::minstd_rand random;
  Bytes bytes(size_t(width * height * bits / 8));
  for (uint8_t& byte : bytes) byte = uint8_t(random() >> 8);
  return Picture(width, bits, bytes);
}

// The image comes by value and is both source and target, so the caller's picture can be filtered
// again with other settings.
Bytes Filtered(const JOV_ImageFilter& filter, JOV_Image image) {
  EXPECT_TRUE(filter.Convert(image, image));
  return {image.GetData(), image.GetData() + image.GetSize()};
}

TEST(Filters, EachMethodHasItsGreyAndKeepsAlpha) {
  JOV_ImageFilterGrayscale filter;
  // The greys follow the method numbers: mean 103, largest 200, smallest 10, the middle of those
  // two 105, weighted brightness 131, then red, green and blue alone.
  for (const uint8_t grey : Bytes{103, 200, 10, 105, 131, 10, 200, 101}) {
    EXPECT_EQ(Filtered(filter, Picture(2, 32, {10, 200, 101, 7, 255, 255, 255, 255})),
              (Bytes{grey, grey, grey, 7, 255, 255, 255, 255}));
    ++filter.m_nMethod;
  }
  // The loop has moved the method past the eighth one, which Convert must refuse.
  JOV_Image image = Noise(2, 2, 24);
  EXPECT_FALSE(filter.Convert(image, image));
  filter.m_nMethod = 0;
  // Three levels lie 255 / 2 = 127 apart, so white ends at 254. The inputs 63 and 64 fall on
  // either side of the first boundary.
  filter.m_nLevels = 3;
  EXPECT_EQ(Filtered(filter, Picture(4, 8, {63, 64, 190, 255})), (Bytes{0, 127, 127, 254}));
}

TEST(Filters, DitheringKeepsTheMeanGrey) {
  JOV_ImageFilterBlackWhite filter;
  EXPECT_EQ(Filtered(filter, Picture(2, 8, {127, 128})), (Bytes{0, 255}));
  // Black and white dots must average to the grey they replace. The side of 120 divides by 2, 4
  // and 8, so ordered patterns fit a whole number of times.
  const auto expectMeans = [&filter](double tolerance) {
    for (const uint8_t grey : Bytes{0, 30, 64, 128, 191, 230, 255}) {
      const Bytes dots = Filtered(filter, Picture(120, 8, Bytes(120 * 120, grey)));
      EXPECT_NEAR(std::accumulate(dots.begin(), dots.end(), 0.) / double(dots.size()), grey,
                  tolerance)
          << filter.m_nDitherType << " " << filter.m_nPattern << " " << filter.m_nPatternSize;
    }
  };
  for (const int type : {Dither::kFloyd, Dither::kJarvis, Dither::kStucki}) {
    filter.m_nDitherType = type;
    expectMeans(3);
  }
  filter.m_nDitherType = Dither::kOrdered;
  for (filter.m_nPattern = 0; filter.m_nPattern < 4; ++filter.m_nPattern)
    for (const long size : {2, 4, 8}) {
      filter.m_nPatternSize = size;
      // A pattern of n by n thresholds shows steps of 255 / (n * n), about 64, 16 and 4 here, so a
      // smaller pattern needs a wider tolerance.
      expectMeans(size == 2 ? 32 : size == 4 ? 16 : 9);
    }
  // The loop counted with the field itself and left it at 4, so a pattern must be set again.
  filter.m_nPattern = Dither::kBayer;
  filter.m_nPatternSize = 2;
  EXPECT_EQ(Filtered(filter, Picture(2, 8, Bytes(4, 128))), (Bytes{255, 0, 0, 255}));
}

TEST(Filters, TheHalftoneMakesDotsInBothModesAndKnowsNoOther) {
  JOV_ImageFilterHalftone filter;
  JOV_Image grey = Picture(64, 8, Bytes(64 * 64, 64));
  for (filter.m_nMode = 0; filter.m_nMode < 2; ++filter.m_nMode) {
    const Bytes dots = Filtered(filter, grey);
    // A grey of 64 is about a quarter of 255, hence white for a quarter of the 4096 pixels.
    EXPECT_NEAR(std::ranges::count(dots, 255), 1024, 40);
    EXPECT_NEAR(std::ranges::count(dots, 0), 3072, 40);
  }
  EXPECT_FALSE(filter.Convert(grey, grey));
}

TEST(Filters, BrightnessAndClosestColour) {
  JOV_ImageFilterBrightness tone;
  EXPECT_EQ(Filtered(tone, Picture(1, 24, {0, 99, 255})), (Bytes{0, 99, 255}));
  tone.m_nBrightness = -90, tone.m_nContrast = -20, tone.m_nAmount = 255;
  EXPECT_EQ(Filtered(tone, Picture(1, 32, {255, 255, 0, 200})), (Bytes{71, 71, 0, 200}));

  JOV_ImageFilterClosestColor closest;
  closest.m_nColor = 0x0000FF, closest.m_nThreshold = 5;
  JOV_Image mask = Picture(4, 8, Bytes(4));
  // Near colours give 0 and others 255. Green may be off by 8 but not by 9, while blue may be off
  // by 40, so the channels weigh differently. The last pixel is pure red, but with alpha 0 it does
  // not match.
  ASSERT_TRUE(closest.Convert(
      Picture(4, 32, {255, 8, 0, 255, 255, 9, 0, 255, 255, 0, 40, 255, 255, 0, 0, 0}), mask));
  EXPECT_EQ(Bytes(mask.GetData(), mask.GetData() + 4), (Bytes{0, 255, 0, 255}));
}

TEST(Filters, BlurAndMedianAgreeWithTheirDefinitions) {
  for (const long width : {1, 3, 17}) {
    const JOV_Image image = Noise(width, 9, 8);
    const auto at = [&](long x, long y) {
      return *image.GetPixelPtr(std::clamp(x, 0L, width - 1), std::clamp(y, 0L, 8L));
    };
    Bytes blurred, medians;
    for (long y = 0; y < 9; ++y)
      for (long x = 0; x < width; ++x) {
        Bytes window;
        long sum = 0;
        for (long v = -2; v <= 2; ++v) {
          // The weights 1, 2, 3, 2, 1 add up to 9. The row is rounded down before the column pass,
          // as in the blur; a single division by 81 could give other bytes.
          long row = 0;
          for (long u = -2; u <= 2; ++u)
            row += (3 - std::abs(u)) * window.emplace_back(at(x + u, y + v));
          sum += (3 - std::abs(v)) * (row / 9);
        }
        std::ranges::sort(window);
        blurred.push_back(uint8_t(sum / 9));
        medians.push_back(window[12]);
      }
    JOV_ImageFilterGaussianBlur blur;
    blur.m_fRadius = 2;
    EXPECT_EQ(Filtered(blur, image), blurred);
    EXPECT_EQ(Filtered(JOV_ImageFilterMedian2(), image), medians);
  }
}

TEST(Filters, TheHighPassDoesNotInvertTheStrongestEdges) {
  Bytes bytes(41 * 41, 255);
  bytes[bytes.size() / 2] = 0;
  const Bytes passed = Filtered(JOV_ImageFilterHighPass(), Picture(41, 8, bytes));
  // The dot differs most from its surroundings and must stop at 0 instead of wrapping round to a
  // bright value.
  EXPECT_EQ(passed[bytes.size() / 2], 0);
  EXPECT_NEAR(passed[41 * 10 + 10], 130, 4);
}

TEST(Quantize, FewColoursComeBackExactlyAndManyAreNeverMoreThanAskedFor) {
  JOV_ImageFilterQuantize2 filter;
  filter.m_bSmooth = false;
  const Bytes six{255, 0, 0, 0, 255, 0, 0, 0, 255, 255, 255, 0, 0, 255, 255, 255, 0, 255};
  EXPECT_EQ(filter.Quantize(Picture(6, 24, six)).GetPalette().size(), 5);
  filter.m_nColorCount = 6;
  EXPECT_EQ(Filtered(filter, Picture(6, 24, six)), six);
  filter.m_nColorCount = 1;
  EXPECT_EQ(Filtered(filter, Picture(2, 24, {10, 20, 30, 20, 40, 61})),
            (Bytes{15, 30, 45, 15, 30, 45}));

  for (const bool flat : {false, true})
    for (const long count : {2, 7, 255}) {
      // The inner assignment sets one flag and its negation the other, so just one of the two is
      // on.
      filter.m_bSmooth = !(filter.m_bFlatColors = flat);
      filter.m_nColorCount = count;
      const JOV_Image indexed = filter.Quantize(Noise(40, 30, 24));
      EXPECT_EQ(indexed.GetPalette().size(), count);
      EXPECT_LT(*std::max_element(indexed.GetData(), indexed.GetData() + 1200), count);
    }
  filter.m_nColorCount = 0;
  EXPECT_TRUE(filter.Quantize(Noise(4, 4, 24)).IsEmpty());
}

TEST(Quantize, FlatColoursStayApartWhereSoftSlopesOfThemAreOne) {
  const auto countColors = [](auto getColor) {
    constexpr long kSide = 80;
    Bytes bytes;
    for (long i = 0; i < kSide * kSide; ++i)
      for (const uint8_t channel : getColor(double(i % kSide) / kSide)) bytes.push_back(channel);
    JOV_ImageFilterQuantize2 filter;
    filter.m_bSmooth = false;
    filter.m_bFlatColors = true;
    return filter.Quantize(Picture(kSide, 24, bytes)).GetPalette().size();
  };
  const Bytes kColors[] = {{30, 136, 229}, {33, 150, 243}, {238, 238, 238}, {255, 255, 255}};
  EXPECT_EQ(countColors([&](double x) { return kColors[size_t(x * 4)]; }), 4);
  // This slope climbs from 238 to 254, about as far as the two light bands above are apart, but
  // without an edge between them.
  EXPECT_EQ(countColors([](double x) { return Bytes(3, uint8_t(238 + 17 * x)); }), 1);
}

TEST(Quantize, AThinLineGetsNoRimOfAnotherColour) {
  const Bytes white{255, 255, 255}, yellow{255, 220, 0}, brown{140, 80, 20}, black{0, 0, 0};
  Bytes row;
  const auto add = [&row](const Bytes& color, int count) {
    while (count--) row.insert(row.end(), color.begin(), color.end());
  };
  // The pixel after the black one is halfway between black and yellow, yet its nearest colour is
  // brown, only 12, 30 and 20 away in the channels. Choosing by distance alone would draw a brown
  // rim.
  add(brown, 20), add(white, 20), add(black, 1), add({128, 110, 0}, 1), add(yellow, 20);
  Bytes bytes;
  for (int y = 0; y < 40; ++y) bytes.insert(bytes.end(), row.begin(), row.end());
  JOV_ImageFilterQuantize2 filter;
  filter.m_bSmooth = false;
  filter.m_bFlatColors = true;
  const Bytes result = Filtered(filter, Picture(62, 24, bytes));
  const auto at = [&](size_t x) {
    return Bytes(&result[3 * (62 * 20 + x)], &result[3 * (62 * 20 + x + 1)]);
  };
  EXPECT_EQ(at(5), brown);
  EXPECT_EQ(at(40), black);
  EXPECT_TRUE(at(41) == black || at(41) == yellow);
}

TEST(Quantize, ASoftLineIsNotFrayed) {
  constexpr long kSide = 80;
  Bytes bytes;
  for (long y = 0; y < kSide; ++y)
    for (long x = 0; x < kSide; ++x) {
      const double distance = (double(x) - 45 - double(y) / 9) / 2;
      const double grey = x < 10 ? 0 : x < 25 ? 130 : 255 - 220 * std::exp(-distance * distance);
      bytes.insert(bytes.end(), 3, uint8_t(grey));
    }
  JOV_ImageFilterQuantize2 filter;
  filter.m_bSmooth = false;
  filter.m_bFlatColors = true;
  const JOV_Image indexed = filter.Quantize(Picture(kSide, 24, bytes));
  // Counts index changes between vertical neighbours. The line moves one column in nine rows, so a
  // smooth edge steps about 79 / 9, or nearly 9, times; ragged edges would step far more often.
  size_t steps = 0;
  for (long y = 1; y < kSide; ++y)
    for (long x = 30; x < kSide; ++x)
      steps += *indexed.GetPixelPtr(x, y) != *indexed.GetPixelPtr(x, y - 1);
  EXPECT_LT(steps, 50);
}

TEST(Filters, ACancelledOneLeavesThePicture) {
  JOV_ImageFilterBlackWhite filter;
  // The threshold would turn 90 into 0, so the kept 90 shows that cancelling leaves even a picture
  // converted in place untouched.
  filter.m_Cancel = Cancel([] { return true; });
  JOV_Image image = Picture(1, 8, {90});
  EXPECT_FALSE(filter.Convert(image, image));
  EXPECT_EQ(*image.GetData(), 90);
}

TEST(Filters, TellOfChangesAndKeepTheirParametersInClonesAndXml) {
  JOV_ImageFilterBrightness fade;
  fade.m_nAmount = 255;
  int changes = 0;
  // The handler changes the filter during the event. The inner SetContrast takes effect without
  // raising another event, and setting the brightness to its present 0 raises none.
  fade.m_evChanged.Attach([&](JOV_ImageFilter* filter) {
    changes += filter == &fade;
    fade.SetContrast(-20);
  });
  fade.SetBrightness(0);
  fade.SetBrightness(-90);
  EXPECT_EQ(changes, 1);

  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  const auto clone = fade.Clone();
  clone->WriteXml(writer);
  EXPECT_EQ(writer.GetText(),
            "<filter name=\"Brightness/Contrast\" brightness=\"-90\" contrast=\"-20\" />\n");
  // The clone does not take the amount along, and the XML does not hold it either.
  EXPECT_EQ(dynamic_cast<JOV_ImageFilterBrightness&>(*clone).m_nAmount, 127);

  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory("<filter name='other' contrast='500'/>"));
  // Reading ignores the foreign name, keeps the brightness that the node lacks, limits 500 to 100
  // and raises no event.
  fade.ReadXml(reader.GetRootNode());
  EXPECT_EQ(std::tuple(fade.m_nBrightness, fade.m_nContrast, changes), std::tuple(-90, 100, 1));
}

TEST(Filters, SomeHaveAPlainerWayInPlace) {
  const auto applied = [](const JOV_ImageFilter& filter) {
    JOV_Image image = Picture(2, 24, {90, 180, 30, 100, 101, 102});
    EXPECT_TRUE(filter.Apply(image));
    return Bytes(image.GetData(), image.GetData() + image.GetSize());
  };
  EXPECT_EQ(applied(JOV_ImageFilterGrayscale()), Bytes({116, 116, 116, 100, 100, 100}));
  EXPECT_EQ(applied(JOV_ImageFilterClosestColor()), Bytes({0, 0, 0, 255, 255, 255}));
  JOV_ImageFilterBlackWhite dithering;
  dithering.m_nDitherType = Dither::kFloyd;
  // Apply only thresholds here, whatever the dither type. Going by the greys above, diffusion
  // would pass on 116 * 7 / 16 = 50 and lift the second pixel from 100 to 150, which is white.
  EXPECT_EQ(applied(dithering), Bytes(6, 0));
}

TEST(Convolution, WithItsKernelGivesWhatSharpeningDoes) {
  const int side = GaussianKernelWidth(1.2, 9);
  ASSERT_EQ(side, 5);
  EXPECT_EQ(GaussianKernelWidth(0, 1), 7);
  std::vector<double> kernel;
  for (int y = -2; y <= 2; ++y)
    for (int x = -2; x <= 2; ++x) kernel.push_back(std::exp(-x * x - y * y));
  // The sum, about 3.14, still includes the old centre of 1, so the new weights total about -4.14.
  // Divided by that, the centre of -6.28 becomes 1.52 and its neighbours turn negative, which
  // sharpens.
  kernel[12] = -2 * std::accumulate(kernel.begin(), kernel.end(), 0.);

  JOV_Image image = Noise(9, 7, 24), narrow = Noise(3, 7, 24);
  const Bytes sharp = Filtered(JOV_ImageFilterSharpen(), image);
  // An even width is refused, and so is a picture narrower than the kernel. The first refusal must
  // leave the image as it is, because the real run below starts from it.
  EXPECT_FALSE(ConvolveImage(image, 4, std::span(kernel).first(16)));
  EXPECT_FALSE(ConvolveImage(narrow, side, kernel));
  ASSERT_TRUE(ConvolveImage(image, side, kernel));
  for (size_t i = 0; i < sharp.size(); ++i) ASSERT_NEAR(image.GetData()[i], sharp[i], 1) << i;

  // Columns -1 to 2 of row -3 lie partly or wholly outside, and such places repeat the nearest
  // edge pixel.
  const auto cells = ReadPixelBlock(Picture(2, 24, {1, 5, 9, 4, 5, 6}), -1, -3, 4, 1);
  EXPECT_EQ(cells, std::vector<PixelCell>(
                       {{1, 5, 9, 255}, {1, 5, 9, 255}, {4, 5, 6, 255}, {4, 5, 6, 255}}));
  EXPECT_EQ(std::tuple(CompareRed(cells[0], cells[3]), CompareGreen(cells[0], cells[3]),
                       CompareBlue(cells[0], cells[3])),
            std::tuple(-3, 0, 3));
}

}  // namespace
