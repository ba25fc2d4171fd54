#pragma once

#include <bitset>
#include <cstdint>

#include "foundation/rect.h"

/// All that a trace depends on but the picture. Setters answer false, changing nothing, for a value
/// out of range.
struct JOV_TraceBitmapSettings {
  enum Mode : int {
    kBlackWhite = 0,
    kColors = 1,      // a layer for each colour
    kOneColor = 2,    // what is near nColor
    kPointChain = 3,  // one open line around the dark pixels
  };
  enum OffsetJoin : int { kNoOffset, kMitred, kRound, kSquare };

  // Which pixels are traced
  int nMode = kBlackWhite;
  double fThreshold = 0.5;  // what is darker; 0 to 1
  bool bAlphaMask = false;  // what is opaque instead
  uint32_t nColor = 0;      // packed
  double fColorTolerance = 5;
  long nColors = 5;
  bool bSmoothColors = false;
  long nScale = 100;  // the picture is enlarged first, in percent
  bool bHighPass = false;
  long nFilterRadius = 1;
  bool bFilter2 = false;  // a low pass
  long nFilterRadius2 = 1;
  bool bMedian = false;

  // The tracer
  JOV_Rect<long> rcCrop;    // the pixels of the picture that it is given; at first none
  bool bExactMask = false;  // only black counts, not all that is dark
  int nTurnPolicy = 4;      // where pixels touch at a corner, the rarer colour is joined
  long nTurdSize = 2;       // specks of up to so many pixels are dropped
  double fAlphaMax = 1;     // the higher, the fewer corners
  bool bOptiCurve = true;   // curves are joined, as far as the tolerance allows
  double fOptTolerance = 0.2;
  double fResolution = 72;  // at 72 a pixel becomes one unit
  long nRemoveDoubleLines = 0;
  bool bStackLayers = true;    // a layer goes on below the darker ones, which leaves no gaps
  bool bDropLastColor = true;  // the lightest of several layers is taken for the paper
  std::bitset<256> abColorEnabled = std::bitset<256>().set();  // by the place in the palette
  bool bWriteSvg = false;  // the result also goes to the file that the tracer is given

  // What is made of the outlines
  bool bNormalizePaths = false;  // only the outer ones stay
  bool bBreakApart = false;
  int nOffsetJoin = kNoOffset;  // a contour takes their place
  double fOffset = 0.1;         // inches
  double fMiterLimit = 1;
  bool bOffsetInward = false;
  bool bKeepImage = false;  // beside them, for print and cut

  // The window's preview
  long nImageFade = 50;         // percent that are seen of the picture
  bool bPreviewOption = false;  // it shows the nodes

  void ResetColorFlags() { abColorEnabled.set(); }
  bool SetFilterRadius(long n) { return Take(nFilterRadius, n, 0, 30); }
  bool SetFilterRadius2(long n) { return Take(nFilterRadius2, n, 0, 30); }
  bool SetTurdSize(long n) { return Take(nTurdSize, n, 0, 100); }
  bool SetColors(long n) { return Take(nColors, n, 2, 255); }
  long GetThreshold255() const { return ToSteps(fThreshold, 255); }
  bool SetThreshold255(long n) { return TakeSteps(fThreshold, n, 255); }
  /// These are in percent.
  long GetCornerSmoothness() const { return ToSteps(fAlphaMax / kSmoothest, 100); }
  bool SetCornerSmoothness(long n) { return TakeSteps(fAlphaMax, n, 100, kSmoothest); }
  long GetOptTolerancePercent() const { return ToSteps(fOptTolerance, 100); }
  bool SetOptTolerancePercent(long n) { return TakeSteps(fOptTolerance, n, 100); }

 private:
  static constexpr double kSmoothest = 1.333;

  static bool Take(long& member, long n, long least, long most) {
    if (n >= least && n <= most) member = n;
    return n >= least && n <= most;
  }
  static long ToSteps(double part, long steps) {
    return std::clamp(std::lround(part * double(steps)), 0L, steps);
  }
  static bool TakeSteps(double& member, long n, long steps, double whole = 1) {
    if (n >= 0 && n <= steps) member = double(n) / double(steps) * whole;
    return n >= 0 && n <= steps;
  }
};
