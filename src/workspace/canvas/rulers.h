#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "document/data.h"
#include "workspace/canvas/viewport.h"

class JOV_GfxContext2d;

inline constexpr double kRulerSize = 20;

/// How a ruler is divided at a zoom: never so finely that numbers meet, nor so coarsely that none
/// is in sight.
struct RulerScale {
  double fPixels;  // from one number to the next
  double fValue;   // by which the numbers rise
  long nTicks;     // from one number to the next
};
RulerScale GetRulerScale(DocumentUnits unit, double pixelsPerInch);

/// A guide as it is drawn.
struct GuideLine {
  bool bHorizontal;
  double fInches;
  uint32_t color;
};

/// Both rulers along the canvas's edges, for what is in sight.
void DrawRulers(JOV_GfxContext2d& context, const Viewport& view, DocumentUnits unit);
/// One pixel wide across the whole canvas, the rulers included.
void DrawGuides(JOV_GfxContext2d& context, const Viewport& view,
                const std::vector<GuideLine>& guides);
/// Shows on the rulers where the pointer is, and how far a box reaches; both in pixels.
void DrawRulerMarkers(JOV_GfxContext2d& context, std::optional<JOV_Point<double>> pointer,
                      std::optional<JOV_Rect<double>> box);
