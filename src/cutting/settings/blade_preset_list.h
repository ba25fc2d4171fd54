#pragma once

#include "cutting/settings/blade_preset.h"
#include "cutting/settings/preset_store.h"

/// The blades and pens of a tool holder.
///
/// Positions count the built-in presets, one for both custom entries, and the user's presets.
class JOV_VektBladePresetManager final : public PresetList<JOV_VektBladePreset> {
 public:
  using Preset = JOV_VektBladePreset;

  JOV_VektBladePresetManager();

  std::vector<const Preset*> GetShown() const override;
  int IndexOf(const Preset* preset) const override;
  int GetBuiltInCount() const { return int(m_pStore->builtIn.size()); }
  /// The usual blade or pen of the model, else the custom entry.
  const Preset& GetDefault(ToolKind kind) const { return Resolve(m_Default[kind]); }

  /// A stranger chooses the custom entry for cutting, or the usual pen.
  void SetCurrent(const Preset* preset) override;

  /// Among the built-in and the custom entries.
  const Preset* FindByName(const JOV_String& name) const;
  /// The first built-in or user's preset of the probe's kind and values.
  const Preset* FindMatching(const Preset& probe) const;
  const Preset& FindMatchingOrCustom(const Preset& probe) const;

  const Preset& AddBuiltInPreset(Preset preset, bool select);
  /// False for any but a user's preset. When it was current, the custom entry takes its values.
  bool RemoveUserPreset(const Preset* preset);

 private:
  PresetChoice<Preset> m_Default[2] = {{{}, kCutTool}, {{}, kDrawTool}};
};
