#include "cutting/ui/run/cut_ui.h"

#include "cutting/connection/peer_protocol.h"
#include "cutting/ui/machine/settings_dialog.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/job_loop.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/run/progress_dialog.h"
#include "cutting/ui/tools/test_cut_dialog.h"
#include "cutting/ui/window/cut_dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kProgram = 10000,
  kNoDriver = 111010,
  kCutterTitle = 111037,
  kNotOffered = 111040,
  kMovingMat = 111041,
};

// What a run does next, besides the codes of its windows.
constexpr long kCutWindow = 'wCut', kCutToMarks = 'wMrk', kTraceToMarks = 'wLzr',
               kNextSheet = 'wNxt', kEnd = 'not!';

void ShowSettings(CutSession& session) {
  if (JOV_VektCutterSettingsDialog(session).Run(session.workspace.GetOwner()) == 'ok  ')
    session.RenewDevice(session.workspace.GetOwner());
}

long ShowMachineWindow(CutSession& session, long code) {
  JOV_Dialog* owner = session.workspace.GetOwner();
  const MachineWindow* window = FindMachineWindow(code, session.cutter);
  if (!window) {
    JOV_MessageBox(owner, kProgram, kNotOffered);
    return kEnd;
  }
  session.GetDevice().SetCutter(session.cutter);
  return window->show(session, owner);
}

class CutRun {
 public:
  explicit CutRun(CutSession& session)
      : m_Session(session), m_pOwner(session.workspace.GetOwner()) {
    session.GetSettings().m_nPagesDone = 1;
  }

  /// Answers the next step.
  long Do(long step) {
    switch (step) {
      case kCutWindow:
        return ShowCutWindow();
      case 'ok  ':
        return Cut({}, kCutWindow, kEnd);
      case 'bSav':
        return Cut({.bToFile = true}, kCutWindow, kEnd);
      case 'bLzr': {
        // Once the place has been seen, the user wants to cut there.
        const bool bPlacedByHead = m_Session.GetSettings().m_nCutMode != CutMode::kWysiwyg;
        return Cut({.bLaser = true}, kCutWindow, bPlacedByHead ? kCutWindow : kEnd);
      }
      case 'bPct':
        return AlignSheet();
      case kTraceToMarks:
        return Cut({.bLaser = true, .bToMarks = true}, 'bPct', 'bPct');
      case kCutToMarks:
        return Cut({.bToMarks = true}, 'bPct', kNextSheet);
      case kNextSheet: {
        // Some drivers have cut all sheets in one job.
        JOV_VektCutterSettings& settings = m_Session.GetSettings();
        if (!settings.Has2(CAP2_PAGE_COUNT) || settings.m_nPagesDone >= settings.m_nPageCount)
          return kEnd;
        ++settings.m_nPagesDone;
        if (std::exchange(m_Session.bSent, false)) ReportSent(m_Session.workspace);
        return 'bPct';
      }
      case 'bSet':
        ShowSettings(m_Session);
        return kCutWindow;
      case 'bTct':
        JOV_VektCutterTestCutDialog(m_Session).Run(m_pOwner);
        return kCutWindow;
      case MachineWindow::kCalibrate:
      case MachineWindow::kSetOrigin:
      case MachineWindow::kReplaceTool:
        ShowMachineWindow(m_Session, step);
        return kCutWindow;
      default:
        return kEnd;
    }
  }

 private:
  /// It is the same window each time, at its place and on its tab.
  long ShowCutWindow() {
    if (!m_pWindow) m_pWindow = std::make_unique<JOV_VektCutSettings2Dialog>(m_Session);
    m_Session.GetSettings().m_nPagesDone = 1;
    return m_pWindow->Run(m_pOwner);
  }

  long AlignSheet() {
    const long back = m_pWindow ? kCutWindow : kEnd;
    m_Session.correction = {};
    m_Session.bToMarks = true;
    if (!m_Session.BuildAndCheckJobs(m_pOwner) || !m_Session.ConfirmShortfall(m_pOwner))
      return back;
    const long answer = ShowMachineWindow(m_Session, MachineWindow::kPrintAndCut);
    if (answer == 'ok  ') return kCutToMarks;
    if (answer == 'bLzr') return kTraceToMarks;
    if (answer != MachineWindow::kCalibrate) return back;
    ShowMachineWindow(m_Session, answer);
    return 'bPct';
  }

  long Cut(const JobLoopOptions& options, long back, long next) {
    const JobLoopEnd end = RunJobs(m_Session, options);
    if (end == JobLoopEnd::kBack) m_Session.GetSettings().m_nPagesDone = 1;  // it begins anew
    return end == JobLoopEnd::kDone ? next : end == JobLoopEnd::kBack ? back : kEnd;
  }

  CutSession& m_Session;
  JOV_Dialog* const m_pOwner;
  std::unique_ptr<JOV_VektCutSettings2Dialog> m_pWindow;
};

}  // namespace

bool JOV_VektCutUI::Run(JOV_VektCutter& cutter, const std::function<void(CutSession&)>& steps) {
  if (m_bRunning || !m_Workspace.GetCurrentData()) return false;
  m_bRunning = true;
  bool bRan = false;
  if (CutSession session(m_Workspace, cutter); (bRan = session.HasDevice()))
    steps(session);
  else
    JOV_MessageBox(m_Workspace.GetOwner(), kProgram, kNoDriver);
  if (bRan) m_Workspace.GetSettings().SaveAll();  // with the cutters
  m_bRunning = false;
  m_Workspace.Notify(Workspace::kCutter);
  return bRan;
}

bool JOV_VektCutUI::Cut(JOV_VektCutter& cutter, unsigned flags) {
  if (flags & kSettings) return Run(cutter, ShowSettings);
  bool bSent = false;
  const bool bRan = Run(cutter, [&](CutSession& session) {
    session.bByHolderOnly = flags & kAtOnce;
    long step = flags & kAtOnce ? 'ok  ' : kCutWindow;
    if (flags & kLaser) step = 'bLzr';
    if (flags & kPrintAndCut) {
      const bool bFindsMarks = session.GetSettings().GetPrintCutKind() == PrintCutKind::kBySensor;
      step = flags & kAtOnce && bFindsMarks ? kCutToMarks : 'bPct';
    }
    for (CutRun run(session); step != kEnd;) step = run.Do(step);
    bSent = session.bSent;
  });
  if (bSent) TellSent();
  return bRan;
}

void JOV_VektCutUI::TellSent() {
  if (std::exchange(m_bTelling, true)) return;
  ReportSent(m_Workspace);
  m_bTelling = false;
}

bool JOV_VektCutUI::ShowMachineWindow(JOV_VektCutter& cutter, long code) {
  return Run(cutter, [code](CutSession& session) { ::ShowMachineWindow(session, code); });
}

bool JOV_VektCutUI::MoveMat(JOV_VektCutter& cutter, MatMove move) {
  return Run(cutter, [move](CutSession& session) {
    const CutLayout mat = CutLayout::Of(session.document);
    const auto work = [&](JOV_VektDevice& device, JOV_VektProgress& progress) {
      if (!device.BeginJob(mat, &progress)) return false;
      progress.SetStatusId(kMovingMat);
      const bool bMoved = move == MatMove::kLoad     ? device.LoadMat()
                          : move == MatMove::kUnload ? device.UnloadMat()
                                                     : device.ToggleMat();
      return device.Close() && bMoved;
    };
    JOV_Dialog* owner = session.workspace.GetOwner();
    if (!session.RunOnMachine(owner, work, kCutterTitle)) session.ReportError(owner);
  });
}

void JOV_VektCutUI::StartCut(const JOV_VektCutter& cutter,
                             const JOV_VektLocalNetworkCommand_CutJob& job,
                             const std::function<bool(std::string_view refusal)>& reply) {
  const auto device = m_bRunning ? nullptr : CreateDevice(m_Workspace, cutter);
  if (!device) return void(reply(m_bRunning ? peer::kBusy : peer::kUnknownCutter));
  m_bRunning = true;
  bool bTaken = false, bSent = false;
  const auto onOpen = [&] { return bTaken = reply({}); };
  JOV_VektProgressDialog progress(m_Workspace.GetOwner());
  progress.bOnlyByButton = true;  // somebody may be typing here when it comes up
  progress.Run([&] { bSent = device->StartJob(job, &progress, onOpen); });
  // Of what comes before that, the sender tells his user.
  if (!bTaken)
    reply(peer::kNotOpened);
  else if (!bSent)
    ReportFailedJob(m_Workspace, *device);
  m_bRunning = false;
  if (bSent) TellSent();
}
