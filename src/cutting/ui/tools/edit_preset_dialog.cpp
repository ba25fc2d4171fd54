#include "cutting/ui/tools/edit_preset_dialog.h"

#include "cutting/models/user_cutters.h"
#include "document/operations/material_choice.h"
#include "document/pages/selection.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kChangeMaterial = 111015 };

using Dialog = JOV_VektEditMaterialPresetDialog;
using Material = JOV_VektCutMaterialPreset;

bool CanEdit(Workspace& workspace) {
  return HasSelection(workspace) && GetUserCutters().GetCurrent();
}

const CommandRows kCommands{{.code = 'mEmp', .run = EditMaterialOfSelection, .enabled = CanEdit}};

}  // namespace

Dialog::JOV_VektEditMaterialPresetDialog(Workspace& workspace, const JOV_VektCutter& cutter,
                                         int holder, ToolKind kind, const Material& carried)
    : m_Cutter(cutter), m_Tool(workspace, m_Cutter, m_Tool.kFixedTool | m_Tool.kPresetOnly) {
  JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  settings.SetCurrentTool(0);
  settings.SetCurrentTool(holder);
  settings.SetToolKind(settings.GetCurrentTool(), kind);
  auto& materials = settings.GetMaterialPresetsInUse();
  materials.SetKindFilter(materials.kAllKinds);
  JOV_VektCutterSettings::Tool& tool = m_Tool.GetTool();
  if (carried.m_nKind == kind && settings.ApplyObjectPreset(tool, carried)) {
    settings.KeepAsCustom(tool);
    return;
  }
  tool.SetMaterialPreset(
      kind == kDrawTool ? materials.GetFirstDrawPreset() : materials.GetCustomEntry(kind),
      settings.GetBladePresetsInUse());
}

void Dialog::InitControls() { m_Tool.CreateChild(m_Tool.kForm, this, 'vTol'); }

Material Dialog::GetPreset() const {
  const JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  Material preset = settings.GetMaterialPreset(m_Tool.GetTool());
  const auto* blade = settings.GetBladePresets(0).FindByName(preset.m_sHolder);
  if (!preset.m_bCustom || !blade || preset.m_sHolder == kCustomPresetNames[blade->m_nKind])
    return preset;
  // Lengths are in this machine's steps. Those that are just the blade's are left to the blade,
  // which on another machine has its own.
  const auto leave = [&](Material::Flags flag, int64_t& length) {
    preset.m_nFlags &= ~uint64_t(flag);
    length = 0;
  };
  if (blade->Has(blade->kBladeOffset) && blade->m_nBladeOffset == preset.m_nBladeOffset)
    leave(Material::kBladeOffset, preset.m_nBladeOffset);
  if (blade->Has(blade->kOvercut) && blade->m_nOvercut == preset.m_nOvercut)
    leave(Material::kOvercut, preset.m_nOvercut);
  // So has its usual one another name there.
  if (blade == &settings.GetBladePresets(0).GetDefault(preset.m_nKind)) preset.SetHolder({}, true);
  return preset;
}

bool EditMaterialOfSelection(Workspace& workspace) {
  const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  JOV_VektSelection* selection = workspace.GetSelection();
  if (!cutter || !selection || selection->IsEmpty()) return false;
  CutDrawType type = CutDrawType::kCut;
  int holder = 0;
  Material carried;
  const bool bDrawn =
      selection->GetCommon(&JOV_VektObject::GetCutDrawType, type) == Common::kSame &&
      type == CutDrawType::kDraw;
  if (selection->GetCommon(&JOV_VektObject::GetTool, holder) != Common::kSame) holder = 0;
  if (selection->GetCommon(&JOV_VektObject::GetMaterialPresetCopy, carried) != Common::kSame)
    carried = {};

  Dialog dialog(workspace, *cutter, holder, bDrawn ? kDrawTool : kCutTool, carried);
  const long result = dialog.Run(workspace.GetOwner());
  workspace.Notify(Workspace::kCutter);  // materials may have been added
  if (result != 'ok  ') return false;
  const Material preset = dialog.GetPreset();
  UndoScope step(workspace, kChangeMaterial);
  ChooseMaterial(selection->GetObjects(), &preset);
  return step.Commit();
}
