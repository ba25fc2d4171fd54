#pragma once

#include "geometry/polygons.h"

/// Grows or shrinks a clean area that was made of curves. What is round stays so, where mitred and
/// square joins would show the edges that a tight curve was cut into.
Polygons OffsetCurved(const Polygons& area, double distance, const polygons::OffsetStyle& style);
