#include "document/operations/change.h"

#include <algorithm>

namespace {

bool IsBlank(const std::unique_ptr<JOV_VektObject>& object) {
  if (!object) return true;
  if (object->IsGroupKind()) return std::ranges::all_of(object->GetChildren(), IsBlank);
  return object->GetKind() == JOV_VektObject::kShape && object->GetNodeCount() < 2;
}

ObjectChange::Objects ListOf(std::unique_ptr<JOV_VektObject> object) {
  ObjectChange::Objects objects;
  objects.push_back(std::move(object));
  return objects;
}

}  // namespace

void ObjectChange::Replace(const JOV_VektObject& source, Objects objects) {
  std::erase_if(objects, IsBlank);
  replacements.push_back({source.GetObjectId(), std::move(objects)});
}

void ObjectChange::Replace(const JOV_VektObject& source, std::unique_ptr<JOV_VektObject> object) {
  Replace(source, ListOf(std::move(object)));
}

void ObjectChange::Add(Place place, const JOV_VektObject* source, Objects objects) {
  std::erase_if(objects, IsBlank);
  if (objects.empty()) return;
  additions.push_back(
      {source ? place : kOnTop, source ? source->GetObjectId() : 0, std::move(objects)});
}

void ObjectChange::Add(Place place, const JOV_VektObject* source,
                       std::unique_ptr<JOV_VektObject> object) {
  Add(place, source, ListOf(std::move(object)));
}

void ObjectChange::Transform(const JOV_VektObject& source, const Matrix3x3& matrix) {
  if (!matrix.IsIdentity()) moves.push_back({source.GetObjectId(), matrix});
}
