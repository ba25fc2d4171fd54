// For a machine whose tools are lowered by a motor: a new one is clamped at a known height.

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/wizard.h"

namespace {

enum Texts : unsigned { kTitle = 118015 };

constexpr JOV_VektDevice::Position kWithinReach = {2000, 0};

// Two steps: the first raises the holder so that a tool can be reached, the second brings it to
// the base depth for clamping the new one. The first has no confirm, so Next leads straight to the
// second.
class JOV_VektHpglReplaceToolDialog : public JOV_VektHpglControllerDialogBase {
 public:
  explicit JOV_VektHpglReplaceToolDialog(CutSession& session)
      : JOV_VektHpglControllerDialogBase(session, kTitle) {
    // Read once, so that the page shown and the holder selected below agree.
    const int holder = session.GetSettings().GetCurrentTool();
    const auto park = [this, holder](Device& device) {
      if (!OpenJob(device)) return false;
      device.GetCameraHead()->SelectToolNumber(holder);
      device.GetCameraHead()->RaiseTo(kWithinReach);
      // The calls above return nothing that is used here; the base's Do looks at the device's last
      // error as well and so notices if they fail.
      return true;
    };
    // Needs no OpenJob: if the opening fails on the first step, the base sets m_bLost and refuses
    // Next.
    const auto lower = [](Device& device) {
      device.GetCameraHead()->SendBaseDepth();
      return true;
    };
    m_bCanGoBack = false;
    m_vSteps = {
        {.page = holder == 1 ? "hpgl/ReplaceTool/intro_right" : "hpgl/ReplaceTool/intro_left",
         .pad = Pad::kOk,
         .enter = park},
        {.page = "hpgl/ReplaceTool/add_tool",
         .pad = Pad::kOk,
         .next = kOk,
         .enter = lower,
         .confirm = [this](Position) { Finish('ok  '); }}};
  }
};

const MachineWindowRow kRow({
    .code = MachineWindow::kReplaceTool,
    .offered =
        [](const JOV_VektCutter& cutter) {
          return bool(cutter.GetProfile().deviceFlags & DEVICE_SECOND_TOOL);
        },
    .show = [](CutSession& session,
               JOV_Dialog* owner) { return JOV_VektHpglReplaceToolDialog(session).Run(owner); },
});

}  // namespace
