#include "document/operations/change.h"

#include <algorithm>
#include <unordered_map>

namespace {

bool IsBlank(const ObjectPointer& object) {
  if (!object) return true;
  if (object->IsGroupKind()) return std::ranges::all_of(object->GetChildren(), IsBlank);
  return object->GetKind() == JOV_VektObject::kShape && object->GetNodeCount() < 2;
}

/// An open path is usually not filled: in a shape that has only a fill it would be cut unseen.
/// White wouldn't show it either; that is left to the workspace's grey line.
void ShowOpenPaths(JOV_VektObject& leaf) {
  if (leaf.GetKind() != JOV_VektObject::kShape || leaf.HasStroke() || !leaf.HasFill() ||
      leaf.GetRhinestoneSettings() || leaf.GetAppearance().fillColor.GetLuminance() > 0.95)
    return;
  bool hasOpen = false;
  leaf.VisitShownPaths([&hasOpen](const JOV_VektPath& path) { hasOpen |= !path.IsClosed(); });
  if (!hasOpen) return;
  JOV_VektAppearance line;
  line.strokeColor = leaf.GetAppearance().fillColor;
  line.ApplyStrokeTo(leaf);
}

void PrepareForPage(ObjectChange::Objects& objects) {
  std::erase_if(objects, IsBlank);
  for (const auto& object : objects) object->VisitLeaves(ShowOpenPaths);
}

ObjectChange::Objects ListOf(ObjectPointer object) {
  ObjectChange::Objects objects;
  objects.push_back(std::move(object));
  return objects;
}

/// What becomes of one source.
struct Fate {
  ObjectChange::Objects behind, instead, above;
  bool isReplaced = false;
  Matrix3x3 move;
};

void ApplyBelow(JOV_VektObject& parent, std::unordered_map<int64_t, Fate>& fates) {
  std::vector<JOV_VektObject*> children;
  bool isTouched = false;
  for (const auto& child : parent.GetChildren()) {
    const bool wasEmpty = child->GetChildren().empty();
    ApplyBelow(*child, fates);
    if (!wasEmpty && child->GetChildren().empty() && !child->IsLayer())
      fates[child->GetObjectId()].isReplaced = true;
    isTouched |= fates.contains(child->GetObjectId());
    children.push_back(child.get());
  }
  if (!isTouched) return;
  for (auto& child : JOV_VektObject::RemoveFromParents(children)) {
    Fate& fate = fates[child->GetObjectId()];
    child->TransformPaths(fate.move);
    if (!fate.isReplaced) fate.instead.push_back(std::move(child));
    for (auto* objects : {&fate.behind, &fate.instead, &fate.above})
      for (auto& object : *objects) parent.AddChild(std::move(object));
  }
}

}  // namespace

void ObjectChange::Replace(const JOV_VektObject& source, Objects objects) {
  PrepareForPage(objects);
  replacements.push_back({source.GetObjectId(), std::move(objects)});
}

void ObjectChange::Replace(const JOV_VektObject& source, ObjectPointer object) {
  Replace(source, ListOf(std::move(object)));
}

void ObjectChange::Add(Place place, const JOV_VektObject* source, Objects objects) {
  PrepareForPage(objects);
  if (objects.empty()) return;
  additions.push_back(
      {source ? place : kOnTop, source ? source->GetObjectId() : 0, std::move(objects)});
}

void ObjectChange::Add(Place place, const JOV_VektObject* source, ObjectPointer object) {
  Add(place, source, ListOf(std::move(object)));
}

void ObjectChange::Transform(const JOV_VektObject& source, const Matrix3x3& matrix) {
  if (!matrix.IsIdentity()) moves.push_back({source.GetObjectId(), matrix});
}

void ApplyToTree(JOV_VektObject& top, ObjectChange change) {
  std::unordered_map<int64_t, Fate> fates;
  ObjectChange::Objects onTop;
  for (auto& [id, objects] : change.replacements) {
    fates[id].instead = std::move(objects);
    fates[id].isReplaced = true;
  }
  for (auto& [place, id, objects] : change.additions) {
    auto& target = place == ObjectChange::kOnTop         ? onTop
                   : place == ObjectChange::kAboveSource ? fates[id].above
                                                         : fates[id].behind;
    std::ranges::move(objects, std::back_inserter(target));
  }
  for (const auto& [id, matrix] : change.moves) fates[id].move = fates[id].move * matrix;
  ApplyBelow(top, fates);
  for (auto& object : onTop) top.AddChild(std::move(object));
}
