#pragma once

#include <deque>

#include "cutting/models/cutter.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

class Workspace;

/// The pane in which the user says how a tool works on a material, with the rows that the cutter
/// has.
///
///     JOV_VektCutter copy = cutter;  // where Cancel is to undo the edits
///     JOV_VektCutSettingsMaterialControls4 m_Tool{workspace, copy};
///     m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
///
/// It shows the tool in the cutter's current holder, and every edit goes there at once. A value
/// that leaves its preset makes the custom entry the tool's. Materials and blades that are added or
/// removed are so for all copies of the cutter, and are saved.
class JOV_VektCutSettingsMaterialControls4 : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_ToolViewController";
  /// A place for a pane of the owner's, between the sliders and the blade.
  static constexpr long kOptionsPlace = 'vOpt';
  using Tool = JOV_VektCutterSettingsToolData;

  enum Options : unsigned {
    kFixedKind = 0x1,  // whether the tool cuts or draws is the owner's to say
    kReadOnly = 0x2,
    kReplaceButton = 0x4,
    kPresetOnly = 0x8,  // only the preset is kept, so every edit makes it the custom one
    kFixedHolder = 0x10,
    kFixedBlade = 0x20,  // only a material brings another
    kFixedTool = kFixedKind | kFixedHolder,
  };
  JOV_VektCutSettingsMaterialControls4(Workspace& workspace, JOV_VektCutter& cutter,
                                       unsigned options = 0);

  /// Call it when the cutter's model or settings were changed elsewhere.
  void UpdateControls() override;
  Tool& GetTool() const { return GetSettings().GetToolData(GetSettings().GetCurrentTool()); }

  /// Keeps a speed and a pressure as a material of the user's, and chooses that. False, with
  /// nothing changed, for a name that is taken, unless it is to be added anyway.
  bool AddMaterialPresetByValues(const JOV_String& name, int64_t speed, int64_t pressure,
                                 bool bAddAnyway);

  /// With the id of the control that the user has used.
  JOT_Event<long> m_EventUsed;

 private:
  struct Value;
  struct SliderRow {
    JOV_ControlSlider slider;
    JOV_ControlStaticText text;
    long stepper;
  };

  static std::span<const Value> GetValues();
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void OnSpin(long id, int direction) override;

  JOV_VektCutterSettings& GetSettings() const { return m_Cutter.GetSettings(); }
  /// Where each line says whether it is drawn or cut, the tool doesn't.
  bool IsKindFixed() const {
    return (m_nOptions & kFixedKind) || GetSettings().DrawsAndCutsInOneJob();
  }
  bool IsShown(const Value& value) const;
  bool IsRowShown(const Value& value) const;
  void ShowValue(const Value& value);
  void ShowPresets();
  void ShowBlade();
  /// Those of a fixed kind, or all.
  std::vector<const JOV_VektCutMaterialPreset*> GetMaterials() const;
  std::vector<int> GetBladePlaces() const;
  /// The custom entry where the values are another blade's, as a material may have its own.
  const JOV_VektBladePreset& GetBlade() const;

  void OnValueChosen(const Value& value);
  void OnBladeValueChanged(JOV_VektCutMaterialPreset::Flags flag);
  void ChooseKind(ToolKind kind);
  void ChooseMaterial(const JOV_VektCutMaterialPreset& preset);
  void ChooseBlade(const JOV_VektBladePreset& blade);
  /// After the values with these flags were changed by hand.
  bool IsPresetLeft(uint64_t changed) const;
  void MakeCustom();
  void AddMaterial();
  void AddBlade();
  void RemoveMaterial();
  void RemoveBlade();
  bool ConfirmRemoving(const JOV_String& name);
  void SavePresets();

  Workspace& m_Workspace;
  JOV_VektCutter& m_Cutter;
  const unsigned m_nOptions;

  JOV_ControlDropList m_Holder{this, 'mTol'};
  JOV_ControlDropList m_Kind{this, 'mClt'};
  JOV_ControlDropList m_Lines{this, 'mAut'};
  JOV_ControlDropList m_Material{this, 'mMat'};
  JOV_ControlDropList m_Blade{this, 'mHol'};
  JOV_ControlCheckBox m_PenJobs{this, 'cPpx'};
  JOV_ControlEditBoxMeasure m_BladeOffset{this, 'eBof'};
  JOV_ControlEditBoxMeasure m_Overcut{this, 'eOvr'};
  JOV_ControlStaticText m_DepthLabel{this, 'sPd1'};
  SliderRow m_Sliders[4] = {{{this, 'slSp'}, {this, 'sSpd'}, 'aSpd'},
                            {{this, 'slUp'}, {this, 'sUpd'}, 'aUpd'},
                            {{this, 'slPr'}, {this, 'sPrs'}, 'aPrs'},
                            {{this, 'slPC'}, {this, 'sPrS'}, 'aPrS'}};
  std::deque<JOV_ControlDropList> m_Lists;
};
