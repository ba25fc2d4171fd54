#pragma once

#include "document/operations/sources.h"

/// Lengths are in inches.
struct OBJECT_ON_PATH_OPTIONS {
  enum RepeatMode : int { kGivenNumber = 0, kAsManyAsFit = 1 };
  enum Alignment : int { kBelow = 0, kCentered = 1, kAbove = 2 };
  enum Crop : int { kNoCrop = 0, kKeepInside = 1, kKeepOutside = 2 };

  int nRepeatMode = kGivenNumber;
  int64_t nRepeat = 0;  // copies after the first
  int nAlignment = kCentered;
  int nCrop = kNoCrop;
  double fStartOffset = 0;  // along the path
  double fCopySpacing = 0;
  double fOffset = 0;  // away from the path
  bool bFollowPath = false;
  bool bStretchToPath = false;
  bool bWarpToPath = false;
  bool bWeld = false;
  bool bReversePath = false;
  bool bRemovePath = false;
  bool bRemoveOriginal = false;

  bool operator==(const OBJECT_ON_PATH_OPTIONS&) const = default;
};

namespace JOV_VektObjectUtilsObjectOnPath {

/// Repeats objects along the one outline of another, in a new group on top. What would lie beyond
/// the end of an open path is left out; the guides are then an empty one for each.
OperationResult PlaceOnPath(const JOV_VektObject& path, Sources objects,
                            const OBJECT_ON_PATH_OPTIONS& options, const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsObjectOnPath
