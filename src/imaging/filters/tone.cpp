/*
 * Changes pixels one by one, without regard to their neighbours. Brightness and contrast become
 * one table of 256 values that is applied to the colour bytes. The closest colour filter has two
 * ways to work: Process measures the distance to m_nColor, while Apply hands the threshold to a
 * black and white filter and leaves the colour out.
 */
#include "imaging/filters/tone.h"

#include "imaging/filters/dither.h"

namespace {

using Parameter = JOV_ImageFilter::Parameter;
using Member = long JOV_ImageFilter::*;

enum ToneTexts : unsigned {
  kBrightnessText = 123400,
  kContrastText = 123401,
  kThresholdText = 123402,
};

}  // namespace

std::span<const Parameter> JOV_ImageFilterBrightness::GetParameters() const {
  // Static, because the span that is returned points into it. The cast makes a member of this
  // class look like one of the base, so it may be used on a filter of this class only.
  static constexpr Parameter kParameters[] = {
      {"brightness", kBrightnessText, Member(&JOV_ImageFilterBrightness::m_nBrightness), -100, 100},
      {"contrast", kContrastText, Member(&JOV_ImageFilterBrightness::m_nContrast), -100, 100}};
  return kParameters;
}

std::span<const Parameter> JOV_ImageFilterClosestColor::GetParameters() const {
  static constexpr Parameter kParameters[] = {
      {"threshold", kThresholdText, Member(&JOV_ImageFilterClosestColor::m_nThreshold), 0, 255}};
  return kParameters;
}

bool JOV_ImageFilterClosestColor::Apply(JOV_Image& image) const {
  JOV_ImageFilterBlackWhite byTone;
  byTone.m_nThreshold = m_nThreshold;
  return byTone.Apply(image);
}

bool JOV_ImageFilterBrightness::Process(const JOV_Image& source, JOV_Image& result) const {
  const auto amount = double(m_nAmount);
  const double offset = std::floor(double(m_nBrightness) * amount / 100);
  // With an amount of 127, a contrast of 50 and no brightness, 200 becomes floor(73 * 1.5) + 127 =
  // 236. A contrast of -100 turns everything into 127.
  uint8_t table[256];
  for (int value = 0; value < 256; ++value)
    table[value] = uint8_t(
        std::clamp(std::floor((value + offset - amount) * double(m_nContrast + 100) / 100) + amount,
                   0., 255.));

  const size_t size = source.GetRowBytes();
  for (long y = 0; y < source.GetHeight() && !IsCancelled(); ++y) {
    const uint8_t* from = source.GetPixelPtr(0, y);
    uint8_t* to = result.GetPixelPtr(0, y);
    for (size_t i = 0; i < size; ++i) to[i] = table[from[i]];
    // The table ran over alpha as well, so alpha is put back.
    if (source.GetBitsPerPixel() == 32)
      for (size_t i = 3; i < size; i += 4) to[i] = from[i];
  }
  return true;
}

bool JOV_ImageFilterClosestColor::Process(const JOV_Image& source, JOV_Image& result) const {
  constexpr double kWeights[] = {0.299, 0.587, 0.114};
  double squares[3][256];
  for (int c = 0; c < 3; ++c)
    for (int value = 0; value < 256; ++value)
      squares[c][value] = std::pow(kWeights[c] * (value - int(m_nColor >> 8 * c & 0xFF)), 2);

  // Squares are compared, which saves the root. Black and white are about 170 apart by these
  // weights, so from 171 on every opaque pixel is near.
  const double limit = std::pow(double(m_nThreshold), 2);
  // With one byte for each pixel, `next` is 0 and the grey serves as all three colours.
  const int bytes = source.GetBytesPerPixel(), next = bytes == 1 ? 0 : 1;
  std::vector<uint8_t> greys(size_t(source.GetWidth()));
  for (long y = 0; y < source.GetHeight() && !IsCancelled(); ++y) {
    const uint8_t* pixel = source.GetPixelPtr(0, y);
    for (uint8_t& grey : greys) {
      const bool near =
          squares[0][pixel[0]] + squares[1][pixel[next]] + squares[2][pixel[2 * next]] <= limit;
      grey = near && (bytes < 4 || pixel[3] >= 128) ? 0 : 255;
      pixel += bytes;
    }
    WriteGreyRow(greys.data(), source, y, result);
  }
  return true;
}
