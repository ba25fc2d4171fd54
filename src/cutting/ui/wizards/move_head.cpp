// For the machines that are worked from the computer alone: moving the head, and trying it out.

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/wizards/wizard.h"
#include "ui/controls/edit_box.h"

namespace {

enum Texts : unsigned { kTitle = 118016 };

constexpr long kFarthest = 100'000;

// A wizard of one step. Entering it opens the job and asks for the head's position; after that the
// buttons send their calls through the base's Do, which greys the window meanwhile and reports
// failures.
class JOV_VektSizzixEclipsControllerDialog : public JOV_VektHpglControllerDialogBase {
 public:
  explicit JOV_VektSizzixEclipsControllerDialog(CutSession& session)
      : JOV_VektHpglControllerDialogBase(session, kTitle) {
    m_bCanGoBack = false;
    m_vSteps = {
        {.page = "eclips/Controller/intro",
         .pad = Pad::kOk,
         .next = kOk,
         .enter = [this](Device& device) { return OpenJob(device) && device.QueryHeadPosition(); },
         .confirm = [this](Position) { Finish('ok  '); }}};
  }

 private:
  void InitControls() override {
    // The base hides the optional views, 'bMat' and 'vTst' among them, so it has to run before
    // they are shown here.
    JOV_VektHpglControllerDialogBase::InitControls();
    OfferMat();
    m_Tests.Show(m_Session.cutter.GetProfile().testMoves);
    for (JOV_ControlEditBox* field : {&m_editX, &m_editY}) {
      field->SetFilter(JOV_ControlEditBox::kInteger);
      field->SetInt(0);
    }
  }

  // The base calls this from ShowState, at the start and the end of a call made by Do, so the
  // tests follow both the busy state and the opening of the job.
  void OnStateChanged() override { m_Tests.Enable(!IsBusy() && m_bSessionOpen); }

  bool OnCommand(long id) override {
    // Larger entries are cut down: 250000 becomes 100000. The position is copied into the call
    // below, which therefore doesn't depend on this function's locals.
    const Position to{std::min(m_editX.GetInt(), kFarthest), std::min(m_editY.GetInt(), kFarthest)};
    if (id == 'bPuu' || id == 'bPdd')
      Do([=](Device& device) { return device.PlotTo(to, id == 'bPdd'); });
    if (id == 'bPos') Do(&Device::QueryHeadPosition);
    if (id == 'bLaz') Do([](Device& device) { return device.SwitchPointerOn(true); });
    // The base sees the id as well; Next and Cancel are handled there.
    return JOV_VektHpglControllerDialogBase::OnCommand(id);
  }

  JOV_Control m_Tests{this, 'vTst'};
  JOV_ControlEditBox m_editX{this, 'ePnx'};
  JOV_ControlEditBox m_editY{this, 'ePny'};
};

const MachineWindowRow kRow({
    .code = MachineWindow::kMoveHead,
    .offered = [](const JOV_VektCutter& cutter) { return cutter.GetProfile().placedByPad; },
    .show =
        [](CutSession& session, JOV_Dialog* owner) {
          return JOV_VektSizzixEclipsControllerDialog(session).Run(owner);
        },
});

}  // namespace
