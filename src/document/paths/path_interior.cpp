#include "document/paths/path_interior.h"

#include <algorithm>

namespace {

using Point = JOV_Point<double>;

/// So many segments are looked at faster than an index is made.
constexpr size_t kFewSegments = 16;

/// After so many halvings a curve is shorter than its coordinates can tell.
constexpr int kMostHalvings = 48;

// Each end of a line counts for the part above it, so that a corner is crossed once and a peak
// twice or not at all.
bool Straddles(Point start, Point end, double y) { return (start.y <= y) != (end.y <= y); }

bool IsLineCrossedRightOf(Point p, Point start, Point end) {
  return Straddles(start, end, p.y) &&
         end.x + (p.y - end.y) * (start.x - end.x) / (start.y - end.y) > p.x;
}

bool IsCurveCrossedRightOf(Point p, const JOV_BezierCurve& curve, int halvings) {
  const auto [top, bottom] =
      std::minmax({curve.start.y, curve.control1.y, curve.control2.y, curve.end.y});
  if (!(top <= p.y && p.y < bottom)) return false;
  const auto [left, right] =
      std::minmax({curve.start.x, curve.control1.x, curve.control2.x, curve.end.x});
  if (!(p.x < right)) return false;
  if (p.x < left) return Straddles(curve.start, curve.end, p.y);
  if (halvings == 0) return IsLineCrossedRightOf(p, curve.start, curve.end);
  const auto [before, after] = curve.Split(0.5);
  return IsCurveCrossedRightOf(p, before, halvings - 1) !=
         IsCurveCrossedRightOf(p, after, halvings - 1);
}

}  // namespace

bool IsCrossedRightOf(Point point, const JOV_VektPath::Segment& segment) {
  return segment.IsCurve()
             ? IsCurveCrossedRightOf(point, segment.GetCurve(), kMostHalvings)
             : IsLineCrossedRightOf(point, segment.start->Position(), segment.end->Position());
}

PathInterior::PathInterior(const JOV_VektPath& path) {
  m_segments.reserve(path.GetNodeCount());
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) { m_segments.push_back(segment); });
  if (m_segments.empty()) return;
  // A closed path may have a small gap between its ends.
  m_segments.push_back({.start = m_segments.back().end, .end = m_segments.front().start});
  if (m_segments.size() <= kFewSegments) return;
  std::vector<RowIndex::Range> heights;
  heights.reserve(m_segments.size());
  for (const auto& segment : m_segments) {
    const auto box = segment.GetBox();
    heights.push_back({box.top, box.bottom});
  }
  m_rows.emplace(heights);
}

bool PathInterior::Contains(Point point) const {
  bool inside = false;
  if (m_rows) {
    for (uint32_t segment : m_rows->At(point.y))
      inside ^= IsCrossedRightOf(point, m_segments[segment]);
  } else {
    for (const auto& segment : m_segments) inside ^= IsCrossedRightOf(point, segment);
  }
  return inside;
}

bool PathInterior::ReachesInto(const JOV_Rect<double>& box) const {
  const auto reaches = [&](const auto& segment) { return segment.GetBox().Touches(box); };
  if (!m_rows) return std::ranges::any_of(m_segments, reaches);
  return m_rows->AnyIn({box.top, box.bottom}, [&](uint32_t i) { return reaches(m_segments[i]); });
}

bool PathInterior::Contains(const JOV_VektPath& path) const {
  const auto& nodes = path.GetNodes();
  const auto first = std::ranges::find(nodes, false, &JOV_VektPoint::IsControlPoint);
  if (first == nodes.end() || !Contains(first->Position())) return false;
  // Where no edge passes, one point speaks for all.
  return !ReachesInto(path.GetCurveBounds()) ||
         std::ranges::all_of(path.BuildFlattenedNodes(5), [&](Point p) { return Contains(p); });
}
