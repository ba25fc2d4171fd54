#include "document/paths/path_interior.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "foundation/limits.h"
#include "geometry/box_tree.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

/// So many segments are looked at faster than an index is made.
constexpr size_t kFewSegments = 32;
/// The interior of so many is made anew faster than thousands of them are kept.
constexpr size_t kFewNodes = 3 * kFewSegments;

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

/// Curves stand for circles only so well, and files round their numbers.
double GetTouchDistance(const JOV_Rect<double>& box) {
  return std::min((box.Width() + box.Height()) / 1000, 0.25);
}

/// Larger for a path than for any within it, even for one that fills the same box.
double GetSize(const JOV_VektPath& path) {
  const JOV_Rect<double>& box = path.GetCurveBounds();
  const Point corner{box.left, box.top};
  double twiceArea = 0;
  if (path.IsClosed())
    path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      const Point start = segment.start->Position(), end = segment.end->Position() - start;
      twiceArea += Cross(start - corner, end);
      if (!segment.IsCurve()) return;
      const Point b = segment.control1->Position() - start;
      const Point c = segment.control2->Position() - start;
      twiceArea += 0.3 * (Cross(b, c + end) + 2 * Cross(c, end));
    });
  return box.Width() + box.Height() + std::sqrt(std::abs(twiceArea)) / 64;
}

}  // namespace

bool IsCrossedRightOf(Point point, const JOV_VektPath::Segment& segment) {
  return segment.IsCurve()
             ? IsCurveCrossedRightOf(point, segment.GetCurve(), kMostHalvings)
             : IsLineCrossedRightOf(point, segment.start->Position(), segment.end->Position());
}

PathInterior::PathInterior(const JOV_VektPath& path)
    : m_dTouch(GetTouchDistance(path.GetCurveBounds())) {
  m_segments.reserve(path.GetNodeCount());
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) { m_segments.push_back(segment); });
  if (m_segments.empty()) return;
  // A closed path may have a small gap between its ends.
  m_segments.push_back({.start = m_segments.back().end, .end = m_segments.front().start});
  m_boxes.reserve(m_segments.size());
  for (const auto& segment : m_segments) m_boxes.push_back(segment.GetBox());
  if (m_segments.size() <= kFewSegments) return;
  std::vector<RowIndex::Range> heights;
  heights.reserve(m_boxes.size());
  for (const auto& box : m_boxes) heights.push_back({box.top, box.bottom});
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
  const auto reaches = [&](const auto& piece) { return piece.Touches(box); };
  if (!m_rows) return std::ranges::any_of(m_boxes, reaches);
  return m_rows->AnyIn({box.top, box.bottom}, [&](uint32_t i) { return reaches(m_boxes[i]); });
}

bool PathInterior::IsOnEdge(Point point) const {
  const bool isInside = Contains(point);
  for (const double dx : {-m_dTouch, 0.0, m_dTouch})
    for (const double dy : {-m_dTouch, 0.0, m_dTouch})
      if (Contains(point + Point{dx, dy}) != isInside) return true;
  // A sharp tip passes between those.
  const auto endsHere = [&](const auto& segment) {
    return IsNear(segment.end->Position(), point, m_dTouch);
  };
  if (!m_rows) return std::ranges::any_of(m_segments, endsHere);
  return m_rows->AnyIn({point.y - m_dTouch, point.y + m_dTouch},
                       [&](uint32_t i) { return endsHere(m_segments[i]); });
}

bool PathInterior::Contains(const JOV_VektPath& path) const {
  const auto& nodes = path.GetNodes();
  const auto first = std::ranges::find(nodes, false, &JOV_VektPoint::IsControlPoint);
  if (first == nodes.end()) return false;
  const JOV_Rect<double>& box = path.GetCurveBounds();
  bool touches = false;
  const auto isWithin = [&](Point point) {
    limits::Check(0);
    return Contains(point) || (touches = IsOnEdge(point));
  };
  if (!isWithin(first->Position())) return false;
  // Where no edge passes, one point speaks for all.
  if (!ReachesInto(box)) return !touches;

  // However large a path is, so many points of each curve tell enough.
  constexpr double kStep = 5, kMostSteps = 64;
  const auto allPoints = [&](bool bAlongLines, const auto& test) {
    bool all = true;
    path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      if (!all || !(all = test(segment.end->Position()))) return;
      if (!segment.IsCurve()) {
        all = !bAlongLines || test((segment.start->Position() + segment.end->Position()) * 0.5);
        return;
      }
      const JOV_Rect<double> around = segment.GetBox();
      const double steps =
          std::clamp(std::ceil(1.5 * (around.Width() + around.Height()) / kStep), 2.0, kMostSteps);
      for (double step = 1; all && step < steps; ++step)
        all = test(segment.GetCurve().GetPointAtTFrom(step / steps));
    });
    return all;
  };
  return allPoints(false, isWithin) && (!touches || !allPoints(true, [&](Point point) {
           limits::Check(0);
           return !Contains(point) || IsOnEdge(point);
         }));
}

std::vector<std::vector<size_t>> FindOuterPaths(std::span<const JOV_VektPath* const> paths,
                                                size_t nMost) {
  std::vector<std::vector<size_t>> outers(paths.size());
  std::vector<double> sizes;
  std::vector<std::pair<double, size_t>> closed;  // their sizes and places, the smallest first
  for (const JOV_VektPath* path : paths) {
    const double size = sizes.emplace_back(path->IsEmpty() ? NAN : GetSize(*path));
    if (path->IsClosed() && !path->IsPierce() && std::isfinite(size))
      closed.emplace_back(size, sizes.size() - 1);
  }
  if (closed.empty()) return outers;
  std::ranges::sort(closed);
  const BoxTree tree(closed.size(), [&](size_t rank) {
    const JOV_Rect<double>& box = paths[closed[rank].second]->GetCurveBounds();
    return Grown(box, GetTouchDistance(box));
  });
  std::vector<size_t> ranks;  // where each one's search goes on
  for (const double size : sizes)
    // Copies that lie on each other, perhaps by the thousand, aren't even asked.
    ranks.push_back(std::ranges::upper_bound(closed, std::pair(size * (1 + 1e-9), SIZE_MAX)) -
                    closed.begin());
  std::unordered_map<size_t, PathInterior> interiors;
  const auto contains = [&](size_t rank, const JOV_VektPath& path) {
    const JOV_VektPath& outer = *paths[closed[rank].second];
    if (outer.GetNodeCount() <= kFewNodes) return PathInterior(outer).Contains(path);
    return interiors.try_emplace(rank, outer).first->second.Contains(path);
  };
  // First the smallest around each, so that what is around that one is known to the others.
  for (size_t nFound = 0; nFound < nMost; ++nFound)
    for (size_t i = 0; i < paths.size(); ++i) {
      std::vector<size_t>& found = outers[i];
      if (found.size() < nFound || !std::isfinite(sizes[i])) continue;
      limits::Check(0);
      const bool ends = nFound > 0 && !outers[found[0]].empty();
      const size_t end = ends ? outers[found[0]][0] : SIZE_MAX;
      const JOV_Rect<double>& box = paths[i]->GetCurveBounds();
      while (found.size() == nFound && (ranks[i] = tree.FindEnclosing(box, ranks[i])) != SIZE_MAX) {
        const size_t rank = ranks[i]++;
        if (closed[rank].second == end) break;
        if (contains(rank, *paths[i])) found.push_back(closed[rank].second);
      }
    }
  return outers;
}
