/*
 * Turns objects into a clipping group and back. Both makers run through one helper, which sorts
 * the objects as they are drawn, takes a lone group as it is or gathers several objects in a new
 * one, and then sets clip type and name. For a clip path the topmost child, the frame, may first
 * be exchanged for plain shapes. Releasing takes the type away and leaves the children where they
 * are.
 */
#include "document/objects/clip_groups.h"

#include "document/objects/artwork.h"
#include "document/operations/results.h"
#include "document/operations/sources.h"

namespace {

const char* GetClipName(JOV_VektObject::ClipType type) {
  return type == JOV_VektObject::kClipPath ? "<ClipPath>" : "<ClipMask>";
}

/// Makes a frame of plain shapes where some of it only serves. The line of its text and what its
/// own clip hides would let the artwork through as well.
void MakePlainFrame(JOV_VektObject& front) {
  bool isPlain = true;
  // Only what lies below the frame is asked, so a frame without children stays as it is.
  for (const auto& child : front.GetChildren())
    child->VisitTree([&isPlain](const JOV_VektObject& object) { isPlain &= !OnlyServes(object); });
  if (isPlain) return;
  ObjectPointer shapes = MakeHolder(front, false);
  for (const JOV_VektObject* leaf : GetSeenLeaves(front, kCollectVisible | kWithPictures))
    shapes->AddChild(MakePlainCopy(*leaf));
  // The old frame comes back from this call and is destroyed at once: `front` and its leaves must
  // not be used afterwards.
  front.GetParent()->ReplaceChild(&front, std::move(shapes));
}

JOV_VektObject* MakeClipGroup(std::vector<JOV_VektObject*> objects, JOV_VektObject::ClipType type) {
  objects = GetWholes(std::move(objects));
  JOV_VektObject::SortObjects(objects);
  JOV_VektObject* group = nullptr;
  if (objects.size() == 1) {
    group = objects[0];
    if (group->GetKind() != JOV_VektObject::kGroup || group->GetChildren().size() < 2)
      return nullptr;
  } else {
    JOV_VektObject* parent = objects.empty() ? nullptr : objects[0]->GetParent();
    if (!parent) return nullptr;
    // The group goes in while the objects still have their parents; once taken out, the lowest
    // would give -1 as its index.
    group = parent->InsertChild(std::make_unique<JOV_VektObjectGroup>(),
                                objects[0]->GetIndexInParent());
    group->SetLayerColorRecursive(objects.back()->GetLayerColor());
    for (ObjectPointer& object : TakeOut(objects)) group->AddChild(std::move(object));
  }
  // Has to wait until the children are in, in sorted order: only then is the last one the frame.
  if (type == JOV_VektObject::kClipPath) MakePlainFrame(*group->GetChildren().back());
  group->SetClipType(type);
  group->SetName(GetClipName(type));
  return group;
}

}  // namespace

JOV_VektObject* MakeClipPath(const std::vector<JOV_VektObject*>& objects) {
  return MakeClipGroup(objects, JOV_VektObject::kClipPath);
}

JOV_VektObject* MakeClipMask(const std::vector<JOV_VektObject*>& objects) {
  return MakeClipGroup(objects, JOV_VektObject::kClipMask);
}

bool ReleaseClip(const std::vector<JOV_VektObject*>& objects) {
  bool released = false;
  for (JOV_VektObject* object : objects) {
    const JOV_VektObject::ClipType type = object->GetClipType();
    if (type == JOV_VektObject::kNoClip) continue;
    // A name other than the one given at clipping stays.
    if (object->GetName() == GetClipName(type)) object->SetName("<Group>");
    object->SetClipType(JOV_VektObject::kNoClip);
    released = true;
  }
  return released;
}
