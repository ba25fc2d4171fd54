/*
 * Copies cutting values between a tool and its presets, in either direction, guided by the
 * preset's flags. A material comes in through ApplyMaterialPreset, which may pick a blade by way
 * of FindBlade and SetBladePreset and then lays its own values over the blade's. Offset and
 * overcut go through the two templates, the other values through the table kValues. The Set forms
 * also record the preset's name, from which GetBladePreset looks the blade up again on each call.
 */
#include "cutting/settings/tool_data.h"

#include <cmath>

#include "cutting/settings/blade_preset_list.h"

namespace {

using Tool = JOV_VektCutterSettingsToolData;
using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;

/// What a tool and a material preset have in common, but for the blade's two values.
constexpr struct {
  Material::Flags flag;
  int64_t Material::*preset;
  int64_t Tool::*tool;
} kValues[] = {
    {Material::kBladeDepth, &Material::m_nBladeDepth, &Tool::m_nBladeDepth},
    {Material::kPasses, &Material::m_nPasses, &Tool::m_nPasses},
    {Material::kSpeed, &Material::m_nSpeed, &Tool::m_nSpeed},
    {Material::kPressure, &Material::m_nPressure, &Tool::m_nPressure},
    {Material::kScoringPressure, &Material::m_nScoringPressure, &Tool::m_nScoringPressure},
    {Material::kQualityIndex, &Material::m_nQualityIndex, &Tool::m_nQualityIndex},
    {Material::kMoveSpeed, &Material::m_nMoveSpeed, &Tool::m_nMoveSpeed},
    {Material::kLiftSpeed, &Material::m_nLiftSpeed, &Tool::m_nLiftSpeed},
    {Material::kPlungeSpeed, &Material::m_nPlungeSpeed, &Tool::m_nPlungeSpeed},
    {Material::kStartDepth, &Material::m_nStartDepth, &Tool::m_nStartDepth},
    {Material::kEndDepth, &Material::m_nEndDepth, &Tool::m_nEndDepth},
};

// Both kinds of presets have the blade's values under the same names.

template <class Preset>
void TakeBladeValues(Tool& tool, const Preset& preset) {
  // A value in units wins over an index: a preset with both flags changes only m_fBladeOffset, and
  // the tool's index keeps its old value. The overcut is decided separately by the same rule.
  if (preset.Has(Preset::kBladeOffset))
    tool.m_fBladeOffset = double(preset.m_nBladeOffset);
  else if (preset.Has(Preset::kBladeOffsetIndex))
    tool.m_nBladeOffsetIndex = preset.m_nBladeOffsetIndex;
  if (preset.Has(Preset::kOvercut))
    tool.m_fOvercut = double(preset.m_nOvercut);
  else if (preset.Has(Preset::kOvercutIndex))
    tool.m_nOvercutIndex = preset.m_nOvercutIndex;
}

template <class Preset>
void GiveBladeValues(const Tool& tool, Preset& preset, bool all) {
  // Rounds to the nearest whole number, halves away from zero, so 2.5 is stored as 3. With all
  // set, offset and overcut are written even without their flags, but the two indexes still need
  // theirs.
  if (all || preset.Has(Preset::kBladeOffset))
    preset.m_nBladeOffset = std::llround(tool.m_fBladeOffset);
  if (all || preset.Has(Preset::kOvercut)) preset.m_nOvercut = std::llround(tool.m_fOvercut);
  if (preset.Has(Preset::kBladeOffsetIndex)) preset.m_nBladeOffsetIndex = tool.m_nBladeOffsetIndex;
  if (preset.Has(Preset::kOvercutIndex)) preset.m_nOvercutIndex = tool.m_nOvercutIndex;
}

/// The blade that a preset names, else one with the tool's values, else the usual one.
const Blade& FindBlade(const Tool& tool, const Material& preset,
                       const JOV_VektBladePresetManager& blades) {
  // A preset from a file doesn't know whose its blade is.
  const Blade* blade = preset.m_bHolderBuiltIn ? blades.FindByName(preset.m_sHolder) : nullptr;
  // Also tried for a built-in preset whose name was not found above.
  if (!blade) blade = blades.FindUserByName(preset.m_sHolder);
  if (!blade) {
    Blade probe;
    // One index flag is enough to search by both indexes. The flags must be set before
    // GiveBladeValues, which fills only what they name.
    probe.m_nFlags = preset.Has(Material::kBladeOffsetIndex) || preset.Has(Material::kOvercutIndex)
                         ? Blade::kBladeOffsetIndex | Blade::kOvercutIndex
                         : Blade::kBladeOffset | Blade::kOvercut;
    GiveBladeValues(tool, probe, false);
    blade = blades.FindMatching(probe);
  }
  // Even a blade found by name is dropped when its kind is not the material's.
  return blade && blade->m_nKind == preset.m_nKind ? *blade : blades.GetDefault(preset.m_nKind);
}

}  // namespace

const Blade& Tool::GetBladePreset(const JOV_VektBladePresetManager& blades) const {
  const Blade* preset = nullptr;
  if (m_BladePreset)
    preset = m_BladePreset->builtIn ? blades.FindByName(m_BladePreset->name)
                                    : blades.FindUserByName(m_BladePreset->name);
  // Reached without a link as well as when the linked name is not found.
  return preset ? *preset : blades.GetCustomEntry(m_nKind);
}

void Tool::ApplyMaterialPreset(const Material& preset, const JOV_VektBladePresetManager& blades) {
  // Comes first because FindBlade may search by the tool's offset and overcut. With a material
  // offset of 25 and a named blade of 50, the tool holds 25, then 50, then 25 again after the last
  // call. The values of kValues need no second pass, as a blade does not touch them.
  TakeBladeValues(*this, preset);
  for (const auto& value : kValues)
    if (preset.Has(value.flag)) this->*value.tool = preset.*value.preset;
  if (!preset.Has(Material::kHolder)) return;
  SetBladePreset(FindBlade(*this, preset, blades));
  // What the material says itself is not its blade's to change.
  TakeBladeValues(*this, preset);
}

void Tool::SetMaterialPreset(const Material& preset, const JOV_VektBladePresetManager& blades) {
  m_MaterialPreset = {preset.m_sName, preset.m_bLocked};
  if (preset.m_bLocked && !preset.m_bCustom) {
    // Read before the material is applied, which may replace the link that GetBladePreset follows.
    // It is a copy, so widening the flags leaves the list's own blade as it was.
    Blade blade = GetBladePreset(blades);
    blade.m_nFlags |= blades.GetCustomEntry(m_nKind).m_nFlags;  // without an overcut it has none
    TakeBladeValues(*this, blade);
  }
  ApplyMaterialPreset(preset, blades);
}

// Kind and auto blade are set whatever the flags: a preset without kAutoBlade turns m_bAutoBlade
// off. The link is left alone, so it may still name another preset.
void Tool::ApplyBladePreset(const Blade& preset) {
  m_nKind = preset.m_nKind;
  TakeBladeValues(*this, preset);
  m_bAutoBlade = preset.Has(Blade::kAutoBlade);
}

void Tool::SetBladePreset(const Blade& preset) {
  m_BladePreset = {preset.m_sName, preset.m_bLocked};
  ApplyBladePreset(preset);
}

void Tool::StoreToMaterialPreset(Material& preset, bool all) const {
  GiveBladeValues(*this, preset, all);
  for (const auto& value : kValues)
    if (all || preset.Has(value.flag)) preset.*value.preset = this->*value.tool;
}

void Tool::StoreToBladePreset(Blade& preset) const {
  preset.m_nKind = m_nKind;
  GiveBladeValues(*this, preset, false);
}
