#pragma once

#include <string_view>

class JOV_Image;

/// What a camera has noted in a JPEG file.
class JOV_ExifReader {
 public:
  /// Takes the data of an APP1 marker. False when they are no EXIF block.
  bool Open(std::string_view block);

  /// In dots per inch. False unless both are there.
  bool GetResolution(long& x, long& y) const;
  /// 1 to 8; 1 is upright.
  int GetOrientation() const { return m_nOrientation; }

 private:
  long m_nResolutionX = 0;
  long m_nResolutionY = 0;
  int m_nOrientation = 1;
};

/// Turns and mirrors a picture that is stored in one of the eight orientations of EXIF and TIFF.
void MakeUpright(JOV_Image& image, int orientation);
