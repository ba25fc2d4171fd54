/*
 * Collects what an operation wants done to a page and can carry out the replacements in a tree.
 * New objects pass through PrepareForPage on their way in, which drops blank ones and makes open
 * paths visible. Sources are recorded by id alone, and ReplaceInTree later finds them by these
 * ids.
 */
#include "document/operations/change.h"

#include <algorithm>
#include <unordered_map>

namespace {

// A group counts as blank when everything in it is, so one without children does too. Of the other
// kinds only a shape can be blank, when it has fewer than two nodes.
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

// Blank entries go first because they may be null, and the loop follows each pointer. Only whole
// entries are dropped: a blank object beside others in a group stays.
void PrepareForPage(ObjectChange::Objects& objects) {
  std::erase_if(objects, IsBlank);
  for (const auto& object : objects) object->VisitLeaves(ShowOpenPaths);
}

// An initializer list would have to copy its elements, which a unique_ptr doesn't allow.
ObjectChange::Objects ListOf(ObjectPointer object) {
  ObjectChange::Objects objects;
  objects.push_back(std::move(object));
  return objects;
}

void ReplaceBelow(JOV_VektObject& parent,
                  std::unordered_map<int64_t, ObjectChange::Objects>& replacements) {
  std::vector<JOV_VektObject*> children;
  bool isTouched = false;
  for (const auto& child : parent.GetChildren()) {
    const bool wasEmpty = child->GetChildren().empty();
    // Goes down before anything is exchanged here, so new objects are never searched, even if they
    // carry the id of their source.
    ReplaceBelow(*child, replacements);
    // A container that lost its last child goes as well, unless it is a layer. One that was empty
    // before stays.
    if (!wasEmpty && child->GetChildren().empty() && !child->IsLayer())
      replacements[child->GetObjectId()];  // it goes
    isTouched |= replacements.contains(child->GetObjectId());
    children.push_back(child.get());
  }
  if (!isTouched) return;
  // All children are taken out and added again in order, which puts new objects exactly where
  // their source was: A, B, C with B replaced by X and Y becomes A, X, Y, C.
  for (ObjectPointer& child : JOV_VektObject::RemoveFromParents(children)) {
    const auto found = replacements.find(child->GetObjectId());
    if (found == replacements.end())
      parent.AddChild(std::move(child));
    else
      for (ObjectPointer& object : found->second) parent.AddChild(std::move(object));
  }
}

}  // namespace

// A list that ends up empty is still recorded, and it deletes the source.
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

// Leaving out the identity lets a change that moves nothing count as empty.
void ObjectChange::Transform(const JOV_VektObject& source, const Matrix3x3& matrix) {
  if (!matrix.IsIdentity()) moves.push_back({source.GetObjectId(), matrix});
}

void ReplaceInTree(JOV_VektObject& top, ObjectChange change) {
  std::unordered_map<int64_t, ObjectChange::Objects> replacements;
  for (auto& [id, objects] : change.replacements) replacements[id] = std::move(objects);
  ReplaceBelow(top, replacements);
}
