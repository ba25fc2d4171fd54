/*
 * Sorts the objects of a cut into groups that share a preset, a holder and whether they are
 * images, with ticks for groups and entries. SetObjects builds the groups from scratch, while
 * Regroup changes them in place when a row gets another preset. Both go through FindOrInsert,
 * which alone creates groups and decides where a new one stands. Rows hold plain indices, so they
 * go stale once a group is added, removed or moved.
 */
#include "cutting/job/material_groups.h"

#include <algorithm>

#include "cutting/job/job.h"
#include "cutting/settings/cutter_settings.h"
#include "document/objects/object.h"
#include "foundation/move_before.h"

namespace JOV_VektCutByMaterialPreset {

using Group = CUT_MATERIAL_PRESET;

namespace {

bool IsKey(const Group::Entry& entry) { return IsColorKey(*entry.pObject); }

}  // namespace

bool Group::IsByHand() const { return m_sName == kCustomPresetNames[m_nKind]; }

bool Group::IsSameMaterial(const JOV_VektCutMaterialPreset& other) const {
  return IsSameNameAndKind(other) &&
         (!IsByHand() || (m_nFlags == other.m_nFlags && IsEqualValues(other)));
}

// CollectEnabledObjects wants both ticks, so the group's own would not bring back entries that are
// switched off.
void Group::SetEnabled(bool bOn) {
  bEnabled = bOn;
  for (Entry& entry : vEntries) entry.bEnabled = bOn;
}

size_t CUT_MATERIAL_PRESET_GROUPS::FindOrInsert(const JOV_VektCutMaterialPreset& preset, int tool,
                                                bool bImages) {
  auto place = std::ranges::find_if(m_vGroups, [&](const Group& group) {
    return group.bImageGroup == bImages && group.nTool == tool && group.IsSameMaterial(preset);
  });
  if (place == m_vGroups.end()) {
    // A new group goes before the first one that should follow it, or to the end. With a drawn
    // Pen, then Card and Vinyl to cut, a cut Felt passes Pen for its kind and Card for its name,
    // and lands at 2.
    place = std::ranges::find_if(m_vGroups, [&](const Group& group) {
      return group.m_nKind != preset.m_nKind
                 ? preset.m_nKind == kDrawTool
                 : StringCompareNoCase(group.m_sName, preset.m_sName) > 0;
    });
    place = m_vGroups.insert(place, {preset, tool, bImages});
  }
  return place - m_vGroups.begin();
}

void CUT_MATERIAL_PRESET_GROUPS::SetObjects(const std::vector<JOV_VektObject*>& objects,
                                            const JOV_VektCutterSettings& settings) {
  m_vGroups.clear();
  // Keys wait here until all other objects are placed, as only then is it known which groups need
  // them.
  std::vector<Group::Entry> keys;
  for (JOV_VektObject* object : objects) {
    const int tool = GetHolderOf(*object, settings.GetToolCount());
    const JOV_VektCutMaterialPreset* preset = object->GetCutMaterialPreset();
    const ToolKind kind =
        object->GetAppearance().GetLineType().work == CutAction::kDraw ? kDrawTool : kCutTool;
    if (!preset || preset->m_nKind != kind)
      preset = &settings.GetMaterialPresets(tool).GetLastOfKind(kind);
    const bool bImage = object->GetKind() == JOV_VektObject::kImage;
    if (!bImage && IsColorKey(*object)) {
      keys.push_back({object});
      continue;
    }
    const size_t group = bImage ? FindOrInsert({}, 0, true) : FindOrInsert(*preset, tool, false);
    m_vGroups[group].vEntries.push_back({object});
  }
  for (const Group::Entry& key : keys) {
    const KeyReach needsKey(*key.pObject, objects);
    for (Group& group : m_vGroups)
      if (group.m_nKind == kCutTool &&
          std::ranges::any_of(group.vEntries, needsKey, &Group::Entry::pObject))
        group.vEntries.push_back(key);
  }
}

std::vector<CUT_MATERIAL_PRESET_GROUPS::Row> CUT_MATERIAL_PRESET_GROUPS::Flatten(
    bool bExpandedOnly) const {
  std::vector<Row> rows;
  for (size_t group = 0; group < m_vGroups.size(); ++group) {
    rows.push_back({group});
    if (bExpandedOnly && !m_vGroups[group].bExpanded) continue;
    for (size_t entry = 0; entry < m_vGroups[group].vEntries.size(); ++entry)
      rows.push_back({group, entry});
  }
  return rows;
}

bool CUT_MATERIAL_PRESET_GROUPS::MoveGroup(int64_t from, int64_t to) {
  const bool bMoved = MoveBefore(m_vGroups, from, to);
  m_bUsersOrder |= bMoved;
  return bMoved;
}

size_t CUT_MATERIAL_PRESET_GROUPS::Regroup(const Row& row,
                                           const JOV_VektCutMaterialPreset& preset) {
  // A copy, because erasing and inserting below shift or destroy the original while its entries
  // are still needed.
  const Group old = m_vGroups[row.nGroup];
  if (row.nEntry && IsKey(old.vEntries[*row.nEntry])) return row.nGroup;
  std::vector<Group::Entry>& left = m_vGroups[row.nGroup].vEntries;
  if (row.nEntry) left.erase(left.begin() + *row.nEntry);
  // Keys alone don't keep a group: it goes with its last other entry.
  const bool bWhole = !row.nEntry || std::ranges::all_of(left, IsKey);
  if (bWhole) m_vGroups.erase(m_vGroups.begin() + row.nGroup);

  const size_t place = FindOrInsert(preset, old.nTool, old.bImageGroup);
  Group& target = m_vGroups[place];
  // Replaces only the preset part: a group found by name and kind may hold other values.
  static_cast<JOV_VektCutMaterialPreset&>(target) = preset;
  const bool bNew = target.vEntries.empty();
  if (bNew) target.bExpanded = old.bExpanded;
  // Without an entry number, value_or(i) matches every i and all move. With entry 0 of a, b and a
  // key, only a moves; the key is copied just into a new group, as an existing one may list it
  // already.
  for (size_t i = 0; i < old.vEntries.size(); ++i)
    if (IsKey(old.vEntries[i]) ? bNew : i == row.nEntry.value_or(i))
      target.vEntries.push_back(old.vEntries[i]);
  target.bEnabled = std::ranges::any_of(target.vEntries, &Group::Entry::bEnabled);
  // One group went and one came, so the new one can take the old place. MoveBefore counts places
  // before the move: from 1 back to 3 it needs 4, from 3 back to 1 just 1.
  if (!bWhole || !bNew) return place;
  // Other values are no reason to leave the user's order.
  MoveBefore(m_vGroups, int64_t(place), int64_t(row.nGroup + (row.nGroup > place)));
  return row.nGroup;
}

std::vector<JOV_VektObject*> CUT_MATERIAL_PRESET_GROUPS::CollectObjects(const Row& row) const {
  std::vector<JOV_VektObject*> objects;
  const std::vector<Group::Entry>& entries = m_vGroups[row.nGroup].vEntries;
  for (size_t i = 0; i < entries.size(); ++i)
    if (i == row.nEntry.value_or(i)) objects.push_back(entries[i].pObject);
  return objects;
}

std::vector<JOV_VektObject*> CUT_MATERIAL_PRESET_GROUPS::CollectEnabledObjects() const {
  std::vector<JOV_VektObject*> objects;
  // A key that belongs to several groups is listed once for each in which it is ticked.
  for (const Group& group : m_vGroups)
    for (const Group::Entry& entry : group.vEntries)
      if (group.bEnabled && entry.bEnabled) objects.push_back(entry.pObject);
  return objects;
}

}  // namespace JOV_VektCutByMaterialPreset
