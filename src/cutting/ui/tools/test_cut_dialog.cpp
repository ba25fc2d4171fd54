/*
 * Runs a modal window in which a figure is cut with the session's own settings, edited in place;
 * Run keeps a copy of them and puts it back unless the window closes with OK.
 */
#include "cutting/ui/tools/test_cut_dialog.h"

#include "cutting/ui/run/cut_session.h"

JOV_VektCutterTestCutDialog::JOV_VektCutterTestCutDialog(CutSession& session)
    : m_Session(session), m_Tool(session.workspace, session.cutter) {}

long JOV_VektCutterTestCutDialog::Run(JOV_Dialog* owner) {
  const JOV_VektCutterSettings before = m_Session.GetSettings();
  const long result = DoModal("JOVNS_VektCutterTestCutWindowController", owner);
  if (result == 'ok  ') return result;
  m_Session.GetSettings() = before;
  m_Session.GetSettings().FollowUserPresets();  // those replaced or removed here stay so
  return result;
}

void JOV_VektCutterTestCutDialog::InitControls() { m_Tool.CreateChild(m_Tool.kForm, this, 'vTol'); }

bool JOV_VektCutterTestCutDialog::OnCommand(long id) {
  if (id != 'bCut') return false;
  // Both captures are made when the button is pressed, so the job has the tool as it was then.
  const auto cut = [tool = m_Tool.GetTool(), mat = CutLayout::Of(m_Session.document)](
                       JOV_VektDevice& device, JOV_VektProgress& progress) {
    return device.TestCut(tool, mat, &progress);
  };
  if (!m_Session.RunOnMachine(this, cut)) m_Session.ReportError(this);
  return true;
}
