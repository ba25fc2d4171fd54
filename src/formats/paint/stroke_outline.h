#pragma once

#include "formats/paint/painter.h"

namespace paint {

/// The edge of what a solid stroke of the path covers, on a page with so many units to the point.
Path OutlineStroke(const Path& path, const State& state, double unitsPerPoint);

/// Some programs clip to rows without height, which printers still paint. This is the area that
/// such rows cover together; any other path stays as it is.
Path MergeRows(const Path& path, ObjectFillRule rule, double unitsPerPoint);

}  // namespace paint
