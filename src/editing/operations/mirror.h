#pragma once

#include "document/operations/sources.h"

struct MIRROR_OPTIONS {
  enum Direction : int { kLeftToRight = 0, kRightToLeft = 1, kTopToBottom = 2, kBottomToTop = 3 };

  int nDirection = kLeftToRight;
  double fAxis = 0;  // its x for the first two directions, else its y; inches
  bool bAddCenterLine = false;

  bool operator==(const MIRROR_OPTIONS&) const = default;
};

namespace JOV_VektObjectUtilsSymmetricalMirror {

/// Keeps what lies on one side of the axis and joins its mirror image to it. Refused when nothing
/// lies there.
OperationResult Mirror(Sources sources, const MIRROR_OPTIONS& options, const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsSymmetricalMirror
