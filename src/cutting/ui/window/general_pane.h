#pragma once

#include "cutting/ui/machine/connection_pane.h"
#include "cutting/ui/machine/setting_lists.h"
#include "cutting/ui/tools/tool_controls.h"
#include "cutting/ui/window/cut_pane.h"
#include "cutting/ui/window/placement_pad.h"

/// The cut window's first tab: machine, connection, material and placement.
class JOV_VektCutSettings2Pane_General4 : public CutPane {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_GeneralViewController";

  explicit JOV_VektCutSettings2Pane_General4(CutSession& session);

  void UpdateControls() override;
  PlacementPad& GetPad() { return m_Pad; }
  bool HasPad() const;

  /// The user wants another window: 'bSet', 'bCal' or 'bTlr'.
  JOT_Event<long> m_EventLeave;
  /// As m_EventChanged, but a slider may still be on its way, or an arrow be clicked again.
  JOT_Event<CutPane*> m_EventSliding;

 private:
  /// The switches that stand between the tool's rows.
  struct Switches : JOV_Dialog {
    static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_JobOptionsViewController";
    bool OnCommand(long id) override { return pOwner->OnCommand(id); }
    JOV_Dialog* pOwner = nullptr;
  };
  struct Check {
    JOV_ControlCheckBox box;
    bool JOV_VektCutterSettings::*value;
    bool (*shown)(const JOV_VektCutterSettings&);
  };

  void InitControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void OnToolUsed(long id);
  void OnConnectionUsed(long id);

  ConnectionPane m_Connection;
  JOV_VektCutSettingsMaterialControls4 m_Tool;
  Switches m_Switches;
  PlacementPad m_Pad;
  SettingLists m_Lists;
  Check m_Checks[6];
  JOV_ControlStaticText m_Company{this, 'xCut'};
  JOV_ControlDropList m_Model{this, 'mMod'};
  JOV_ControlEditBoxMeasure m_Advance{this, 'eAft'};
  JOV_ControlEditBoxMeasure m_Diameter{this, 'eDia'};
  JOV_ControlEditBox m_Pages{this, 'ePag'};
};
