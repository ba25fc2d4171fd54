#include "cutting/settings/blade_preset_list.h"

namespace {

using Manager = JOV_VektBladePresetManager;
using Preset = JOV_VektBladePreset;

constexpr char kElement[] = "blade_presets";

}  // namespace

Manager::JOV_VektBladePresetManager() : m_pStore(std::make_shared<PresetStore<Preset>>()) {
  for (const ToolKind kind : {kCutTool, kDrawTool})
    m_Custom[kind] = {kCustomPresetNames[kind], 0, 0, Preset::kBladeOffset | Preset::kOvercut,
                      kind};
}

void Manager::SetCustomFlags(uint64_t flags) {
  for (Preset& custom : m_Custom) custom.m_nFlags = flags;
}

const Preset& Manager::Resolve(const PresetChoice<Preset>& choice) const {
  if (const auto preset = choice.preset.lock()) return *preset;
  return m_Custom[choice.kind];
}

std::vector<const Preset*> Manager::GetShown() const {
  std::vector<const Preset*> shown;
  for (const auto& preset : m_pStore->builtIn) shown.push_back(preset.get());
  shown.push_back(&m_Custom[kCutTool]);
  for (const auto& preset : m_pStore->user) shown.push_back(preset.get());
  return shown;
}

const Preset* Manager::GetPresetAt(int index) const {
  const auto shown = GetShown();
  return index < 0 || index >= std::ssize(shown) ? nullptr : shown[index];
}

int Manager::IndexOf(const Preset* preset) const {
  if (preset == &m_Custom[kDrawTool]) return GetBuiltInCount();
  const auto shown = GetShown();
  const auto position = std::ranges::find(shown, preset) - shown.begin();
  return position < std::ssize(shown) ? int(position) : -1;
}

void Manager::SetCurrent(const Preset* preset) {
  if (const auto shared = m_pStore->Share(preset))
    m_Current = {shared, shared->m_nKind};
  else
    m_Current =
        preset && preset->m_nKind == kDrawTool ? m_Default[kDrawTool] : PresetChoice<Preset>{};
}

const Preset& Manager::SelectAt(int index) {
  SetCurrent(GetPresetAt(index));
  return GetCurrent();
}

const Preset* Manager::FindByName(const JOV_String& name) const {
  for (const Preset* preset : GetShown())
    if (preset->m_bLocked && preset->m_sName == name) return preset;
  return m_Custom[kDrawTool].m_sName == name ? &m_Custom[kDrawTool] : nullptr;
}

const Preset* Manager::FindUserByName(const JOV_String& name) const {
  return m_pStore->FindUser(name);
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
  const Preset& added = *m_pStore->AddBuiltIn(std::move(preset));
  PresetChoice<Preset>& usual = m_Default[added.m_nKind];
  if (select || usual.preset.expired()) usual.preset = m_pStore->builtIn.back();
  if (select) m_Current = usual;
  return added;
}

const Preset& Manager::AddUserPreset(Preset preset) {
  return *m_pStore->AddUser(std::move(preset));
}

bool Manager::RemoveUserPreset(const Preset* preset) {
  if (preset == &GetCurrent() && !preset->m_bLocked)
    m_Custom[preset->m_nKind].Assign(*preset, false);
  return m_pStore->RemoveUser(preset);
}

bool Manager::ReadXml(const JOV_Path& file) {
  std::vector<Preset> read;
  const bool found = m_pStore->Read(file, kElement, read);
  if (found) {
    m_pStore->user.clear();
    for (Preset& blade : read) m_pStore->AddUser(std::move(blade));
    m_pStore->modified = false;
  }
  return found;
}

bool Manager::WriteXml(const JOV_Path& file, bool force) {
  return m_pStore->Write(file, kElement, force);
}
