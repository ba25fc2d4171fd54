#pragma once

#include "ui/controls/button.h"
#include "ui/dialog.h"
#include "workspace/settings/app_settings.h"

/// Tells what a link to a folder of the library means, until the user doesn't want to hear it any
/// more: "JOVNS_VektShortcutWarningWindowController".
class JOV_VektShortcutWarningDialog : public JOV_Dialog {
 private:
  bool UpdateData() override {
    JOV_VektAppSettings::Get().shortcut_warn = !m_DontShow.GetCheck();
    return true;
  }

  JOV_ControlCheckBox m_DontShow{this, 'cDon'};
};
