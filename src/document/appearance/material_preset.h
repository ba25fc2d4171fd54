#pragma once

#include <cstdint>

#include "foundation/string.h"

class JOV_Settings;
class JOV_VektObject;
class JOV_XmlNode;
class JOV_XmlWriter;

/// What a tool, or a preset for one, is used for.
enum ToolKind : int { kCutTool = 0, kDrawTool = 1 };

/// The tool values that suit one material. A preset says by its flags which values it has; applied
/// to a tool it changes only those. All are in the steps of the cutter that it was made for.
///
/// Cutters keep lists of presets, and an object may carry a copy of one.
struct JOV_VektCutMaterialPreset {
  enum Flags : uint64_t {
    kSpeed = 0x1,
    kPressure = 0x2,
    kHolder = 0x4,
    kBladeOffset = 0x8,
    kBladeOffsetIndex = 0x10,
    kOvercut = 0x20,
    kOvercutIndex = 0x40,
    kPasses = 0x80,
    kQualityIndex = 0x100,
    kAbt = 0x200,
    kStartDepth = 0x400,
    kEndDepth = 0x800,
    kMoveSpeed = 0x1000,
    kPlungeSpeed = 0x2000,
    kLiftSpeed = 0x4000,
    kCreasing = 0x8000,
    kBladeDepth = 0x10000,
    kScoringPressure = 0x20000,
  };

  JOV_String m_sName;
  ToolKind m_nKind = kCutTool;
  uint64_t m_nFlags = 0;
  int64_t m_nSpeed = 0;
  int64_t m_nPressure = 0;
  int64_t m_nScoringPressure = 0;
  JOV_String m_sHolder;  // the name of a blade preset
  bool m_bHolderBuiltIn = true;
  int64_t m_nBladeOffset = 0;  // machine units; it wins over the index
  int64_t m_nBladeOffsetIndex = 0;
  int64_t m_nOvercut = 0;
  int64_t m_nOvercutIndex = 0;
  int64_t m_nPasses = 1;
  int64_t m_nQualityIndex = 0;
  int64_t m_nStartDepth = 0;
  int64_t m_nEndDepth = 0;
  int64_t m_nMoveSpeed = 0;
  int64_t m_nPlungeSpeed = 0;
  int64_t m_nLiftSpeed = 0;
  int64_t m_nBladeDepth = 0;
  bool m_bCreasing = false;
  bool m_bAbt = false;
  bool m_bLocked = true;   // built in, not the user's
  bool m_bCustom = false;  // a list's entry for values set by hand

  JOV_VektCutMaterialPreset() = default;
  /// Has speed, pressure and move speed.
  JOV_VektCutMaterialPreset(JOV_String name, int64_t speed, int64_t pressure, ToolKind kind);

  bool Has(Flags value) const { return m_nFlags & value; }
  /// Gives the preset a number or a switch: `Set(kPasses, 2)`. Without `present` it takes the value
  /// away instead.
  void Set(Flags value, int64_t number, bool present = true);
  void SetHolder(const JOV_String& bladePreset, bool builtIn);

  bool IsSameNameAndKind(const JOV_VektCutMaterialPreset& other) const {
    return m_nKind == other.m_nKind && m_sName == other.m_sName;
  }
  /// Name, speed, pressure and the other values that this one has.
  bool IsEqualValues(const JOV_VektCutMaterialPreset& other) const;
  bool IsEqual(const JOV_VektCutMaterialPreset& other, bool compareLock) const;
  friend bool operator==(const JOV_VektCutMaterialPreset&,
                         const JOV_VektCutMaterialPreset&) = default;

  /// One element "preset". Absurd numbers are passed over.
  bool ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;
  /// Name, kind, speed and pressure, under keys that begin with the prefix.
  void SavePreferences(JOV_Settings& store, const char* prefix) const;
  void LoadPreferences(const JOV_Settings& store, const char* prefix);
};

/// After a preset was edited: all objects of the subtree that carry it get its new values.
void UpdateMaterialPresetRecursive(JOV_VektObject& object, const JOV_VektCutMaterialPreset& preset);

/// "cut" and "draw", as files have it. Any other word leaves the kind.
const char* GetToolKindWord(ToolKind kind);
void ReadToolKindWord(std::string_view word, ToolKind& kind);
