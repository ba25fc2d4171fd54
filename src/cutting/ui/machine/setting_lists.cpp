/*
 * Fills a form's drop lists from rows of functions that give the entries, read the stored value
 * and set another. Show keeps the entries beside their control, and Store finds the chosen value
 * by its place in them, so Show has to run first and again whenever the entries may have changed.
 */
#include "cutting/ui/machine/setting_lists.h"

#include <algorithm>

#include "cutting/ui/form_rows.h"
#include "foundation/localized_text.h"

namespace {

using Settings = JOV_VektCutterSettings;
using Entry = SettingList::Entry;

// Empty when the profile's flags lack the group, which makes Show hide the row.
std::vector<Entry> ListChoices(const Settings& settings, uint64_t group,
                               std::span<const Choice> choices) {
  std::vector<Entry> entries;
  if (settings.GetProfile().deviceFlags & group)
    for (const Choice& choice : choices) entries.push_back({choice.text, int64_t(choice.value)});
  return entries;
}

}  // namespace

// Being constinit, it is ready before any code that runs at start-up, whatever the order of the
// files.
constinit const SettingList kLanguageList = {
    'mLng',
    [](const Settings& settings) {
      return ListChoices(settings, DEVICE_COMMAND_LANGUAGE, settings.GetProfile().languages);
    },
    [](const Settings& settings) { return int64_t(settings.m_nCommandLanguage); },
    [](Settings& settings, int64_t value) { settings.SetCommandLanguage(CommandLanguage(value)); }};

constinit const SettingList kStepSizeList = {
    'mStp',
    [](const Settings& settings) {
      return ListChoices(settings, DEVICE_STEP_SIZE, settings.GetProfile().resolutions);
    },
    [](const Settings& settings) { return settings.m_nUnitsPerInch; },
    [](Settings& settings, int64_t value) { settings.SetResolution(value); }};

// The count is read before the entry is added, so three texts get the values 0, 1 and 2.
std::vector<Entry> NumberTexts(bool bHas, std::initializer_list<unsigned> textIds) {
  std::vector<Entry> entries;
  if (bHas)
    for (const unsigned id : textIds) entries.push_back({JOV_String(id), std::ssize(entries)});
  return entries;
}

SettingLists::SettingLists(JOV_Dialog& dialog, std::initializer_list<SettingList> rows)
    : m_Dialog(dialog) {
  // A deque doesn't move its elements when it grows at the end, so a control stays where it was
  // built.
  for (const SettingList& row : rows) m_Lists.emplace_back(dialog, row);
}

void SettingLists::Show(const Settings& settings) {
  for (auto& [row, control, entries] : m_Lists) {
    entries = row.entries(settings);
    ShowRow(m_Dialog, row.id, !entries.empty());
    if (entries.empty()) continue;
    const int64_t value = row.get(settings);
    // With the values 0, 1 and 2 and a stored 7, the search ends at 3, which is just the place
    // where "7" is then added.
    const long chosen = std::ranges::find(entries, value, &Entry::value) - entries.begin();
    if (chosen == std::ssize(entries)) entries.push_back({std::to_string(value), value});
    control.ResetContent();
    for (const Entry& entry : entries) control.AddString(TranslateName(entry.text));
    control.SetCurSel(chosen);
  }
}

bool SettingLists::IsShown(long id) const {
  return std::ranges::any_of(
      m_Lists, [id](const List& list) { return list.row.id == id && !list.entries.empty(); });
}

bool SettingLists::Store(long id, Settings& settings) const {
  for (const auto& [row, control, entries] : m_Lists) {
    if (row.id != id) continue;
    // Needs a shown list with a selection, as the place is used unchecked.
    const int64_t value = entries[control.GetCurSel()].value;
    // Choosing the same entry again doesn't run the setter.
    if (value != row.get(settings)) row.set(settings, value);
    return true;
  }
  return false;
}
