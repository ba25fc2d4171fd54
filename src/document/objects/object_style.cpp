#include <algorithm>

#include "document/objects/object.h"

const JOV_VektPathList& JOV_VektObject::GetDisplayPaths() const { return m_PathList; }

void JOV_VektObject::ApplyStyle() {
  for (const auto& child : m_vChildren) child->ApplyStyle();
  const ObjectStyle style = m_Properties.appearance.style;
  if (IsContainer() || style == ObjectStyle::kNormal) return;
  JOV_VektPathList shown;
  shown.AppendCopies(GetDisplayPaths());
  if (style != ObjectStyle::kShadow) shown.RemoveContainedPaths();
  m_PathList.Clear();
  m_PathList.AppendCopies(shown);
  SetStyle(ObjectStyle::kNormal);
}
