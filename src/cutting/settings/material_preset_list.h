#pragma once

#include "cutting/settings/preset_store.h"

/// The material presets as one tool holder sees them: the model's, with a filter, a current entry
/// and two custom entries of its own. A copy is another view of the same presets.
///
/// Positions count the built-in presets that pass the filter, the custom entry for cutting, the one
/// for drawing, and the user's presets that pass. Pointers last until their preset is removed.
class JOV_VektCutMaterialPresetManager {
 public:
  using Preset = JOV_VektCutMaterialPreset;
  enum Filter { kAllKinds = 0, kCutOnly = 1, kDrawOnly = 2 };

  JOV_VektCutMaterialPresetManager();

  /// Filtering by a kind makes the last chosen preset of that kind current.
  void SetKindFilter(Filter filter);
  /// The values that the custom entries have.
  void SetCustomFlags(uint64_t flags);

  /// All entries, by position.
  std::vector<const Preset*> GetShown() const;
  const Preset* GetPresetAt(int index) const;  // null when out of range
  int IndexOf(const Preset* preset) const;     // -1 for one that isn't shown
  int GetBuiltInCount() const;
  int GetFirstUserIndex() const { return GetBuiltInCount() + 2; }
  Preset& GetCustomEntry(ToolKind kind) { return m_Custom[kind]; }
  const Preset& GetCustomEntry(ToolKind kind) const { return m_Custom[kind]; }

  const Preset& GetCurrent() const { return Resolve(m_Current); }
  /// The one that was last current of its kind.
  const Preset& GetLastOfKind(ToolKind kind) const { return Resolve(m_Last[kind]); }
  /// A preset that isn't shown chooses the custom entry of its kind.
  void SetCurrent(const Preset* preset);
  const Preset& SelectAt(int index);

  /// Whatever the filter. The user's presets are found whatever the case of their letters.
  const Preset* FindBuiltInOrCustomByName(const JOV_String& name) const;
  const Preset* FindUserByName(const JOV_String& name) const;
  const Preset* FindByName(const JOV_String& name, bool builtIn) const;
  /// The first shown preset of the probe's kind that has the probe's values, and its name too if
  /// that is asked for. FindMatching then tries the custom entry.
  const Preset* FindMatchingNoCustom(const Preset& probe, bool sameName) const;
  const Preset* FindMatching(const Preset& probe, bool sameName) const;
  const Preset* FindBySpeedPressure(int64_t speed, int64_t pressure,
                                    const char* name = nullptr) const;
  /// The first built-in one that is shown, else the custom entry.
  const Preset& GetFirstDrawPreset() const;

  const Preset& AddBuiltInPreset(Preset preset, bool select);
  /// A name that is taken gets asterisks.
  const Preset& AddUserPreset(Preset preset);
  /// It stays the same preset for all who have chosen it.
  void ChangeUserPreset(const Preset* preset, const Preset& values) {
    m_pStore->ChangeUser(preset, values);
  }
  /// False for any but a user's preset. Where it was chosen, the custom entry takes its place.
  bool RemoveUserPreset(const Preset* preset) { return m_pStore->RemoveUser(preset); }

  /// The user's presets. Reading replaces them; writing is left out when nothing has changed.
  bool ReadXml(const JOV_Path& file);
  bool WriteXml(const JOV_Path& file, bool force = false);

 private:
  const Preset& Resolve(const PresetChoice<Preset>& choice) const;
  bool IsShown(const Preset& preset) const;

  std::shared_ptr<PresetStore<Preset>> m_pStore;
  Filter m_nKindFilter = kAllKinds;
  Preset m_Custom[2];
  PresetChoice<Preset> m_Current;
  PresetChoice<Preset> m_Last[2] = {{{}, kCutTool}, {{}, kDrawTool}};
};
