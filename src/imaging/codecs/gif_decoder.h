#pragma once

#include <string_view>

class JOV_Image;
class JOV_Path;

/// Reads GIF files. The frames of an animation are drawn over each other, in their order.
class JOV_GifDecoder {
 public:
  enum Error : int { kNone = 0, kNoData = 1, kCutOff = 2, kMalformed = 3, kTooLarge = 4 };

  /// Whether the bytes begin like a GIF file.
  static bool Probe(std::string_view data);

  /// To 32 bits for each pixel, with straight colours. False, leaving the picture, for what is no
  /// complete GIF file.
  bool DecodeFile(const JOV_Path& path, JOV_Image& image);
  bool DecodeMemory(std::string_view data, JOV_Image& image);
  Error GetError() const { return m_nError; }

 private:
  Error m_nError = kNone;
};
