/*
 * Keeps the presets of one model in shared pointers and lets several lists choose among them. A
 * PresetList passes adding, finding, reading and writing on to its PresetStore and holds only weak
 * pointers to what it has chosen, so that a preset removed from the store turns into the custom
 * entry there. Adding, changing or removing a user's preset sets `modified`, and Write goes by
 * that flag.
 */
#include "cutting/settings/preset_store.h"

#include "cutting/settings/blade_preset.h"
#include "foundation/files/path.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {
/// Of one file: more than anybody makes by hand, and few enough to list and sort at once.
constexpr size_t kMostPresets = 1000;

/// With a letter for each byte of a letter, as names in the earliest files were once read.
JOV_String SpellBytes(const JOV_String& name) {
  // The mask keeps a byte above 127 from being widened as a negative number: C3 A9, the UTF-8 for
  // é, gives the two letters U+00C3 and U+00A9.
  std::wstring letters;
  for (const char byte : name.Std()) letters += wchar_t(byte & 0xFF);
  return letters.c_str();
}

}  // namespace

template <class Preset>
Preset* PresetStore<Preset>::AddBuiltIn(Preset preset) {
  preset.m_bLocked = true;
  return builtIn.emplace_back(std::make_shared<Preset>(std::move(preset))).get();
}

template <class Preset>
Preset* PresetStore<Preset>::AddUser(Preset preset) {
  preset.m_bLocked = false;
  modified = true;
  // The place is before the first smaller name, which keeps the order descending: "Felt" lands
  // between "Vinyl" and "Card". An equal name stays ahead of the new one.
  const auto place = std::ranges::find_if(user, [&](const auto& other) {
    return StringCompareNoCase(other->m_sName, preset.m_sName) < 0;
  });
  return user.insert(place, std::make_shared<Preset>(std::move(preset)))->get();
}

template <class Preset>
bool PresetStore<Preset>::RemoveUser(const Preset* preset) {
  // Compared by address, so neither a built-in preset nor a null pointer removes anything.
  const bool removed = std::erase_if(user, [&](const auto& own) { return own.get() == preset; });
  modified |= removed;
  return removed;
}

template <class Preset>
const Preset* PresetStore<Preset>::FindUser(const JOV_String& presetName) const {
  for (const bool sameCase : {true, false})
    for (const auto& preset : user)
      if (preset->m_sName.Equals(presetName, sameCase)) return preset.get();
  // Projects may still name it so.
  for (const auto& preset : user)
    if (SpellBytes(preset->m_sName) == presetName) return preset.get();
  return nullptr;
}

template <class Preset>
std::shared_ptr<Preset> PresetStore<Preset>::Share(const Preset* preset) const {
  // Copies the owner that exists already; a second shared pointer made from the raw one would
  // delete the preset twice.
  for (const Presets* presets : {&builtIn, &user})
    for (const auto& own : *presets)
      if (own.get() == preset) return own;
  return nullptr;
}

template <class Preset>
bool PresetStore<Preset>::Read(const JOV_Path& file, std::vector<Preset>& presets) {
  JOV_XmlReader reader;
  if (!reader.OpenOwn(file)) return false;
  bool found = false;
  for (const JOV_XmlNode list : reader.GetRootNode().GetChildren()) {
    if (list.GetName() != element) continue;
    // An element without presets counts as found too, and PresetList::ReadXml then empties the
    // user's list.
    found = true;
    list.GetAttribute("name", name);
    for (const JOV_XmlNode child : list.GetChildren())
      if (child.GetName() == "preset" && presets.size() < kMostPresets)
        presets.emplace_back().ReadXml(child);
  }
  return found;
}

template <class Preset>
bool PresetStore<Preset>::Write(const JOV_Path& file, bool force) {
  if (!modified && !force) return true;
  JOV_XmlWriter writer;
  if (!writer.Open(file)) return false;
  (writer << '<' << element).Attribute("name", name) << " >\n";
  for (const auto& preset : user) preset->WriteXml(writer);
  writer << "</" << element << '>';
  if (!writer.Close()) return false;
  // Only now, so that a failed write leaves the flag set and the next call tries again.
  modified = false;
  return true;
}

template <class Preset>
const Preset* PresetList<Preset>::GetPresetAt(int index) const {
  const auto shown = GetShown();
  return index >= 0 && index < std::ssize(shown) ? shown[index] : nullptr;
}

template <class Preset>
int PresetList<Preset>::IndexOf(const Preset* preset) const {
  const auto shown = GetShown();
  const auto found = std::ranges::find(shown, preset);
  return found == shown.end() ? -1 : int(found - shown.begin());
}

template <class Preset>
const Preset& PresetList<Preset>::Resolve(const PresetChoice<Preset>& choice) const {
  const auto preset = choice.preset.lock();
  // The reference may outlive the lock because the store still owns the preset.
  return preset ? *preset : m_Custom[choice.kind];
}

template <class Preset>
bool PresetList<Preset>::ReadXml(const JOV_Path& file) {
  // Read apart first, so that a file that fails leaves the presets as they were.
  std::vector<Preset> presets;
  if (!m_pStore->Read(file, presets)) return false;
  m_pStore->user.clear();
  for (Preset& preset : presets) AddUserPreset(std::move(preset));
  // AddUser sets it with each preset, which would make the next Write store what was just read.
  m_pStore->modified = false;
  return true;
}

// The bodies are in this file, so other files can link only the kinds of preset named here.
template struct PresetStore<JOV_VektCutMaterialPreset>;
template struct PresetStore<JOV_VektBladePreset>;
template class PresetList<JOV_VektCutMaterialPreset>;
template class PresetList<JOV_VektBladePreset>;
