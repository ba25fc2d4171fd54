#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

/// Converts 8-bit pixels between grey, RGB and CMYK: by an ICC profile where there is one, else by
/// a formula. One for each picture that is decoded.
class JOV_IccTransform {
 public:
  enum Kind : int {
    kGrey = 0,
    kRgb = 1,
    kCmyk = 2,
    kCmykInks = 3,  // never by a profile: as JOV_Color mixes the inks
  };

  JOV_IccTransform() = default;
  ~JOV_IccTransform() { Release(); }
  JOV_IccTransform(const JOV_IccTransform&) = delete;
  JOV_IccTransform& operator=(const JOV_IccTransform&) = delete;
  void Release();

  /// False for what is no profile. Without a destination profile the result is sRGB.
  bool OpenSourceProfile(std::string_view profile);
  bool OpenDestinationProfile(std::string_view profile);

  /// Without a source profile that fits, only CMYK can be converted, and only to RGB.
  bool CreateTransform(Kind from, Kind to);
  bool Transform(const uint8_t* input, uint8_t* output, size_t pixels) const;

 private:
  void* m_pSource = nullptr;
  void* m_pDestination = nullptr;
  void* m_pTransform = nullptr;
  void (*m_pFormula)(const uint8_t* input, uint8_t* output) = nullptr;
};
