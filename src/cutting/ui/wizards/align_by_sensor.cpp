// Print and cut for machines that find the marks themselves.

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/print_and_cut.h"
#include "platform/main_queue.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned { kPleaseCheck = 10001, kUnlikely = 118006 };

const std::string kFolder = "hpgl/PrintCutAuto/";
constexpr int kOriginAtBottomLeft = 2;

/// Open while the machine searches. Few machines say when they are done, so the user does: 'ok  '.
class JOV_VektProgressScanMarksDialog : public JOV_Dialog {
 public:
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektProgressScanMarksWindowController", owner);
  }

 private:
  bool OnCommand(long id) override {
    EndModal(id == 'bDon' ? 'ok  ' : 'not!');
    return true;
  }
};

bool HasMeasured(const JOV_VektRegMarks& marks) {
  return std::ranges::any_of(marks.GetMeasuredMarks(), [](auto& mark) { return mark.has_value(); });
}

class JOV_VektHpglAutoPrint2CutDialog : public PrintAndCutWizard {
 public:
  explicit JOV_VektHpglAutoPrint2CutDialog(CutSession& session)
      : PrintAndCutWizard(session), m_nReading(ChooseReading(session)) {
    m_bKeepAlive = session.cutter.GetProfile().antiTimeout;
    m_bCanGoBack = m_nReading != Reading::kWithinJob;
  }

 private:
  enum class Reading {
    kWithinJob,  // the driver sees to everything
    kFromHead,   // the same, once the user has put the head over the first mark
    kBeforeJob,  // the machine searches while this window is open, and may tell what it found
  };

  static Reading ChooseReading(CutSession& session) {
    const MarkStyleRow& style = session.cutter.GetRegMarks()->GetStyleRow();
    if (style.readWithinJob || session.GetDevice().GetJogging() == Device::Jogging::kNone)
      return Reading::kWithinJob;
    return session.cutter.GetProfile().readRegMarksOnOpen || style.method == MarkMethod::kOffsetOnly
               ? Reading::kFromHead
               : Reading::kBeforeJob;
  }

  void MakeSteps() override {
    const auto cut = [this](Position) { FinishWith(m_Correction); };
    if (m_nReading == Reading::kWithinJob) {
      m_vSteps = {{.page = kFolder + "intro_job", .next = kCut, .confirm = cut}};
      return;
    }
    const bool bLeft = m_Session.cutter.GetOriginConvention() == kOriginAtBottomLeft;
    m_vSteps = {{kFolder + "intro"},
                {.page = kFolder + (bLeft ? "scan_bl" : "scan"),
                 .pad = Pad::kCut,
                 .next = kCut,
                 .enter = [this](Device& device) { return OpenAtFirstMark(device); },
                 .confirm = cut}};
    if (m_nReading == Reading::kFromHead) return;
    m_vSteps[1].pad = Pad::kOk;
    m_vSteps[1].next = kScan;
    m_vSteps[1].confirm = [this](Position head) {
      m_Session.firstMark = head;
      Scan();
    };
    m_vSteps.push_back({.page = kFolder + "done", .next = kCut, .confirm = cut});
  }

  void InitControls() override {
    PrintAndCutWizard::InitControls();
    // A machine that feeds sheet after sheet goes on by itself.
    if (IsFurtherSheet() && m_vSteps.size() > 1) GoTo(1, [this] { OnNext(); });
  }

  bool IsFurtherSheet() const { return m_Session.GetSettings().m_nPagesDone > 1; }

  bool OpenAtFirstMark(Device& device) {
    if (!OpenJob(device)) return false;
    if (IsFurtherSheet()) device.MoveTo(m_Session.firstMark);
    return true;
  }

  void Scan() {
    const bool bAgain = m_Marks.has_value();
    m_Marks = *m_Session.cutter.GetRegMarks();
    const auto wait = std::make_shared<JOV_VektProgressScanMarksDialog>();
    const auto bOver = std::make_shared<std::atomic<bool>>();
    Do([this, bAgain, bOver, weak = std::weak_ptr(wait)](Device& device) {
      // On a new connection no late answer to the last search can be taken for this one's.
      if (bAgain) CloseJob(device, 0);
      const bool bStarted =
          OpenJob(device) && device.ReadRegMarkCommand(*m_Marks, Device::kSearchFromHead);
      *bOver = !bStarted;
      if (!bStarted || HasMeasured(*m_Marks))
        platform::PostToMain([weak, bStarted] {
          if (const auto wait = weak.lock()) wait->EndModal(bStarted ? 'ok  ' : 'fail');
        });
      return bStarted;
    });
    const long answer = wait->Run(this);
    if (*bOver) return;  // and the user has been told why
    if (answer != 'ok  ') return StopScan();
    Do([this, bOver](Device& device) { return *bOver || device.ReadRegMarkReply(*m_Marks); },
       [this, bOver] {
         if (!*bOver) OnMarksRead();
       });
  }

  void StopScan() {
    Interrupt();
    Do([this](Device& device) {
      CloseJob(device, 0);
      device.ForgetMarks();
      return OpenJob(device);
    });
  }

  void OnMarksRead() {
    // A machine that tells nothing corrects by itself.
    m_bMeasured = HasMeasured(*m_Marks);
    const std::optional<MarkCorrection> correction =
        m_bMeasured ? m_Marks->ComputeTransform(m_Session.GetSettings().GetUnitsPerInch())
                    : MarkCorrection{};
    if (!correction) return JOV_MessageBox(this, kPleaseCheck, kUnlikely);
    m_Correction = *correction;
    GoTo(2);
  }

  // Ending the job would move the head off the mark, or make the machine forget what it has found.
  void Leave(Device& device, long result) override {
    if (result != 'ok  ') device.ForgetMarks();
    if (result != 'ok  ' || m_bMeasured) PrintAndCutWizard::Leave(device, result);
  }

  const Reading m_nReading;
  std::optional<JOV_VektRegMarks> m_Marks;  // the worker's during a search
  MarkCorrection m_Correction;
  bool m_bMeasured = false;
};

const MachineWindowRow kRow({
    .code = MachineWindow::kPrintAndCut,
    .offered =
        [](const JOV_VektCutter& cutter) {
          return cutter.GetSettings().GetPrintCutKind() == PrintCutKind::kBySensor;
        },
    .show = [](CutSession& session,
               JOV_Dialog* owner) { return JOV_VektHpglAutoPrint2CutDialog(session).Run(owner); },
});

}  // namespace
