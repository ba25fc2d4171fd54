/*
 * Classifies a ring by two things gathered in one pass over its sides: which ways it turns, and
 * how often its direction along the axes reverses.
 */
#include "geometry/convexity.h"

#include <vector>

#include "geometry/plane.h"

Convexity ClassifyPolygon(std::span<const JOV_Point<double>> points) {
  if (points.empty()) return Convexity::kEmpty;
  std::vector<JOV_Point<double>> sides;
  // This takes in the side that closes the ring, and drops the empty one when the last point
  // repeats the first.
  for (size_t i = 0; i < points.size(); ++i)
    if (const auto next = points[(i + 1) % points.size()]; next != points[i])
      sides.push_back(next - points[i]);

  // A star turns one way only, too, but it goes to and fro more often than a convex ring.
  const auto advances = [](JOV_Point<double> side) { return side.x ? side.x > 0 : side.y > 0; };
  bool clockwise = false, anticlockwise = false;
  size_t reversals = 0;
  for (size_t i = 0; i < sides.size(); ++i) {
    const auto in = sides[i], out = sides[(i + 1) % sides.size()];
    // A square, with sides right, down, left and up, reverses twice.
    reversals += advances(in) != advances(out);
    clockwise |= Cross(in, out) > 0;
    anticlockwise |= Cross(in, out) < 0;
  }
  if (!clockwise && !anticlockwise)
    return reversals > 2 ? Convexity::kFlatAndFolded : Convexity::kFlat;
  if ((clockwise && anticlockwise) || reversals > 2) return Convexity::kNotConvex;
  return clockwise ? Convexity::kClockwise : Convexity::kAnticlockwise;
}
