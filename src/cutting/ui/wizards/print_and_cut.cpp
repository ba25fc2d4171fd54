/*
 * Leads the user through aligning a printed sheet with the machine. Run lays out the marks, has
 * the derived class build the steps for them and then hands over to the base's window, with the
 * marks shown on the mat for that time. Printing from the window or dropping a lost photo changes
 * the marks, so both go through PrepareSteps again. A derived class ends with FinishWith, which
 * checks the jobs before it stores the correction for the cut.
 */
#include "cutting/ui/wizards/print_and_cut.h"

#include "cutting/models/page_marks.h"
#include "cutting/ui/form_rows.h"
#include "cutting/ui/printing/print_commands.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/job_loop.h"
#include "cutting/ui/run/machine_windows.h"
#include "document/pages/page.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kTitle = 118001,
  kChangedSincePrint = 132407,
  kPhotoElsewhere = 138301,
  kCutPhotographed = 138302,
  kNewMarks = 138303,
};

}  // namespace

PrintAndCutWizard::PrintAndCutWizard(CutSession& session)
    : JOV_VektHpglControllerDialogBase(session, kTitle),
      m_Tool(session.workspace, session.cutter) {}

// May run several times for one wizard. MakeSteps must therefore fill m_vSteps afresh, with at
// least one step; if it left the old ones, "_photo" would be added to the first page's name twice.
bool PrintAndCutWizard::PrepareSteps(JOV_Dialog* owner) {
  if (!LayOutMarks(m_Session, owner)) return false;
  MakeSteps();
  if (m_Session.cutter.GetRegMarks()->AreFromPhoto()) m_vSteps[0].page += "_photo";
  return true;
}

bool PrintAndCutWizard::ConfirmPhoto(JOV_Dialog* owner) {
  JOV_VektRegistrationArea& area = m_Session.page.GetRegistration();
  // There is nothing to ask when the marks don't come from a photo, when none is recorded, or when
  // it is still found on the page.
  if (!m_Session.cutter.GetRegMarks()->AreFromPhoto() || area.photo.IsEmpty() ||
      m_Session.page.FindSheetPhoto())
    return true;
  using Options = JOV_MessageBoxOptions;
  Options question(owner, Options::kYesCancelNo | Options::kWarning);
  question.sAgree = JOV_String(kNewMarks);  // by Return no sheet is spoilt
  question.sDecline = JOV_String(kCutPhotographed);
  const long answer = question.ShowById(kTitle, kPhotoElsewhere);
  // 'No!!' goes on with the marks as photographed; any other answer but 'ok  ' makes Run give up
  // with 'not!'.
  if (answer != 'ok  ') return answer == 'No!!';
  UndoScope step(m_Session.workspace, kTitle);
  area = {};
  step.Commit();
  // The marks and steps at hand were made from the area that has just been cleared.
  return PrepareSteps(owner);
}

long PrintAndCutWizard::Run(JOV_Dialog* owner) {
  const bool bTalks = m_Session.GetSettings().GetPrintCutKind() == PrintCutKind::kByHand ||
                      m_Session.GetDevice().TellsMarks();
  // The order counts: the line is checked before anything is laid out, and ConfirmPhoto asks about
  // marks that PrepareSteps has laid out. When the device doesn't tell marks and nothing is done
  // by hand, the kind of connection isn't checked.
  if ((bTalks && !CheckLine(owner)) || !PrepareSteps(owner) || !ConfirmPhoto(owner)) return 'not!';
  m_Session.cutter.GetRegMarks()->SetShown(true);
  // The sheet is laid in as the mat shows it.
  bool& bOnMat = m_Session.workspace.GetSettings().m_bShowRegMarks;
  const bool bWereOnMat = std::exchange(bOnMat, true);
  m_Session.workspace.Notify(Workspace::kCutter | Workspace::kSettings);
  const long result = JOV_VektHpglControllerDialogBase::Run(owner);
  // The user's own setting comes back whatever the result was.
  bOnMat = bWereOnMat;
  m_Session.workspace.Notify(Workspace::kCutter | Workspace::kSettings);
  // The marks stay shown after every other result, 'bCal' included.
  if (result == 'not!') m_Session.cutter.GetRegMarks()->SetShown(false);
  return result;
}

void PrintAndCutWizard::InitControls() {
  // Must come first, since the base hides the views and buttons that are shown below.
  JOV_VektHpglControllerDialogBase::InitControls();
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  ShowView(*this, 'vCut', true);
  m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
  // Asks the steps whether one of them uses the pad, so they have to exist by now; Run has seen to
  // that.
  LeaveKeysToPad(m_Tool);
  m_checkForceSpeed.Show(settings.Has(CAP_SOFTWARE_SPEED_OPTION));
  m_checkForceSpeed.SetCheck(settings.m_bUseSoftwareSpeedForce);
  m_buttonPrint.Show(true);
  m_buttonCalibrate.Show(FindMachineWindow(MachineWindow::kCalibrate, m_Session.cutter));
}

void PrintAndCutWizard::OnStateChanged() {
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  const bool bMirrored =
      settings.Has(CAP_MIRROR) && (settings.m_bCutMirrorH || settings.m_bCutMirrorV);
  // A photographed sheet is printed already.
  ShowView(*this, 'sMir',
           bMirrored && GetStep() == 0 && !m_Session.cutter.GetRegMarks()->AreFromPhoto());
  m_buttonPrint.Enable(!IsBusy() && GetStep() == 0);
  m_buttonCalibrate.Enable(!IsBusy());
}

// Asks nothing for a photographed sheet, when no print is recorded, or when the recorded layout is
// like the present one. Otherwise the user's answer decides.
bool PrintAndCutWizard::ConfirmPrint() {
  const JOV_VektRegMarks& marks = *m_Session.cutter.GetRegMarks();
  const PrintedLayout& printed = m_Session.page.GetPrintedLayout();
  return marks.AreFromPhoto() || printed == PrintedLayout() ||
         printed.IsLike(GetPrintedLayout(m_Session.page, marks)) ||
         Ask(this, kTitle, kChangedSincePrint);
}

bool PrintAndCutWizard::OnCommand(long id) {
  // Returning here keeps the command from the base, which would go on to the next step.
  if (id == 'bNxt' && GetStep() == 0 && !IsBusy() && !ConfirmPrint()) return true;
  // The button's id becomes the result of Run, so the caller can tell this from 'ok  ' and 'not!'.
  if (id == 'bCal') Finish(id);
  if (id == 'bPrn') {
    PrintCurrentPage(m_Session.workspace, this, true);
    // The steps are replaced while the window is open. That fits the step shown, as the print
    // button is enabled on the first step alone.
    if (!PrepareSteps(this)) Finish('not!');
  }
  if (id == 'cFSp') {
    m_Session.GetSettings().m_bUseSoftwareSpeedForce = m_checkForceSpeed.GetCheck();
    m_Tool.UpdateControls();
  }
  return JOV_VektHpglControllerDialogBase::OnCommand(id);
}

void PrintAndCutWizard::FinishWith(const MarkCorrection& correction, long result) {
  // Both checks come before the correction is stored, so a user who stays in the window keeps the
  // session's former one.
  if (!m_Session.BuildAndCheckJobs(this) || !m_Session.ConfirmShortfall(this)) return;
  m_Session.correction = correction;
  Finish(result);
}
