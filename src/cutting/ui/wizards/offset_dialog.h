#pragma once

#include "cutting/settings/cutter_settings.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/web_browser.h"
#include "ui/dialog.h"

class CutSession;

/// The offset of the pointer or the sensor from the blade, typed. Only 'ok  ' has stored it.
class JOV_VektHpglCalibrateEditDialog : public JOV_Dialog {
 public:
  explicit JOV_VektHpglCalibrateEditDialog(CutSession& session);
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektHpglCalibrateEditWindowController", owner);
  }

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;

  JOV_ControlEditBox& GetField(bool bMachineY);
  /// An empty field keeps its value.
  void ReadFields();

  CutSession& m_Session;
  const Calibration m_Calibration;
  JOV_Point<int64_t> m_Offset;  // machine units
  JOV_VektCutterSettings::Unit m_nUnit = JOV_VektCutterSettings::Unit::kInches;

  JOV_WebBrowserControl m_webHelp{this, 'uHlp'};
  JOV_ControlDropList m_listUnits{this, 'mUni'};
  JOV_ControlStaticText m_labelX{this, 'lOfx'};
  JOV_ControlStaticText m_labelY{this, 'lOfy'};
  JOV_ControlEditBox m_editOffsetX{this, 'eOfx'};
  JOV_ControlEditBox m_editOffsetY{this, 'eOfy'};
};
