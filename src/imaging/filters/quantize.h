#pragma once

#include "imaging/filters/image_filter.h"

/// Reduces a picture of 24 or 32 bits to a palette, which is sorted from dark to light and comes
/// with the result.
class JOV_ImageFilterQuantize2 : public JOV_ImageFilter {
 public:
  JOV_ImageFilterQuantize2() : JOV_ImageFilter(this, "Quantize") {}

  /// The index of pixels that are clear. They have no say in the palette.
  static constexpr uint8_t kClear = 255;

  long m_nColorCount = 5;  // at most; 1 to 255
  bool m_bSmooth = true;   // over 5 x 5 pixels, first
  /// For tracing: noise and the soft edges between two areas get no colours of their own, so a logo
  /// of three colours has three however many are allowed.
  bool m_bFlatColors = false;

  /// 8 bits for each pixel, its index in the palette. Empty where Convert would fail.
  JOV_Image Quantize(const JOV_Image& source) const;

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};
