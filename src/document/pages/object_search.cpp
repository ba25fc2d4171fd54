/*
 * Finds or selects objects by a point, a rectangle, a lasso or a line. All searches go through
 * VisitPickable, which opens layers but treats a group as one object: those for a single object
 * stop at the first match from the top, while SelectWhere goes through everything and counts.
 * Points, distances and rectangles come in inches and are converted to document units before they
 * are compared. The lettering search refines an earlier result, by preferring small letters close
 * to the point.
 */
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
      // The layer's own visibility and lock aren't asked; those of its members decide.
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
  // The answer is false even for a match, so that the walk goes on to the end. Without a selection
  // the matches are only counted.
  VisitPickable(root, [&](JOV_VektObject& object) {
    if ((flags & kSearchNoImages) && object.GetKind() == JOV_VektObject::kImage) return false;
    // Bounds that are all zero mean there is nothing to hit, though a box around the origin would
    // contain them.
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

/// Around all nodes, as a matrix maps them, with the strokes: a thick line may carry a text.
JOV_Rect<double> GetMappedBox(const JOV_VektObject& object, const Matrix3x3& matrix) {
  // Turned inside out, so that the first node sets all four sides.
  JOV_Rect<double> box(INFINITY, INFINITY, -INFINITY, -INFINITY);
  double stroke = 0;
  VisitSeen(object, kCollectVisible | kWithPictures, [&](const auto& seen) {
    if (seen.leaf.HasStroke()) stroke = std::max(stroke, seen.leaf.GetAppearance().strokeWidth);
    for (const auto& path : seen.leaf.GetPathList().GetPaths())
      for (const JOV_VektPoint& node : path->GetNodes())
        box = Enclose(box, matrix.Map(node.Position()));
  });
  // Half the widest stroke lies outside the path. It is scaled as the matrix scales heights: with
  // a stroke of 4 and a matrix that halves, the box grows by 1.
  return Grown(box, stroke / 2 * Length({matrix.m21, matrix.m22}));
}

/// Whether an object is meant at a point where there is a letter, too: it is smaller or thin, or it
/// lies beside the letter, as a ring around a text does. Measured along the letter, which may be
/// turned.
bool IsMeantBeside(const JOV_VektObject& letter, const JOV_VektObject& object,
                   JOV_Point<double> point) {
  const Matrix3x3 matrix = letter.GetFullTransform(), upright = matrix.Inverse();
  // Both boxes are taken in the letter's own upright axes, as a turned letter would fill its box
  // on the page poorly and spoil the comparison.
  const JOV_Rect<double> around = GetMappedBox(letter, upright),
                         box = GetMappedBox(object, upright);
  const double width = box.Width() / around.Width(), height = box.Height() / around.Height();
  const auto isBeneath = [&] {
    // A ring around a text has a box that contains the letter, but its shape isn't hit at the
    // letter's centre. So the box alone doesn't tell.
    return box.Contains(around) && object.HitTestPaths(matrix.Map(around.Center()), 0,
                                                       JOV_VektPathList::kUnfilledByOutline);
  };
  // With 0.8 of the letter's width and half its height the object counts as smaller; with 1.5 and
  // 0.3 as thin. Any other is meant only if the point lies outside the letter's box and the object
  // isn't beneath the letter.
  return std::max(width, height) < 0.9 || std::min(width, height) < 1.0 / 3 ||
         !(around.Contains(upright.Map(point)) || isBeneath());
}

}  // namespace

JOV_VektObject* FindTopmostAt(JOV_VektObject& root, JOV_VektSelection* selection,
                              JOV_Point<double> point, double tolerance, unsigned flags) {
  point = point * kDocumentUnitsPerInch;
  tolerance *= kDocumentUnitsPerInch;
  JOV_VektObject* found = VisitPickable(root, [&](const JOV_VektObject& object) {
    // Without kSearchOutline the control box is enough, so a click in the empty middle of a shape
    // finds it too.
    if (!(flags & kSearchOutline)) return object.HitTestControlBox(point, tolerance);
    return object.HitTestPaths(point, tolerance,
                               flags & kSearchFill ? 0u : JOV_VektPathList::kUnfilledByOutline);
  });
  if (selection) selection->Add(found, flags & kSearchToggle);
  return found;
}

JOV_VektObject* FindOutlineNear(JOV_VektObject& root, JOV_Point<double> point, double reach) {
  point = point * kDocumentUnitsPerInch;
  reach *= kDocumentUnitsPerInch;
  const JOV_Rect<double> around = Grown(BoxBetween(point, point), reach);
  return VisitPickable(root, [&](const JOV_VektObject& object) {
    // The box is the quick test that spares most objects the walk through their outlines.
    if (!object.HitTestControlBox(point, reach)) return false;
    bool found = false;
    VisitSeen(object, kCollectVisible | kWithPictures, [&](const auto& seen) {
      // The walk can't be ended early, so further leaves are skipped by the flag. An outline that
      // its clip hides near the point doesn't count.
      found = found || (seen.leaf.GetPathList().HitTestOutline(point, reach) &&
                        seen.area.Judge(around) != ClipArea::kUnseen);
    });
    return found;
  });
}

const JOV_VektObject* FindSmallLetterAt(const JOV_VektObject& object, JOV_Point<double> point,
                                        double height) {
  point = point * kDocumentUnitsPerInch;
  height *= kDocumentUnitsPerInch;
  if (!object.HitTestControlBox(point, 0)) return nullptr;
  constexpr double kRoom = 0.2;  // of a letter's height, up to the next one
  const JOV_VektObject* found = nullptr;
  bool isInside = false;
  VisitSeen(object, kCollectVisible, [&](const auto& seen) {
    // Once a letter contains the point, no other can take its place. The control box is a first
    // rough test, before the matrix has to be inverted.
    if (isInside || !AsGlyph(&seen.leaf) || !seen.leaf.HitTestControlBox(point, kRoom * height))
      return;
    const Matrix3x3 matrix = seen.leaf.GetFullTransform(), upright = matrix.Inverse();
    const JOV_Rect<double> box = GetMappedBox(seen.leaf, upright);
    const JOV_Point<double> at = upright.Map(point);
    // The box is in the letter's own measure, so its height is scaled back: 10 at a scale of 2 is
    // 20 on the page. A letter of just the given height is already too large.
    if (!Grown(box, kRoom * box.Height()).Contains(at) || !seen.area.Shows(point) ||
        box.Height() * Length({matrix.m21, matrix.m22}) >= height)
      return;
    isInside = box.Contains(at);
    // A letter that contains the point replaces one that is only near; among those only near, the
    // first stays.
    if (isInside || !found) found = &seen.leaf;
  });
  return found;
}

JOV_VektObject* FindLetteringAt(JOV_VektObject& root, JOV_Point<double> point, double height,
                                JOV_VektObject* found) {
  // If the object found before has such a letter itself, there is nothing to weigh up.
  if (found && FindSmallLetterAt(*found, point, height)) return found;
  return VisitPickable(root, [&](const JOV_VektObject& object) {
    // The walk ends here, so only what lies above the earlier result can replace it. If nothing
    // was found before, all is searched.
    if (&object == found) return true;
    const JOV_VektObject* letter = FindSmallLetterAt(object, point, height);
    // FindSmallLetterAt converts the point itself, while IsMeantBeside expects document units.
    return letter && !(found && IsMeantBeside(*letter, *found, point * kDocumentUnitsPerInch));
  });
}

int SelectInRect(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_Rect<double>& rect,
                 unsigned flags) {
  const JOV_Rect<double> box = GetBox({rect.left, rect.top}, {rect.right, rect.bottom});
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    // Asks the object itself, where SelectInBox compares nothing but bounds.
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
    // The lasso is passed on as it is, without the conversion that rectangles get.
    return flags & kSearchTouched ? object.IntersectsLasso(lasso) : object.IsInLasso(lasso);
  });
}

int SelectAlongLine(JOV_VektObject& root, JOV_VektSelection* selection, JOV_Point<double> from,
                    JOV_Point<double> to, unsigned flags) {
  // The corners may come in any order, as a line can be drawn in any direction.
  const JOV_Rect<double> reach = GetBox(from, to);
  return SelectWhere(root, selection, flags, [&](const JOV_VektObject& object) {
    const JOV_Rect<double> box = object.GetBounds();
    // Within reach, the line misses the box only when all four corners lie on one side of it.
    int sides = 0;
    for (const double x : {box.left, box.right})
      for (const double y : {box.top, box.bottom}) {
        // Only the sign is used, so it doesn't matter that the direction is in inches and the rest
        // in document units.
        const double side = Cross(to - from, JOV_Point(x, y) - from * kDocumentUnitsPerInch);
        // Three corners on one side and one on the other give 2, a hit; four on one side give 4 or
        // -4, a miss. A corner right on the line adds 0, so a mere touch is a hit.
        sides += (side > 0) - (side < 0);
      }
    // The signs speak of a line without ends, so the box around its two ends has to be touched as
    // well.
    return reach.Touches(box) && std::abs(sides) < 4;
  });
}
