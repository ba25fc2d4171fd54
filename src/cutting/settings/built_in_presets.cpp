/*
 * Turns a model's profile into tool holders with filled preset lists and ready tools. The order
 * matters: blades come first, because a drawing material names the usual pen, then materials, then
 * copies for further holders, and the tools last, from what each holder has chosen. Rows of the
 * profile become built-in presets, and a profile without rows gets a plain blade, pen and
 * materials made from its basic values.
 */
#include "cutting/settings/built_in_presets.h"

#include <algorithm>

#include "cutting/settings/cutter_settings.h"

namespace {

using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;

void AddBlades(const Profile& profile, JOV_VektBladePresetManager& list) {
  // One test decides for both numbers: a model with a list of blade offsets has its overcuts as
  // positions too.
  const bool listed = !profile.bladeOffsets.empty();
  const uint64_t offsetFlag = listed ? Blade::kBladeOffsetIndex : Blade::kBladeOffset;
  const uint64_t overcutFlag = listed ? Blade::kOvercutIndex : Blade::kOvercut;
  // The custom entries get the same form as the rows, so that values and positions aren't mixed
  // within a list.
  list.SetCustomFlags(offsetFlag | overcutFlag);

  const BladeRow plain[] = {{"Blade", kCutTool, profile.bladeOffset, profile.overcut, false, true},
                            {"Pen", kDrawTool, 0, 0}};
  for (const BladeRow& row : profile.blades.empty() ? plain : profile.blades) {
    // A row may give an overcut of 0, which sets the flag. Only a row without any overcut leaves
    // it clear.
    const uint64_t flags =
        offsetFlag | (row.overcut ? overcutFlag : 0) | (row.automatic ? +Blade::kAutoBlade : 0);
    list.AddBuiltInPreset({row.name.Get(), row.offset, row.overcut.value_or(0), flags, row.kind},
                          row.usual);
  }
}

Material MakeMaterial(const MaterialRow& row, const ToolHolder& holder) {
  const ToolKind kind = row.flags & MaterialRow::kDraw ? kDrawTool : kCutTool;
  Material preset(row.name.Get(), row.speed, row.pressure, kind);
  // It has all that another can set, or that one's would stay. The blade's values are the blade's.
  constexpr uint64_t kOfBlade = Material::kHolder | Material::kBladeOffset |
                                Material::kBladeOffsetIndex | Material::kOvercut |
                                Material::kOvercutIndex;
  // The custom entry's flags are read here, so AddMaterials has to set them before it makes the
  // first preset.
  preset.m_nFlags |= holder.materials.GetCustomEntry(kind).m_nFlags & ~kOfBlade;
  preset.m_nPasses = std::max(row.passes, 1);
  preset.Set(Material::kAbt, true, row.flags & MaterialRow::kAbt);
  preset.Set(Material::kCreasing, true, row.flags & MaterialRow::kCreasing);
  if (row.moveSpeed) preset.Set(Material::kMoveSpeed, *row.moveSpeed);
  if (row.scoringPressure) preset.Set(Material::kScoringPressure, *row.scoringPressure);
  // A position for the offset brings the first overcut of the list with it.
  if (row.bladeOffsetIndex) {
    preset.Set(Material::kBladeOffsetIndex, *row.bladeOffsetIndex);
    preset.Set(Material::kOvercutIndex, 0);
  }
  if (row.depths) {
    preset.Set(Material::kStartDepth, row.depths->start);
    preset.Set(Material::kEndDepth, row.depths->end);
    preset.Set(Material::kPlungeSpeed, row.depths->plungeSpeed);
    preset.Set(Material::kLiftSpeed, row.depths->liftSpeed);
  }
  // Looks up the usual pen by kind, which is why the blades are added before the materials.
  if (kind == kDrawTool) preset.SetHolder(holder.blades.GetDefault(kDrawTool).m_sName, true);
  return preset;
}

/// What the model's window lets the user set by hand.
uint64_t GetCustomFlags(const Profile& profile, uint64_t flags) {
  flags |= Material::kMoveSpeed;
  if (!profile.bladeOffsets.empty()) {
    // Such a model takes positions, so the flags for lengths make way for those of the lists.
    // Leaving both would offer the same setting in two forms.
    flags &= ~uint64_t{Material::kBladeOffset | Material::kOvercut};
    flags |= Material::kBladeOffsetIndex | Material::kOvercutIndex;
  }
  if (profile.capabilities & CAP_QUALITY) flags |= Material::kQualityIndex;
  if (profile.capabilities2 & CAP2_SCORING_PRESSURE) flags |= Material::kScoringPressure;
  if (profile.capabilities2 & CAP2_DEPTH) flags |= Material::kStartDepth | Material::kEndDepth;
  if (profile.capabilities2 & CAP2_PLUNGE_LIFT_SPEED)
    flags |= Material::kPlungeSpeed | Material::kLiftSpeed;
  return flags;
}

void AddMaterials(const Profile& profile, ToolHolder& holder) {
  JOV_VektCutMaterialPresetManager& list = holder.materials;
  list.SetCustomFlags(GetCustomFlags(profile, list.GetCustomEntry(kCutTool).m_nFlags));
  const MaterialRow plain[] = {
      {"Cut", profile.cut.speed, profile.cut.pressure, 0, MaterialRow::kUsual},
      {"Pen", profile.pen.speed, profile.pen.pressure, 0, MaterialRow::kDraw}};
  for (const MaterialRow& row : profile.materials.empty() ? plain : profile.materials)
    list.AddBuiltInPreset(MakeMaterial(row, holder), row.flags & MaterialRow::kUsual);
  // The plain "Pen" row isn't marked as usual, for example. The first drawing preset is then
  // chosen, so that CreateTool finds a built-in one and not the custom entry.
  if (list.GetLastOfKind(kDrawTool).m_bCustom) list.SetCurrent(&list.GetFirstDrawPreset());
}

void CreateTool(const Profile& profile, ToolHolder& holder, int index, ToolKind kind) {
  JOV_VektCutterSettingsToolData& tool = holder.tools[kind];
  // Assigning a whole new tool sets everything that isn't named here back to its default.
  tool = {.m_nToolIndex = index, .m_nKind = kind};
  if (kind == kCutTool) {
    tool.m_fBladeOffset = profile.bladeOffset;
    tool.m_fOvercut = profile.overcut;
  }
  // These values come first and the presets are applied over them, so a usual material has the
  // last word on the tool.
  const SpeedAndPressure& byHand = kind == kCutTool ? profile.cut : profile.pen;
  tool.m_nSpeed = tool.m_nMoveSpeed = byHand.speed;
  tool.m_nPressure = byHand.pressure;
  tool.m_nScoringPressure = profile.scoringPressure;
  const Blade& blade = holder.blades.GetDefault(kind);
  tool.SetBladePreset(blade);
  if (const Material& usual = holder.materials.GetLastOfKind(kind); !usual.m_bCustom)
    tool.SetMaterialPreset(usual, holder.blades);

  // The custom entries start where the tool does, with the model's own speed and pressure.
  Material& custom = holder.materials.GetCustomEntry(kind);
  tool.StoreToMaterialPreset(custom, true);
  // The store above took the speed and pressure of the usual material, which the model's own
  // values now replace.
  custom.m_nSpeed = custom.m_nMoveSpeed = byHand.speed;
  custom.m_nPressure = byHand.pressure;
  custom.SetHolder(blade.m_sName, true);
  tool.StoreToBladePreset(holder.blades.GetCustomEntry(kind));
}

}  // namespace

std::vector<ToolHolder> CreateToolHolders(const Profile& profile) {
  // There is one holder even when the profile names none. Further ones are copied only after the
  // lists are filled, so they start with the same presets.
  std::vector<ToolHolder> holders(1);
  AddBlades(profile, holders[0].blades);
  AddMaterials(profile, holders[0]);
  while (holders.size() < profile.holders.size()) {
    ToolHolder& further = holders.emplace_back(ToolHolder(holders[0]));
    further.kind = kDrawTool;
    // Where several rows carry this mark, the last one stays current.
    for (const MaterialRow& row : profile.materials)
      if (row.flags & MaterialRow::kUsualInSecond)
        further.materials.SetCurrent(further.materials.FindByName(row.name.Get(), true));
  }
  // Has to follow the choice of materials above, which CreateTool reads. The index lets a tool
  // find its holder again.
  for (int index = 0; index < std::ssize(holders); ++index)
    for (const ToolKind kind : {kCutTool, kDrawTool})
      CreateTool(profile, holders[index], index, kind);
  return holders;
}
