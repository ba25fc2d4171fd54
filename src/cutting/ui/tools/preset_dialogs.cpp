#include "cutting/ui/tools/preset_dialogs.h"

#include "cutting/ui/form_rows.h"
#include "ui/dialogs/message_box.h"
#include "workspace/data_list.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kCut = 1060,
  kDraw = 1061,
  kReplaceTitle = 1266,
  kReplaceQuestion = 1267,
  kBuiltInName = 1454,
  kNoName = 3074,
  kProgram = 10000,
};

using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;

JOV_String FormatMillimetres(double value) { return FormatString("%.2f mm", value); }

/// Empty after a message. A name that was offered in the user's language is stored as it was.
JOV_String ReadName(JOV_Dialog& dialog, const JOV_ControlEditBox& field,
                    const JOV_String& offered) {
  JOV_String name = field.GetText();
  name.Trim();
  if (name.IsEmpty()) JOV_MessageBox(&dialog, kProgram, kNoName);
  return name == TranslateName(offered) ? offered : name;
}

bool MayReplace(JOV_Dialog& dialog, const JOV_String& name) {
  return Ask(&dialog, kReplaceTitle, kReplaceQuestion, name.GetString());
}

}  // namespace

JOV_VektCutAddPreset4Dialog::Row::Row(JOV_Dialog* dialog, long id, uint64_t flags, JOV_String text)
    : check(dialog, id),
      value(dialog, long('s') << 24 | (id & 0xffffff)),
      flags(flags),
      text(std::move(text)) {}

JOV_VektCutAddPreset4Dialog::JOV_VektCutAddPreset4Dialog(Workspace& workspace,
                                                         JOV_VektCutter& cutter, Material preset)
    : m_Workspace(workspace), m_Settings(cutter.GetSettings()), m_Offered(std::move(preset)) {
  const Material& p = m_Offered;
  JOV_VektCutterSettingsToolData tool;
  tool.m_fBladeOffset = double(p.m_nBladeOffset);
  tool.m_fOvercut = double(p.m_nOvercut);
  tool.m_nBladeOffsetIndex = p.m_nBladeOffsetIndex;
  tool.m_nOvercutIndex = p.m_nOvercutIndex;
  const auto speed = [&](int64_t step) { return cutter.FormatSpeed(cutter.SpeedToSlider(step)); };
  const auto force = [&](int64_t step) { return cutter.FormatForce(cutter.ForceToSlider(step)); };
  const auto add = [&](long id, uint64_t flags, JOV_String text) {
    m_Rows.emplace_back(this, id, flags, text);
  };
  using std::to_string;
  add('cSpd', p.kSpeed, speed(p.m_nSpeed));
  add('cPrs', p.kPressure, force(p.m_nPressure));
  add('cPrS', p.kScoringPressure, force(p.m_nScoringPressure));
  add('cHld', p.kHolder, TranslateName(p.m_sHolder));
  add('cBlo', p.kBladeOffset | p.kBladeOffsetIndex,
      FormatMillimetres(m_Settings.GetBladeOffsetMm(tool)));
  add('cOvr', p.kOvercut | p.kOvercutIndex, FormatMillimetres(m_Settings.GetOvercutMm(tool)));
  add('cMlc', p.kPasses, to_string(p.m_nPasses));
  add('cQul', p.kQualityIndex, TranslateName(m_Settings.FormatValue(p.m_nQualityIndex)));
  add('cCdp', p.kStartDepth | p.kEndDepth,
      to_string(p.m_nStartDepth) + (p.Has(p.kEndDepth) ? ", " + to_string(p.m_nEndDepth) : ""));
  add('cSpU', p.kMoveSpeed, speed(p.m_nMoveSpeed));
  add('cSpP', p.kPlungeSpeed, to_string(p.m_nPlungeSpeed));
  add('cSpL', p.kLiftSpeed, to_string(p.m_nLiftSpeed));
  add('cBlD', p.kBladeDepth, to_string(p.m_nBladeDepth + 1));
}

void JOV_VektCutAddPreset4Dialog::InitControls() {
  m_Name.SetText(TranslateName(m_Offered.m_sName));
  m_Kind.SetTextFromId(m_Offered.m_nKind == kCutTool ? kCut : kDraw);
  for (Row& row : m_Rows) {
    ShowRow(*this, row.check.GetId(), m_Offered.m_nFlags & row.flags);
    row.check.SetCheck(true);
    row.value.SetText(row.text);
  }
}

bool JOV_VektCutAddPreset4Dialog::UpdateData() {
  Material preset = m_Offered;
  preset.m_sName = ReadName(*this, m_Name, m_Offered.m_sName);
  if (preset.m_sName.IsEmpty()) return false;
  for (const Row& row : m_Rows)
    if (!row.check.GetCheck()) preset.m_nFlags &= ~row.flags;

  auto& materials = m_Settings.GetMaterialPresetsInUse();
  JOV_VektCutMaterialPresetManager all = materials;
  all.SetKindFilter(all.kAllKinds);
  // As the user reads them, or two would have one name.
  const auto isTaken = [&](const Material* other) {
    return other->m_bLocked && TranslateName(other->m_sName) == TranslateName(preset.m_sName);
  };
  const Material* old = materials.FindUserByName(preset.m_sName);
  if (!old && std::ranges::any_of(all.GetShown(), isTaken)) {
    JOV_MessageBox(this, kProgram, kBuiltInName, m_Name.GetText().GetString());
    return false;
  }
  if (!old) {
    m_pAdded = &materials.AddUserPreset(preset);
    return true;
  }
  if (!MayReplace(*this, old->m_sName)) return false;
  preset.m_sName = old->m_sName;
  materials.ChangeUserPreset(m_pAdded = old, preset);
  m_Workspace.GetDocuments().UpdateMaterialPreset(preset);
  m_Workspace.Notify(Workspace::kObjects);
  return true;
}

Blade JOV_VektCutAddBladePreset4Dialog::GetPreset() const {
  Blade preset = m_Offered;
  preset.m_nKind = ToolKind(m_Kind.GetCurSel());
  if (preset.m_nKind == kDrawTool)
    preset.m_nBladeOffset = preset.m_nBladeOffsetIndex = preset.m_nOvercut =
        preset.m_nOvercutIndex = 0;
  return preset;
}

void JOV_VektCutAddBladePreset4Dialog::InitControls() {
  m_Name.SetText(TranslateName(m_Offered.m_sName));
  FillList(m_Kind, {kCut, kDraw});
  m_Kind.SetCurSel(m_Offered.m_nKind);
  ShowRow(*this, 'sBlo', m_Offered.m_nFlags & (Blade::kBladeOffset | Blade::kBladeOffsetIndex));
  ShowRow(*this, 'sOvr', m_Offered.m_nFlags & (Blade::kOvercut | Blade::kOvercutIndex));
}

void JOV_VektCutAddBladePreset4Dialog::UpdateControls() {
  JOV_VektCutterSettingsToolData tool;
  tool.ApplyBladePreset(GetPreset());
  m_BladeOffset.SetText(FormatMillimetres(m_Settings.GetBladeOffsetMm(tool)));
  m_Overcut.SetText(FormatMillimetres(m_Settings.GetOvercutMm(tool)));
}

bool JOV_VektCutAddBladePreset4Dialog::OnCommand(long id) {
  if (id == 'mTyp') UpdateControls();
  return id == 'mTyp';
}

bool JOV_VektCutAddBladePreset4Dialog::UpdateData() {
  Blade preset = GetPreset();
  preset.m_sName = ReadName(*this, m_Name, m_Offered.m_sName);
  if (preset.m_sName.IsEmpty()) return false;
  auto& blades = m_Settings.GetBladePresetsInUse();
  const Blade* old = blades.FindUserByName(preset.m_sName);
  if (!old) {
    m_pAdded = &blades.AddUserPreset(preset);
    return true;
  }
  if (!MayReplace(*this, old->m_sName)) return false;
  preset.m_sName = old->m_sName;
  blades.ChangeUserPreset(m_pAdded = old, preset);
  return true;
}
