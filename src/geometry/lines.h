#pragma once

#include <optional>
#include <span>
#include <vector>

#include "foundation/point.h"

// Straight lines and segments, each given by two points.

enum class SegmentMeeting : int { kParallel = -1, kApart = 0, kCrossing = 1, kCollinear = 2 };

/// Ends count. The point is written for kCrossing alone.
SegmentMeeting IntersectSegments(JOV_Point<double>& crossing, JOV_Point<double> a1,
                                 JOV_Point<double> a2, JOV_Point<double> b1, JOV_Point<double> b2);

/// The angle of the second line minus that of the first, in degrees from -360 to 360.
double GetAngleBetweenLines(JOV_Point<double> a1, JOV_Point<double> a2, JOV_Point<double> b1,
                            JOV_Point<double> b2);

/// The point at a distance beside a, for one who looks towards b on a page whose y runs down.
JOV_Point<double> GetPerpendicularPoint(JOV_Point<double> a, JOV_Point<double> b, bool bLeft,
                                        double distance);

/// The point at a distance from one point towards another.
JOV_Point<double> PointAtDistance(JOV_Point<double> from, JOV_Point<double> to, double distance);

/// The foot of the perpendicular on the line through a and b, kept between them when asked.
JOV_Point<double> ProjectPointOnSegment(JOV_Point<double> point, JOV_Point<double> a,
                                        JOV_Point<double> b, bool bClamp);
/// Nothing where that foot lies beside the segment.
std::optional<double> DistanceToSegment(JOV_Point<double> point, JOV_Point<double> a,
                                        JOV_Point<double> b);

/// The height at each x of the line that fits the samples best; the ys themselves where there is no
/// such line.
std::vector<double> FitLeastSquaresLine(std::span<const double> xs, std::span<const double> ys);

/// Finds places on a row of points by the way walked along it.
class PolylineWalk {
 public:
  struct Place {
    JOV_Point<double> point;
    JOV_Point<double> direction;  // of the length 1
  };

  explicit PolylineWalk(std::span<const JOV_Point<double>> points);
  double GetLength() const { return m_ways.empty() ? 0 : m_ways.back(); }
  /// Before the start and after the end the first and the last segment run on.
  Place GetPlace(double way) const;

 private:
  std::vector<JOV_Point<double>> m_points;  // no two in a row alike
  std::vector<double> m_ways;
};
