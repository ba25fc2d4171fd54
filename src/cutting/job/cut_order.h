#pragma once

#include <vector>

#include "cutting/job/cut_outline.h"
#include "document/cut_order_options.h"
#include "geometry/matrix.h"

/// What the order depends on besides the paths.
struct CutOrderSetting {
  JOV_VektCutOrderOptions options;
  int nOriginConvention = 3;  // the machine's
  bool bLandscape = false;
  JOV_Point<double> matSize;  // as it lies, in document units
  bool bDrawFirst = false;    // with a holder of its own for the pen
  bool bLastFirst = false;    // inner ones still come before those around them
  bool bAsGiven = false;      // but for the inner ones
  Matrix3x3 place = {};       // of what is cut elsewhere on the mat than it lies
};

struct CutOrderEntry {
  size_t nOutline;
  bool bInner;  // it lies within another
};

/// Each outline that has a node, once: drawn ones, then folds, which would slip on a piece that is
/// cut free, then cut ones, then flex cuts; inner ones before those around them, and else from the
/// origin on to whichever starts nearest.
std::vector<CutOrderEntry> SortCutPaths(const std::vector<CutOutline>& outlines,
                                        const CutOrderSetting& setting);
std::vector<CutOrderEntry> SortCutPaths(const std::vector<const CutOutline*>& outlines,
                                        const CutOrderSetting& setting);
