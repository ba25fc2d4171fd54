#pragma once

#include <optional>
#include <vector>

#include "geometry/bezier_curve.h"

/// A straight line or a circular arc on the way along a curve.
struct ArcFitPiece {
  enum class Kind { Line = 0, Arc = 1 };

  Kind kind = Kind::Line;
  JOV_Point<double> start;
  JOV_Point<double> end;
  /// Of an arc: its centre and the angle it runs through in radians, positive from the positive x
  /// axis towards the positive y axis.
  JOV_Point<double> center{};
  double sweep = 0;

  bool IsClockwise() const { return kind == Kind::Line || sweep < 0; }
};

/// Writes curves as lines and arcs, for cutters that draw these but no Bézier curves. Lengths are
/// in device units.
namespace ArcFitter {

enum class Precision {
  Normal,  // arcs with ends less than 10 apart are written as lines where these come close enough
  Fine,    // arcs stay arcs
};

/// The pieces from the start of the curve to its end, each starting where the one before ends and
/// none more than 2 away from the curve. Nothing when no such pieces are found: the curve is then
/// to be cut in the ordinary way.
std::optional<std::vector<ArcFitPiece>> FitPoints(const JOV_BezierCurve& curve,
                                                  Precision precision);

}  // namespace ArcFitter
