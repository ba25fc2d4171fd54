/*
 * Runs two short modal dialogs and turns how they end into a plain result for the caller. The
 * first copies four checkboxes to and from the program's settings, the second maps the buttons of
 * a warning to an enum.
 */
#include "app/projects/small_dialogs.h"

#include "ui/controls/button.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"

namespace {

enum Texts : unsigned { kCalibrateText = 107054, kContinueText = 107055 };

class JOV_VektPreviewOptionsDialog : public JOV_Dialog {
  void UpdateControls() override {
    for (auto& [box, setting] : m_Options) box.SetCheck(setting);
  }
  bool UpdateData() override {
    for (auto& [box, setting] : m_Options) setting = box.GetCheck();
    return true;
  }

  // Has to stay above m_Options: members are built in the order of their declaration, and the four
  // rows bind references into these settings.
  JOV_VektAppSettings& m_Settings = JOV_VektAppSettings::Get();
  struct {
    JOV_ControlCheckBox box;
    bool& setting;
  } m_Options[4] = {{{this, 'cRgm'}, m_Settings.show_preview_reg_marks},
                    {{this, 'cPma'}, m_Settings.show_preview_print_margins},
                    {{this, 'cPco'}, m_Settings.show_preview_pen_colors},
                    {{this, 'cNod'}, m_Settings.show_preview_nodes}};
};

}  // namespace

bool EditPreviewOptions(JOV_Dialog* owner) {
  return JOV_VektPreviewOptionsDialog().DoModal("JOVNS_VektPreviewOptionsWindowController",
                                                owner) == 'ok  ';
}

OriginAnswer WarnMatOriginNotSet(JOV_Dialog* owner) {
  JOV_MessageBoxOptions warning(owner, JOV_MessageBoxOptions::kYesCancelNo);
  warning.sAgree = JOV_String(kCalibrateText);
  warning.sDecline = JOV_String(kContinueText);
  const long answer = warning.ShowById(107052, 107053);
  if (answer == 'ok  ') return OriginAnswer::kCalibrate;
  // An answer that is neither of the two buttons counts as kCancel.
  return answer == 'No!!' ? OriginAnswer::kContinue : OriginAnswer::kCancel;
}
