/*
 * Turns a group into a layer by moving its children, not copying them.
 */
#include "document/objects/group.h"

#include "document/objects/folder.h"

std::unique_ptr<JOV_VektObjectGroupFolder> JOV_VektObjectGroup::ConvertToFolder() {
  auto folder = std::make_unique<JOV_VektObjectGroupFolder>();
  folder->TakeChildrenOf(*this);
  return folder;
}
