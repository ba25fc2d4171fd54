#include <algorithm>

#include "document/objects/object.h"
#include "document/text/text_on_path.h"

bool JOV_VektObject::CanBeCut() const {
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.GetLineType().IsCut() &&
         std::ranges::any_of(GetPathList().GetPaths(),
                             [](const auto& path) { return path->GetNodeCount() >= 2; });
}

bool JOV_VektObject::IsPrinted() const {
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.GetLineType().isPrinted;
}

bool JOV_VektObject::HasStroke() const {
  return IsVisible() && !IsTextGuide(*this) &&
         m_Properties.appearance.strokeType != StrokeType::kNone;
}

bool JOV_VektObject::HasFill() const {
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.fillType != FillType::kNone;
}

template <class Test>
void JOV_VektObject::Collect(std::vector<JOV_VektObject*>& objects, bool printed, Test&& test) {
  if (IsHiddenWithChildren()) return;
  if (!IsContainer()) {
    if (test(*this)) objects.push_back(this);
    return;
  }
  // What is clipped is no outline of its own any more: only the picture of the whole is right.
  const bool clipped = !KeepsIdentity() && std::ranges::any_of(m_vChildren, [](const auto& child) {
    return child->GetKind() == kClipping;
  });
  if (printed && (clipped || m_Properties.clipType != kNoClip)) {
    objects.push_back(this);
    return;
  }
  if (clipped) return;
  for (const auto& child : m_vChildren) child->Collect(objects, printed, test);
}

void JOV_VektObject::CollectCuttable(std::vector<JOV_VektObject*>& objects) {
  Collect(objects, false, [](const JOV_VektObject& object) { return object.CanBeCut(); });
}

void JOV_VektObject::CollectPrinted(std::vector<JOV_VektObject*>& objects) {
  Collect(objects, true, [](const JOV_VektObject& object) { return object.IsPrinted(); });
}

void JOV_VektObject::CollectVisibleImages(std::vector<JOV_VektObject*>& objects) {
  Collect(objects, false, [](const JOV_VektObject& object) {
    return object.GetKind() == kImage && object.IsVisible();
  });
}
