#include "cutting/ui/run/job_loop.h"

#include <set>

#include "cutting/models/page_marks.h"
#include "cutting/ui/machine/machine_prompts.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/window/job_dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kSaved = 1245,
  kCancelled = 3000,
  kCutTitle = 3005,
  kSent = 3081,
  kDontShowAgain = 111009,
  kUnwelded = 111028,
  kCutterTitle = 111037,
  kPrintAndCut = 118001,
  kNoRoomForMarks = 118002,
  kOffMaterial = 128200,
  kNoFlexCut = 130401,
  kNoScoring = 131220,
};

using Options = JOV_MessageBoxOptions;

/// A job's name as a part of a file's.
std::string MakeSafe(const JOV_String& name) {
  constexpr size_t kLongest = 100;
  std::string safe = JOV_String(name.Std().substr(0, kLongest)).CreateValidUtf8Copy();
  std::erase_if(safe, [](unsigned char c) {
    return c < ' ' || std::string_view("/\\:*?\"<>|").find(char(c)) != std::string_view::npos;
  });
  return safe;
}

class JobLoop {
 public:
  JobLoop(CutSession& session, const JobLoopOptions& options)
      : m_Session(session), m_Options(options), m_pOwner(session.workspace.GetOwner()) {}

  ~JobLoop() {
    JOV_VektDevice& device = m_Session.GetDevice();
    device.SetDumpPath(nullptr);
    device.SetLaserMode(false);
    device.SetPrintAndCut(false);
  }

  JobLoopEnd Run() {
    m_Session.bToMarks = m_Options.bToMarks || (m_Options.bToFile && m_Session.bSaveWithMarks);
    if (!m_Session.BuildAndCheckJobs(m_pOwner, m_Options.bToFile)) return JobLoopEnd::kStopped;
    if (!m_Options.bLaser && !m_Session.ConfirmShortfall(m_pOwner)) return JobLoopEnd::kBack;
    if (m_Session.jobs.CountUnwelded() > 0 && !m_Options.bLaser &&
        !Ask(m_pOwner, kCutTitle, kUnwelded))
      return JobLoopEnd::kBack;
    if (!m_Options.bLaser)
      for (const unsigned question : GetQuestions())
        if (!Ask(m_pOwner, kCutTitle, question)) return JobLoopEnd::kBack;
    if (m_Options.bLaser) m_Session.jobs.JoinJobs();

    JOV_VektDevice& device = m_Session.GetDevice();
    if (m_Session.bToMarks && !LayOutMarks(m_Session, m_pOwner)) return JobLoopEnd::kBack;
    device.SetPrintAndCut(m_Session.bToMarks);
    device.SetLaserMode(m_Options.bLaser);

    const std::vector<size_t> steps = m_Session.jobs.GetSteps();
    const std::vector<JOV_Path> files = GetJobFiles(m_Session, m_Session.savePath);
    for (size_t i = 0; i < steps.size(); ++i) {
      if (m_Options.bToFile) device.SetDumpPath(&files[i], false);
      const long answer = AskBefore(steps[i], steps.size());
      if (answer == 'bSkp') {
        if (!MakeOwedMove(MakeTask(steps[i]))) return ReportFailure();
        continue;
      }
      if (answer != 'bCut') {
        CutTask last = MakeTask(steps[i]);
        last.nJobCount = last.nJobNumber;
        // Another run may go on with a sheet that isn't finished.
        last.bCutsWait = last.bFeedPutOff = last.bSheetBegun;
        return MakeOwedMove(std::move(last)) ? JobLoopEnd::kStopped : ReportFailure();
      }
      if (const JobLoopEnd end = RunJob(steps[i], steps.size()); end != JobLoopEnd::kDone)
        return end;
    }
    if (m_Options.bToFile) ShowNotice(m_pOwner, kCutTitle, kSaved);
    return JobLoopEnd::kDone;
  }

 private:
  /// About lines that would be cut like any other.
  std::set<unsigned> GetQuestions() const {
    std::set<unsigned> questions;
    m_Session.GetDevice().SetCutter(m_Session.cutter);
    for (const size_t step : m_Session.jobs.GetSteps())
      for (const std::vector<CutOutline>& outlines : m_Session.MakeTask(step).vParts)
        for (const CutOutline& outline : outlines)
          if (m_Session.GetDevice().Lacks(outline.nAction))
            questions.insert(outline.nAction == CutAction::kScore ? kNoScoring : kNoFlexCut);
    return questions;
  }

  long AskBefore(size_t index, size_t steps) {
    if (m_Options.bToFile || m_Options.bLaser) return 'bCut';
    const JOV_VektCutJob& job = *m_Session.jobs.GetAt(index);
    const auto tools = m_Session.MakeTask(index).vTools;
    // A colour may have been given values of its own, which the Cut window doesn't show.
    const bool bOwnValues = std::ranges::any_of(tools, [this](const auto& tool) {
      return tool != m_Session.GetSettings().GetToolData(tool.m_nToolIndex);
    });
    if (steps > 1 || job.IsByMaterialPreset() || bOwnValues)
      return JOV_VektCutColorJobDialog4(m_Session, index).Run(m_pOwner);
    const bool bPrompt = std::ranges::any_of(
        tools, [](const auto& tool) { return tool.m_nKind == kCutTool && tool.m_bBladePrompt; });
    return !bPrompt || JOV_VektInsertBladeDialog().Run(m_pOwner) == 'ok  ' ? 'bCut' : 'bStp';
  }

  CutTask MakeTask(size_t index) const {
    CutTask task = m_Session.MakeTask(index);
    if (m_Options.bToMarks) task.layout.correction = m_Session.correction;
    return task;
  }

  bool Send(const CutTask& task) {
    const auto send = [&](JOV_VektDevice& device, JOV_VektProgress& progress) {
      return device.Open(task, &progress);
    };
    const bool bSent = m_Session.RunOnMachine(m_pOwner, send);
    const JOV_VektDevice& device = m_Session.GetDevice();
    // What was cancelled has used material too.
    if (bSent || WasCancelled()) device.StoreSettings(m_Session.GetSettings());
    if (!bSent) return false;
    m_bLastMoveOwed = !device.IsToFile() && device.PutsOffLastMove(task);
    return true;
  }

  /// What was left to a job that isn't cut: what comes next would start in the work.
  bool MakeOwedMove(CutTask task) {
    task.bSkipped = true;
    return !m_bLastMoveOwed || m_Session.GetDevice().PutsOffLastMove(task) || Send(task);
  }

  bool WasCancelled() const {
    const CutError error = m_Session.GetDevice().GetLastError();
    return error == CutError::kCancelled || error == CutError::kCancelledWithToolDown;
  }

  JobLoopEnd ReportFailure() const {
    ReportFailedJob(m_Session.workspace, m_Session.GetDevice());
    return WasCancelled() ? JobLoopEnd::kStopped : JobLoopEnd::kBack;
  }

  /// Another computer's cutter may still be at work on the job before. Nothing of this one is
  /// there.
  bool AskToTryAgain(const ConnectionFault& refusal) const {
    return Options(m_pOwner, Options::kRetryCancel)
               .Show(JOV_String(kCutTitle), "%s", refusal.GetText().GetString()) == 'ok  ';
  }

  JobLoopEnd RunJob(size_t index, size_t steps) {
    JOV_VektDevice& device = m_Session.GetDevice();
    const CutTask task = MakeTask(index);
    if (!m_Options.bLaser) m_Session.KeepTiles();
    if (!m_Options.bToFile && !m_Options.bLaser)
      for (const auto& tool : task.vTools) m_Session.inHolders[tool.m_nToolIndex] = tool.m_nKind;
    for (;;) {
      if (!Send(task)) {
        const ConnectionFault& fault = device.GetConnectionFault();
        if (fault.nKind == ConnectionFault::kRefused) {
          if (AskToTryAgain(fault)) continue;
          return JobLoopEnd::kBack;
        }
        const long answer = device.GetLastError() == CutError::kNoMat ? AskForMat(m_pOwner) : 0;
        if (answer == 'No!!') return LoadMat(task.layout);
        if (answer == 0) return ReportFailure();
        if (answer == 'not!') ShowNotice(m_pOwner, kCutTitle, kCancelled);
        if (answer != 'ok  ') return JobLoopEnd::kStopped;
        device.SetMatLoaded(true);
        continue;
      }
      if (m_Options.bToFile || m_Options.bLaser) break;
      const Profile& profile = m_Session.cutter.GetProfile();
      if (steps == 1 && m_Options.bToMarks && profile.offersRepeat) {
        // Another sheet lies otherwise, and has to be aligned.
        if (JOV_VektCutRepeatDialog().Run(m_pOwner) == 'bRep') return JobLoopEnd::kBack;
      } else if (steps == 1 || !profile.placedByPad) {
        m_Session.bSent = index == m_Session.jobs.GetSteps().back();
        if (!m_Session.bSent) ReportSent(m_Session.workspace);
      }
      break;
    }
    return JobLoopEnd::kDone;
  }

  JobLoopEnd LoadMat(const CutLayout& mat) {
    const auto load = [&](JOV_VektDevice& device, JOV_VektProgress& progress) {
      return device.BeginJob(mat, &progress) && device.LoadMat() && device.Close();
    };
    if (!m_Session.RunOnMachine(m_pOwner, load, kCutterTitle)) m_Session.ReportError(m_pOwner);
    return JobLoopEnd::kBack;
  }

  CutSession& m_Session;
  const JobLoopOptions m_Options;
  JOV_Dialog* const m_pOwner;
  bool m_bLastMoveOwed = false;
};

}  // namespace

JobLoopEnd RunJobs(CutSession& session, const JobLoopOptions& options) {
  return JobLoop(session, options).Run();
}

std::vector<JOV_Path> GetJobFiles(const CutSession& session, const JOV_Path& path) {
  const std::vector<size_t> steps = session.jobs.GetSteps();
  std::vector<JOV_Path> files(steps.size(), path);
  for (size_t i = 0; steps.size() > 1 && i < steps.size(); ++i)
    files[i].SetFileName(
        path.GetFileName(JOV_Path::kWithoutExtension) + "_J" + std::to_string(steps[i] + 1) +
        MakeSafe(session.jobs.GetJobs()[steps[i]].m_sName) + path.GetExtension(JOV_Path::kWithDot));
  return files;
}

bool LayOutMarks(CutSession& session, JOV_Dialog* owner) {
  JOV_VektRegMarks& marks = *session.cutter.GetRegMarks();
  if (marks.CreateMarks(GetMarkSheet(session.page, session.cutter))) return true;
  const JOV_VektRegMarks::LayoutError error = marks.GetLayoutError();
  const bool bOff = error != JOV_VektRegMarks::kNoRoom && error != JOV_VektRegMarks::kNoDesign;
  JOV_MessageBox(owner, kPrintAndCut, bOff ? kOffMaterial : kNoRoomForMarks);
  return false;
}

void ReportSent(Workspace& workspace) {
  bool& bShow = workspace.GetSettings().show_cut_data_sent_window;
  if (!bShow) return;
  Options notice(workspace.GetOwner(), Options::kOk | Options::kNotice);
  notice.sCheck = JOV_String(kDontShowAgain);
  notice.ShowById(kCutTitle, kSent);
  bShow = !notice.bChecked;
}

void ReportFailedJob(Workspace& workspace, const JOV_VektDevice& device) {
  JOV_Dialog* owner = workspace.GetOwner();
  if (device.GetLastError() != CutError::kCancelled) return ReportDeviceError(device, owner);
  ShowNotice(owner, kCutTitle, kCancelled);
}
