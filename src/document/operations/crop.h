#pragma once

#include "document/operations/sources.h"

// Rectangles are in document units.

namespace JOV_VektObjectUtilsCrop {

enum Mode : int {
  kLines = 0,  // paths end at the edge, and what was closed is open then
  kArea = 1,   // shapes are closed along the edge
  kPieces,     // so too, and lines that a fill hides stay, since a blade goes along them all
};

/// What is cut of an object within a rectangle, attachment and style worked in: a plain shape with
/// its look and tool, for a container a group of them. Null when nothing lies there.
ObjectPointer CropToRect(const JOV_VektObject& object, Mode mode, const JOV_Rect<double>& rect);

}  // namespace JOV_VektObjectUtilsCrop

namespace JOV_VektObjectUtilsChop {

/// Cuts objects down to a rectangle and deletes those outside it. A picture or clipping group on
/// its edge stays whole and is clipped. Refused when nothing would be left.
OperationResult ChopToRect(Sources sources, const JOV_Rect<double>& rect,
                           const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsChop
