#pragma once

#include "cutting/ui/tools/tool_controls.h"
#include "cutting/ui/wizards/wizard.h"

/// What the two ways of aligning a printed sheet share: printing, the marks' layout and the tool's
/// values. With 'ok  ' the connection may stay open for the cut.
class PrintAndCutWizard : public JOV_VektHpglControllerDialogBase {
 public:
  /// Tells the user, and shows no window, when the page leaves no room for marks or the
  /// connection won't do.
  long Run(JOV_Dialog* owner);

 protected:
  explicit PrintAndCutWizard(CutSession& session);

  /// Whenever the marks have been laid out: at first, and for the paper that was printed on. The
  /// first step's page has a twin whose name ends in "_photo", for a sheet that needs no printing.
  virtual void MakeSteps() = 0;
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnStateChanged() override;
  /// The user stays when the tool's values leave nothing to cut, or less than is wanted.
  void FinishWith(const MarkCorrection& correction, long result = 'ok  ');

 private:
  bool PrepareSteps(JOV_Dialog* owner);
  /// Asks when the photo that the marks come from has been moved or deleted. The user may want new
  /// marks then.
  bool ConfirmPhoto(JOV_Dialog* owner);
  /// Asks when the marks don't lie as they were printed.
  bool ConfirmPrint();

  JOV_VektCutSettingsMaterialControls4 m_Tool;
  JOV_ControlCheckBox m_checkForceSpeed{this, 'cFSp'};
  JOV_ControlButton m_buttonPrint{this, 'bPrn'};
  JOV_ControlButton m_buttonCalibrate{this, 'bCal'};
};
