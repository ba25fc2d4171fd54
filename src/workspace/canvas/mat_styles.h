#pragma once

#include <cstdint>
#include <string>

class CurrentCutter;

/// How the carrier mat of a brand of machines looks. Colours are packed.
struct JOV_VektMatStyle {
  struct Colors {
    uint32_t body, inner, minor, major, tick, brandText, number;
  };
  /// What shows the direction of the feed.
  enum Arrow { kNoArrow, kTriangle, kBlock, kTwoSmall, kTwoWide };

  Colors colors;
  Arrow nArrow = kTriangle;
  uint32_t arrowColor = 0;
  double fMarkerSize = 15;  // of the triangle at the origin, pixels at a zoom of 1; 0: arrowheads
  uint32_t markerColor = 0;
  double fRadius = 10;
  bool bShowsMaterial = false;
  std::string sBrand;
};

/// Without a cutter, the plain mat.
JOV_VektMatStyle GetMatStyle(const CurrentCutter* cutter);
