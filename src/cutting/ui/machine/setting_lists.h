#pragma once

#include <deque>
#include <functional>
#include <span>
#include <vector>

#include "cutting/settings/cutter_settings.h"
#include "ui/controls/drop_list.h"

/// A setting that is chosen from a list, for the machines that have it.
struct SettingList {
  using Settings = JOV_VektCutterSettings;
  struct Entry {
    JOV_String text;
    int64_t value;
  };

  long id;
  /// None for a machine without the setting, whose row is hidden.
  std::vector<Entry> (*entries)(const Settings&);
  int64_t (*get)(const Settings&);
  void (*set)(Settings&, int64_t);
};

/// For a setting that is a plain member: `ListOf<&Settings::m_nPaperMode>('mPap', entries)`.
template <auto kMember>
constexpr SettingList ListOf(long id, decltype(SettingList::entries) entries) {
  return {id, entries,
          [](const JOV_VektCutterSettings& settings) { return int64_t(settings.*kMember); },
          [](JOV_VektCutterSettings& settings, int64_t value) {
            settings.*kMember = std::remove_reference_t<decltype(settings.*kMember)>(value);
          }};
}

/// Entries whose values are their places, if the machine has them.
std::vector<SettingList::Entry> NumberTexts(bool bHas, std::initializer_list<unsigned> textIds);

/// Those that the cut window and the settings window both have.
extern const SettingList kLanguageList, kStepSizeList;

/// The lists of a form. A stored value that a list lacks is shown too, so showing changes nothing.
class SettingLists {
 public:
  SettingLists(JOV_Dialog& dialog, std::initializer_list<SettingList> rows);

  void Show(const JOV_VektCutterSettings& settings);
  bool IsShown(long id) const;
  /// Stores what the user has chosen. False for the id of another control.
  bool Store(long id, JOV_VektCutterSettings& settings) const;

 private:
  struct List {
    List(JOV_Dialog& dialog, const SettingList& row) : row(row), control(&dialog, row.id) {}
    SettingList row;
    JOV_ControlDropList control;
    std::vector<SettingList::Entry> entries;
  };

  JOV_Dialog& m_Dialog;
  std::deque<List> m_Lists;
};
