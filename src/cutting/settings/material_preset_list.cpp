#include "cutting/settings/material_preset_list.h"

namespace {

using Manager = JOV_VektCutMaterialPresetManager;
using Preset = JOV_VektCutMaterialPreset;

bool HasValuesOf(const Preset& preset, const Preset& probe) {
  const auto same = [&](Preset::Flags flag, int64_t Preset::*member) {
    return !probe.Has(flag) || preset.*member == probe.*member;
  };
  return preset.m_nKind == probe.m_nKind && same(Preset::kSpeed, &Preset::m_nSpeed) &&
         same(Preset::kPressure, &Preset::m_nPressure) &&
         same(Preset::kPasses, &Preset::m_nPasses) &&
         same(Preset::kQualityIndex, &Preset::m_nQualityIndex) &&
         (probe.Has(Preset::kBladeOffset)
              ? same(Preset::kBladeOffset, &Preset::m_nBladeOffset)
              : same(Preset::kBladeOffsetIndex, &Preset::m_nBladeOffsetIndex)) &&
         (probe.Has(Preset::kOvercut) ? same(Preset::kOvercut, &Preset::m_nOvercut)
                                      : same(Preset::kOvercutIndex, &Preset::m_nOvercutIndex)) &&
         (preset.m_bLocked || !probe.Has(Preset::kHolder) || preset.m_sHolder == probe.m_sHolder);
}

}  // namespace

Manager::JOV_VektCutMaterialPresetManager() : PresetList("cut_material_presets") {
  for (const ToolKind kind : {kCutTool, kDrawTool}) {
    m_Custom[kind].m_sName = kCustomPresetNames[kind];
    m_Custom[kind].m_nKind = kind;
    m_Custom[kind].m_bCustom = true;
  }
  SetCustomFlags(Preset::kSpeed | Preset::kPressure | Preset::kHolder | Preset::kBladeOffset |
                 Preset::kOvercut | Preset::kPasses | Preset::kAbt | Preset::kCreasing |
                 Preset::kBladeDepth);
}

void Manager::SetKindFilter(Filter filter) {
  m_nKindFilter = filter;
  if (filter != kAllKinds) m_Current = m_Last[filter == kDrawOnly ? kDrawTool : kCutTool];
}

bool Manager::IsShown(const Preset& preset) const {
  return m_nKindFilter != (preset.m_nKind == kCutTool ? kDrawOnly : kCutOnly);
}

std::vector<const Preset*> Manager::GetShown() const {
  std::vector<const Preset*> shown;
  for (const auto& preset : m_pStore->builtIn)
    if (IsShown(*preset)) shown.push_back(preset.get());
  for (const Preset& custom : m_Custom) shown.push_back(&custom);
  for (const auto& preset : m_pStore->user)
    if (IsShown(*preset)) shown.push_back(preset.get());
  return shown;
}

int Manager::GetBuiltInCount() const { return IndexOf(&m_Custom[kCutTool]); }

void Manager::SetCurrent(const Preset* preset) {
  m_Current = {{}, preset ? preset->m_nKind : kCutTool};
  if (preset && IsShown(*preset)) m_Current.preset = m_pStore->Share(preset);
  if (IsShown(GetCurrent())) m_Last[m_Current.kind] = m_Current;
}

const Preset* Manager::FindBuiltInOrCustomByName(const JOV_String& name) const {
  for (const auto& preset : m_pStore->builtIn)
    if (preset->m_sName == name) return preset.get();
  for (const Preset& custom : m_Custom)
    if (custom.m_sName == name) return &custom;
  return nullptr;
}

const Preset* Manager::FindByName(const JOV_String& name, bool builtIn) const {
  return builtIn ? FindBuiltInOrCustomByName(name) : FindUserByName(name);
}

const Preset* Manager::FindMatchingNoCustom(const Preset& probe, bool sameName) const {
  for (const Preset* preset : GetShown()) {
    if (preset->m_bCustom || (sameName && preset->m_sName != probe.m_sName)) continue;
    if (HasValuesOf(*preset, probe)) return preset;
  }
  return nullptr;
}

const Preset* Manager::FindMatching(const Preset& probe, bool sameName) const {
  if (const Preset* preset = FindMatchingNoCustom(probe, sameName)) return preset;
  const Preset& custom = m_Custom[probe.m_nKind];
  return !sameName || custom.m_sName == probe.m_sName ? &custom : nullptr;
}

const Preset* Manager::FindBySpeedPressure(int64_t speed, int64_t pressure,
                                           const char* name) const {
  for (const Preset* preset : GetShown()) {
    if (preset->m_bCustom || (name && !preset->m_sName.EqualsText(name))) continue;
    if (preset->m_nSpeed == speed && preset->m_nPressure == pressure) return preset;
  }
  return nullptr;
}

const Preset& Manager::GetFirstDrawPreset() const {
  for (const auto& preset : m_pStore->builtIn)
    if (preset->m_nKind == kDrawTool && IsShown(*preset)) return *preset;
  return m_Custom[kDrawTool];
}

const Preset& Manager::AddBuiltInPreset(Preset preset, bool select) {
  const Preset& added = *m_pStore->AddBuiltIn(std::move(preset));
  if (select) {
    SetCurrent(&added);
    Preset& custom = m_Custom[added.m_nKind];
    custom.Set(Preset::kSpeed, added.m_nSpeed);
    custom.Set(Preset::kMoveSpeed, added.m_nSpeed);
    custom.Set(Preset::kPressure, added.m_nPressure);
  }
  return added;
}

const Preset& Manager::AddUserPreset(Preset preset) {
  const auto same = [&](const auto& user) { return user->m_sName == preset.m_sName; };
  const auto taken = [&] {
    return std::ranges::any_of(m_pStore->user, same) || FindBuiltInOrCustomByName(preset.m_sName);
  };
  for (const char* suffix = " *"; taken(); suffix = "*") preset.m_sName.Append(suffix);
  preset.m_bCustom = false;
  return *m_pStore->AddUser(std::move(preset));
}
