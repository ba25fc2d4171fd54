#pragma once

#include <span>

#include "geometry/engine/curve_path.h"

/// Turns a drawn stroke into a smooth chain of curves.
namespace FreehandFitter {

/// The path along the points, of curves only, that share their direction where they meet. A curve
/// is good enough when the squared distance of every point to it is below the error. One point
/// gives a path that holds only its start, none an empty one. The ends of a loop lie on each other
/// and are smooth too.
CurvePath FitPoints(std::span<const JOV_Point<double>> points, double error, bool bLoop = false);

}  // namespace FreehandFitter
