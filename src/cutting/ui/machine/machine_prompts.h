#pragma once

#include "cutting/settings/cutter_settings.h"
#include "ui/controls/drop_list.h"
#include "ui/dialog.h"
#include "ui/drawn_control.h"

// Small windows before and after a job.

/// Shows how the blade goes into the machine. 'ok  ' when it is in.
class JOV_VektInsertBladeDialog : public JOV_Dialog {
 public:
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektInsertBladeWindowController", owner); }

 private:
  struct Picture : JOV_DrawnControl {
    using JOV_DrawnControl::JOV_DrawnControl;
    void Render(JOV_GfxContext2d& context) override;
  } m_Picture{this, 'uImg'};
};

/// 'bRep' to cut the same job again.
class JOV_VektCutRepeatDialog : public JOV_Dialog {
 public:
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutRepeatWindowController", owner); }

 private:
  bool OnCommand(long id) override;
};

/// The modes of a machine with a paper tray, by themselves. 'ok  ' has stored them.
class JOV_VektEcraftPaperModeDialog : public JOV_Dialog {
 public:
  explicit JOV_VektEcraftPaperModeDialog(JOV_VektCutterSettings& settings) : m_Settings(settings) {}
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektEcraftPaperModeWindowController", owner);
  }

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_VektCutterSettings& m_Settings;
  JOV_ControlDropList m_Mode{this, 'mCdm'};
  JOV_ControlDropList m_Paper{this, 'mPap'};
  JOV_ControlDropList m_Passes{this, 'mMul'};
};
