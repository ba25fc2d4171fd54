// The user moves the head to where the next cut is to start.

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/wizard.h"

namespace {

enum Texts : unsigned { kTitle = 118013, kStoredOffset = 118014 };

/// Tells what the blade is brought to: the corner of the mat or of the design, or its middle.
std::string GetPage(const CutSession& session) {
  const CutMode mode = session.GetSettings().GetCutMode();
  // A tile is cut at the origin, wherever it lies on the mat.
  const bool bOnMat = mode == CutMode::kWysiwyg && session.jobs.GetTileBounds().IsEmpty();
  const char* page = mode == CutMode::kCenter ? "intro_centre" : bOnMat ? "intro_mat" : "intro";
  return std::string("hpgl/SetOrigin/") + page;
}

class JOV_VektHpglSetOriginDialog : public JOV_VektHpglControllerDialogBase {
 public:
  explicit JOV_VektHpglSetOriginDialog(CutSession& session)
      : JOV_VektHpglControllerDialogBase(session, kTitle),
        m_bResets(session.cutter.GetProfile().deviceFlags & DEVICE_RESET_ORIGIN) {
    m_bCanGoBack = false;
    m_vSteps = {{.page = GetPage(session),
                 .pad = Pad::kOk,
                 .next = kOk,
                 .enter = [this](Device& device) { return OpenJob(device) && Reset(device); },
                 .confirm = [this](Position) { Finish('ok  '); }}};
  }

 private:
  void InitControls() override {
    JOV_VektHpglControllerDialogBase::InitControls();
    m_buttonReset.Show(m_bResets);
    const JOV_VektCutterSettings& settings = m_Session.GetSettings();
    ShowValue(0, JOV_String(kStoredOffset),
              FormatPosition({settings.m_nOriginOffsetX, settings.m_nOriginOffsetY}));
  }

  void OnStateChanged() override { m_buttonReset.Enable(!IsBusy() && m_bSessionOpen); }

  bool OnCommand(long id) override {
    if (id == 'bRes') Do([this](Device& device) { return Reset(device); });
    return JOV_VektHpglControllerDialogBase::OnCommand(id);
  }

  /// Not every machine with the button has a command for it.
  bool Reset(Device& device) const {
    if (m_bResets) device.ResetOrigin();
    return true;
  }

  void Leave(Device& device, long result) override {
    if (result != 'ok  ') return JOV_VektHpglControllerDialogBase::Leave(device, result);
    if (device.GetCutter().GetProfile().originByLaser)
      device.MoveTo(device.GetHeadPosition() - device.GetCutter().GetSettings().GetPointerWay());
    CloseJob(device, Device::kSetOrigin);
  }

  const bool m_bResets;
  JOV_ControlButton m_buttonReset{this, 'bRes'};
};

const MachineWindowRow kRow({
    .code = MachineWindow::kSetOrigin,
    .offered =
        [](const JOV_VektCutter& cutter) { return cutter.GetSettings().Has(CAP_ORIGIN_BUTTON); },
    .show = [](CutSession& session,
               JOV_Dialog* owner) { return JOV_VektHpglSetOriginDialog(session).Run(owner); },
});

}  // namespace
