#pragma once

#include <array>

#include "foundation/point.h"

class JOV_GfxContext2d;

/// One piece of a path with its own coordinates, as the path's details list it and highlight it on
/// the canvas.
struct JOV_VektPathCommand {
  enum Type : int { kMove = 1, kLine = 2, kCubic = 3 };

  Type type = kMove;
  /// Start to end: one point for a move, two for a line, four for a cubic.
  std::array<JOV_Point<double>, 4> points;

  JOV_Point<double> GetEnd() const { return points[type == kCubic ? 3 : type - 1]; }
  /// Strokes the piece and marks its ends with squares of one size at every zoom.
  void Draw(JOV_GfxContext2d& context) const;
};
