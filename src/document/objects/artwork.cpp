/*
 * Tells which objects only serve others, widens a picked part to the object it belongs to, and
 * takes objects out along with the groups this empties. It all rests on one convention: the last
 * child of a clipping group is its frame, so the order of children has meaning. GetWholes yields a
 * list such as TakeOut needs, in which no object lies in another.
 */
#include "document/objects/artwork.h"

#include <algorithm>
#include <unordered_set>

#include "document/operations/sources.h"
#include "document/text/text_on_path.h"

using Object = JOV_VektObject;

const Object* GetClipFrame(const Object& group) {
  const bool clips = group.GetClipType() != Object::kNoClip && !group.GetChildren().empty();
  return clips ? group.GetChildren().back().get() : nullptr;
}

bool IsClipFrame(const Object& object) {
  return object.GetParent() && GetClipFrame(*object.GetParent()) == &object;
}

bool IsCutFrame(const Object& frame) {
  if (!frame.IsContainer()) return frame.GetAppearance().GetLineType().IsCut();
  return std::ranges::any_of(frame.GetChildren(),
                             [](const auto& child) { return IsCutFrame(*child); });
}

bool IsInClipFrame(const Object& object) {
  return IsClipFrame(object) || (object.GetParent() && IsInClipFrame(*object.GetParent()));
}

bool OnlyServes(const Object& object) {
  return IsClipFrame(object) || IsTextGuide(object) || object.GetKind() == Object::kPathObject;
}

bool HoldsOnlyPictures(const JOV_VektObject& object) {
  // Without leaves to visit the answer is false. A picture in a frame that isn't cut still counts
  // as only a picture.
  bool holdsPictures = false, holdsOther = false;
  VisitLooks(object, [&](const JOV_VektObject& leaf) {
    (leaf.GetKind() == JOV_VektObject::kImage ? holdsPictures : holdsOther) = true;
  });
  return holdsPictures && !holdsOther;
}

const Object& GetWhole(const Object& object) {
  const Object* parent = object.GetParent();
  return parent && (IsLettering(*parent) || IsClipFrame(object)) ? GetWhole(*parent) : object;
}

// Without as_const this overload would call itself forever.
Object& GetWhole(Object& object) { return const_cast<Object&>(GetWhole(std::as_const(object))); }

std::vector<Object*> GetWholes(std::vector<Object*> objects) {
  std::unordered_set<const Object*> wholes;
  // All wholes must be known before the ancestors are checked, as a group may follow its child in
  // the list. Two letters of a text and then the group around it leave just the group.
  for (Object*& object : objects) {
    object = &GetWhole(*object);
    if (!wholes.insert(object).second) object = nullptr;
  }
  std::erase_if(objects, [&wholes](const Object* object) {
    if (!object) return true;
    for (const Object* around = object->GetParent(); around; around = around->GetParent())
      if (wholes.contains(around)) return true;
    return false;
  });
  return objects;
}

bool IsEmptied(const Object& container) {
  return container.IsGroupKind() &&
         container.GetChildren().size() == (GetClipFrame(container) ? 1 : 0);
}

std::vector<ObjectPointer> TakeOut(const std::vector<Object*>& objects) {
  std::unordered_set<Object*> parents;
  // Gathered first, because removed objects no longer lead to their parents. Each object must have
  // one.
  for (const Object* object : objects) parents.insert(object->GetParent());
  std::vector<ObjectPointer> taken = Object::RemoveFromParents(objects);
  while (!parents.empty()) {
    Object* emptied = parents.extract(parents.begin()).value();
    while (IsEmptied(*emptied) && emptied->GetParent()) {
      // The step up to the parent comes before the removal, which cuts that link. A root stays
      // even when empty.
      const ObjectPointer doomed = std::exchange(emptied, emptied->GetParent())->RemoveFromParent();
      // Parents that go with the doomed group must leave the set, or the loop would later follow
      // dangling pointers.
      doomed->VisitTree([&parents](Object& object) { parents.erase(&object); });
    }
  }
  return taken;
}
