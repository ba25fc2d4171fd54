/*
 * Shows how the selected objects are to be cut or drawn and writes back what the user picks.
 * UpdateControls fills the controls from what the objects have in common; OnUse leads from a
 * control to its handler, which reads the control and applies the value to the whole selection
 * through Change. The lines of the drop lists match the order of a table or of a vector kept in
 * the section, so a chosen index can be turned back into a value. The Show methods and the
 * handlers must therefore agree on that order.
 */
#include <algorithm>

#include "app/sidebar/section.h"
#include "cutting/models/user_cutters.h"
#include "document/data.h"
#include "document/objects/looks_in_reach.h"
#include "document/operations/material_choice.h"
#include "document/operations/repeated_cuts.h"
#include "foundation/localized_text.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "workspace/length_fields.h"
#include "workspace/tables/command_table.h"

namespace {

enum Texts : unsigned {
  kTitle = 1257,
  kWeldStep = 4025,
  kShadowSizeStep = 4026,
  kStyleStep = 4031,
  kCutTypeStep = 4094,
  kPresetStep = 4104,
  kClipStep = 112006,
  kToolsOwnValues = 112008,
  kCreasing = 112009,
  kHolderStep = 132405,
};

using Object = JOV_VektObject;

constexpr long kEditPreset = 'mEmp';
// Limits the spinner, after conversion to the document's units, and also what may be typed.
constexpr double kMaxShadowSize = 10;  // inches
constexpr double kMaxShadowMiter = 10;

// A style and the corners of its shadow are two properties of an object, but one line in the list.
struct StyleRow {
  unsigned title;
  ObjectStyle style;
  std::optional<ShadowType> corners;  // of those with a shadow
};
// The order is that of the lines in the list, and OnStyle uses the chosen index directly. New rows
// need no other change, as the count follows the table.
constexpr StyleRow kStyles[] = {{1009, ObjectStyle::kNormal, {}},
                                {112030, ObjectStyle::kShadow, ShadowType::kPointed},
                                {112031, ObjectStyle::kShadow, ShadowType::kRounded},
                                {112032, ObjectStyle::kShadow, ShadowType::kStraight},
                                {1011, ObjectStyle::kBlackout, {}},
                                {1023, ObjectStyle::kShadowBlackout, ShadowType::kPointed},
                                {1177, ObjectStyle::kShadowBlackout, ShadowType::kRounded},
                                {1178, ObjectStyle::kShadowBlackout, ShadowType::kStraight}};
constexpr long kStyleCount = std::size(kStyles);

JOV_String GetTitle(CutDrawType type) {
  switch (type) {
    using enum CutDrawType;
    case kCut:
      return JOV_String(1060u);
    case kDraw:
      return JOV_String(1061u);
    case kScore:
      return JOV_String(1154u);
    case kPrintCutCut:
      return JOV_String(1185u);
    case kPrintCutPrint:
      return JOV_String(1186u);
    case kColorLayerCut:
      return JOV_String(1187u);
    case kFlexCut:
      return "FlexCut (Summa)";
    case kFlexCutToVak:
      return "FlexCut (TOVAK)";
    case kCreasing:
      // Needs its enum's name, because within this switch a plain kCreasing is the cut type and
      // not the text.
      return JOV_String(Texts::kCreasing);
    default:
      // Also serves types without a case of their own, such as kMixed.
      return JOV_String(1131u);
  }
}

/// Null without a cutter.
JOV_VektCutterSettings* GetCutterSettings() {
  JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  return cutter ? &cutter->GetSettings() : nullptr;
}

/// What the cutter does with the selected objects. The lists are those of the current cutter, and
/// also hold what the objects have brought from another one.
class JOV_VektPropertiesSectionUI4Style : public JOV_VektPropertiesSectionUI4 {
 public:
  explicit JOV_VektPropertiesSectionUI4Style(Workspace& workspace)
      : JOV_VektPropertiesSectionUI4(
            workspace, Workspace::kObjects | Workspace::kSelection | Workspace::kCutter) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  void OnUse(long id) override;

  void ShowStyle();
  void ShowCutType();
  void ShowTool();
  void ShowClip();
  void ShowPreset();
  void OnStyle();
  void OnCutType();
  void OnTool();
  void OnClip();
  void OnPreset();

  JOV_ControlDropList m_Style{this, 'mSty'};
  JOV_ControlStaticText m_ShadowSizeLabel{this, 'sStz'};
  JOV_ControlEditBoxMeasure m_ShadowSize{this, 'eStz'};
  JOV_ControlStaticText m_MiterLabel{this, 'sStm'};
  JOV_ControlEditBox m_Miter{this, 'eStm'};
  JOV_ControlCheckBox m_Weld{this, 'cWld'};
  JOV_ControlDropList m_CutType{this, 'mEcd'};
  JOV_ControlStaticText m_ToolLabel{this, 'sTol'};
  JOV_ControlDropList m_Tool{this, 'mTol'};
  JOV_ControlDropList m_Clip{this, 'mClp'};
  JOV_ControlStaticText m_PresetLabel{this, 'sPrs'};
  JOV_ControlDropList m_Preset{this, 'mPrs'};
  JOV_ControlButton m_EditPreset{this, 'bPrs'};

  // The type on each line of the list, by which OnCutType turns an index back into a type.
  std::vector<CutDrawType> m_vCutTypes;
  std::vector<JOV_VektCutMaterialPreset> m_vPresets;  // the first one stands for none
  // Compared by pointer, not by text: the same names at other addresses just cause the list to be
  // filled again.
  std::vector<const char*> m_vHolders;
};

using StyleSection = JOV_VektPropertiesSectionUI4Style;

void StyleSection::InitControls() {
  for (const StyleRow& row : kStyles) m_Style.AddStringById(row.title);
  // Signed, as OnUse takes sizes from -10 to 10, although the spinner starts at 0.
  m_ShadowSize.SetFilter(JOV_ControlEditBox::kSignedDecimal);
  m_ShadowSize.AttachSpinner(0, kMaxShadowSize);
  m_Miter.SetFilter(JOV_ControlEditBox::kDecimal);
  m_Miter.AttachSpinner(0, kMaxShadowMiter);
}

void StyleSection::UpdateControls() {
  Enable(GetSelected());
  ShowStyle();
  // Without a selection GetCommon gives none, which would look like objects that differ; false
  // shows a plain unchecked box instead. The other Show methods choose a default for the same
  // reason.
  ShowCheck(m_Weld, GetSelected() ? GetCommon(&Object::GetWeld) : false);
  ShowCutType();
  ShowTool();
  ShowClip();
  ShowPreset();
}

void StyleSection::ShowStyle() {
  const auto style = GetSelected() ? GetCommon(&Object::GetStyle) : ObjectStyle::kNormal;
  const auto corners = GetCommon(&Object::GetShadowType);
  // Shadow with rounded corners finds row 2. Normal has no corners in its row and matches by style
  // alone. When the styles differ, or the corners of a shadow do, no row fits and the index is
  // kStyleCount, one past the last line.
  const auto row = std::ranges::find_if(kStyles, [&](const StyleRow& one) {
    return one.style == style && (!one.corners || one.corners == corners);
  });
  ShowChoice(m_Style, kStyleCount, row - kStyles);

  const bool shadow = style == ObjectStyle::kShadow || style == ObjectStyle::kShadowBlackout;
  const bool pointed = shadow && corners == ShadowType::kPointed;
  m_ShadowSizeLabel.Show(shadow);
  m_ShadowSize.JOV_Control::Show(shadow);
  m_MiterLabel.Show(pointed);
  m_Miter.Show(pointed);
  // Beyond this point the objects share a style with a shadow, so there is a selection and with it
  // a document to ask for units.
  if (!shadow) return;

  const DocumentUnits units = GetWorkspace().GetCurrentData()->GetUnits();
  const double step = units == DocumentUnits::kInch         ? 0.05
                      : units == DocumentUnits::kCentimeter ? 0.2
                                                            : 5;
  // The limit is in inches and the field in the document's units, so 10 becomes 25.4 for
  // centimetres. The step goes with the unit: 0.05, 0.2, or 5 for the rest.
  m_ShadowSize.SetSpinRange(0, kMaxShadowSize * GetUnitsPerInch(units), step);
  const auto size = GetCommon(&Object::GetShadowSize);
  // ShowLength needs a number, so sizes that differ are first shown as 0 and then replaced by the
  // sign for differing values.
  ShowLength(m_ShadowSize, units, size.value_or(0), 3);
  if (!size) ShowNumber(m_ShadowSize, {}, 3);
  ShowNumber(m_Miter, GetCommon(&Object::GetShadowMiterLimit), 3);
}

void StyleSection::ShowCutType() {
  const auto type = GetSelected() ? GetCommon(&Object::GetCutDrawType) : CutDrawType::kCut;
  const JOV_VektCutterSettings* cutter = GetCutterSettings();
  // Without a cutter, the types of a default profile fill the list.
  std::vector<CutDrawType> types = cutter ? cutter->GetProfile().cutTypes : Profile().cutTypes;
  if (type && !std::ranges::count(types, *type)) types.push_back(*type);
  // Filled again only when the types have changed, not at each update.
  if (types != m_vCutTypes) {
    m_vCutTypes = types;
    m_CutType.ResetContent();
    for (const CutDrawType one : types) m_CutType.AddString(GetTitle(one));
  }
  // Without a common type it looks for kMixed; if the list does not hold that, the index is one
  // past the last line.
  ShowChoice(m_CutType, long(types.size()),
             std::ranges::find(types, type.value_or(CutDrawType::kMixed)) - types.begin());
}

void StyleSection::ShowTool() {
  const JOV_VektCutterSettings* cutter = GetCutterSettings();
  const auto holders = cutter ? cutter->GetProfile().holders : Profile().holders;
  // With a single holder there is nothing to choose, so the label and the list are hidden.
  m_ToolLabel.Show(holders.size() > 1);
  m_Tool.Show(holders.size() > 1);
  if (holders != std::exchange(m_vHolders, holders)) {
    m_Tool.ResetContent();
    for (const char* holder : holders) m_Tool.AddString(TranslateName(holder));
  }
  // The number of an object's tool is used directly as the line, so the holders must be listed in
  // the order of the tools.
  ShowChoice(m_Tool, long(holders.size()), GetSelected() ? GetCommon(&Object::GetTool) : 0);
}

void StyleSection::ShowClip() {
  const JOV_VektSelection* selection = GetSelected();
  Object::ClipType type = Object::kNoClip;
  // Asks the selection itself instead of the shorter GetCommon, which gives none both for objects
  // that differ and for no objects at all.
  const bool mixed =
      selection && selection->GetCommon(&Object::GetClipType, type) == Common::kMixed;
  ShowChoice(m_Clip, 3, mixed ? -1 : long(type));
  // A single object without a clip has nothing to be clipped by and nothing to release. Several
  // objects can be clipped, and a single one that is clipped can be released.
  m_Clip.Enable(selection && (selection->IsMultiple() || type != Object::kNoClip));
}

void StyleSection::ShowPreset() {
  const JOV_VektCutterSettings* cutter = GetCutterSettings();
  m_PresetLabel.Show(cutter);
  m_Preset.Show(cutter);
  // The button needs the command too, and stays hidden where the table of commands has no such
  // row.
  m_EditPreset.Show(cutter && CommandRows::Find(kEditPreset));
  if (!cutter) return;

  // Without a selection an empty preset stands in, which matches the first line. Objects that
  // differ give none, which matches no line.
  const auto own =
      GetSelected() ? GetCommon(&Object::GetMaterialPresetCopy) : JOV_VektCutMaterialPreset();
  const auto isOwn = [&own](const JOV_VektCutMaterialPreset& preset) {
    return own &&
           (own->m_sName.IsEmpty() ? preset.m_sName.IsEmpty() : own->IsSameNameAndKind(preset));
  };
  JOV_VektCutMaterialPresetManager list =
      cutter->GetMaterialPresets(GetCommon(&Object::GetTool).value_or(0));
  list.SetKindFilter(JOV_VektCutMaterialPresetManager::kAllKinds);
  std::vector<JOV_VektCutMaterialPreset> presets(1);
  for (const JOV_VektCutMaterialPreset* preset : list.GetShown()) presets.push_back(*preset);
  // A preset that the objects have but this cutter does not list is added at the end, or it could
  // not be shown.
  if (own && std::ranges::none_of(presets, isOwn)) presets.push_back(*own);

  if (presets != m_vPresets) {
    m_vPresets = presets;
    m_Preset.ResetContent();
    m_Preset.AddStringById(kToolsOwnValues);
    for (size_t i = 1; i < presets.size(); ++i)
      m_Preset.AddString(TranslateName(presets[i].m_sName));
  }
  ShowChoice(m_Preset, long(presets.size()),
             std::ranges::find_if(presets, isOwn) - presets.begin());
}

void StyleSection::OnUse(long id) {
  switch (id) {
    case 'mSty':
      return OnStyle();
    case 'eStz':
      // A length that cannot be read, or one beyond 10 inches either way, changes nothing.
      if (double size = 0;
          ReadLength(m_ShadowSize, GetWorkspace().GetCurrentData()->GetUnits(), size) &&
          std::abs(size) <= kMaxShadowSize)
        Change(kShadowSizeStep, [size](auto& all) { all.Set(&Object::SetShadowSize, size); });
      return;
    case 'eStm':
      // A limit of 10 passes and 10.5 is dropped without a change.
      if (double limit = 0; m_Miter.GetDoubleChecked(limit) && limit <= kMaxShadowMiter)
        Change(kStyleStep, [limit](auto& all) { all.Set(&Object::SetShadowMiterLimit, limit); });
      return;
    case 'cWld':
      return Change(kWeldStep, [this](auto& all) { all.Set(&Object::SetWeld, m_Weld.GetCheck()); });
    case 'mEcd':
      return OnCutType();
    case 'mTol':
      return OnTool();
    case 'mClp':
      return OnClip();
    case 'mPrs':
      return OnPreset();
    case 'bPrs':
      GetWorkspace().Run(kEditPreset);
  }
}

void StyleSection::OnStyle() {
  const long index = m_Style.GetCurSel();
  // Refuses both -1, when no line is chosen, and a line added after those of the table to show
  // that objects differ.
  if (index < 0 || index >= kStyleCount) return;
  Change(kStyleStep, [&row = kStyles[index]](JOV_VektSelection& all) {
    // Styles without a shadow leave the corners alone, so an object made normal still has its
    // rounded ones if it gets another shadow style elsewhere.
    if (row.corners) all.Set(&Object::SetShadowType, *row.corners);
    all.Set(&Object::SetStyle, row.style);
  });
}

void StyleSection::OnCutType() {
  // No choice is -1, which as size_t becomes huge, so the one test below refuses it along with an
  // added line.
  const size_t index = size_t(m_CutType.GetCurSel());
  if (index >= m_vCutTypes.size()) return;
  Change(kCutTypeStep, [type = m_vCutTypes[index]](JOV_VektSelection& all) {
    all.Set(&Object::SetCutDrawType, type);
    CutRepeatsOnce(all.GetObjects());
    // A pen's values are no good for a blade, nor a blade's for a pen.
    const ToolKind kind = type == CutDrawType::kDraw ? kDrawTool : kCutTool;
    // Runs within the same change, so undoing the step brings back the type and the presets
    // together. Going from cut to draw, a preset for kCutTool is taken away and one for kDrawTool
    // stays.
    for (Object* object : all.GetObjects())
      VisitLooksInReach(*object, [kind](Object& leaf) {
        const JOV_VektCutMaterialPreset* preset = leaf.GetCutMaterialPreset();
        if (preset && preset->m_nKind != kind) leaf.SetCutMaterialPreset(nullptr);
      });
  });
}

void StyleSection::OnTool() {
  const int tool = int(m_Tool.GetCurSel());
  // The cutter takes the tool first; if it refuses, or there is no cutter, the objects keep
  // theirs. Without a selection the cutter still changes its tool, while Change does nothing.
  if (!GetCutterSettings() || !GetCutterSettings()->SetCurrentTool(tool)) return;
  Change(kHolderStep, [tool](auto& all) { all.Set(&Object::SetTool, tool); });
}

// From path to mask and back leads over no clip, in the same step.
void StyleSection::OnClip() {
  const long wanted = m_Clip.GetCurSel();
  // Drops -1 and the line that stands for objects that differ.
  if (wanted < Object::kNoClip || wanted > Object::kClipMask) return;
  Change(kClipStep, [&](JOV_VektSelection& all) {
    Workspace& workspace = GetWorkspace();
    Object::ClipType type = Object::kNoClip;
    const bool same = all.GetCommon(&Object::GetClipType, type) == Common::kSame;
    if (same && type == wanted) return;
    // Both release commands run, whichever clip there is. For a single object with a path,
    // choosing the mask runs 'mCPr', 'mCMr' and then 'mCMm'. Several objects are clipped without a
    // release before.
    if (wanted == Object::kNoClip || all.GetCount() == 1) {
      workspace.Run('mCPr');
      workspace.Run('mCMr');
    }
    if (wanted != Object::kNoClip) workspace.Run(wanted == Object::kClipPath ? 'mCPm' : 'mCMm');
  });
}

void StyleSection::OnPreset() {
  const size_t index = size_t(m_Preset.GetCurSel());
  if (index >= m_vPresets.size()) return;
  const JOV_VektCutMaterialPreset* preset = index ? &m_vPresets[index] : nullptr;
  Change(kPresetStep, [preset](auto& all) { ChooseMaterial(all.GetObjects(), preset); });
}

// The side bar takes icon, title and form from this row, and calls make when the section is first
// shown.
const SectionRow kRow({.type = SectionType::kStyle,
                       .icon = "prop_style",
                       .title = kTitle,
                       .form = "JOVNS_VektPropStyleViewController",
                       .make = Make<StyleSection>});

}  // namespace
