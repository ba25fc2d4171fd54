#include "app/sidebar/group_list.h"

#include <algorithm>

namespace {

using GroupList = JOV_VektPropSideBarUI_EntryGroupList;

constexpr long kUpperHeight = 410;  // shows the sections of the upper group whole
constexpr long kMaxHeight = 10000;

/// As layouts number the sections, by SectionType.
constexpr long kEntryTypes[] = {3, 4, 5, 6, 7, 2, 8, 9};

}  // namespace

GroupList::JOV_VektPropSideBarUI_EntryGroupList(std::vector<SectionType> entries)
    : m_vGroups{{.entries = std::move(entries), .open = {}}} {
  OpenFirstDocked(m_vGroups[0]);
  Restack();
}

size_t GroupList::FindEntry(SectionType type) const {
  const auto holds = [type](const Group& group) { return std::ranges::count(group.entries, type); };
  return size_t(std::ranges::find_if(m_vGroups, holds) - m_vGroups.begin());
}

bool GroupList::IsOpen(SectionType type) const {
  return std::ranges::any_of(m_vGroups, [type](const Group& group) { return group.open == type; });
}

void GroupList::Open(SectionType type) {
  const size_t index = FindEntry(type);
  if (index < m_vGroups.size() && !IsFloating(type)) m_vGroups[index].open = type;
}

void GroupList::OpenFirstDocked(Group& group) const {
  const auto docked =
      std::ranges::find_if(group.entries, [this](SectionType type) { return !IsFloating(type); });
  group.open = docked == group.entries.end() ? std::nullopt : std::optional(*docked);
}

void GroupList::SetFloating(SectionType type, bool floating) {
  if (floating) {
    m_Floating.insert(type);
    if (IsOpen(type)) OpenFirstDocked(m_vGroups[FindEntry(type)]);
  } else if (m_Floating.erase(type)) {
    Open(type);
  }
}

// The last group takes what is left over; what is lacking is taken from the bottom up.
void GroupList::Restack() {
  long spare = m_nBarHeight;
  for (Group& group : m_vGroups)
    spare -= group.height = std::max(group.wantedHeight, group.GetMinHeight());
  for (auto group = m_vGroups.rbegin(); group != m_vGroups.rend(); ++group) {
    const long change = std::max(spare, group->GetMinHeight() - group->height);
    group->height += change;
    spare -= change;
  }
  for (long top = 0; Group & group : m_vGroups) {
    group.top = top;
    top += group.height;
  }
}

void GroupList::KeepHeights() {
  for (Group& group : m_vGroups) group.wantedHeight = group.height;
}

void GroupList::SetBarHeight(long height) {
  m_nBarHeight = height;
  Restack();
}

void GroupList::SetGroupHeight(size_t index, long height) {
  if (index + 1 >= m_vGroups.size()) return;
  KeepHeights();
  Group& group = m_vGroups[index];
  Group& next = m_vGroups[index + 1];
  const long both = group.height + next.height;
  group.wantedHeight = std::clamp(height, group.GetMinHeight(), both - next.GetMinHeight());
  next.wantedHeight = both - group.wantedHeight;
  Restack();
}

void GroupList::SplitAt(SectionType type) {
  const size_t index = FindEntry(type);
  if (index == m_vGroups.size() || m_vGroups[index].entries.front() == type) return;
  KeepHeights();
  Group& upper = m_vGroups[index];
  const auto first = std::ranges::find(upper.entries, type);
  Group lower{.entries = {first, upper.entries.end()}, .open = {}};
  upper.entries.erase(first, upper.entries.end());
  upper.wantedHeight = upper.GetMinHeight();
  lower.wantedHeight = upper.height - upper.wantedHeight;
  OpenFirstDocked(upper);
  OpenFirstDocked(lower);
  m_vGroups.insert(m_vGroups.begin() + long(index) + 1, std::move(lower));
  Restack();
}

void GroupList::MergeNext(size_t index) {
  if (index + 1 >= m_vGroups.size()) return;
  KeepHeights();
  Group& group = m_vGroups[index];
  const Group& next = m_vGroups[index + 1];
  group.entries.insert(group.entries.end(), next.entries.begin(), next.entries.end());
  group.wantedHeight += next.wantedHeight;
  if (!group.open) group.open = next.open;
  m_vGroups.erase(m_vGroups.begin() + long(index) + 1);
  Restack();
}

void GroupList::ResetLayout() {
  while (m_vGroups.size() > 1) MergeNext(0);
}

void GroupList::ResetLayoutLayersBelow() {
  ApplyLayout({{0, kUpperHeight}, {kEntryTypes[int(SectionType::kLayers)], 0}});
}

GroupList::Splits GroupList::GetLayout() const {
  Splits splits;
  for (const Group& group : m_vGroups)
    if (!group.entries.empty())
      splits.push_back({kEntryTypes[int(group.entries.front())], group.height});
  return splits;
}

void GroupList::ApplyLayout(const Splits& splits) {
  if (splits.empty()) return ResetLayoutLayersBelow();
  ResetLayout();
  std::vector<long> heights{splits[0].height};
  for (auto split = splits.begin() + 1; split != splits.end(); ++split) {
    const auto type = SectionType(std::ranges::find(kEntryTypes, split->section) - kEntryTypes);
    if (FindEntry(type) + 1 != m_vGroups.size()) continue;
    SplitAt(type);
    heights.resize(m_vGroups.size(), split->height);
  }
  for (size_t i = 0; i < m_vGroups.size(); ++i)
    m_vGroups[i].wantedHeight = std::clamp(heights[i], 0L, kMaxHeight);
  Restack();
}
