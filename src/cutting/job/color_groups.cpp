/*
 * Parts the objects of a cut into groups that look alike, and keeps the order and the ticks of
 * those groups. SetObjects builds them from the list of objects and adds the keys of colour layers
 * at the end. SetColorSource builds them anew from the kept list, which loses a changed order and
 * brings back the ticks. The first object of a group stands for its look when others are compared
 * with it.
 */
#include "cutting/job/color_groups.h"

#include <algorithm>
#include <unordered_map>

#include "cutting/job/job.h"
#include "cutting/job/weeding_frames.h"
#include "document/appearance/same_look.h"
#include "document/drawing/painting.h"
#include "foundation/move_before.h"

namespace JOV_VektCutByColor {
namespace {

CUT_COLOR Classify(const JOV_VektObject& object, bool bStrokeColors) {
  if (object.GetKind() == JOV_VektObject::kImage) return {CUT_COLOR::kImages};
  if (const auto color = GetCutColor(object, bStrokeColors)) return {CUT_COLOR::kColor, *color};
  const FillType fill = object.GetAppearance().fillType;
  if (bStrokeColors || fill == FillType::kNone) return {CUT_COLOR::kNoColor};
  return {fill == FillType::kPattern ? CUT_COLOR::kPattern : CUT_COLOR::kGradient};
}

}  // namespace

bool HaveOneColor(const JOV_VektObject& first, const JOV_VektObject& second, bool bStrokeColors) {
  const CUT_COLOR a = Classify(first, bStrokeColors), b = Classify(second, bStrokeColors);
  // Kinds other than kColor are all black here, so for images and objects without a colour the
  // kind alone decides.
  if (a.nKind != b.nKind || !IsSameLook(a.Color, b.Color)) return false;
  const JOV_VektAppearance &look = first.GetAppearance(), &other = second.GetAppearance();
  if (a.nKind == CUT_COLOR::kGradient) return IsSameLook(look.gradient, other.gradient);
  return a.nKind != CUT_COLOR::kPattern || look.pattern == other.pattern;
}

void CUT_COLOR_GROUPS::SetObjects(std::vector<JOV_VektObject*> objects) {
  m_vSourceObjects = std::move(objects);
  m_vGroups.clear();
  std::vector<JOV_VektObject*> keys;
  // Traced pictures have colours by the thousand.
  std::unordered_map<uint32_t, std::vector<size_t>> groupsByColor;
  for (JOV_VektObject* object : m_vSourceObjects) {
    const CUT_COLOR own = Classify(*object, m_bStrokeColors);
    // Keys wait until the groups are complete, as one may belong to several.
    if (own.nKind != CUT_COLOR::kImages && IsColorKey(*object)) {
      keys.push_back(object);
      continue;
    }
    // The packed colour only narrows the search: a pattern, a gradient and an image all come under
    // black, and HaveOneColor tells them apart.
    std::vector<size_t>& alike = groupsByColor[own.Color.GetPacked()];
    auto found = std::ranges::find_if(alike, [&](size_t i) {
      return HaveOneColor(*m_vGroups[i].vObjects.front(), *object, m_bStrokeColors);
    });
    if (found == alike.end()) {
      // Noted before the group is added, while the size is still its index.
      found = alike.insert(found, m_vGroups.size());
      m_vGroups.push_back(own);
    }
    m_vGroups[*found].vObjects.push_back(object);
  }
  MoveWeedingFrames(m_vGroups);
  for (JOV_VektObject* key : keys) {
    const KeyReach needsKey(*key, m_vSourceObjects);
    for (CUT_COLOR& group : m_vGroups)
      if (std::ranges::any_of(group.vObjects, needsKey)) group.vObjects.push_back(key);
  }
}

bool CUT_COLOR_GROUPS::SetColorSource(bool bStrokeColors) {
  if (std::exchange(m_bStrokeColors, bStrokeColors) == bStrokeColors) return false;
  // Passes a copy, so that SetObjects can move it into the same member.
  SetObjects(m_vSourceObjects);
  return true;
}

bool CUT_COLOR_GROUPS::MoveGroup(int64_t from, int64_t to) {
  return MoveBefore(m_vGroups, int(from), int(to));
}

size_t CUT_COLOR_GROUPS::CountEnabled() const {
  return std::ranges::count(m_vGroups, true, &CUT_COLOR::bEnabled);
}

bool CUT_COLOR_GROUPS::IsUnticked(const JOV_VektObject& object) const {
  // A key may be in several groups, so it never counts as unticked.
  return !IsColorKey(object) && std::ranges::any_of(m_vGroups, [&](const CUT_COLOR& group) {
    return !group.bEnabled && HaveOneColor(*group.vObjects.front(), object, m_bStrokeColors);
  });
}

std::vector<JOV_VektObject*> CUT_COLOR_GROUPS::CollectEnabledObjects() const {
  std::vector<JOV_VektObject*> objects;
  // A key is in the result once for each enabled group that holds it.
  for (const CUT_COLOR& group : m_vGroups)
    if (group.bEnabled) objects.insert(objects.end(), group.vObjects.begin(), group.vObjects.end());
  return objects;
}

}  // namespace JOV_VektCutByColor
