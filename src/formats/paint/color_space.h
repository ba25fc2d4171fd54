#pragma once

#include "formats/paint/value.h"

namespace paint {

/// Red, green and blue from 0 to 1.
struct Rgb {
  double red = 0, green = 0, blue = 0;
};

/// Says what colour some numbers mean. Every family ends in RGB here.
struct ColorSpace {
  enum Family { kGray, kRgb, kCmyk, kLab, kProfile, kIndexed, kInks, kPattern };

  Family family = kGray;
  /// Of a pattern: those of the colour that a pattern without its own is painted in.
  size_t components = 1;
  /// Gets exactly `components` numbers.
  std::function<Rgb(std::span<const double>)> convert;
  /// What the samples of a picture run over, unless the picture says it; two for each component.
  Numbers ranges;
  /// The ink "None", which leaves no mark.
  bool isInvisible = false;

  /// Missing components count as 0.
  Rgb ToRgb(std::span<const double> color) const;
  /// The colour that choosing the space chooses.
  Numbers GetFirstColor() const;
};

using SharedColorSpace = std::shared_ptr<const ColorSpace>;

/// Grey, RGB or CMYK for 1, 3 or 4 components; else null.
SharedColorSpace GetDeviceColorSpace(size_t components);

/// From a name or an array; null when it can't be read. `resolve` looks up other names.
SharedColorSpace ReadColorSpace(const Value& value,
                                const std::function<Value(const std::string&)>& resolve = {});

}  // namespace paint
