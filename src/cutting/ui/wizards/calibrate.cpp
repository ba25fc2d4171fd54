// Finds the offset of the pointer from the blade: the blade cuts a cross, and the user aims at it.

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/offset_dialog.h"
#include "cutting/ui/wizards/wizard.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned { kPleaseCheck = 10001, kTitle = 118007, kTooFar = 118012 };

// Goes from the introduction to a place for the cross, which is cut on entering the third step.
// There the offset is found either from where the user has aimed the head or by the machine's own
// sensor. The result goes into the settings of the session.
class JOV_VektHpglCalibrateDialog : public JOV_VektHpglControllerDialogBase {
 public:
  explicit JOV_VektHpglCalibrateDialog(CutSession& session)
      : JOV_VektHpglControllerDialogBase(session, kTitle),
        m_Calibration(session.GetSettings().GetCalibration()) {
    const bool bSensor = m_Calibration.measuring == Measuring::kBySensor;
    const auto page = [&](const std::string& name) {
      return bSensor ? "knkzingorbit/Calibrate/" + name + "_knkorbit" : "hpgl/Calibrate/" + name;
    };
    m_bKeepAlive = true;
    m_vSteps = {
        {.page = page("intro"),
         .confirm =
             [this](Position) {
               // A failed check of the line leaves the user on the introduction; otherwise the mat
               // has to be there before the head is moved.
               if (CheckLine(this)) RequireMat([this] { GoTo(1); });
             }},
        {.page = page("moveblade"), .pad = Pad::kCut},
        {.page = page("movelaser"),
         .pad = bSensor ? Pad::kNone : Pad::kOk,
         .next = kSave,
         .enter = [this](Device& device) { return CutCross(device); },
         .confirm = [=, this](Position head) { bSensor ? ReadSensor() : StoreOffsets(head); }}};
  }

 private:
  void InitControls() override {
    JOV_VektHpglControllerDialogBase::InitControls();
    OfferMat();
    m_buttonEdit.Show(m_Calibration.typingHelp);
  }

  bool OnCommand(long id) override {
    // Ends this window with the id as its result, on which Calibrate opens the dialog for typing
    // the offsets.
    if (id == 'bEdt') Finish(id);
    return JOV_VektHpglControllerDialogBase::OnCommand(id);
  }

  /// And brings the head to where the user begins to aim.
  bool CutCross(Device& device) {
    if (!device.CutCalibrationCross()) return false;
    // ReadSensor doesn't need the place of the cross, so none is kept.
    if (m_Calibration.measuring == Measuring::kBySensor) return true;
    const Position pointer = device.GetCutter().GetSettings().GetPointerWay();
    if (device.GetCutter().GetProfile().placedByPad) {
      // Its driver has brought the pointer there, and may count from a new origin.
      m_Cross = device.GetHeadPosition() - pointer;
      return true;
    }
    m_Cross = device.GetCalibrationPoint();
    // With kAsDriven the head starts where the present offset would put the pointer on the cross,
    // and the user corrects what is left. Otherwise it starts on the cross itself. StoreOffsets
    // measures from m_Cross in both cases, so the result is the full offset and not a change to
    // the old one.
    device.MoveTo(m_Calibration.measuring == Measuring::kAsDriven ? m_Cross + pointer : m_Cross);
    return true;
  }

  void StoreOffsets(Position head) {
    // With the cross at (1000, 1000), the head at (1040, 980) and signs of -1 and 1, the way is
    // (40, -20) and the offset (-40, -20). With kAbsolute it is (40, 20), whatever the signs.
    const Position way = head - m_Cross, signs = m_Calibration.signs;
    Position offset{way.x * signs.x, way.y * signs.y};
    if (m_Calibration.measuring == Measuring::kAbsolute)
      offset = {std::abs(way.x), std::abs(way.y)};
    // The larger of the two distances counts, and one equal to the limit still passes. Beyond it
    // nothing is stored and the window stays open for another try.
    if (std::max(std::abs(offset.x), std::abs(offset.y)) > m_Calibration.limit)
      return JOV_MessageBox(this, kPleaseCheck, kTooFar);
    m_Session.GetSettings().m_nLaserOffsetX = offset.x;
    m_Session.GetSettings().m_nLaserOffsetY = offset.y;
    Finish('ok  ');
  }

  void ReadSensor() {
    Do([this](Device& device) { return device.QueryMarkSensorOffset(m_SensorOffset); },
       [this] {
         // Runs after the query, so the settings take over the values once the device has filled
         // them in.
         JOV_VektCutterSettings& settings = m_Session.GetSettings();
         settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = 0;
         settings.m_nZoCalX = settings.m_nZoCalXA = m_SensorOffset.x;
         settings.m_nZoCalY = settings.m_nZoCalYA = m_SensorOffset.y;
         settings.m_bZoCal = false;  // the machine's own values are the right ones now
         Finish('ok  ');
       });
  }

  const Calibration m_Calibration;
  Position m_Cross;
  Position m_SensorOffset;
  JOV_ControlButton m_buttonEdit{this, 'bEdt'};
};

long Calibrate(CutSession& session, JOV_Dialog* owner) {
  const bool bMeasures =
      session.GetSettings().GetCalibration().measuring != Measuring::kNotMeasured;
  // Where nothing can be measured, the offsets are typed straight away.
  const long result = bMeasures ? JOV_VektHpglCalibrateDialog(session).Run(owner) : 'bEdt';
  return result == 'bEdt' ? JOV_VektHpglCalibrateEditDialog(session).Run(owner) : result;
}

const MachineWindowRow kRow({
    .code = MachineWindow::kCalibrate,
    .offered =
        [](const JOV_VektCutter& cutter) {
          return cutter.GetSettings().GetCalibration().IsOffered();
        },
    .show = Calibrate,
});

}  // namespace
