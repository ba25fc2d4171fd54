#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "app/frame/frame_panes.h"
#include "app/sidebar/group_list.h"
#include "ui/controls/split_bar.h"

/// The right edge of the main window: an icon for each row of the table of sections, and beside
/// them the open section of each group. A section is made when it is first shown, and can float in
/// a window of its own.
///
/// A double click on an icon begins a new group there, one on the handle below a group joins the
/// next one to it; the icons' menu does the same.
class JOV_VektPropSideBarUI : public FramePane {
 public:
  using GroupList = JOV_VektPropSideBarUI_EntryGroupList;

  explicit JOV_VektPropSideBarUI(Workspace& workspace);
  ~JOV_VektPropSideBarUI() override;

  /// Null for a workspace without a main window.
  static JOV_VektPropSideBarUI* Find(Workspace& workspace);

  const GroupList& GetGroupList() const { return m_Groups; }
  /// As a click on its icon does.
  void OpenEntry(SectionType type);
  void SetFloating(SectionType type, bool floating);
  /// Divides the bar as the layout does that the settings name.
  void ApplyCurrentLayout();
  /// The selection has just been cleared, and the open sections are to stay all the same.
  void KeepOpenSections() { m_vSelected.clear(); }

  void ShowHint(int page) override;
  void ShowSection(SectionType type) override;

 private:
  struct Entry;
  struct GroupView;

  void InitControls() override;
  void UpdateControls() override;
  void OnSize(long width, long height) override;

  void AddEntry(const Section& section);
  void AddGroupView();
  void ShowEntryMenu(SectionType type);
  void OnSelectionChanged(bool empty);
  /// Brings the views in line with the list of groups.
  void Arrange();
  void ArrangeEntry(Entry& entry, const GroupList::Group& group, size_t place);
  void DeliverHint();

  GroupList m_Groups;
  std::map<SectionType, std::unique_ptr<Entry>> m_Entries;
  std::vector<std::unique_ptr<GroupView>> m_vGroupViews;  // those beyond the groups are hidden
  JOV_ControlSplitBar m_Splitter;
  std::optional<int> m_WaitingHint;
  std::vector<int64_t> m_vSelected;  // the ids that the open sections have last followed
  bool m_bSelectionText = false;
  bool m_bShowsNotes = false;
};
