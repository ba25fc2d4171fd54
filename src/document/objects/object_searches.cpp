#include <algorithm>

#include "document/objects/object.h"

using Rect = JOV_Rect<double>;

bool JOV_VektObject::HitTestControlBox(JOV_Point<double> point, double tolerance) const {
  const Rect box = GetControlBox();
  if (box == Rect{}) return false;
  const double reachX = box.Width() < 1 ? std::max(tolerance, 1.0) : tolerance;
  const double reachY = box.Height() < 1 ? std::max(tolerance, 1.0) : tolerance;
  return point.x >= box.left - reachX && point.x <= box.right + reachX &&
         point.y >= box.top - reachY && point.y <= box.bottom + reachY;
}

bool JOV_VektObject::HitTestPaths(JOV_Point<double> point, double tolerance,
                                  unsigned search) const {
  if (!HitTestControlBox(point, tolerance)) return false;
  if (IsContainer())
    return std::ranges::any_of(m_vChildren, [&](const auto& child) {
      return child->HitTestPaths(point, tolerance, search);
    });
  if (m_Properties.appearance.LeavesOutHoles()) search |= JOV_VektPathList::kSkipInner;
  if (HasFill()) search &= ~JOV_VektPathList::kUnfilledByOutline;  // shadows have no owner to ask
  return GetDisplayPaths().HitTest(point, tolerance, search);
}

bool JOV_VektObject::IsInRect(const Rect& rect) const {
  const Rect box = GetBoundsBox();
  return box != Rect{} && rect.Contains(box);
}

bool JOV_VektObject::IntersectsRect(const Rect& rect) const {
  const Rect box = GetBoundsBox();
  if (box == Rect{} || box.left > rect.right || box.right < rect.left || box.top > rect.bottom ||
      box.bottom < rect.top)
    return false;
  if (rect.Contains(box)) return true;
  if (IsContainer())
    return std::ranges::any_of(m_vChildren,
                               [&](const auto& child) { return child->IntersectsRect(rect); });
  JOV_VektPathList edge;
  const JOV_VektPath* frame = edge.AddRect(rect);
  GetDisplayPaths().ClassifyPaths();
  return std::ranges::any_of(GetDisplayPaths().GetPaths(), [&](const auto& path) {
    return path->GetPlace() != JOV_VektPath::kInner &&
           (rect.Contains(path->GetCurveBounds()) || path->IntersectsPath(*frame));
  });
}
