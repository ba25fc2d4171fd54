/*
 * Answers whether a point, a rectangle or a lasso meets an object. Boxes are compared first, and
 * paths are looked at only if that leaves the question open. Where boxes don't settle it,
 * containers pass the question on to their parts, and one part that fits decides.
 */
#include <algorithm>

#include "document/drawing/painting.h"
#include "document/objects/clip_area.h"
#include "document/objects/object.h"
#include "document/operations/sources.h"
#include "document/paths/path_interior.h"
#include "geometry/plane.h"

using Rect = JOV_Rect<double>;

namespace {

/// Some path, holes aside, lies inside a closed one or crosses it.
bool HasPathAt(const JOV_VektPathList& paths, const JOV_VektPath& area) {
  // Sorts out which paths are holes, and so must come before GetPlace is read.
  paths.ClassifyPaths();
  return std::ranges::any_of(paths.GetPaths(), [&](const auto& path) {
    return path->GetPlace() != JOV_VektPath::kInner &&
           (area.ContainsPath(*path) || area.IntersectsPath(*path));
  });
}

/// What a search asks in the place of a container.
template <class Test>
bool HasPart(const JOV_VektObject& container, Test&& test) {
  return std::ranges::any_of(GetSeenLeaves(container, kWithPictures),
                             [&](const JOV_VektObject* leaf) { return test(*leaf); });
}

bool ReachesOut(const JOV_VektObject& object, const PathInterior& interior) {
  if (object.IsContainer())
    return HasPart(object, [&](const auto& part) { return ReachesOut(part, interior); });
  return std::ranges::any_of(object.GetPathList().GetPaths(), [&](const auto& path) {
    return !path->IsEmpty() && !interior.Contains(*path);
  });
}

}  // namespace

bool JOV_VektObject::HitTestControlBox(JOV_Point<double> point, double tolerance) const {
  const Rect box = GetControlBox();
  if (box == Rect{}) return false;
  // A box less than 1 wide or high, such as that of a straight line, gets a reach of at least 1 in
  // that direction. With a tolerance of 0.2, a long level line at y = 50 is hit from 49 to 51, but
  // only 0.2 beyond its ends.
  const double reachX = box.Width() < 1 ? std::max(tolerance, 1.0) : tolerance;
  const double reachY = box.Height() < 1 ? std::max(tolerance, 1.0) : tolerance;
  return point.x >= box.left - reachX && point.x <= box.right + reachX &&
         point.y >= box.top - reachY && point.y <= box.bottom + reachY;
}

bool JOV_VektObject::HitTestPaths(JOV_Point<double> point, double tolerance,
                                  unsigned search) const {
  // A stroke lies half on each side of its outline, so one 10 wide can be hit 5 away from it. This
  // must come before the box test, which would turn such a point down.
  if (!IsContainer() && HasStroke())
    tolerance = std::max(tolerance, m_Properties.appearance.strokeWidth / 2);
  if (!HitTestControlBox(point, tolerance)) return false;
  if (IsContainer()) {
    const Rect near = Grown(BoxBetween(point, point), tolerance);
    // Where the clip hides the whole surroundings of the point, no child is asked. The clip's own
    // frame is left out as well.
    return ClipArea().Within(*this, true).Judge(near) != ClipArea::kUnseen &&
           std::ranges::any_of(m_vChildren, [&](const auto& child) {
             return !IsClipFrame(*child) && child->HitTestPaths(point, tolerance, search);
           });
  }
  if (m_Properties.appearance.LeavesOutHoles()) search |= JOV_VektPathList::kSkipInner;
  // For these the bit is taken out even if the caller set it.
  if (m_nKind == kImage || HasSeenArea(*this)) search &= ~JOV_VektPathList::kUnfilledByOutline;
  // Something attached can be hit too, by the output paths and without the caller's search bits.
  return GetPathList().HitTest(point, tolerance, search) ||
         (GetAttachment() && GetOutputPathList().HitTest(point, tolerance));
}

bool JOV_VektObject::IsInRect(const Rect& rect) const {
  const Rect box = GetBounds();
  return box != Rect{} && rect.Contains(box);
}

bool JOV_VektObject::IntersectsRect(const Rect& rect) const {
  const Rect box = GetBounds();
  if (box == Rect{} || !box.Touches(rect)) return false;
  if (rect.Contains(box)) return true;
  if (IsContainer())
    return HasPart(*this, [&](const auto& part) { return part.IntersectsRect(rect); });
  JOV_VektPathList edge;
  // Counts paths that lie in the rectangle or cross its edge. A rectangle wholly inside a shape,
  // touching none of its paths, gives false.
  return HasPathAt(GetPathList(), *edge.AddRect(rect));
}

bool JOV_VektObject::IsInLasso(const JOV_VektPath& lasso) const {
  // The box check spares building the interior for objects that stick out of the lasso's bounds
  // anyway.
  if (!IsInRect(lasso.GetCurveBounds())) return false;
  return !ReachesOut(*this, PathInterior(lasso));
}

bool JOV_VektObject::IntersectsLasso(const JOV_VektPath& lasso) const {
  // An empty lasso must be turned down here, as its first node is read below.
  if (lasso.IsEmpty() || !GetBounds().Touches(lasso.GetCurveBounds())) return false;
  if (IsContainer())
    return HasPart(*this, [&](const auto& part) { return part.IntersectsLasso(lasso); });
  const JOV_VektPathList& paths = GetPathList();
  const JOV_Point<double> start = lasso.GetNodes().front().Position();
  // A lasso drawn wholly inside a closed path crosses nothing and contains nothing, but then its
  // start lies in that path.
  return HasPathAt(paths, lasso) || std::ranges::any_of(paths.GetPaths(), [&](const auto& path) {
           return path->IsClosed() && path->ContainsPoint(start);
         });
}
