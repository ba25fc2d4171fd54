#pragma once

#include <string>
#include <string_view>

#include "imaging/image.h"

class JOV_Path;

struct QV_IMAGE_SAVE_OPTIONS {
  long nQuality = 80;  // 0 to 100
  long nResolutionX = 72;
  long nResolutionY = 72;
};

/// A picture that comes from a JPEG file: 24 bits for each pixel, or 32 and opaque where the file
/// is CMYK. The pixels lie as they are stored and the resolution stays as it is, which is what
/// formats with JPEG data inside them want; photographs come through media_importer.h.
class JOV_ImageJpg : public JOV_Image {
 public:
  /// What the file said besides its pixels.
  struct Details {
    long resolutionX = 0;  // dots per inch; 0 where it says nothing
    long resolutionY = 0;
    int orientation = 1;  // for MakeUpright
    bool cutOff = false;  // the data ended early
    long rows = 0;        // that it had till then; the rest of the picture is grey
  };

  /// False, changing nothing, for what is no JPEG file.
  bool LoadFile(const JOV_Path& path);
  /// Four inks may be asked for as they are stored, for whoever knows what they mean.
  bool LoadMemory(std::string_view data, bool bRawInks = false);
  const Details& GetDetails() const { return m_Details; }
  /// The library's code for why the last of them failed, or 0.
  long GetLastError() const { return m_nLastError; }

  /// Any picture; alpha is dropped. The bytes are empty when that fails.
  static bool SaveFile(const QV_IMAGE_SAVE_OPTIONS& options, const JOV_Image& image,
                       const JOV_Path& path);
  static std::string WriteJpegMemory(const JOV_Image& image, const QV_IMAGE_SAVE_OPTIONS& options);
  static std::string WriteJpegMemory(const JOV_Image& image, long quality) {
    return WriteJpegMemory(image, QV_IMAGE_SAVE_OPTIONS{quality});
  }

 private:
  Details m_Details;
  long m_nLastError = 0;
};

/// The first whole JPEG stream among other bytes; empty when there is none.
std::string_view FindJpegStream(std::string_view data);
