// Print and cut for machines without a sensor: the user aims the pointer at each mark.

#include "cutting/aligning/mark_sequence.h"
#include "cutting/driver/machine_clock.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/camera_view.h"
#include "cutting/ui/wizards/print_and_cut.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"

namespace {

enum Texts : unsigned {
  kPleaseCheck = 10001,
  kNone = 10021,
  kTitle = 118001,
  kMark = 118004,
  kUnlikely = 118005,
  kWhatAims = 130301,
  kWithBlade = 130302,
  kWithLaser = 130303,
  kOnlyPrinted = 130304,
};

constexpr char kFolder[] = "hpgl/PrintCut/";
// Indexed by GetSheetCorner, so the order has to stay top left, top right, bottom left, bottom
// right.
constexpr const char* kPages[] = {"regmarkTL", "regmarkTR", "regmarkBL", "regmarkBR"};

// Step 0 is the introduction and step i + 1 belongs to mark i. Entering a step brings the head to
// its mark, and confirming it gives the head's position to m_Sequence. The last mark yields the
// correction with which the wizard ends.
class JOV_VektHpglPrint2CutDialog : public PrintAndCutWizard {
 public:
  explicit JOV_VektHpglPrint2CutDialog(CutSession& session)
      : PrintAndCutWizard(session),
        m_Calibration(session.GetSettings().GetCalibration()),
        m_bSwitchesPointer(session.cutter.GetProfile().placedByPad),
        m_JobShift(session.GetDevice().GetMarkedJobShift()) {
    m_bKeepAlive = m_Calibration.keepsLineAlive;
  }

 private:
  void MakeSteps() override {
    // Comes first, because the number of steps and their pages are read from the sequence.
    m_Sequence.emplace(m_Session.cutter, CutLayout::Of(m_Session.document), m_JobShift);
    m_vSteps = {{.page = std::string(kFolder) + (m_bSwitchesPointer ? "intro_mat" : "intro"),
                 .confirm = [this](Position) { RequireMat([this] { GoTo(1); }); }}};
    for (size_t i = 0; i < m_Sequence->GetCount(); ++i)
      m_vSteps.push_back({.page = std::string(kFolder) + kPages[m_Sequence->GetSheetCorner(i)],
                          .pad = IsLast(i) ? Pad::kCut : Pad::kOk,
                          .next = IsLast(i) ? kCut : kNext,
                          .enter = [this, i](Device& device) { return MoveToMark(device, i); },
                          .confirm = [this, i](Position head) { Confirm(i, head); }});
  }

  // With four marks, mark 3 is the last: it sits on step 4 and offers the cut, while marks 0 to 2
  // lead on to the next step.
  bool IsLast(size_t mark) const { return mark + 1 == m_Sequence->GetCount(); }

  void InitControls() override {
    PrintAndCutWizard::InitControls();
    OfferMat();
    m_buttonTrace.Show(m_bSwitchesPointer);
    // A file of this name in the data folder keeps the camera off, whatever the settings say.
    const JOV_Path switchedOff =
        JOV_VektAppFolders::GetFile(JOV_VektAppFolders::kData, "camera_disable.txt");
    if (m_Session.GetSettings().HasPrintCutCamera() && !switchedOff.FileExists()) {
      m_Camera.Show(true);
      m_Camera.StartCamera(m_Session.cutter.GetProfile().camera);
    }
    // After a trace the sheet lies where it lay, and the last mark is all that is left to confirm.
    m_Sequence->SetMeasured(std::exchange(m_Session.tracedMarks, {}));
    ShowMarks();
    // Without marks from a trace there is no correction yet, and the wizard begins at its
    // introduction.
    if (m_Sequence->GetCorrection()) GoTo(m_vSteps.size() - 1);
  }

  void OnStateChanged() override {
    PrintAndCutWizard::OnStateChanged();
    // The trace confirms the mark of the current step and ends the wizard, so it has to wait for
    // the last step and an idle machine.
    m_buttonTrace.Enable(!IsBusy() && GetStep() + 1 == m_vSteps.size());
  }

  void ShowMarks() {
    for (size_t i = 0; i < m_Sequence->GetCount(); ++i) {
      const MarkCorner corner = m_Sequence->GetCorner(i);
      const int printed = m_Session.cutter.GetRegMarks()->GetMark(corner)->number;
      // Shows the number printed beside the mark; where that is zero, marks count from 1 in the
      // order of aiming.
      ShowValue(i, FormatString(kMark, printed ? printed : int(i + 1)),
                m_Sequence->GetMeasured()[corner] ? FormatPosition(m_Sequence->GetTarget(i))
                                                  : JOV_String(kNone));
    }
  }

  bool MoveToMark(Device& device, size_t mark) {
    if (!OpenJob(device)) return false;
    const Position head = m_Sequence->GetTarget(mark);
    if (m_bSwitchesPointer) {
      device.SwitchPointerOn(false);
      device.MoveToAndFlush(head - device.GetCutter().GetSettings().GetPointerWay());
    } else {
      device.MoveTo(head);
    }
    // Waits once, after the move to the first mark; the later marks follow without a pause.
    if (mark == 0) MachineClock::Get().SleepMs(m_Calibration.settleMs);
    return true;
  }

  void Confirm(size_t mark, Position head, long result = 'ok  ') {
    const bool bLikely = m_Sequence->Confirm(mark, head);
    ShowMarks();
    // The step stays open, so the user can aim at the same mark again.
    if (!bLikely) return JOV_MessageBox(this, kPleaseCheck, kUnlikely);
    if (!IsLast(mark)) return GoTo(GetStep() + 1);
    // A trace leaves the marks to the session, from which the next run of this window takes them.
    // A cut leaves none, so the next sheet is measured afresh.
    m_Session.tracedMarks = result == 'bLzr' ? m_Sequence->GetMeasured() : MeasuredMarks{};
    FinishWith(*m_Sequence->GetCorrection(), result);
  }

  bool OnCommand(long id) override {
    // The position is asked for on the device first and confirmed when the answer is there. Taking
    // 1 from the step gives the mark: step 4 is mark 3. The id goes along as the result, which
    // tells Confirm to keep the marks.
    if (id == 'bLzr')
      Do(&Device::QueryHeadPosition,
         [=, this] { Confirm(GetStep() - 1, m_Session.GetDevice().GetHeadPosition(), id); });
    const bool bTaken = PrintAndCutWizard::OnCommand(id);
    if (id == 'bPrn') ShowMarks();
    return bTaken;
  }

  // The cut follows on the same connection, so that the origin stays where it is.
  void Leave(Device& device, long result) override {
    // Other results, such as a cancel, end the way the base class does it.
    if (result != 'ok  ' && result != 'bLzr') return PrintAndCutWizard::Leave(device, result);
    if (m_bSwitchesPointer) device.SwitchPointerOff(false);
  }

  const Calibration m_Calibration;
  const bool m_bSwitchesPointer;
  const Position m_JobShift;
  // Empty until MakeSteps; holds the measured marks and computes the correction from them.
  std::optional<MarkSequence> m_Sequence;
  JOV_VektControlHpglPrint2CutCamera m_Camera{this, 'uCam'};
  JOV_ControlButton m_buttonTrace{this, 'bLzr'};
};

/// Many models start with the offset of a laser that only some of their machines have. False for a
/// cancel.
bool AskForPointer(CutSession& session, JOV_Dialog* owner) {
  JOV_VektCutterSettings& settings = session.GetSettings();
  const Profile& profile = settings.GetProfile();
  const bool bBuiltIn = profile.placedByPad || settings.HasPrintCutCamera();
  // An offset that differs from the profile's was set for this machine, so it needs no question.
  // If the profile says (30, 5), the user is asked at (30, 5) but not at (28, 5).
  const bool bAsItCame = settings.m_nLaserOffsetX == profile.laserOffset.x &&
                         settings.m_nLaserOffsetY == profile.laserOffset.y;
  if (bBuiltIn || !bAsItCame || settings.GetPointerWay() == JOV_Point<int64_t>{}) return true;
  using Options = JOV_MessageBoxOptions;
  Options question(owner, Options::kYesCancelNo | Options::kNotice);
  question.sAgree = JOV_String(kWithLaser);
  question.sDecline = JOV_String(kWithBlade);
  const long answer = question.ShowById(kTitle, kWhatAims);
  // 'ok  ' keeps the laser's offset and goes on; a cancel gives false. Only 'No!!', the blade,
  // goes on to clear the offset.
  if (answer != 'No!!') return answer == 'ok  ';
  settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = 0;
  // The device is given the cutter again so that it too works without the offset.
  session.GetDevice().SetCutter(session.cutter);
  return true;
}

long AlignByHand(CutSession& session, JOV_Dialog* owner) {
  // The row below also offers this window while another kind of marks is set, provided that the
  // profile has marks for aiming by hand. That case ends here with a message.
  if (session.GetSettings().GetPrintCutKind() != PrintCutKind::kByHand) {
    JOV_MessageBox(owner, kTitle, kOnlyPrinted);
    return 'not!';
  }
  return AskForPointer(session, owner) ? JOV_VektHpglPrint2CutDialog(session).Run(owner) : 'not!';
}

const MachineWindowRow kRow({
    .code = MachineWindow::kPrintAndCut,
    .offered =
        [](const JOV_VektCutter& cutter) {
          return cutter.GetSettings().GetPrintCutKind() != PrintCutKind::kBySensor &&
                 std::ranges::count(cutter.GetProfile().marks, PrintCutKind::kByHand,
                                    &MarkOffer::kind) > 0;
        },
    .show = AlignByHand,
});

}  // namespace
