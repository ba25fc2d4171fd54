#pragma once

#include <vector>

#include "foundation/point.h"

/// One outline around all points that hugs them: the convex hull, dug in wherever an edge is at
/// least as long as the concavity. It doesn't cross itself and ends on its first point; one point
/// is its own hull. An infinite concavity leaves it convex.
std::vector<JOV_Point<double>> ComputeConcaveHull(std::vector<JOV_Point<double>> points,
                                                  double concavity);
