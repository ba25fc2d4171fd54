#pragma once

#include "document/operations/sources.h"

/// One closed shape around all that is seen of the sources, pictures too. Null when they have no
/// extent.
namespace JOV_VektObjectUtilsHull {

ObjectPointer ConvexHull(Sources sources);
/// It reaches into every bay that is at least as wide as the concavity, in document units.
ObjectPointer ConcaveHull(Sources sources, double concavity = 20);

}  // namespace JOV_VektObjectUtilsHull
