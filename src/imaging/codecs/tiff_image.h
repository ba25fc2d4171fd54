#pragma once

#include <string>
#include <string_view>

#include "imaging/image.h"

class JOV_Path;

/// The first picture of a TIFF file: upright, 32 bits for each pixel with straight colours, and
/// with its resolution.
class JOV_ImageTiff : public JOV_Image {
 public:
  /// False, changing nothing, for what is no complete TIFF file.
  bool LoadFile(const JOV_Path& path);
  bool LoadMemory(std::string_view data);

  /// It is whole, but of a kind that can't be read, such as Lab or 16 bits for each ink.
  static bool IsForeignKind(std::string_view data);

  /// Uncompressed, with alpha where the picture has 32 bits, and with its horizontal resolution
  /// both ways. The bytes are empty when that fails.
  static bool SaveFile(const JOV_Image& image, const JOV_Path& path);
  static std::string WriteTiffMemory(const JOV_Image& image);
};
