#pragma once

#include "document/operations/sources.h"

namespace JOV_VektObjectUtilsKnife {

/// Cuts outlines open where they cross the line between two points in inches. Each shape that is
/// cut becomes a layer with a shape for each side of the line, and a text a layer of shapes.
OperationResult Cut(Sources sources, JOV_Point<double> from, JOV_Point<double> to);

}  // namespace JOV_VektObjectUtilsKnife
