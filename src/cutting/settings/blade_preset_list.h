#pragma once

#include "cutting/settings/blade_preset.h"
#include "cutting/settings/preset_store.h"

/// The blade presets as one tool holder sees them: the model's, with a current entry and custom
/// entries of its own. A copy is another view of the same presets.
///
/// Positions count the built-in presets, one for both custom entries, and the user's presets.
class JOV_VektBladePresetManager {
 public:
  using Preset = JOV_VektBladePreset;

  JOV_VektBladePresetManager();

  /// The values that the custom entries have.
  void SetCustomFlags(uint64_t flags);

  /// All entries, by position.
  std::vector<const Preset*> GetShown() const;
  const Preset* GetPresetAt(int index) const;  // null when out of range
  int IndexOf(const Preset* preset) const;     // -1 for a stranger
  int GetBuiltInCount() const { return int(m_pStore->builtIn.size()); }
  Preset& GetCustomEntry(ToolKind kind) { return m_Custom[kind]; }
  const Preset& GetCustomEntry(ToolKind kind) const { return m_Custom[kind]; }
  /// The usual blade or pen of the model, else the custom entry.
  const Preset& GetDefault(ToolKind kind) const { return Resolve(m_Default[kind]); }

  const Preset& GetCurrent() const { return Resolve(m_Current); }
  /// A stranger chooses the custom entry for cutting, or the usual pen.
  void SetCurrent(const Preset* preset);
  const Preset& SelectAt(int index);

  /// Among the built-in and the custom entries.
  const Preset* FindByName(const JOV_String& name) const;
  /// Whatever the case of the letters.
  const Preset* FindUserByName(const JOV_String& name) const;
  /// The first built-in or user's preset of the probe's kind and values.
  const Preset* FindMatching(const Preset& probe) const;
  const Preset& FindMatchingOrCustom(const Preset& probe) const;

  const Preset& AddBuiltInPreset(Preset preset, bool select);
  const Preset& AddUserPreset(Preset preset);
  /// It stays the same preset for all who have chosen it.
  void ChangeUserPreset(const Preset* preset, const Preset& values) {
    m_pStore->ChangeUser(preset, values);
  }
  /// False for any but a user's preset. When it was current, the custom entry takes its values.
  bool RemoveUserPreset(const Preset* preset);

  /// The user's presets. Reading replaces them; writing is left out when nothing has changed.
  bool ReadXml(const JOV_Path& file);
  bool WriteXml(const JOV_Path& file, bool force = false);

 private:
  const Preset& Resolve(const PresetChoice<Preset>& choice) const;

  std::shared_ptr<PresetStore<Preset>> m_pStore;
  Preset m_Custom[2];
  PresetChoice<Preset> m_Current;
  PresetChoice<Preset> m_Default[2] = {{{}, kCutTool}, {{}, kDrawTool}};
};
