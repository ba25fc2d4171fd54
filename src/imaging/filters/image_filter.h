#pragma once

#include <functional>

#include "imaging/image.h"

/// Pixels to pixels. A filter is its settings and a Convert, and keeps nothing between two runs:
///
///     JOV_ImageFilterBrightness fade;
///     fade.m_nContrast = -20;
///     fade.Apply(image);
///
/// Sources have 8 bits (grey), 24 or 32, with straight colours. What is clear in them stays clear.
class JOV_ImageFilter {
 public:
  virtual ~JOV_ImageFilter() = default;

  /// Filters that make greys keep the depth of a destination that has the source's size already;
  /// any other gets the source's. False, leaving it, for an empty source, for settings that mean
  /// nothing and when it was cancelled. The two may be the same picture.
  bool Convert(const JOV_Image& source, JOV_Image& destination) const;
  bool Apply(JOV_Image& image) const { return Convert(image, image); }

  /// Asked about once in a row of pixels.
  std::function<bool()> m_isCancelled;
  bool IsCancelled() const { return m_isCancelled && m_isCancelled(); }

 protected:
  /// Fills the result, which has the source's size and resolution.
  virtual bool Process(const JOV_Image& source, JOV_Image& result) const = 0;
  virtual bool MakesGreys() const { return false; }
};

/// The mean of red, green and blue for each pixel of a row.
void ReadGreyRow(const JOV_Image& image, long y, uint8_t* greys);
/// One row of the result, with the alpha that the source has there.
void WriteGreyRow(const uint8_t* greys, const JOV_Image& source, long y, JOV_Image& result);

/// Some pixel is more clear than opaque.
bool HasClearPixels(const JOV_Image& image);
/// Gives a 32-bit picture the colours that it shows on white paper. Its alpha stays.
void LayOnWhite(JOV_Image& image);
