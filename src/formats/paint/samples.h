#pragma once

#include "formats/paint/color_space.h"
#include "imaging/image.h"

namespace paint {

/// How the samples of a picture lie in its data: rows from the first on, each begun at a byte.
struct SampleFormat {
  long width = 0;
  long height = 0;
  int bits = 8;
  SharedColorSpace space;
  Numbers decode;    // what the least and the greatest sample of each component mean
  Numbers colorKey;  // samples within these pairs of limits are transparent

  /// From the keys that the dictionaries of both formats have.
  static SampleFormat Read(const Value& dictionary, SharedColorSpace space);
  /// A picture of this kind and size can be made.
  bool IsValid() const;
  size_t GetRowBytes(size_t components) const { return (width * components * bits + 7) / 8; }
};

/// The rows that the data has of a picture, from the first on.
struct Rows {
  JOV_Image image;
  long height = 0;  // with those that are missing
  bool isWhole = true;

  /// Of the picture's height.
  double GetShare() const { return image.IsEmpty() ? 1 : double(image.GetHeight()) / height; }
};

/// There is one plane with all components, or one for each.
Rows DecodeSamples(const SampleFormat& format, std::span<const std::string> planes);
/// The data tells the size; what its samples mean, the format does.
Rows DecodeJpeg(const SampleFormat& format, std::string_view data);

/// Makes a picture as opaque as the mask is light, or with `bInverted` dark, as far as there is
/// one. It gets the mask's size where that is the finer one.
void ApplyMask(Rows& picture, const Rows& mask, bool bInverted);

/// One colour, seen where the stencil is black.
Rows PaintThroughStencil(const Rows& stencil, Rgb color);

}  // namespace paint
