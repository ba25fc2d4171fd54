#include "document/pages/stacking.h"

#include <algorithm>
#include <unordered_map>

#include "document/objects/artwork.h"
#include "document/objects/root.h"
#include "document/pages/selection.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

/// What is selected, but an import that is selected whole passes its neighbours with its layer, in
/// which it would have nothing to pass.
Objects GetStacked(const JOV_VektSelection& selection) {
  Objects objects = GetWholes(selection.GetObjects());
  std::unordered_map<const JOV_VektObject*, size_t> chosen;  // of the children of each
  const auto isWhole = [&chosen](const JOV_VektObject& layer) {
    return layer.IsLayer() && !layer.GetLabel().IsEmpty() &&
           chosen[&layer] == layer.GetChildren().size();
  };
  for (const JOV_VektObject* object : objects)
    while (++chosen[object = object->GetParent()] && isWhole(*object)) {
    }
  for (JOV_VektObject*& object : objects)
    while (isWhole(*object->GetParent())) object = object->GetParent();
  return GetWholes(std::move(objects));
}

/// Copies in the layer of an import pass each other there, and leave it to pass anything else.
void LeaveImports(Objects objects, bool up, bool allTheWay) {
  JOV_VektObject::SortObjects(objects);
  if (up) std::ranges::reverse(objects);
  const auto isFarthest = [up](const JOV_VektObject& object) {
    const auto& siblings = object.GetParent()->GetChildren();
    return (up ? siblings.back() : siblings.front()).get() == &object;
  };
  std::unordered_map<const JOV_VektObject*, bool> holdsCopies;
  for (JOV_VektObject* object : objects) {
    const JOV_VektObject& import = *object->GetParent();
    const auto [found, isNew] = holdsCopies.try_emplace(&import);
    if (isNew) found->second = HoldsImportCopies(import) && !IsClipFrame(import);
    if (!found->second) continue;
    const bool isWithin =
        import.IsAncestorOf(objects.front()) && import.IsAncestorOf(objects.back());
    if (!isWithin || (!isFarthest(import) && (allTheWay || isFarthest(*object))))
      import.GetParent()->InsertChild(object->RemoveFromParent(), import.GetIndexInParent() + up);
  }
}

}  // namespace

void Restack(JOV_VektObjectRoot& root, const JOV_VektSelection& selection, bool up,
             bool allTheWay) {
  const Objects objects = GetStacked(selection);
  LeaveImports(objects, up, allTheWay);
  root.Restack(objects, up, allTheWay);
}
