/*
 * Replaces the selection of a page by what of it isn't locked, opening groups only where they hold
 * something locked.
 */
#include "document/pages/leave_locked.h"

#include "document/pages/page.h"

namespace {

using Object = JOV_VektObject;

bool HoldsLocked(const Object& container) {
  bool found = false;
  container.VisitLeaves([&found](const Object& leaf) { found |= leaf.IsLocked(); });
  return found;
}

void AddUnlocked(Object& object, std::vector<Object*>& unlocked) {
  const bool isPlain = object.IsGroupKind() && object.GetClipType() == Object::kNoClip;
  // A locked object is dropped with all that it holds. A locked layer gets past this, and as a
  // plain group it is opened below for its unlocked members.
  if (object.IsLocked() && !object.IsLayer()) return;
  if (isPlain && (object.IsLocked() || HoldsLocked(object)))
    for (const auto& child : object.GetChildren()) AddUnlocked(*child, unlocked);
  else
    unlocked.push_back(&object);
}

}  // namespace

void LeaveLocked(JOV_VektPage& page) {
  JOV_VektSelection& selection = page.GetSelection();
  std::vector<Object*> unlocked;
  for (Object* object : selection.GetObjects()) AddUnlocked(*object, unlocked);
  // Where nothing was left out or opened, the selection isn't touched. Otherwise the new list is
  // complete before the old one is cleared.
  if (unlocked == selection.GetObjects()) return;
  selection.Clear();
  for (Object* object : unlocked) selection.Add(object, false, true);
}
