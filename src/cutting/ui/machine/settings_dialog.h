#pragma once

#include "cutting/models/cutter.h"
#include "cutting/ui/machine/setting_lists.h"
#include "ui/controls/button.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

class CutSession;

/// What is set once for a machine: its scale, line, marks and offsets. It edits a copy, in which
/// only what the user touches changes; OK makes that the cutter's settings. Lengths are in the
/// project's units.
class JOV_VektCutterSettingsDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterSettingsDialog(CutSession& session);
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutterSettingsWindowController", owner); }

 private:
  struct Number;
  struct Slider {
    JOV_ControlSlider slider;
    JOV_ControlStaticText text;
    uint64_t group;
    int64_t JOV_VektCutterSettings::*value;
    ValueScale Profile::*scale;
  };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  bool Has(uint64_t groups) const { return m_Settings.GetProfile().deviceFlags & groups; }
  /// The numbers that this machine has, with their present values.
  std::vector<Number> GetNumbers();
  JOV_ControlEditBox& GetField(long id);

  CutSession& m_Session;
  JOV_VektCutterSettings m_Settings;
  long m_nScaleUnit;  // in which the size of an inch is shown, by its list

  SettingLists m_Lists;
  JOV_ControlDropList m_Units{this, 'mUni'};
  JOV_ControlEditBox m_Plain[4] = {{this, 'eRsx'}, {this, 'eRsy'}, {this, 'eSfh'}, {this, 'eMka'}};
  JOV_ControlEditBoxMeasure m_Lengths[11] = {{this, 'eMko'}, {this, 'eMks'}, {this, 'eMkt'},
                                             {this, 'eSgx'}, {this, 'eSgy'}, {this, 'eBlX'},
                                             {this, 'eBlY'}, {this, 'eTox'}, {this, 'eToy'},
                                             {this, 'eJg1'}, {this, 'eJg2'}};
  Slider m_Sliders[3] = {{{this, 'lScr'},
                          {this, 'sScr'},
                          DEVICE_SCORING_PRESSURE,
                          &JOV_VektCutterSettings::m_nScoringPressure,
                          &Profile::force},
                         {{this, 'lLzs'},
                          {this, 'sLzs'},
                          DEVICE_PREVIEW_SPEED,
                          &JOV_VektCutterSettings::m_nPreviewSpeed,
                          &Profile::speed},
                         {{this, 'lMVs'},
                          {this, 'sMVs'},
                          DEVICE_MOVE_SPEED,
                          &JOV_VektCutterSettings::m_nMoveSpeed,
                          &Profile::speed}};
  JOV_ControlCheckBox m_UseMoveSpeed{this, 'cMVs'};
  JOV_ControlCheckBox m_Simple{this, 'cSPs'};
  JOV_ControlCheckBox m_SegmentsX{this, 'cSgx'};
  JOV_ControlCheckBox m_SegmentsY{this, 'cSgy'};
};
