#pragma once

#include "document/operations/sources.h"

/// In inches.
struct StencilBridgeSettings {
  JOV_Point<double> start;
  JOV_Point<double> end;
  double fWidth = 0.1;
  bool bCut = true;  // a gap through each shape that it crosses; else a bar that joins them
  /// By which a gap may end before the far edge, or before an island; there also by half its width.
  double fReach = 0;

  bool operator==(const StencilBridgeSettings&) const = default;
};

namespace JOV_VektObjectUtilsStencilBridge {

/// A bar joins the crossed shapes of the first source that has any.
OperationResult Apply(Sources sources, const StencilBridgeSettings& settings);

}  // namespace JOV_VektObjectUtilsStencilBridge
