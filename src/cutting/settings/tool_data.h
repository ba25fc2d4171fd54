#pragma once

#include <optional>

#include "cutting/settings/blade_preset.h"

class JOV_VektBladePresetManager;

/// All that a driver needs to know of a tool. Each holder has one record for cutting and one for
/// drawing. A plain value without pointers: a job takes a copy to its worker.
struct JOV_VektCutterSettingsToolData {
  /// The preset from which values were last taken.
  struct PresetLink {
    JOV_String name;
    bool builtIn = true;
    friend bool operator==(const PresetLink&, const PresetLink&) = default;
  };

  int m_nToolIndex = 0;  // of the holder
  ToolKind m_nKind = kCutTool;
  bool m_bForceCutDraw = false;  // it takes every object, whether meant to be cut or drawn
  bool m_bBladePrompt = false;
  bool m_bAutoBlade = false;
  // Machine units, or positions in the model's lists: JOV_VektCutterSettings::GetBladeOffsetMm and
  // its like know which.
  double m_fBladeOffset = 0;
  double m_fOvercut = 0;
  int64_t m_nBladeOffsetIndex = 0;
  int64_t m_nOvercutIndex = 0;
  int64_t m_nQualityIndex = 0;
  // In the machine's steps.
  int64_t m_nSpeed = 0;
  int64_t m_nPressure = 0;
  int64_t m_nScoringPressure = 0;
  int64_t m_nPasses = 1;
  int64_t m_nBladeDepth = 1;
  int64_t m_nStartDepth = 0;  // of the first pass
  int64_t m_nEndDepth = 0;    // of the last
  int64_t m_nMoveSpeed = 0;
  int64_t m_nPlungeSpeed = 0;
  int64_t m_nLiftSpeed = 0;
  std::optional<PresetLink> m_MaterialPreset;
  std::optional<PresetLink> m_BladePreset;

  ToolKind GetKind() const { return m_nKind; }

  /// That of the link; the custom entry when it is gone.
  const JOV_VektBladePreset& GetBladePreset(const JOV_VektBladePresetManager& blades) const;

  /// Takes the values that a preset has, and the blade that it names from the holder's list. The
  /// Set… forms also remember the preset, and a built-in material that names no blade is cut with
  /// the values of the chosen one.
  void ApplyMaterialPreset(const JOV_VektCutMaterialPreset& preset,
                           const JOV_VektBladePresetManager& blades);
  void SetMaterialPreset(const JOV_VektCutMaterialPreset& preset,
                         const JOV_VektBladePresetManager& blades);
  void ApplyBladePreset(const JOV_VektBladePreset& preset);
  void SetBladePreset(const JOV_VektBladePreset& preset);

  /// Gives a preset the tool's values for those that it has, or for all. Its flags stay.
  void StoreToMaterialPreset(JOV_VektCutMaterialPreset& preset, bool all) const;
  void StoreToBladePreset(JOV_VektBladePreset& preset) const;

  friend bool operator==(const JOV_VektCutterSettingsToolData&,
                         const JOV_VektCutterSettingsToolData&) = default;
};
