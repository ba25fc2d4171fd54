#include "cutting/job/group_choices.h"

#include <algorithm>
#include <numeric>

#include "cutting/job/job_list.h"

namespace {

using Material = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;

/// Of a group that the user hasn't seen yet.
constexpr size_t kLast = SIZE_MAX;

template <class Group>
void SortByPlaces(std::vector<Group>& groups, const std::vector<size_t>& places) {
  std::vector<size_t> order(groups.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, [&](size_t i) { return places[i]; });
  std::vector<Group> sorted;
  for (const size_t i : order) sorted.push_back(std::move(groups[i]));
  groups = std::move(sorted);
}

template <class Map, class Key>
const typename Map::mapped_type* Find(const Map& map, const Key& key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

}  // namespace

void GroupChoices::Note(JOV_VektCutJobList& jobs) {
  size_t place = 0;
  for (const auto& group : jobs.GetColorGroups().GetGroups()) {
    for (JOV_VektObject* object : group.vObjects)
      if (!IsColorKey(*object))
        m_ByColor[group.Color.GetPacked()][jobs.GetSource(object)] = {place, group.bEnabled};
    ++place;
  }
  place = 0;
  for (const Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    for (const auto& [object, bEnabled] : group.vEntries)
      if (IsColorKey(*object))
        m_Keys[{place, jobs.GetSource(object)}] = bEnabled;
      else
        m_ByMaterial[jobs.GetSource(object)] = {place, bEnabled, group.bExpanded};
    ++place;
  }
}

void GroupChoices::Restore(JOV_VektCutJobList& jobs) const {
  std::vector<size_t> places;
  for (auto& group : jobs.GetColorGroups().GetGroups()) {
    size_t& place = places.emplace_back(kLast);
    const Choices* alike = Find(m_ByColor, group.Color.GetPacked());
    for (size_t i = 0; alike && place == kLast && i < group.vObjects.size(); ++i)
      if (const Choice* choice = Find(*alike, jobs.GetSource(group.vObjects[i]))) {
        place = choice->nPlace;
        group.bEnabled = choice->bEnabled;
      }
  }
  SortByPlaces(jobs.GetColorGroups().GetGroups(), places);

  places.clear();
  for (Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    size_t& place = places.emplace_back(kLast);
    std::vector<Material::Entry*> others;  // keys, and what was beyond the mat
    bool bTicked = false;
    for (Material::Entry& entry : group.vEntries) {
      const Choice* choice = Find(m_ByMaterial, jobs.GetSource(entry.pObject));
      if (!choice) {
        others.push_back(&entry);
        continue;
      }
      place = std::min(place, choice->nPlace);
      bTicked |= entry.bEnabled = choice->bEnabled;
      group.bExpanded |= choice->bExpanded;
    }
    group.bEnabled = bTicked || place == kLast;
    for (Material::Entry* entry : others) {
      const bool* key = Find(m_Keys, std::pair(place, jobs.GetSource(entry->pObject)));
      entry->bEnabled = group.bEnabled && (!key || *key);
    }
  }
  SortByPlaces(jobs.GetMaterialPresetGroups().GetGroups(), places);
}
