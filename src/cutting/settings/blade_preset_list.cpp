/*
 * Manages the blades and pens of a holder: built-in ones, the user's own and a custom entry for
 * each kind. The store owns the listed presets, while the current and usual choices only refer to
 * them. Lookups by name or value go through GetShown and so follow its order.
 */
#include "cutting/settings/blade_preset_list.h"

namespace {

using Manager = JOV_VektBladePresetManager;
using Preset = JOV_VektBladePreset;

}  // namespace

Manager::JOV_VektBladePresetManager() : PresetList("blade_presets") {
  // Both start with values in machine units. AddBlades changes the flags where the model has a
  // list of offsets.
  for (const ToolKind kind : {kCutTool, kDrawTool})
    m_Custom[kind] = {kCustomPresetNames[kind], 0, 0, Preset::kBladeOffset | Preset::kOvercut,
                      kind};
}

std::vector<const Preset*> Manager::GetShown() const {
  std::vector<const Preset*> shown;
  for (const auto& preset : m_pStore->builtIn) shown.push_back(preset.get());
  shown.push_back(&m_Custom[kCutTool]);
  for (const auto& preset : m_pStore->user) shown.push_back(preset.get());
  return shown;
}

// The custom pen isn't in GetShown, so it gets the place of the custom blade: with three built-in
// presets both are at 3.
int Manager::IndexOf(const Preset* preset) const {
  return preset == &m_Custom[kDrawTool] ? GetBuiltInCount() : PresetList::IndexOf(preset);
}

void Manager::SetCurrent(const Preset* preset) {
  if (const auto shared = m_pStore->Share(preset))
    m_Current = {shared, shared->m_nKind};
  else
    m_Current =
        preset && preset->m_nKind == kDrawTool ? m_Default[kDrawTool] : PresetChoice<Preset>{};
}

const Preset* Manager::FindByName(const JOV_String& name) const {
  for (const Preset* preset : GetShown())
    if (preset->m_bLocked && preset->m_sName == name) return preset;
  return m_Custom[kDrawTool].m_sName == name ? &m_Custom[kDrawTool] : nullptr;
}

const Preset* Manager::FindMatching(const Preset& probe) const {
  for (const Preset* preset : GetShown())
    if (preset != &m_Custom[kCutTool] && preset->Matches(probe)) return preset;
  return nullptr;
}

const Preset& Manager::FindMatchingOrCustom(const Preset& probe) const {
  if (const Preset* preset = FindMatching(probe)) return *preset;
  return probe.m_nKind == kDrawTool ? GetDefault(kDrawTool) : m_Custom[kCutTool];
}

const Preset& Manager::AddBuiltInPreset(Preset preset, bool select) {
  // The store takes the preset over, and only then is there a shared one at the back to refer to.
  const Preset& added = *m_pStore->AddBuiltIn(std::move(preset));
  PresetChoice<Preset>& usual = m_Default[added.m_nKind];
  // The first of a kind becomes the usual one even when it isn't selected. A later one replaces it
  // only when selected.
  if (select || usual.preset.expired()) usual.preset = m_pStore->builtIn.back();
  if (select) m_Current = usual;
  return added;
}

bool Manager::RemoveUserPreset(const Preset* preset) {
  // The values must be copied before the store drops the preset. Comparing addresses first also
  // means that a null pointer isn't read here.
  if (preset == &GetCurrent() && !preset->m_bLocked)
    m_Custom[preset->m_nKind].Assign(*preset, false);
  return m_pStore->RemoveUser(preset);
}
