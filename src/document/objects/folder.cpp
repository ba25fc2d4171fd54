#include "document/objects/folder.h"

#include "document/objects/group.h"

void JOV_VektObjectGroupFolder::SetColor(const JOV_Color& color) {
  if (color == m_Color) return;
  m_Color = color;
  MarkModified();
}

size_t JOV_VektObjectGroupFolder::CountMembers(JOV_VektObject** last) const {
  size_t count = 0;
  for (const auto& child : GetChildren()) {
    if (child->IsLayer()) {
      count += static_cast<const JOV_VektObjectGroupFolder&>(*child).CountMembers(last);
      continue;
    }
    ++count;
    if (last) *last = child.get();
  }
  return count;
}

std::unique_ptr<JOV_VektObjectGroup> JOV_VektObjectGroupFolder::ConvertToGroup() {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->TakeChildrenOf(*this);
  return group;
}

void JOV_VektObjectGroupFolder::CopyMembersFrom(const JOV_VektObject& source) {
  m_Color = static_cast<const JOV_VektObjectGroupFolder&>(source).m_Color;
}
