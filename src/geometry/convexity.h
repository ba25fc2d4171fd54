#pragma once

#include <span>

#include "foundation/point.h"

/// Clockwise as it is seen, with y growing downwards. Flat polygons have all points on one line.
enum class Convexity {
  kEmpty,
  kNotConvex,
  kFlatAndFolded,  // goes to and fro more than once
  kFlat,
  kClockwise,
  kAnticlockwise,
};

/// Of the ring through the points. A point that repeats the one before it doesn't count.
Convexity ClassifyPolygon(std::span<const JOV_Point<double>> points);
