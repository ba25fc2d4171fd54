/*
 * Answers where a point or rectangle meets an outline: whether it is hit, which segment or node is
 * nearest, which nodes lie inside. The node searches share VisitNodes, which filters by the search
 * flags and passes what remains to a visitor; HitTest and FindNearestSegment loop over the paths
 * themselves. Wherever inner paths are skipped, ClassifyPaths runs before the loop, because
 * GetPlace relies on its result.
 */
#include <cmath>

#include "document/paths/path_list.h"
#include "geometry/plane.h"

template <class Visit>
void JOV_VektPathList::VisitNodes(unsigned search, Visit&& visit) const {
  if (search & kSkipInner) ClassifyPaths();
  for (const auto& path : m_vPaths) {
    if ((search & kSkipInner) && path->GetPlace() == JOV_VektPath::kInner) continue;
    const auto& nodes = path->GetNodes();
    // Without the check for an empty path, the unsigned 0 - 1 would wrap round and the loop would
    // run far out of range.
    const size_t end = nodes.size() - (search & kSkipLast && !nodes.empty() ? 1 : 0);
    // A closed path of four lines has five nodes, the first and last in one place, and nodes 1 to
    // 4 are visited. With kSkipLast neither of the two ends is.
    for (size_t i = path->IsClosed() ? 1 : 0; i < end; ++i) {
      const JOV_VektPoint& node = nodes[i];
      if (!node.m_bVisible || ((search & kSkipSelected) && node.m_bSelected)) continue;
      if (node.IsControlPoint() &&
          ((search & kSkipControls) || ((search & kSkipUnmarkedControls) && !node.m_bMarked)))
        continue;
      // A visitor that answers true ends the whole walk, not just that of this path.
      if (visit(JOV_VektNodeRef{path.get(), i}, node)) return;
    }
  }
}

bool JOV_VektPathList::HitTest(JOV_Point<double> point, double tolerance, unsigned search) const {
  if (search & kSkipInner) ClassifyPaths();
  bool inside = false;
  for (const auto& path : m_vPaths) {
    if ((search & kSkipInner) && path->GetPlace() == JOV_VektPath::kInner) continue;
    // Each closed path around the point flips the result, so a point within two nested ones counts
    // as outside. An open path that is near enough decides at once, whatever the count so far.
    if (path->IsClosed() && !(search & kUnfilledByOutline))
      inside ^= path->ContainsPoint(point);
    else if (path->FindNearestSegment(point, tolerance))
      return true;
  }
  return inside;
}

std::optional<JOV_VektPathSegment> JOV_VektPathList::FindNearestSegment(JOV_Point<double> point,
                                                                        unsigned search,
                                                                        double within) const {
  if (search & kSkipInner) ClassifyPaths();
  std::optional<JOV_VektPathSegment> nearest;
  for (const auto& path : m_vPaths) {
    if ((search & kSkipInner) && path->GetPlace() == JOV_VektPath::kInner) continue;
    const auto found = path->FindNearestSegment(point, within, search & kSkipLast);
    if (!found) continue;
    nearest = found;
    // Each find narrows the limit for the paths that follow, so the last one found is the nearest.
    within = found->distance;
  }
  return nearest;
}

std::optional<JOV_VektNodeRef> JOV_VektPathList::FindNodeAt(JOV_Point<double> point,
                                                            unsigned search) const {
  std::optional<JOV_VektNodeRef> found;
  VisitNodes(search, [&](JOV_VektNodeRef place, const JOV_VektPoint& node) {
    if (node.HitTest(point.x, point.y)) found = place;
    return found.has_value();
  });
  return found;
}

std::optional<JOV_VektNodeRef> JOV_VektPathList::FindNearestNode(JOV_Point<double> point,
                                                                 double reach,
                                                                 unsigned search) const {
  std::optional<JOV_VektNodeRef> nearest;
  double best = 0;
  VisitNodes(search, [&](JOV_VektNodeRef place, const JOV_VektPoint& node) {
    const JOV_Point<double> way = node.Position() - point;
    // The reach is a square, while the nearest is chosen by true distance: with a reach of 5 a
    // node at (4, 4) from the point qualifies, one at (5.5, 0) doesn't. Of equally near nodes the
    // first visited stays.
    if (std::abs(way.x) > reach || std::abs(way.y) > reach) return false;
    if (!nearest || Length(way) < best) {
      nearest = place;
      best = Length(way);
    }
    return false;
  });
  return nearest;
}

std::vector<JOV_VektNodeRef> JOV_VektPathList::CollectNodesInRect(const JOV_Rect<double>& rect,
                                                                  unsigned search) const {
  std::vector<JOV_VektNodeRef> found;
  VisitNodes(search, [&](JOV_VektNodeRef place, const JOV_VektPoint& node) {
    if (node.IsInRect(rect)) found.push_back(place);
    return false;
  });
  return found;
}
