#pragma once

#include <deque>

#include "cutting/models/cutter.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

class Workspace;

// Both name a preset and, with 'ok  ', put it among the user's of the cutter's current holder. One
// of the same name takes its values in place, so that whoever uses that one keeps it.

class JOV_VektCutAddPreset4Dialog : public JOV_Dialog {
 public:
  /// The preset has all values that are offered; the user says which of them it keeps.
  JOV_VektCutAddPreset4Dialog(Workspace& workspace, JOV_VektCutter& cutter,
                              JOV_VektCutMaterialPreset preset);
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutAddPresetWindowController", owner); }
  const JOV_VektCutMaterialPreset& GetAdded() const { return *m_pAdded; }

 private:
  struct Row {
    Row(JOV_Dialog* dialog, long id, uint64_t flags, JOV_String text);
    JOV_ControlCheckBox check;
    JOV_ControlStaticText value;
    uint64_t flags;
    JOV_String text;
  };

  void InitControls() override;
  bool UpdateData() override;

  Workspace& m_Workspace;
  JOV_VektCutterSettings& m_Settings;
  const JOV_VektCutMaterialPreset m_Offered;
  const JOV_VektCutMaterialPreset* m_pAdded = nullptr;
  JOV_ControlEditBox m_Name{this, 'eNam'};
  JOV_ControlStaticText m_Kind{this, 'sTyp'};
  std::deque<Row> m_Rows;
};

class JOV_VektCutAddBladePreset4Dialog : public JOV_Dialog {
 public:
  JOV_VektCutAddBladePreset4Dialog(JOV_VektCutterSettings& settings, JOV_VektBladePreset preset)
      : m_Settings(settings), m_Offered(std::move(preset)) {}
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektCutAddBladePresetWindowController", owner);
  }
  const JOV_VektBladePreset& GetAdded() const { return *m_pAdded; }

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  /// As it would be added: a pen has neither offset nor overcut.
  JOV_VektBladePreset GetPreset() const;

  JOV_VektCutterSettings& m_Settings;
  const JOV_VektBladePreset m_Offered;
  const JOV_VektBladePreset* m_pAdded = nullptr;
  JOV_ControlEditBox m_Name{this, 'eNam'};
  JOV_ControlDropList m_Kind{this, 'mTyp'};
  JOV_ControlStaticText m_BladeOffset{this, 'sBlo'};
  JOV_ControlStaticText m_Overcut{this, 'sOvr'};
};
