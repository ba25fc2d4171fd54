/*
 * Answers questions about lines and segments with dot and cross products. Feet and crossings are
 * found as a parameter that is 0 at the first point and 1 at the second, so a value outside that
 * range lies beyond the segment. PolylineWalk does the same for a row of points, with the length
 * walked up to each point in place of the parameter.
 */
#include "geometry/lines.h"

#include <numbers>
#include <numeric>

#include "geometry/plane.h"

using Point = JOV_Point<double>;

namespace {

/// 0 at a, 1 at b.
double GetFootParameter(Point point, Point a, Point b) {
  const double squaredLength = Dot(b - a, b - a);
  // Two equal points give 0, so that a stands for the segment.
  return squaredLength > 0 ? Dot(point - a, b - a) / squaredLength : 0;
}

}  // namespace

SegmentMeeting IntersectSegments(Point& crossing, Point a1, Point a2, Point b1, Point b2) {
  const double denominator = Cross(a2 - a1, b2 - b1);
  const double onA = Cross(b2 - b1, a1 - b1), onB = Cross(a2 - a1, a1 - b1);
  if (denominator == 0)
    return onA == 0 || onB == 0 ? SegmentMeeting::kCollinear : SegmentMeeting::kParallel;
  // For (0, 0) to (10, 0) and (4, -2) to (4, 6) the denominator is 80, ta is 32 / 80 = 0.4 and tb
  // is 20 / 80 = 0.25: they cross at (4, 0).
  const double ta = onA / denominator, tb = onB / denominator;
  if (!(ta >= 0 && ta <= 1 && tb >= 0 && tb <= 1)) return SegmentMeeting::kApart;
  crossing = Interpolate(a1, a2, ta);
  return SegmentMeeting::kCrossing;
}

double GetAngleBetweenLines(Point a1, Point a2, Point b1, Point b2) {
  // The difference is not brought back into half a turn: directions of 170 and -170 degrees give
  // -340, not 20.
  return (std::atan2(b2.y - b1.y, b2.x - b1.x) - std::atan2(a2.y - a1.y, a2.x - a1.x)) * 180 /
         std::numbers::pi;
}

Point GetPerpendicularPoint(Point a, Point b, bool bLeft, double distance) {
  const Point along = Unit(b - a);
  // Looking right, (1, 0) turns into (0, -1), which is up on such a page and so to the left.
  return a + Point(along.y, -along.x) * (bLeft ? distance : -distance);
}

Point PointAtDistance(Point from, Point to, double distance) {
  return from + Unit(to - from) * distance;
}

Point ProjectPointOnSegment(Point point, Point a, Point b, bool bClamp) {
  const double t = GetFootParameter(point, a, b);
  return Interpolate(a, b, bClamp ? std::clamp(t, 0.0, 1.0) : t);
}

std::optional<double> DistanceToSegment(Point point, Point a, Point b) {
  const double t = GetFootParameter(point, a, b);
  if (t < 0 || t > 1) return std::nullopt;
  return GetPointDistance(point, Interpolate(a, b, t));
}

std::vector<double> FitLeastSquaresLine(std::span<const double> xs, std::span<const double> ys) {
  std::vector<double> fitted(ys.begin(), ys.end());
  // Equal xs would make the spread 0, and the slope is divided by it. The search for two
  // neighbours that differ also finds none in an empty or single sample.
  if (xs.size() != ys.size() || std::ranges::adjacent_find(xs, std::not_equal_to{}) == xs.end())
    return fitted;
  const double meanX = std::accumulate(xs.begin(), xs.end(), 0.0) / double(xs.size());
  const double meanY = std::accumulate(ys.begin(), ys.end(), 0.0) / double(ys.size());
  double spread = 0, rise = 0;
  for (size_t i = 0; i < xs.size(); ++i) {
    spread += (xs[i] - meanX) * (xs[i] - meanX);
    rise += (xs[i] - meanX) * (ys[i] - meanY);
  }
  for (size_t i = 0; i < xs.size(); ++i) fitted[i] = meanY + rise / spread * (xs[i] - meanX);
  return fitted;
}

PolylineWalk::PolylineWalk(std::span<const Point> points) {
  for (const Point point : points) {
    const double way =
        m_points.empty() ? 0 : GetLength() + GetPointDistance(m_points.back(), point);
    // Leaves out repeats and steps too small to change the sum, so m_ways rises strictly.
    if (!m_points.empty() && !(way > GetLength())) continue;
    m_points.push_back(point);
    m_ways.push_back(way);
  }
}

PolylineWalk::Place PolylineWalk::GetPlace(double way) const {
  if (m_points.size() < 2) return {m_points.empty() ? Point{} : m_points[0], {1, 0}};
  // The first and the last way are left out of the search, so there is a segment before end in any
  // case. With the ways 0, 3 and 7, a way of 5 gives end 2 and goes 2 on from the middle point; -1
  // gives end 1 and goes back from the start.
  const size_t end = std::upper_bound(m_ways.begin() + 1, m_ways.end() - 1, way) - m_ways.begin();
  const Point direction = Unit(m_points[end] - m_points[end - 1]);
  return {m_points[end - 1] + direction * (way - m_ways[end - 1]), direction};
}
