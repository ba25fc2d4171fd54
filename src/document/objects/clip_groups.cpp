#include "document/objects/clip_groups.h"

#include "document/objects/wholes.h"

namespace {

const char* GetClipName(JOV_VektObject::ClipType type) {
  return type == JOV_VektObject::kClipPath ? "<ClipPath>" : "<ClipMask>";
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
    const int index = objects[0]->GetIndexInParent();
    auto newGroup = std::make_unique<JOV_VektObjectGroup>();
    newGroup->SetLayerColorRecursive(objects.back()->GetLayerColor());
    for (auto& object : JOV_VektObject::RemoveFromParents(objects))
      newGroup->AddChild(std::move(object));
    group = parent->InsertChild(std::move(newGroup), index);
  }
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
    if (object->GetName() == GetClipName(type)) object->SetName("<Group>");
    object->SetClipType(JOV_VektObject::kNoClip);
    released = true;
  }
  return released;
}
