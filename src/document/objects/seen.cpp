#include "document/objects/seen.h"

#include "geometry/units.h"

using Object = JOV_VektObject;

bool IsLeftOut(const Object& object, unsigned flags) {
  if ((flags & kCollectVisible) && object.IsHiddenWithChildren()) return true;
  if (object.GetKind() == Object::kImage && !(flags & kWithPictures)) return true;
  if (OnlyServes(object) && !IsClipFrame(object)) return true;
  if (!(flags & kCollectUnlocked)) return false;
  // What is clipped can't be taken without its frame.
  const Object* frame = GetClipFrame(object);
  return (object.IsLocked() && !object.IsLayer()) || (frame && frame->IsLocked());
}

bool IsFrameMeant(const Object& group, unsigned flags) {
  const bool isMask = group.GetClipType() == Object::kClipMask;
  if (!(flags & (isMask ? kMasksForPictures : kFramesForPaint))) return false;
  bool isMeant = isMask || IsCutFrame(*GetClipFrame(group));
  if (isMeant)
    VisitSeen(group, isMask ? kCollectAll : kWithPictures, [&](const auto& seen) {
      isMeant &= isMask ? seen.leaf.GetOwnPaths().IsEmpty()
                        : seen.leaf.GetKind() != Object::kImage && !seen.leaf.CanBeCut();
    });
  return isMeant;
}

bool IsMasked(const Object& object) {
  const Object* parent = object.GetParent();
  return parent && (parent->GetClipType() == Object::kClipMask || IsMasked(*parent));
}

bool HasMaskedOutlines(const Object& tree) {
  bool found = false;
  VisitSeen(tree, kCollectVisible,
            [&found](const auto& seen) { found |= IsMasked(seen.leaf) && seen.leaf.CanBeCut(); });
  return found;
}

JOV_Rect<double> GetRoom(const Object& object) {
  return Unite(object.GetBounds(), object.GetOutputBounds()) / kDocumentUnitsPerInch;
}

JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects) {
  JOV_Rect<double> room;
  for (const JOV_VektObject* object : objects) room = Unite(room, GetRoom(*object));
  return room;
}
