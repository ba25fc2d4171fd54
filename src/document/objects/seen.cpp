/*
 * Decides what counts when a tree is walked. WalkSeen asks IsLeftOut about each object and
 * IsFrameMeant about each clipping group, and the latter walks the group itself with other flags
 * to judge its content. HasMaskedOutlines looks for cut lines under masks that do more than fade,
 * and GetRoom measures objects with all that is put out for them.
 */
#include "document/objects/seen.h"

#include <ranges>

#include "geometry/plane.h"
#include "geometry/units.h"

using Object = JOV_VektObject;

namespace {

/// The mask of a group is a gradient around all that is in it, and lets some of it be seen
/// everywhere.
bool OnlyFades(const Object& group) {
  constexpr double kSlack = 1;  // of a box that a program has rounded
  constexpr double kLeastSeen = 0.02;
  // Groups that hold a single object and don't clip are looked through, down to the shape that is
  // the mask.
  const Object* mask = GetClipFrame(group);
  while (mask && mask->GetClipType() == Object::kNoClip && mask->GetChildren().size() == 1)
    mask = mask->GetChild(0);
  if (!mask || mask->GetPathCount() != 1) return false;
  const JOV_VektAppearance& look = mask->GetAppearance();
  const JOV_Rect<double> box = mask->GetBounds();
  JOV_Rect<double> content;
  for (const auto& child : group.GetChildren())
    if (!IsClipFrame(*child)) content = Unite(content, child->GetBounds());
  return look.fillType == FillType::kGradient && look.gradient &&
         std::ranges::all_of(look.gradient->GetStops(),
                             [&look](const auto& stop) {
                               // The product counts, not each factor: 0.5 * 0.1 * 0.5 = 0.025
                               // still shows something, while 0.5 * 0.05 * 0.5 = 0.0125 doesn't.
                               // One such stop is enough to fail.
                               return stop.color.GetLuminance() * stop.fOpacity * look.fillAlpha >
                                      kLeastSeen;
                             }) &&
         AreCornersOf(box,
                      std::views::transform(mask->GetOwnPaths().GetPaths()[0]->GetNodes(),
                                            &JOV_VektPoint::Position),
                      kSlack) &&
         Grown(box, kSlack).Contains(content);
}

}  // namespace

bool IsLeftOut(const Object& object, unsigned flags) {
  if ((flags & kCollectVisible) && object.IsHiddenWithChildren()) return true;
  if (object.GetKind() == Object::kImage && !(flags & kWithPictures)) return true;
  // Frames get past this, as WalkSeen decides about them.
  if (OnlyServes(object) && !IsClipFrame(object)) return true;
  if (!(flags & kCollectUnlocked)) return false;
  // What is clipped can't be taken without its frame.
  const Object* frame = GetClipFrame(object);
  // A locked layer doesn't leave out its content here, but a locked group does.
  return (object.IsLocked() && !object.IsLayer()) || (frame && frame->IsLocked());
}

bool IsFrameMeant(const Object& group, unsigned flags) {
  const bool isMask = group.GetClipType() == Object::kClipMask;
  if (!(flags & (isMask ? kMasksForPictures : kFramesForPaint))) return false;
  bool isMeant = isMask || IsCutFrame(*GetClipFrame(group));
  // The flags of this walk hold neither kMasksForPictures nor kFramesForPaint, so groups inside
  // are walked by their artwork. One leaf that doesn't fit settles it. A mask's walk skips
  // pictures, so any outline left in it counts against the mask.
  if (isMeant)
    VisitSeen(group, isMask ? kCollectAll : kWithPictures, [&](const auto& seen) {
      // What is hidden as a whole would be cut once it's shown.
      const bool isCut = seen.leaf.CanBeCut() ||
                         (!group.IsVisible() && seen.leaf.GetAppearance().GetLineType().IsCut());
      isMeant &= isMask ? seen.leaf.GetOwnPaths().IsEmpty()
                        : seen.leaf.GetKind() != Object::kImage && !isCut;
    });
  return isMeant;
}

bool IsMasked(const Object& object) {
  const Object* parent = object.GetParent();
  // Looks upwards only: a group with a mask of its own isn't masked unless it lies in another one.
  return parent && (parent->GetClipType() == Object::kClipMask || IsMasked(*parent));
}

bool HasMaskedOutlines(const Object& tree) {
  if (tree.IsHiddenWithChildren() || IsClipFrame(tree)) return false;
  bool found = false;
  // The walk covers the whole group, and the children are searched as well, for a group that only
  // fades may hold one with a real mask.
  if (tree.GetClipType() == Object::kClipMask && !OnlyFades(tree))
    VisitSeen(tree, kCollectVisible, [&found](const auto& seen) { found |= seen.leaf.CanBeCut(); });
  return found || std::ranges::any_of(tree.GetChildren(),
                                      [](const auto& child) { return HasMaskedOutlines(*child); });
}

JOV_Rect<double> GetRoom(const Object& object) {
  return Unite(object.GetBounds(), object.GetOutputBounds()) / kDocumentUnitsPerInch;
}

JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects) {
  JOV_Rect<double> room;
  for (const JOV_VektObject* object : objects) room = Unite(room, GetRoom(*object));
  return room;
}
