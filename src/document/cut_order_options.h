#pragma once

/// In which order the paths of a document are cut.
struct JOV_VektCutOrderOptions {
  enum SortType {
    kClosestToOrigin = 0,
    kFarthestFromOrigin = 1,
    kBackToFront = 2,
    kFrontToBack = 3,
  };
  static constexpr double kNarrowestBand = 0.01;

  int nSortType = kClosestToOrigin;
  double fRollerBand = 3.0;         // inches
  bool bKeepCompoundPaths = false;  // the paths of one object are cut together
  bool bInnerPathsFirst = true;
  bool bMinimizeRoller = true;  // the material is worked through band by band

  friend bool operator==(const JOV_VektCutOrderOptions&, const JOV_VektCutOrderOptions&) = default;
};
