#pragma once

#include "document/operations/operation.h"
#include "geometry/polygons.h"
#include "geometry/units.h"

/// Lengths are in inches.
struct JOV_VektNestSettings {
  JOV_Point<double> origin;  // the corner of the mat from which the cutter counts
  double fSheetWidth = 1;    // from there
  double fSheetHeight = 1;
  JOV_Rect<double> mat;     // on which the sheet lies; empty for none
  JOV_Rect<double> reach;   // what the cutter reaches of it
  Polygon sheetOutline;     // in place of that rectangle, in document units
  bool bFeedsDown = false;  // the material runs down the page, and not to its right
  double fSpacing = 0.1;
  int64_t nRotations = 4;      // so many angles share a whole turn
  int64_t nQuality = 10;       // up to 100; from 20 on parts reach into each other's bays
  int64_t nPopulation = 10;    // orders of the parts that are tried; fewer of many parts
  int64_t nMutationRate = 10;  // percent of the parts that change places from one to the next
  bool bUngroup = false;       // groups and texts are dissolved
  bool bSelectedOnly = false;
  std::vector<int64_t> selectedIds;  // ascending
  uint32_t nSeed = 1;

  /// In document units.
  JOV_Rect<double> GetSheet() const {
    const double left = origin.x > 0 ? origin.x - fSheetWidth : 0;
    const double top = origin.y > 0 ? origin.y - fSheetHeight : 0;
    return JOV_Rect(left, top, left + fSheetWidth, top + fSheetHeight) * kDocumentUnitsPerInch;
  }
  /// For a closer fit more orders are tried, too.
  void SetQuality(int64_t quality) { nQuality = nPopulation = quality; }
  bool operator==(const JOV_VektNestSettings&) const = default;
};

namespace JOV_VektObjectUtilsNest {

/// Moves and turns the sources so that they take little of the length along the feed. What no blade
/// cuts keeps its place on the shape that it lies on, if that moves. What is hidden or locked
/// stays, and is kept clear if it is cut. What finds no room goes beside the sheet and off the mat:
/// the change has a guide around each. So do weeding lines that free nothing there, without one.
OperationResult Run(Sources sources, const JOV_VektNestSettings& settings,
                    const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsNest
