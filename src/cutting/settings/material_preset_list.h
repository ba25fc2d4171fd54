#pragma once

#include "cutting/settings/preset_store.h"

/// The materials of a tool holder, with a filter.
///
/// Positions count the built-in presets that pass the filter, the custom entry for cutting, the one
/// for drawing, and the user's presets that pass. Pointers last until their preset is removed.
class JOV_VektCutMaterialPresetManager final : public PresetList<JOV_VektCutMaterialPreset> {
 public:
  using Preset = JOV_VektCutMaterialPreset;
  enum Filter { kAllKinds = 0, kCutOnly = 1, kDrawOnly = 2 };

  JOV_VektCutMaterialPresetManager();

  /// Filtering by a kind makes the last chosen preset of that kind current.
  void SetKindFilter(Filter filter);

  std::vector<const Preset*> GetShown() const override;
  int GetBuiltInCount() const;
  int GetFirstUserIndex() const { return GetBuiltInCount() + 2; }

  /// The one that was last current of its kind.
  const Preset& GetLastOfKind(ToolKind kind) const { return Resolve(m_Last[kind]); }
  /// A preset that isn't shown chooses the custom entry of its kind.
  void SetCurrent(const Preset* preset) override;

  /// Whatever the filter.
  const Preset* FindBuiltInOrCustomByName(const JOV_String& name) const;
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
  const Preset& AddUserPreset(Preset preset) override;
  /// False for any but a user's preset. Where it was chosen, the custom entry takes its place.
  bool RemoveUserPreset(const Preset* preset) { return m_pStore->RemoveUser(preset); }

 private:
  bool IsShown(const Preset& preset) const;

  Filter m_nKindFilter = kAllKinds;
  PresetChoice<Preset> m_Last[2] = {{{}, kCutTool}, {{}, kDrawTool}};
};
