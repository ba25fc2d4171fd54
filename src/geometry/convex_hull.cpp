/*
 * Cuts coordinates to whole numbers, so that the turns are computed exactly, and builds the hull
 * in two passes over the sorted points, there and back. Both passes add to the same ring, and the
 * second ends on the starting point, which closes it.
 */
#include "geometry/convex_hull.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <tuple>

#include "geometry/units.h"

namespace {

using WholePoint = JOV_Point<std::int64_t>;

/// Up to this size the turns below can't overflow.
std::int64_t ToWhole(double coordinate) {
  // The clamp brings infinities into range but passes NaN on, so the caller has to drop that
  // first.
  return static_cast<std::int64_t>(std::clamp(coordinate, -kFarthest, kFarthest));
}

bool TurnsForward(WholePoint a, WholePoint b, WholePoint c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) > 0;
}

/// Goes on around the hull over the points of one side, in order along it.
template <class Points>
void AddSide(std::vector<WholePoint>& ring, const Points& points) {
  // The point already at the end of the ring anchors this side and is never removed.
  const std::size_t start = ring.size();
  for (WholePoint point : points) {
    while (ring.size() > start && !TurnsForward(ring[ring.size() - 2], ring.back(), point))
      ring.pop_back();
    ring.push_back(point);
  }
}

}  // namespace

std::vector<JOV_Point<double>> ConvexHull::Build(std::span<const JOV_Point<double>> points) {
  std::vector<WholePoint> sorted;
  for (JOV_Point<double> point : points)
    if (!std::isnan(point.x) && !std::isnan(point.y))
      sorted.push_back({ToWhole(point.x), ToWhole(point.y)});
  if (sorted.size() < 3) return {};
  std::ranges::sort(sorted, {}, [](WholePoint p) { return std::tuple(p.x, p.y); });
  sorted.erase(std::ranges::unique(sorted).begin(), sorted.end());

  std::vector<WholePoint> ring{sorted.front()};
  AddSide(ring, std::span(sorted).subspan(1));
  std::ranges::reverse(sorted);
  AddSide(ring, std::span(sorted).subspan(1));

  std::vector<JOV_Point<double>> hull;
  for (WholePoint point : ring)
    hull.push_back({static_cast<double>(point.x), static_cast<double>(point.y)});
  return hull;
}
