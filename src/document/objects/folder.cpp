/*
 * Counts the objects in nested layers, and turns a layer into a group by moving its children.
 */
#include "document/objects/folder.h"

#include "document/objects/group.h"

size_t JOV_VektObjectGroupFolder::CountMembers(JOV_VektObject** last) const {
  size_t count = 0;
  for (const auto& child : GetChildren()) {
    if (child->IsLayer()) {
      count += static_cast<const JOV_VektObjectGroupFolder&>(*child).CountMembers(last);
      continue;
    }
    ++count;
    // Children run from the bottom up, so the last one written is the topmost.
    if (last) *last = child.get();
  }
  return count;
}

std::unique_ptr<JOV_VektObjectGroup> JOV_VektObjectGroupFolder::ConvertToGroup() {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->TakeChildrenOf(*this);
  return group;
}
