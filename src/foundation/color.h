#pragma once

#include <cstdint>
#include <string>

/// A colour, held in RGB and in CMYK at once, with the model in which the user gave it.
///
/// In CMYK mode the four inks are the truth and RGB follows from them; in every other mode it is
/// the other way round. Channels run from 0 to 1. Packed colours are 0x00BBGGRR, red in the low
/// byte.
class JOV_Color {
 public:
  enum Mode : int { kCmyk = 0, kRgb = 1, kHsv = 2, kGrey = 3 };
  enum Preset : int { kWhite = 0, kBlack = 1, kRed = 2, kGreen = 3, kBlue = 4, kMidGrey = 5 };

  double fRed = 0;
  double fGreen = 0;
  double fBlue = 0;
  double fCyan = 0;
  double fMagenta = 0;
  double fYellow = 0;
  double fBlack = 0;
  double fAlpha = 1;
  int nColorMode = kRgb;

  JOV_Color() = default;
  JOV_Color(Preset preset);
  explicit JOV_Color(uint32_t packed) { SetPacked(packed); }
  JOV_Color(int red, int green, int blue)
      : fRed(red / 255.0), fGreen(green / 255.0), fBlue(blue / 255.0) {}
  JOV_Color(double red, double green, double blue) : fRed(red), fGreen(green), fBlue(blue) {}

  /// Same mode, same channels of that mode, same alpha.
  bool operator==(const JOV_Color& other) const;

  void SetColorMode(int mode) { nColorMode = mode; }
  void SetRed(double value);
  void SetGreen(double value);
  void SetBlue(double value);
  /// These three set all channels and leave the mode.
  void SetRGB(double red, double green, double blue);
  void SetCMYK(double cyan, double magenta, double yellow, double black);
  /// Hue in degrees. Values out of range give black.
  void SetHSV(double hue, double saturation, double value);
  /// Leaves alpha, CMYK and mode.
  void SetPacked(uint32_t packed);

  void GetRGB(double& red, double& green, double& blue, bool bDerive = true);
  void GetCMYK(double& cyan, double& magenta, double& yellow, double& black) const;
  /// False, leaving the outputs, for channels out of range.
  bool GetHSV(double& hue, double& saturation, double& value) const;
  /// With 0xFF in the top byte.
  uint32_t GetPacked() const;
  double GetLuminance() const { return 0.2126 * fRed + 0.7152 * fGreen + 0.0722 * fBlue; }
  void UpdateRgbFromCmyk();

  static void CmykToRgb(double cyan, double magenta, double yellow, double black, double& red,
                        double& green, double& blue);
  static void RgbToCmyk(double red, double green, double blue, double& cyan, double& magenta,
                        double& yellow, double& black);
  static bool HsvToRgb(double hue, double saturation, double value, double& red, double& green,
                       double& blue);
};

/// "#rrggbb" of a packed colour.
std::string FormatColorHex(uint32_t packed);

/// Brightens (percent above 0) or darkens a packed colour; 100 adds half the range to each channel.
uint32_t AdjustPackedBrightness(uint32_t packed, int percent);
