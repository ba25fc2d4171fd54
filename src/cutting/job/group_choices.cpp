#include "cutting/job/group_choices.h"

#include <algorithm>
#include <numeric>
#include <vector>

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
  ++m_nTime;
  size_t place = 0;
  for (const auto& group : jobs.GetColorGroups().GetGroups()) {
    for (JOV_VektObject* object : group.vObjects)
      if (!IsColorKey(*object))
        m_ByColor[group.Color.GetPacked()][jobs.GetSource(object)] = {m_nTime, place,
                                                                      group.bEnabled};
    ++place;
  }
  place = 0;
  for (const Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    for (const auto& [object, bEnabled] : group.vEntries)
      if (IsColorKey(*object))
        m_Keys[{place, jobs.GetSource(object)}] = bEnabled;
      else
        m_ByMaterial[jobs.GetSource(object)] = {m_nTime, place, bEnabled, group.bExpanded};
    ++place;
  }
}

void GroupChoices::Restore(JOV_VektCutJobList& jobs) const {
  std::vector<size_t> places;
  for (auto& group : jobs.GetColorGroups().GetGroups()) {
    Choice latest{0, kLast, true};
    if (const Choices* alike = Find(m_ByColor, group.Color.GetPacked()))
      for (JOV_VektObject* object : group.vObjects)
        if (const Choice* choice = Find(*alike, jobs.GetSource(object)))
          latest = choice->nTime > latest.nTime ? *choice : latest;
    places.push_back(latest.nPlace);
    group.bEnabled = latest.bEnabled;
  }
  SortByPlaces(jobs.GetColorGroups().GetGroups(), places);

  places.clear();
  for (Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    const auto find = [&](const Material::Entry& entry) {
      return Find(m_ByMaterial, jobs.GetSource(entry.pObject));
    };
    Choice latest{0, kLast, true};
    for (const Material::Entry& entry : group.vEntries)
      if (const Choice* choice = find(entry); choice && choice->nTime > latest.nTime)
        latest = *choice;
      else if (choice && choice->nTime == latest.nTime)
        latest.bEnabled |= choice->bEnabled;
    places.push_back(latest.nPlace);
    group.bEnabled = latest.bEnabled;
    group.bExpanded = latest.bExpanded;
    for (Material::Entry& entry : group.vEntries) {
      const bool* key = Find(m_Keys, std::pair(latest.nPlace, jobs.GetSource(entry.pObject)));
      entry.bEnabled = group.bEnabled && (find(entry) ? find(entry)->bEnabled : !key || *key);
    }
  }
  SortByPlaces(jobs.GetMaterialPresetGroups().GetGroups(), places);
}
