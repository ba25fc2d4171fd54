#pragma once

#include "document/operations/sources.h"

/// One shape for each outline. Pictures, single stones and what is hidden or locked stay whole.
namespace JOV_VektObjectUtilsBreakApart {

enum Mode : int {
  kPlain = 0,   // each source becomes one layer with all its pieces side by side
  kNested = 1,  // groups stay, and each shape of several outlines becomes a layer
};

OperationResult BreakApart(Sources sources, Mode mode = kPlain);
/// The layer that the plain mode makes of one object.
ObjectPointer BreakSingleToFolder(const JOV_VektObject& source);

}  // namespace JOV_VektObjectUtilsBreakApart

namespace JOV_VektObjectUtilsMerge {

/// One shape with all outlines, in the look and at the place of the first.
OperationResult Merge(Sources sources);

}  // namespace JOV_VektObjectUtilsMerge
