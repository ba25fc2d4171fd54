#pragma once

#include <string>
#include <string_view>

#include "foundation/files/path.h"
#include "imaging/image.h"

/// A picture that comes from a PNG file. It has 24 bits for each pixel, or 32 with premultiplied
/// colours where the file has transparency; the flag tells which it was.
class JOV_ImagePng : public JOV_Image {
 public:
  /// False, changing nothing, for what is no complete PNG file. 32 as wanted depth asks for an
  /// alpha byte in any case.
  bool LoadFile(const JOV_Path& path, int wantedBitsPerPixel = 0);
  bool LoadMemory(std::string_view data, int wantedBitsPerPixel = 0);
  /// The same, but the colours stay straight, as they are in the file.
  bool LoadStraight(std::string_view data, int wantedBitsPerPixel = 0);

  /// 0 outside the picture, and everywhere in a picture without transparency.
  uint8_t GetAlphaAt(long x, long y) const;

  bool SaveFile(const JOV_Path& path) const { return WritePngFile(*this, path); }

  /// Red, green and blue of each pixel and nothing else, to look at in a search for faults.
  bool WriteRawRgb(const JOV_Path& path) const;

  /// Any picture, indexed where it has a palette; without its resolution.
  static bool WritePngFile(const JOV_Image& image, const JOV_Path& path);
  /// The bytes of the file, with the resolution; empty when that fails.
  static std::string WritePngMemory(const JOV_Image& image);
};
