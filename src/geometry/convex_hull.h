#pragma once

#include <span>
#include <vector>

#include "foundation/point.h"

namespace ConvexHull {

/// The outline that a rubber band around the points would take, as a closed ring that ends on its
/// first point. Coordinates are cut to whole numbers, and points along a straight side are left
/// out. Empty for fewer than three points.
std::vector<JOV_Point<double>> Build(std::span<const JOV_Point<double>> points);

}  // namespace ConvexHull
