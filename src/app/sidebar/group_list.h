#pragma once

#include <optional>
#include <set>
#include <vector>

#include "workspace/settings/app_settings.h"
#include "workspace/tables/section_type.h"

/// A band of the side bar: some icons, and beside them the one section of theirs that is open.
struct JOV_VektPropSideBarUI_EntryGroup {
  static constexpr long kTitleHeight = 22;
  static constexpr long kHandleHeight = 7;
  static constexpr long kEntryHeight = 32;
  static constexpr long kEntryGap = 10;

  std::vector<SectionType> entries;
  std::optional<SectionType> open;  // none while all of them float
  long wantedHeight = 0;            // it comes back when a small window grows again
  long top = 0;
  long height = 0;

  long GetMinHeight() const {
    return kTitleHeight + kHandleHeight + long(entries.size()) * (kEntryHeight + kEntryGap);
  }
};

/// How the side bar is divided. The groups lie one below the other and fill it; none is lower than
/// its icons need, and the entries keep their order. It knows no window.
class JOV_VektPropSideBarUI_EntryGroupList {
 public:
  using Group = JOV_VektPropSideBarUI_EntryGroup;
  using Splits = std::vector<JOV_VektWindowLayout::Split>;

  /// One group, with the first entry open.
  explicit JOV_VektPropSideBarUI_EntryGroupList(std::vector<SectionType> entries);

  const std::vector<Group>& GetGroups() const { return m_vGroups; }
  /// The place of the entry's group; the number of groups for a stranger.
  size_t FindEntry(SectionType type) const;
  bool IsOpen(SectionType type) const;
  bool IsFloating(SectionType type) const { return m_Floating.contains(type); }

  /// In place of the one that its group shows, unless it floats.
  void Open(SectionType type);
  /// A floating entry keeps its icon, and its group shows another section.
  void SetFloating(SectionType type, bool floating);

  void SetBarHeight(long height);
  /// At the cost of the next group.
  void SetGroupHeight(size_t index, long height);
  /// The entry and those after it become a group of their own.
  void SplitAt(SectionType type);
  void MergeNext(size_t index);

  /// All in one group, or layers and hints in a second one.
  void ResetLayout();
  void ResetLayoutLayersBelow();
  Splits GetLayout() const;
  /// What makes no sense in it is passed over.
  void ApplyLayout(const Splits& splits);

 private:
  void Restack();
  void KeepHeights();
  void OpenFirstDocked(Group& group) const;

  std::vector<Group> m_vGroups;
  std::set<SectionType> m_Floating;
  long m_nBarHeight = 0;
};
