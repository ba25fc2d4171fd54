#pragma once

#include <string>
#include <string_view>

#include "imaging/image.h"

class JOV_Path;

/// A picture that comes from a Windows bitmap file: 24 bits for each pixel, or 32 with straight
/// colours where the file names an alpha channel. The resolution is 0 where the file gives none.
class JOV_ImageBmp : public JOV_Image {
 public:
  /// False, changing nothing, for what is no complete bitmap file.
  bool LoadFile(const JOV_Path& path);
  bool LoadMemory(std::string_view data);

  /// With 24 bits for each pixel; alpha is dropped. The bytes are empty for an empty picture.
  static bool SaveFile(const JOV_Image& image, const JOV_Path& path);
  static std::string WriteBmpMemory(const JOV_Image& image, const JOV_ImagePalette& palette = {});
  /// With one bit: white where red, green or blue is light.
  static bool SaveMonochrome(const JOV_Image& image, const JOV_Path& path);
  static std::string WriteMonochromeMemory(const JOV_Image& image);
};
