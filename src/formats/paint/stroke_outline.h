#pragma once

#include "formats/paint/painter.h"

namespace paint {

/// The edge of what a solid stroke of the path covers, on a page with so many units to the point.
Path OutlineStroke(const Path& path, const State& state, double unitsPerPoint);

}  // namespace paint
