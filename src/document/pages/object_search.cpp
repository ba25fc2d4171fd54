#include "document/pages/object_search.h"

#include <algorithm>
#include <ranges>

#include "document/objects/seen.h"
#include "document/pages/selection.h"
#include "document/text/glyph.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// Calls `visit` with what can be picked, from the top down, until it answers true. In a hidden or
/// locked layer that may be single objects.
template <class Visit>
JOV_VektObject* VisitPickable(JOV_VektObject& container, Visit&& visit) {
  for (const auto& child : container.GetChildren() | std::views::reverse) {
    if (child->IsLayer()) {
      if (JOV_VektObject* found = VisitPickable(*child, visit)) return found;
    } else if (child->IsVisible() && !child->IsLocked() && visit(*child)) {
      return child.get();
    }
  }
  return nullptr;
}

template <class Test>
int SelectWhere(JOV_VektObject& root, JOV_VektSelection* selection, unsigned flags, Test&& test) {
  int count = 0;
  VisitPickable(root, [&](JOV_VektObject& object) {
    if ((flags & kSearchNoImages) && object.GetKind() == JOV_VektObject::kImage) return false;
    if (object.GetBounds() == JOV_Rect<double>{} || !test(object)) return false;
    ++count;
    if (selection) selection->Add(&object);
    return false;
  });
  return count;
}

/// In document units, from any two opposite corners in inches.
JOV_Rect<double> GetBox(JOV_Point<double> a, JOV_Point<double> b) {
  return BoxBetween(a, b) * kDocumentUnitsPerInch;
}

/// The box is turned with the letter.
bool IsInBoxOf(const JOV_VektObjectGlyph& letter, JOV_Point<double> point, double height) {
  const Matrix3x3 matrix = letter.GetFullTransform();
  JOV_Rect<double> box(INFINITY, INFINITY, -INFINITY, -INFINITY);
  for (const auto& path : letter.GetOwnPaths().GetPaths())
    for (const JOV_VektPoint& node : path->GetNodes()) box = Enclose(box, node.BasePosition());
  return box.Contains(matrix.Inverse().Map(point)) &&
         box.Height() * Length({matrix.m21, matrix.m22}) < height;
}

bool HasOutlineNear(const JOV_VektObject& object, JOV_Point<double> point, double reach) {
  if (!object.HitTestControlBox(point, reach)) return false;
  const JOV_Rect<double> around = Grown(BoxBetween(point, point), reach);
  bool found = false;
  VisitSeen(object, kCollectVisible | kWithPictures, [&](const auto& seen) {
    found = found || (seen.leaf.GetPathList().HitTestOutline(point, reach) &&
                      seen.area.Judge(around) != ClipArea::kUnseen);
  });
  return found;
}

}  // namespace

bool HasSmallLetterAt(const JOV_VektObject& object, JOV_Point<double> point, double height) {
  if (!object.HitTestControlBox(point, 0)) return false;
  bool found = false;
  VisitSeen(object, kCollectVisible, [&](const auto& seen) {
    const JOV_VektObjectGlyph* letter = AsGlyph(&seen.leaf);
    found = found || (letter && letter->HitTestControlBox(point, 0) &&
                      IsInBoxOf(*letter, point, height) && seen.area.Shows(point));
  });
  return found;
}

JOV_VektObject* FindTopmostAt(JOV_VektObject& root, JOV_VektSelection* selection,
                              JOV_Point<double> point, double tolerance, unsigned flags,
                              double letterHeight) {
  point = point * kDocumentUnitsPerInch;
  tolerance *= kDocumentUnitsPerInch;
  letterHeight *= kDocumentUnitsPerInch;
  JOV_VektObject* lettering = nullptr;
  JOV_VektObject* found = VisitPickable(root, [&](JOV_VektObject& object) {
    if (flags & kSearchNear) return HasOutlineNear(object, point, tolerance);
    if (!(flags & kSearchOutline)) return object.HitTestControlBox(point, tolerance);
    if (object.HitTestPaths(point, tolerance,
                            flags & kSearchFill ? 0u : JOV_VektPathList::kUnfilledByOutline))
      return true;
    if (!lettering && object.IsContainer() && HasSmallLetterAt(object, point, letterHeight))
      lettering = &object;
    return false;
  });
  // Where letters overlap, their strokes tell which is meant.
  if (lettering && !(found && HasSmallLetterAt(*found, point, letterHeight))) found = lettering;
  if (selection) selection->Add(found, flags & kSearchToggle);
  return found;
}

int SelectInRect(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_Rect<double>& rect,
                 unsigned flags) {
  const JOV_Rect<double> box = GetBox({rect.left, rect.top}, {rect.right, rect.bottom});
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    return flags & kSearchTouched ? object.IntersectsRect(box) : object.IsInRect(box);
  });
}

int SelectInBox(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_Rect<double>& rect,
                unsigned flags) {
  const JOV_Rect<double> box = GetBox({rect.left, rect.top}, {rect.right, rect.bottom});
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    return flags & kSearchTouched ? box.Touches(object.GetBounds())
                                  : box.Contains(object.GetBounds());
  });
}

int SelectInLasso(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_VektPath& lasso,
                  unsigned flags) {
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    return flags & kSearchTouched ? object.IntersectsLasso(lasso) : object.IsInLasso(lasso);
  });
}

int SelectAlongLine(JOV_VektObject& root, JOV_VektSelection* selection, JOV_Point<double> from,
                    JOV_Point<double> to, unsigned flags) {
  const JOV_Rect<double> reach = GetBox(from, to);
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    const JOV_Rect<double> box = object.GetBounds();
    // Within reach, the line misses the box only when all four corners lie on one side of it.
    int sides = 0;
    for (const double x : {box.left, box.right})
      for (const double y : {box.top, box.bottom}) {
        const double side = Cross(to - from, JOV_Point(x, y) - from * kDocumentUnitsPerInch);
        sides += (side > 0) - (side < 0);
      }
    return reach.Touches(box) && std::abs(sides) < 4;
  });
}
