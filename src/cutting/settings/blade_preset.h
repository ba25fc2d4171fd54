#pragma once

#include "document/appearance/material_preset.h"

/// A blade or a pen, with the two values that depend on it: each in machine units, or as a position
/// in the model's list.
struct JOV_VektBladePreset {
  enum Flags : uint64_t {
    kBladeOffset = 0x1,
    kOvercut = 0x2,
    kBladeOffsetIndex = 0x4,
    kOvercutIndex = 0x8,
    kAutoBlade = 0x40,  // built-in presets only
  };

  uint64_t m_nFlags = 0;
  JOV_String m_sName;
  int64_t m_nBladeOffset = 0;
  int64_t m_nBladeOffsetIndex = 0;
  int64_t m_nOvercut = 0;
  int64_t m_nOvercutIndex = 0;
  ToolKind m_nKind = kCutTool;
  bool m_bLocked = true;  // built in, not the user's

  JOV_VektBladePreset() = default;
  /// The flags tell whether the numbers are values or positions.
  JOV_VektBladePreset(JOV_String name, int64_t offset, int64_t overcut, uint64_t flags,
                      ToolKind kind);

  bool Has(Flags value) const { return m_nFlags & value; }
  /// Takes the other's flags and values; with `all` its name, kind and lock too.
  void Assign(const JOV_VektBladePreset& other, bool all);
  /// The name, and the values that this one has.
  bool IsEqual(const JOV_VektBladePreset& other) const;
  /// It is of the probe's kind and has the values that the probe has.
  bool Matches(const JOV_VektBladePreset& probe) const;

  bool ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;
  void SavePreferences(JOV_Settings& store, const char* prefix) const;
  void LoadPreferences(const JOV_Settings& store, const char* prefix);
};
