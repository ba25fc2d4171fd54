#pragma once

#include "document/operations/sources.h"

struct DUPLICATE_SETTINGS {
  int64_t nCopyRows = 1;
  int64_t nCopyColumns = 1;
  double dSpacingH = 0.2;  // between copies, inches
  double dSpacingV = 0.2;
  bool bGroup = false;

  bool operator==(const DUPLICATE_SETTINGS&) const = default;
};

struct ROTATED_DUPLICATE_SETTINGS {
  int64_t nCopies = 1;
  double dAngleStep = 10;     // degrees
  bool bCustomAngle = false;  // else the copies share a whole turn
  bool bPositive = false;     // to the left
  int nCentreH = 1;           // 0 left, 1 middle, 2 right of the sources' box
  int nCentreV = 1;           // 0 top, 1 middle, 2 bottom
  double dOffsetH = 0;        // of the centre, inches
  double dOffsetV = 0;
  bool bGroup = false;

  void SetCustomAngle(bool bCustom);
  bool operator==(const ROTATED_DUPLICATE_SETTINGS&) const = default;
};

// The first copies lie exactly on the sources and take their places, so that nothing comes before
// what lay on it. The others lie in front of the front source, and so does a group of them all.
OperationResult GridDuplicate(Sources sources, const DUPLICATE_SETTINGS& settings,
                              const Cancel& cancel = {});
OperationResult RotatedDuplicate(Sources sources, const ROTATED_DUPLICATE_SETTINGS& settings,
                                 const Cancel& cancel = {});

/// So many copies of the sources would take more memory and time than a design can use.
bool AreTooManyCopies(Sources sources, double count);
