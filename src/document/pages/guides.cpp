/*
 * Manages the horizontal and vertical guides of a page in two separate lists. Add picks the list
 * by the guide's kind and hands out a pointer into it, which Remove later takes to find the same
 * guide again.
 */
#include "document/pages/guides.h"

#include <algorithm>
#include <cmath>

#include "geometry/units.h"

namespace {

using Guides = JOV_VektGuidelineList::Guides;

JOV_VektGuideline* GetAt(Guides& guides, int index) {
  // The sign is tested before the cast, which would turn -1 into a huge index.
  return index >= 0 && size_t(index) < guides.size() ? guides[size_t(index)].Get() : nullptr;
}

JOV_VektGuideline* FindAt(Guides& guides, double position, double zoom) {
  constexpr double kReach = 2;  // pixels
  for (auto& guide : guides)
    if (guide->visible && !guide->locked &&
        std::abs(guide->GetPosition() - position) * kDocumentUnitsPerInch * zoom < kReach)
      return guide.Get();
  return nullptr;
}

}  // namespace

JOV_VektGuideline* JOV_VektGuidelineList::GetHorizontal(int index) {
  return GetAt(m_vHorizontal, index);
}

JOV_VektGuideline* JOV_VektGuidelineList::GetVertical(int index) {
  return GetAt(m_vVertical, index);
}

JOV_VektGuideline* JOV_VektGuidelineList::Add(const JOV_VektGuideline& guide) {
  Guides& guides = guide.kind == JOV_VektGuideline::kHorizontal ? m_vHorizontal : m_vVertical;
  // Both coordinates must be finite and both are compared, also the one that this kind doesn't
  // use. A guide that differs only in colour, name or lock is refused as a duplicate.
  if (!std::isfinite(guide.x) || !std::isfinite(guide.y) ||
      std::ranges::any_of(guides, [&](const auto& other) { return *other == guide; }))
    return nullptr;
  return guides.emplace_back(guide).Get();
}

bool JOV_VektGuidelineList::Remove(const JOV_VektGuideline* guide) {
  // Goes by address, not by equal values: a copy of a guide removes nothing.
  const auto isIt = [guide](const auto& other) { return other.Get() == guide; };
  return std::erase_if(m_vHorizontal, isIt) || std::erase_if(m_vVertical, isIt);
}

void JOV_VektGuidelineList::SetAllLocked(bool locked) {
  for (Guides* guides : {&m_vHorizontal, &m_vVertical})
    for (auto& guide : *guides) guide->locked = locked;
}

JOV_VektGuideline* JOV_VektGuidelineList::FindHorizontalAt(double y, double zoom) {
  return FindAt(m_vHorizontal, y, zoom);
}

JOV_VektGuideline* JOV_VektGuidelineList::FindVerticalAt(double x, double zoom) {
  return FindAt(m_vVertical, x, zoom);
}
