/*
 * Converts colours between RGB, CMYK, HSV and packed integers. SetRGB and SetCMYK fill both sets
 * of channels, whereas the setters for one channel and SetPacked change RGB alone. In CMYK mode
 * GetPacked, and GetRGB if asked, work out RGB from the inks before they answer; in other modes
 * GetCMYK works out the inks from RGB. HSV is not stored: it becomes RGB on the way in and is
 * computed from RGB on the way out.
 */
#include "foundation/color.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

// NaN fails the comparison and becomes 0.
double Clamp01(double value) { return value > 0 ? std::min(value, 1.0) : 0; }

// Rounds to the nearest level: 0.5 gives 127.5 + 0.5 = 128.
uint32_t ToByte(double value) { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5); }

// What the inks give on white paper, all on or off: bit 3 cyan, 2 magenta, 1 yellow, 0 black.
constexpr double kInkCorners[16][3] = {{1, 1, 1},
                                       {0.1373, 0.1216, 0.1255},
                                       {1, 0.949, 0},
                                       {0.1098, 0.102, 0},
                                       {0.9255, 0, 0.549},
                                       {0.1412, 0, 0},
                                       {0.9294, 0.1098, 0.1412},
                                       {0.1333, 0, 0},
                                       {0, 0.6784, 0.9373},
                                       {0, 0.0588, 0.1412},
                                       {0, 0.651, 0.3137},
                                       {0, 0.0745, 0},
                                       {0.1804, 0.1922, 0.5725},
                                       {0, 0, 0.0078},
                                       {0.2118, 0.2119, 0.2235},
                                       {0, 0, 0}};

}  // namespace

// Channels that a case doesn't set stay 0. The inks stay 0 for every preset, as the mode is RGB.
JOV_Color::JOV_Color(Preset preset) {
  switch (preset) {
    case kWhite:
      fRed = fGreen = fBlue = 1;
      break;
    case kRed:
      fRed = 1;
      break;
    case kGreen:
      fGreen = 1;
      break;
    case kBlue:
      fBlue = 1;
      break;
    case kMidGrey:
      fRed = fGreen = fBlue = 128 / 255.0;
      break;
    case kBlack:
      break;
  }
}

bool JOV_Color::operator==(const JOV_Color& other) const {
  if (nColorMode != other.nColorMode || fAlpha != other.fAlpha) return false;
  // The channels of the other model may be out of date, so they don't count.
  if (nColorMode == kCmyk) {
    return fCyan == other.fCyan && fMagenta == other.fMagenta && fYellow == other.fYellow &&
           fBlack == other.fBlack;
  }
  return fRed == other.fRed && fGreen == other.fGreen && fBlue == other.fBlue;
}

void JOV_Color::SetRed(double value) { fRed = Clamp01(value); }
void JOV_Color::SetGreen(double value) { fGreen = Clamp01(value); }
void JOV_Color::SetBlue(double value) { fBlue = Clamp01(value); }

void JOV_Color::SetRGB(double red, double green, double blue) {
  SetRed(red);
  SetGreen(green);
  SetBlue(blue);
  // Takes the members, which the setters have clamped, rather than the arguments.
  RgbToCmyk(fRed, fGreen, fBlue, fCyan, fMagenta, fYellow, fBlack);
}

void JOV_Color::SetCMYK(double cyan, double magenta, double yellow, double black) {
  fCyan = cyan;
  fMagenta = magenta;
  fYellow = yellow;
  fBlack = black;
  CmykToRgb(cyan, magenta, yellow, black, fRed, fGreen, fBlue);
}

void JOV_Color::SetHSV(double hue, double saturation, double value) {
  double red = 0, green = 0, blue = 0;
  // On values out of range the outputs keep their zeros, which gives black.
  HsvToRgb(hue, saturation, value, red, green, blue);
  SetRGB(red, green, blue);
}

void JOV_Color::SetPacked(uint32_t packed) {
  // 0x000080FF gives red 1, green 128 / 255 and blue 0; the top byte is ignored.
  fRed = (packed & 0xFF) / 255.0;
  fGreen = (packed >> 8 & 0xFF) / 255.0;
  fBlue = (packed >> 16 & 0xFF) / 255.0;
}

void JOV_Color::GetRGB(double& red, double& green, double& blue, bool bDerive) {
  // Stores the derived RGB in the object, which is why this getter isn't const.
  if (bDerive) UpdateRgbFromCmyk();
  red = fRed;
  green = fGreen;
  blue = fBlue;
}

void JOV_Color::GetCMYK(double& cyan, double& magenta, double& yellow, double& black) const {
  if (nColorMode == kCmyk) {
    cyan = fCyan;
    magenta = fMagenta;
    yellow = fYellow;
    black = fBlack;
  } else {
    RgbToCmyk(fRed, fGreen, fBlue, cyan, magenta, yellow, black);
  }
}

bool JOV_Color::GetHSV(double& hue, double& saturation, double& value) const {
  // Given a list, minmax returns copies, so the two names don't refer to a list that is gone.
  const auto [low, high] = std::minmax({fRed, fGreen, fBlue});
  if (!(low >= 0 && high <= 1)) return false;
  const double range = high - low;
  double h = 0;
  if (range > 0) {
    // The largest channel picks the part of the circle: around 0 degrees for red, 120 for green,
    // 240 for blue. With (1, 0, 0.5) h is -0.5, so -30 degrees, which becomes 330.
    if (fRed == high) {
      h = (fGreen - fBlue) / range;
    } else if (fGreen == high) {
      h = 2 + (fBlue - fRed) / range;
    } else {
      h = 4 + (fRed - fGreen) / range;
    }
    h *= 60;
    if (h < 0) h += 360;
  }
  hue = h;
  saturation = high > 0 ? range / high : 0;
  value = high;
  return true;
}

uint32_t JOV_Color::GetPacked() const {
  // Works on a copy, so the stored RGB stays as it is.
  JOV_Color color = *this;
  color.UpdateRgbFromCmyk();
  return 0xFF000000 | ToByte(color.fBlue) << 16 | ToByte(color.fGreen) << 8 | ToByte(color.fRed);
}

void JOV_Color::UpdateRgbFromCmyk() {
  if (nColorMode == kCmyk) CmykToRgb(fCyan, fMagenta, fYellow, fBlack, fRed, fGreen, fBlue);
}

void JOV_Color::CmykToRgb(double cyan, double magenta, double yellow, double black, double& red,
                          double& green, double& blue) {
  const double inks[4] = {cyan, magenta, yellow, black};
  double sum[3] = {};
  // Blends the 16 corners, each weighted by the product of its inks' shares, or of 1 less the
  // share for an ink that is off. Cyan 0.5 alone takes half of white and half of the cyan corner:
  // red 0.5, green 0.8392, blue 0.96865.
  for (int corner = 0; corner < 16; ++corner) {
    double weight = 1;
    for (int ink = 0; ink < 4; ++ink) weight *= corner >> (3 - ink) & 1 ? inks[ink] : 1 - inks[ink];
    for (int channel = 0; channel < 3; ++channel)
      sum[channel] += weight * kInkCorners[corner][channel];
  }
  red = Clamp01(sum[0]);
  green = Clamp01(sum[1]);
  blue = Clamp01(sum[2]);
}

void JOV_Color::RgbToCmyk(double red, double green, double blue, double& cyan, double& magenta,
                          double& yellow, double& black) {
  const double c = 1 - red, m = 1 - green, y = 1 - blue;
  // Black takes the part common to all three inks: (0.5, 0.25, 0) gives black 0.5, then cyan 0,
  // magenta 0.5 and yellow 1. This is plain arithmetic without the ink table, so CmykToRgb doesn't
  // lead back: pure blue returns as (0.1804, 0.1922, 0.5725).
  black = std::min({c, m, y, 1.0});
  const double rest = 1 - black;
  // Full black leaves no rest to divide by.
  cyan = rest == 0 ? 0 : (c - black) / rest;
  magenta = rest == 0 ? 0 : (m - black) / rest;
  yellow = rest == 0 ? 0 : (y - black) / rest;
}

bool JOV_Color::HsvToRgb(double hue, double saturation, double value, double& red, double& green,
                         double& blue) {
  if (!(value >= 0 && value <= 1 && saturation >= 0 && saturation <= 1 && hue >= 0 && hue <= 360))
    return false;
  // 360 would give sector 6, past the end of the table.
  const double turn = hue == 360 ? 0 : hue / 60;
  const int sector = static_cast<int>(turn);
  const double f = turn - sector;
  const double p = value * (1 - saturation);
  const double q = value * (1 - saturation * f);
  const double t = value * (1 - saturation * (1 - f));
  // One row for each 60 degrees. Hue 90 at full saturation and value is sector 1 with f = 0.5, so
  // (0.5, 1, 0).
  const double sectors[6][3] = {{value, t, p}, {q, value, p}, {p, value, t},
                                {p, q, value}, {t, p, value}, {value, p, q}};
  red = sectors[sector][0];
  green = sectors[sector][1];
  blue = sectors[sector][2];
  return true;
}

std::string FormatColorHex(uint32_t packed) {
  // Room for "#", six digits and the closing zero.
  char text[8];
  std::snprintf(text, sizeof text, "#%02x%02x%02x", packed & 0xFF, packed >> 8 & 0xFF,
                packed >> 16 & 0xFF);
  return text;
}

uint32_t AdjustPackedBrightness(uint32_t packed, int percent) {
  // Rounds down, also below zero: 1 percent adds 1, but -1 percent takes away 2.
  const int shift = static_cast<int>(std::floor(percent * 0.01 * 127));
  const auto channel = [&](int bit) {
    return static_cast<uint32_t>(std::clamp(static_cast<int>(packed >> bit & 0xFF) + shift, 0, 255))
           << bit;
  };
  // The top byte comes out as 0xFF whatever it was before.
  return 0xFF000000 | channel(16) | channel(8) | channel(0);
}
