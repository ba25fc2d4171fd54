/*
 * Connects a form to the tool in the cutter's current holder: the controls are filled from it and
 * write back to it. A table describes the sliders and lists, so that showing, reading and storing
 * them share one set of rules. After a value is edited, the code checks whether the tool still
 * agrees with the material and the blade it names, and turns to the custom entries if not. Then
 * UpdateControls rebuilds the form, and after that m_EventUsed tells the owner.
 */
#include "cutting/ui/tools/tool_controls.h"

#include <algorithm>

#include "cutting/models/user_cutters.h"
#include "cutting/ui/form_rows.h"
#include "cutting/ui/tools/preset_dialogs.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned {
  kCut = 1060,
  kOnePass = 1101,
  kDraw = 1181,
  kCutAfterPrompt = 1291,
  kCutLinesOnly = 1292,
  kCutAllLines = 1293,
  kDrawLinesOnly = 1294,
  kDrawAllLines = 1295,
  kDepth = 1342,
  kStartDepth = 1343,
  kSixPasses = 1415,
  kProgram = 10000,
  kPresetsNotSaved = 111016,
  kRemoveQuestion = 111017,
  kRemoveTitle = 111018,
};

using Controls = JOV_VektCutSettingsMaterialControls4;
using Settings = JOV_VektCutterSettings;
using Tool = Controls::Tool;
using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;
using Entries = std::vector<JOV_String>;

/// Of a blade offset or an overcut, in millimetres.
double GetLargest(const Settings& settings, long field) {
  return field == 'eOvr' ? settings.GetLargestOvercutMm() : Settings::kLargestBladeOffsetMm;
}

Entries CountTo(int64_t last) {
  Entries entries;
  for (int64_t i = 1; i <= last; ++i) entries.push_back(std::to_string(i));
  return entries;
}

Entries ListSpeeds(const Settings&) { return CountTo(Settings::kListedSpeeds); }
Entries ListDepths(const Settings& settings) { return CountTo(settings.GetMaxDepth()); }
Entries ListBladeDepths(const Settings& settings) {
  return CountTo(settings.GetProfile().bladeDepths);
}

Entries ListPasses(const Settings&) {
  Entries entries = CountTo(20);
  // The texts of the first ten counts lie in two runs of ids: i = 4 takes 1101 + 4 = 1105, and i =
  // 6 takes 1415 + 6 - 5 = 1416. Entries 11 to 20 stay plain numbers.
  for (unsigned i = 0; i < 10; ++i)
    entries[i] = JOV_String(i < 5 ? kOnePass + i : kSixPasses + i - 5);
  return entries;
}

template <std::span<const Choice> Profile::*kList>
Entries ListChoices(const Settings& settings) {
  Entries entries;
  for (const Choice& choice : settings.GetProfile().*kList) entries.push_back(choice.text);
  return entries;
}

void Enable(JOV_Dialog& dialog, long id, bool bEnable) {
  JOV_Control view;
  dialog.AttachControl(id, view);
  view.Enable(bEnable);
}

}  // namespace

/// A value of the tool that is set by a slider or chosen from a list, or on other cutters typed
/// into a field in the list's place.
struct Controls::Value {
  // A list stores the place of its entry, from 0 with kList and from 1 with kListFromOne: the
  // third entry is 2 in one and 3 in the other. The slider kinds choose between the cutter's
  // conversions.
  enum Kind { kSpeedSlider, kForceSlider, kList, kListFromOne };

  long id;
  uint64_t capability, capability2;
  Kind kind;
  int64_t Tool::*field;
  Material::Flags flag;
  Entries (*entries)(const Settings&) = nullptr;
  bool bCutOnly = false;
  uint64_t typed = 0;  // the capability
};

std::span<const Controls::Value> Controls::GetValues() {
  using enum Value::Kind;
  // Some fields have two entries, such as m_nSpeed with 'slSp' and 'mSpd', for cutters with a
  // slider or a list. A slider's id must also be in m_Sliders, as the lookups there expect to find
  // it.
  static constexpr Value kValues[] = {
      {'slSp', CAP_SPEED, 0, kSpeedSlider, &Tool::m_nSpeed, Material::kSpeed},
      {'slUp', 0, CAP2_UP_SPEED, kSpeedSlider, &Tool::m_nMoveSpeed, Material::kMoveSpeed},
      {'slPr', CAP_PRESSURE, 0, kForceSlider, &Tool::m_nPressure, Material::kPressure},
      {'slPC', 0, CAP2_SCORING_PRESSURE, kForceSlider, &Tool::m_nScoringPressure,
       Material::kScoringPressure, nullptr, true},
      {'mSpd', 0, CAP2_SPEED_LIST, kListFromOne, &Tool::m_nSpeed, Material::kSpeed, ListSpeeds},
      {'mSpu', 0, CAP2_UP_SPEED_LIST, kListFromOne, &Tool::m_nMoveSpeed, Material::kMoveSpeed,
       ListSpeeds},
      {'mPls', 0, CAP2_PLUNGE_LIFT_SPEED, kListFromOne, &Tool::m_nPlungeSpeed,
       Material::kPlungeSpeed, ListSpeeds},
      {'mLfs', 0, CAP2_PLUNGE_LIFT_SPEED, kListFromOne, &Tool::m_nLiftSpeed, Material::kLiftSpeed,
       ListSpeeds},
      {'mPd1', 0, CAP2_DEPTH, kListFromOne, &Tool::m_nStartDepth, Material::kStartDepth,
       ListDepths},
      {'mPd2', 0, CAP2_DEPTH, kListFromOne, &Tool::m_nEndDepth, Material::kEndDepth, ListDepths},
      {'mMul', CAP_PASSES, 0, kListFromOne, &Tool::m_nPasses, Material::kPasses, ListPasses},
      {'mQul', CAP_QUALITY, 0, kList, &Tool::m_nQualityIndex, Material::kQualityIndex,
       ListChoices<&Profile::qualities>},
      {'mBlD', 0, CAP2_BLADE_DEPTH_LIST, kList, &Tool::m_nBladeDepth, Material::kBladeDepth,
       ListBladeDepths},
      {'mBof', CAP_BLADE_OFFSET_LIST, 0, kList, &Tool::m_nBladeOffsetIndex,
       Material::kBladeOffsetIndex, ListChoices<&Profile::bladeOffsets>, true,
       CAP_BLADE_OFFSET_VALUE},
      {'mOvr', CAP_OVERCUT_LIST, 0, kList, &Tool::m_nOvercutIndex, Material::kOvercutIndex,
       ListChoices<&Profile::overcuts>, true, CAP_OVERCUT_VALUE},
  };
  return kValues;
}

Controls::JOV_VektCutSettingsMaterialControls4(Workspace& workspace, JOV_VektCutter& cutter,
                                               unsigned options)
    : m_Workspace(workspace), m_Cutter(cutter), m_nOptions(options) {
  for (const Value& value : GetValues())
    if (value.entries) m_Lists.emplace_back(this, value.id);
}

// Showing

bool Controls::IsShown(const Value& value) const {
  // Asks about the list or slider itself, not its row. AddMaterial uses this for the flags of a
  // new preset, so the end depth is kept there even while a single pass hides its row.
  const Settings& settings = GetSettings();
  return (settings.Has(value.capability) || settings.Has2(value.capability2)) &&
         (!value.bCutOnly || GetTool().m_nKind == kCutTool);
}

// A row is shown or hidden once: what is hidden in between loses the keys.
bool Controls::IsRowShown(const Value& value) const {
  // With one pass 'mPd1' sets the end depth too, and its label changes to match, so a second row
  // would say the same.
  if (value.id == 'mPd2' && GetTool().m_nPasses <= 1) return false;
  if (!value.typed) return IsShown(value);
  return !(m_nOptions & kFixedBlade) && GetTool().m_nKind == kCutTool &&
         (IsShown(value) || GetSettings().Has(value.typed));
}

void Controls::UpdateControls() {
  const Settings& settings = GetSettings();
  m_Holder.ResetContent();
  for (const char* holder : settings.GetProfile().holders)
    m_Holder.AddString(TranslateName(holder));
  m_Holder.SetCurSel(settings.GetCurrentTool());
  m_Holder.Enable(!(m_nOptions & kFixedHolder));
  ShowRow(*this, 'mTol', settings.GetToolCount() > 1);
  ShowView(*this, 'bTlr', m_nOptions & kReplaceButton);
  for (const Value& value : GetValues()) ShowValue(value);
  // These windows don't show the switch.
  ShowView(*this, 'sPan', (m_nOptions & kFixedKind) && settings.LeavesValuesToPanel());
  m_DepthLabel.SetTextFromId(GetTool().m_nPasses > 1 ? kStartDepth : kDepth);
  ShowPresets();
  ShowBlade();
  if (m_nOptions & kReadOnly) JOV_Dialog::Enable(false);
}

void Controls::ShowValue(const Value& value) {
  ShowRow(*this, value.id, IsRowShown(value));
  // A row can be visible while its list is not: where the length is typed, ShowBlade fills the
  // field instead.
  if (!IsShown(value)) return;
  // The tool keeps its value even when the list can't show it: with a depth of 12 and 10 entries,
  // min(12 - 1, 10 - 1) selects place 9, and the field stays 12.
  const int64_t step = GetTool().*value.field;
  if (value.entries) {
    JOV_ControlDropList& list = *std::ranges::find(m_Lists, value.id, &JOV_Control::GetId);
    list.ResetContent();
    for (const JOV_String& entry : value.entries(GetSettings()))
      list.AddString(TranslateName(entry));
    // Of a depth that is no longer offered the deepest is left.
    list.SetCurSel(std::min(long(step) - (value.kind == Value::kListFromOne), list.GetCount() - 1));
    // Only an automatic blade is set by the machine, and only in the first holder.
    if (value.id == 'mBlD') list.Enable(GetTool().m_bAutoBlade && GetTool().m_nToolIndex == 0);
    return;
  }
  SliderRow& row = *std::ranges::find(m_Sliders, value.id,
                                      [](const SliderRow& row) { return row.slider.GetId(); });
  const bool bSpeed = value.kind == Value::kSpeedSlider;
  const JOV_VektCutter::Range range = bSpeed ? m_Cutter.GetSpeedRange() : m_Cutter.GetForceRange();
  const int64_t position = bSpeed ? m_Cutter.SpeedToSlider(step) : m_Cutter.ForceToSlider(step);
  row.slider.SetRange(range.min, range.max);
  row.slider.SetPos(position);
  row.text.SetText(bSpeed ? m_Cutter.FormatSpeed(position) : m_Cutter.FormatForce(position));
  // Values that are left to the panel can be edited only with kPresetOnly. The :: is needed
  // because the dialog has an Enable of its own, which would hide this one.
  for (const long id : {value.id, row.text.GetId(), row.stepper})
    ::Enable(*this, id, (m_nOptions & kPresetOnly) || !GetSettings().LeavesValuesToPanel());
  HeedRow(*this, value.id, GetSettings().Heeds(Profile::kSpeedAndForce));
}

// The order and the filter count: ShowPresets fills the list from this vector, and OnCommand uses
// the selected place as an index into a new one, so both must come out alike.
std::vector<const Material*> Controls::GetMaterials() const {
  auto materials = GetSettings().GetMaterialPresetsInUse().GetShown();
  if (IsKindFixed())
    std::erase_if(materials,
                  [&](const Material* preset) { return preset->m_nKind != GetTool().m_nKind; });
  return materials;
}

std::vector<int> Controls::GetBladePlaces() const {
  const auto& blades = GetSettings().GetBladePresetsInUse();
  std::vector<int> places;
  // Place GetBuiltInCount() is the custom entry, which passes for either kind before GetPresetAt
  // is asked. With 3 built-in blades, those have places 0 to 2, the custom one has 3 and the
  // user's start at 4.
  for (int i = 0, count = int(GetSettings().GetBladePresetTexts().size()); i < count; ++i)
    if (!(m_nOptions & kFixedKind) || i == blades.GetBuiltInCount() ||
        blades.GetPresetAt(i)->m_nKind == GetTool().m_nKind)
      places.push_back(i);
  return places;
}

void Controls::ShowPresets() {
  const Material& chosen = GetSettings().GetMaterialPreset(GetTool());
  m_Material.ResetContent();
  // AddString's result counts the entries, so the new one is at count - 1. Presets are compared by
  // address, as a name may be in use twice.
  for (const Material* preset : GetMaterials())
    if (const long count = m_Material.AddString(TranslateName(preset->m_sName)); preset == &chosen)
      m_Material.SetCurSel(count - 1);
  ShowView(*this, 'bRem', !chosen.m_bLocked && !chosen.m_bCustom);
}

const Blade& Controls::GetBlade() const {
  const Settings& settings = GetSettings();
  const Blade& blade = settings.GetBladePreset(GetTool());
  // The tool's values are laid over a copy of the blade it names; if the copy then differs, the
  // tool no longer works as that blade says. What is returned is an entry of the presets, so
  // callers may compare its address.
  Blade used = blade;
  GetTool().StoreToBladePreset(used);
  return used.IsEqual(blade) || !settings.GetProfile().listUserBladePresets
             ? blade
             : settings.GetBladePresets(GetTool().m_nToolIndex).GetCustomEntry(blade.m_nKind);
}

void Controls::ShowBlade() {
  Settings& settings = GetSettings();
  const Tool& tool = GetTool();
  const bool bCuts = tool.m_nKind == kCutTool, bBlades = settings.Has(CAP_TOOL_HOLDER);
  const bool bFixed = m_nOptions & kFixedBlade;
  // The order must be that of ToolKind, since the kind is used as the place here and OnCommand
  // casts the place back to a kind.
  FillList(m_Kind, {kCut, kDraw});
  m_Kind.SetCurSel(tool.m_nKind);
  bCuts ? FillList(m_Lines, {kCutAfterPrompt, kCutLinesOnly, kCutAllLines})
        : FillList(m_Lines, {kDrawLinesOnly, kDrawAllLines});
  // For cutting, the prompt is place 0 whatever the other flag says; without it the place is 1 +
  // m_bForceCutDraw, thus 2 for all lines. Drawing has no prompt entry, so all lines are at 0 + 1.
  m_Lines.SetCurSel(bCuts && tool.m_bBladePrompt ? 0 : bCuts + tool.m_bForceCutDraw);
  m_Lines.Show(bBlades);
  ShowRow(*this, 'mClt', !IsKindFixed());
  m_PenJobs.SetCheck(settings.m_bPenJobs);
  ShowRow(*this, 'cPpx', bBlades && !bCuts && !(m_nOptions & kFixedKind));

  const auto& blades = settings.GetBladePresetsInUse();
  const int chosen = blades.IndexOf(&GetBlade());
  const std::vector<JOV_String> texts = settings.GetBladePresetTexts();
  const std::vector<int> places = GetBladePlaces();
  m_Blade.ResetContent();
  for (const int place : places) m_Blade.AddString(texts[place]);
  // The chosen place counts all blades, but the list has only those that passed the filter: with
  // places 0, 3 and 5, blade 3 is selected as 1. One that was filtered out gives -1.
  const auto listed = std::ranges::find(places, chosen);
  m_Blade.SetCurSel(listed == places.end() ? -1 : listed - places.begin());
  m_Blade.Enable(!bFixed);
  ShowRow(*this, 'mHol', bBlades);
  ShowView(*this, 'bAdH', !bFixed && bCuts && settings.GetProfile().listUserBladePresets);
  ShowView(*this, 'bRmH', !bFixed && chosen > blades.GetBuiltInCount());

  const auto showLength = [&](JOV_ControlEditBoxMeasure& field, long list, uint64_t typed,
                              double millimetres) {
    ShowView(*this, list, !settings.Has(typed));
    ShowView(*this, field.GetId(), settings.Has(typed));
    HeedRow(*this, field.GetId(),
            !settings.Has(typed) || !settings.GetProfile().compensatesBladeItself);
    if (!settings.Has(typed)) return;
    field.SetUnit(JOV_ControlEditBoxMeasure::kMillimetres, false);
    field.SetDouble(millimetres, 2);
  };
  showLength(m_BladeOffset, 'mBof', CAP_BLADE_OFFSET_VALUE, settings.GetBladeOffsetMm(tool));
  showLength(m_Overcut, 'mOvr', CAP_OVERCUT_VALUE, settings.GetOvercutMm(tool));
}

// Editing

void Controls::InitControls() {
  for (JOV_ControlEditBoxMeasure* field : {&m_BladeOffset, &m_Overcut})
    field->AttachSpinner(0, GetLargest(GetSettings(), field->GetId()), 0.05);
}

// The flags name the values that a preset sets. If it sets just speed and pressure, a new number
// of passes keeps it chosen, while a new speed doesn't. With 0 for the flags, only the option and
// a custom preset count.
bool Controls::IsPresetLeft(uint64_t changed) const {
  const Material& preset = GetSettings().GetMaterialPreset(GetTool());
  return m_nOptions & kPresetOnly || preset.m_bCustom || preset.m_nFlags & changed;
}

void Controls::MakeCustom() {
  auto& materials = GetSettings().GetMaterialPresetsInUse();
  const Material& custom = materials.GetCustomEntry(GetTool().m_nKind);
  GetSettings().KeepAsCustom(GetTool());
  GetTool().m_MaterialPreset = {custom.m_sName, custom.m_bLocked};
  materials.SetCurrent(&custom);
}

void Controls::OnValueChosen(const Value& value) {
  int64_t step = 0;
  if (value.entries) {
    step = std::ranges::find(m_Lists, value.id, &JOV_Control::GetId)->GetCurSel() +
           (value.kind == Value::kListFromOne);
  } else {
    const long position = std::ranges::find(m_Sliders, value.id, [](const SliderRow& row) {
                            return row.slider.GetId();
                          })->slider.GetPos();
    step = value.kind == Value::kSpeedSlider ? m_Cutter.SliderToSpeed(position)
                                             : m_Cutter.SliderToForce(position);
  }
  // Choosing the same value again ends here, so it doesn't cost the tool its preset.
  if (std::exchange(GetTool().*value.field, step) == step) return;
  // With one pass there is only this depth to choose.
  if (value.id == 'mPd1' && GetTool().m_nPasses <= 1) GetTool().m_nEndDepth = step;
  if (value.id == 'mBof' || value.id == 'mOvr') return OnBladeValueChanged(value.flag);
  // Moving a slider makes the material custom even if the preset doesn't set that value; a list
  // does so only under the rule of IsPresetLeft.
  if (!value.entries || IsPresetLeft(value.flag)) MakeCustom();
}

void Controls::OnBladeValueChanged(Material::Flags flag) {
  Tool& tool = GetTool();
  auto& blades = GetSettings().GetBladePresetsInUse();
  Blade& custom = blades.GetCustomEntry(tool.m_nKind);
  // The custom entry takes the new values first, so it is ready if no other blade fits. The
  // automatic flag is added to a copy, for the search alone.
  tool.StoreToBladePreset(custom);
  Blade probe = custom;
  if (tool.m_bAutoBlade) probe.m_nFlags |= Blade::kAutoBlade;
  const Blade* same = blades.FindMatching(probe);
  // Without a match and without a list of user blades, the tool goes on naming the blade it had.
  if (!same && GetSettings().GetProfile().listUserBladePresets) same = &custom;
  if (same) {
    tool.m_BladePreset = {same->m_sName, same->m_bLocked};
    blades.SetCurrent(same);
  }
  // kHolder is added because a material that names its blade is left as well, even if it doesn't
  // set the changed length.
  if (IsPresetLeft(flag | Material::kHolder)) MakeCustom();
}

void Controls::ChooseKind(ToolKind kind) {
  Settings& settings = GetSettings();
  // The kind comes first: the presets are looked up from the tool as it is after the change, and
  // the current entry of both lists is then set to match.
  settings.SetToolKind(settings.GetCurrentTool(), kind);
  settings.GetMaterialPresetsInUse().SetCurrent(&settings.GetMaterialPreset(GetTool()));
  settings.GetBladePresetsInUse().SetCurrent(&settings.GetBladePreset(GetTool()));
}

void Controls::ChooseMaterial(const Material& preset) {
  Settings& settings = GetSettings();
  ChooseKind(preset.m_nKind);
  auto& blades = settings.GetBladePresetsInUse();
  GetTool().SetMaterialPreset(preset, blades);
  // A built-in one that tells the offset asks for the blade that has it.
  const Blade& shown = settings.GetBladePreset(GetTool());
  Blade used = shown;
  GetTool().StoreToBladePreset(used);
  // Applies when the blade's own values differ from those the material has just set. Without a
  // fitting blade the tool keeps the one it names.
  if (preset.m_bLocked && preset.Has(Material::kBladeOffsetIndex) && !shown.IsEqual(used))
    if (const Blade* fitting = blades.FindMatching(used))
      GetTool().m_BladePreset = {fitting->m_sName, fitting->m_bLocked};
  // The kind is the same as before; the call is repeated for the current entries, as the tool may
  // name another material and blade by now.
  ChooseKind(preset.m_nKind);
}

void Controls::ChooseBlade(const Blade& blade) {
  Settings& settings = GetSettings();
  ChooseKind(blade.m_nKind);
  // The custom entry stands for whatever is set.
  if (&blade == &GetBlade() &&
      &blade == &settings.GetBladePresetsInUse().GetCustomEntry(blade.m_nKind))
    return;
  // Taken after ChooseKind, so that a change of kind alone doesn't count as a change made by the
  // blade.
  const Tool before = GetTool();
  GetTool().SetBladePreset(blade);
  if (GetTool() == before) return;
  settings.GetBladePresetsInUse().SetCurrent(&blade);
  const Material& preset = settings.GetMaterialPreset(GetTool());
  // Storing the tool into a copy of the material shows whether the blade brought values that the
  // material sets differently. A material that names another blade is left even if the values
  // agree.
  Material now = preset;
  GetTool().StoreToMaterialPreset(now, false);
  if (IsPresetLeft(0) || now != preset ||
      (preset.Has(Material::kHolder) && preset.m_sHolder != blade.m_sName))
    MakeCustom();
}

void Controls::OnEditEnd(long id) {
  Settings& settings = GetSettings();
  const bool bOffset = id == 'eBof';
  const Tool before = GetTool();
  // If ReadWithin gives no number, nothing is set, and UpdateControls puts the former length back
  // into the field.
  if (const auto typed =
          ReadWithin(bOffset ? m_BladeOffset : m_Overcut, 0, GetLargest(settings, id)))
    bOffset ? settings.SetBladeOffsetMm(GetTool(), *typed)
            : settings.SetOvercutMm(GetTool(), *typed);
  // Compares the tool and not the number, since typing what is already set must not make anything
  // custom.
  if (GetTool() != before)
    OnBladeValueChanged(bOffset ? Material::kBladeOffset : Material::kOvercut);
  UpdateControls();
  m_EventUsed.Fire(id);
}

void Controls::OnSpin(long id, int direction) {
  SliderRow* row = std::ranges::find(m_Sliders, id, &SliderRow::stepper);
  if (row == std::end(m_Sliders)) return;
  row->slider.Step(direction);
  OnCommand(row->slider.GetId());
}

bool Controls::OnCommand(long id) {
  Settings& settings = GetSettings();
  switch (id) {
    case 'mTol':
      settings.SetCurrentTool(int(m_Holder.GetCurSel()));
      break;
    case 'mClt':
      ChooseKind(ToolKind(m_Kind.GetCurSel()));
      break;
    case 'mMat':
      ChooseMaterial(*GetMaterials()[m_Material.GetCurSel()]);
      break;
    case 'mHol': {
      auto& blades = settings.GetBladePresetsInUse();
      const int place = GetBladePlaces()[m_Blade.GetCurSel()];
      ChooseBlade(place == blades.GetBuiltInCount() ? blades.GetCustomEntry(GetTool().m_nKind)
                                                    : *blades.GetPresetAt(place));
      break;
    }
    case 'mAut':
      // All lines is the last entry in both versions of the list, place 2 of 3 or 1 of 2, while
      // place 0 means the prompt for cutting tools alone.
      GetTool().m_bForceCutDraw = m_Lines.GetCurSel() == m_Lines.GetCount() - 1;
      GetTool().m_bBladePrompt = GetTool().m_nKind == kCutTool && m_Lines.GetCurSel() == 0;
      break;
    case 'cPpx':
      settings.m_bPenJobs = m_PenJobs.GetCheck();
      break;
    case 'bAdd':
      AddMaterial();
      break;
    case 'bRem':
      RemoveMaterial();
      break;
    case 'bAdH':
      AddBlade();
      break;
    case 'bRmH':
      RemoveBlade();
      break;
    default:
      for (const Value& value : GetValues())
        if (value.id == id) OnValueChosen(value);
  }
  // The event comes after the update, so a listener finds the tool and the controls in agreement.
  UpdateControls();
  m_EventUsed.Fire(id);
  return true;
}

// The user's presets

void Controls::SavePresets() {
  GetSettings().FollowUserPresets();
  // The pane may work on a copy of the user's cutter.
  for (JOV_VektCutter* cutter : GetUserCutters().GetCutters())
    cutter->GetSettings().FollowUserPresets();
  // Nothing is written, and nothing said, for a cutter that isn't loaded or without a folder. A
  // failed write is reported, but the changed presets aren't taken back.
  if (m_Cutter.IsLoaded() && !GetCutterFolders().presets.IsEmpty() &&
      !GetSettings().SavePresets(GetCutterFolders().presets))
    JOV_MessageBox(this, kProgram, kPresetsNotSaved);
}

bool Controls::AddMaterialPresetByValues(const JOV_String& name, int64_t speed, int64_t pressure,
                                         bool bAddAnyway) {
  auto& materials = GetSettings().GetMaterialPresetsInUse();
  if (!bAddAnyway && materials.FindUserByName(name)) return false;
  Material preset(name, speed, pressure, kCutTool);
  preset.m_bLocked = false;
  ChooseMaterial(materials.AddUserPreset(preset));
  SavePresets();
  UpdateControls();
  return true;
}

void Controls::AddMaterial() {
  Settings& settings = GetSettings();
  const Tool& tool = GetTool();
  const Material& chosen = settings.GetMaterialPreset(tool);
  Material preset;
  preset.m_sName = chosen.m_bCustom ? JOV_String() : chosen.m_sName;
  preset.m_nKind = tool.m_nKind;
  preset.m_bLocked = false;
  for (const Value& value : GetValues())
    if (IsShown(value)) preset.m_nFlags |= value.flag;
  // IsShown goes by the capability for the list, so lengths that are typed have to be flagged
  // separately.
  if (tool.m_nKind == kCutTool && settings.Has(CAP_BLADE_OFFSET_VALUE))
    preset.m_nFlags |= Material::kBladeOffset;
  if (tool.m_nKind == kCutTool && settings.Has(CAP_OVERCUT_VALUE))
    preset.m_nFlags |= Material::kOvercut;
  tool.StoreToMaterialPreset(preset, true);
  const Blade& blade = settings.GetBladePreset(tool);
  if (settings.Has(CAP_TOOL_HOLDER) &&
      &blade != &settings.GetBladePresetsInUse().GetCustomEntry(tool.m_nKind))
    preset.SetHolder(blade.m_sName, blade.m_bLocked);

  JOV_VektCutAddPreset4Dialog dialog(m_Workspace, m_Cutter, preset);
  if (dialog.Run(this) != 'ok  ') return;
  ChooseMaterial(dialog.GetAdded());
  SavePresets();
}

void Controls::AddBlade() {
  Settings& settings = GetSettings();
  Blade blade = settings.GetBladePresetsInUse().GetCustomEntry(GetTool().m_nKind);
  GetTool().StoreToBladePreset(blade);
  const Blade& chosen = GetBlade();
  blade.m_sName = chosen.m_sName == blade.m_sName ? JOV_String() : chosen.m_sName;
  blade.m_bLocked = false;
  JOV_VektCutAddBladePreset4Dialog dialog(settings, blade);
  if (dialog.Run(this) != 'ok  ') return;
  // With a fixed kind, a new blade of the other kind is saved but not chosen, as choosing it would
  // change the tool's kind.
  if (!(m_nOptions & kFixedKind) || dialog.GetAdded().m_nKind == GetTool().m_nKind)
    ChooseBlade(dialog.GetAdded());
  SavePresets();
}

bool Controls::ConfirmRemoving(const JOV_String& name) {
  return Ask(this, kRemoveTitle, kRemoveQuestion, name.GetString());
}

void Controls::RemoveMaterial() {
  const Material& preset = GetSettings().GetMaterialPreset(GetTool());
  // If the user or RemoveUserPreset declines, nothing is saved. After a removal, the reference to
  // the preset must not be used any more.
  if (!ConfirmRemoving(preset.m_sName) ||
      !GetSettings().GetMaterialPresetsInUse().RemoveUserPreset(&preset))
    return;
  SavePresets();
}

void Controls::RemoveBlade() {
  const Blade& blade = GetSettings().GetBladePreset(GetTool());
  if (!ConfirmRemoving(blade.m_sName) ||
      !GetSettings().GetBladePresetsInUse().RemoveUserPreset(&blade))
    return;
  // The tool keeps the values of the removed blade; this looks for another blade with them or
  // turns to the custom entry where user blades are listed.
  OnBladeValueChanged(Material::kBladeOffset);
  SavePresets();
}
