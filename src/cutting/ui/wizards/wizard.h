#pragma once

#include <atomic>

#include "cutting/ui/machine/head_session.h"
#include "cutting/ui/machine/jog_pad.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/web_browser.h"
#include "ui/dialog.h"

class CutSession;

/// Shows a page of resources/Hints, named without its extension, in the user's language.
void ShowHintPage(JOV_WebBrowserControl& view, const std::string& page);

/// The window in which the user works with the machine step by step: a page of help, the pad that
/// moves the head, Back and Next. A wizard is its list of steps:
///
///     m_vSteps = {{"hpgl/Calibrate/intro"},
///                 {.page = "hpgl/Calibrate/moveblade",
///                  .pad = Pad::kOk,
///                  .enter = [this](Device& device) { return OpenJob(device); },
///                  .confirm = [this](Position head) { Store(head); Finish('ok  '); }}};
///
/// However the window is closed, the head is stopped and Leave has the last word with the machine.
class JOV_VektHpglControllerDialogBase : public JOV_Dialog {
 public:
  /// What was given to Finish, or 'not!'.
  long Run(JOV_Dialog* owner);

 protected:
  using Device = JOV_VektDevice;
  using Position = Device::Position;
  using Pad = JOV_VektControlBladeMover::Centre;
  enum ButtonTexts : unsigned {
    kNext = 1050,
    kCut = 1060,
    kScan = 1100,
    kOk = 10026,
    kSave = 118019
  };

  struct Step {
    std::string page;
    Pad pad = Pad::kNone;  // which switches it off
    unsigned next = kNext;
    /// On the worker. When it fails, the user stays where he was.
    HeadSession::Call enter;
    /// For Next and the pad's centre, with where the head is; without it the next step follows.
    std::function<void(Position head)> confirm;
  };

  JOV_VektHpglControllerDialogBase(CutSession& session, unsigned titleId);

  /// The form's further parts are hidden until a wizard shows them.
  void InitControls() override;
  bool OnCommand(long id) override;
  /// The arrow keys are for the head: clicks on the pane's settings don't take them.
  void LeaveKeysToPad(JOV_Dialog& pane);
  /// The step, or whether the machine is at work, has changed.
  virtual void OnStateChanged() {}
  /// On the worker, once the window is gone: ends the job with the head at home, and frees the
  /// port.
  virtual void Leave(Device& device, long result);

  /// False, with a message, for a connection that only passes on whole jobs: no head moves
  /// meanwhile, and no answer comes back.
  bool CheckLine(JOV_Dialog* owner) const;
  void GoTo(size_t step, std::function<void()> then = {});
  size_t GetStep() const { return m_nStep; }
  void OnNext();
  void Finish(long result) { EndModal(result); }
  /// Only Cancel can be used until the machine has done it. A failure is told, in place of `then`.
  void Do(HeadSession::Call call, std::function<void()> then = {});
  bool IsBusy() const { return m_nCalls > 0; }
  /// Makes the call at work give up; those that follow are served again.
  void Interrupt();

  // On the worker.

  /// Connects and takes the head under manual control, unless that is done.
  bool OpenJob(Device& device);
  void CloseJob(Device& device, unsigned trailerFlags);

  /// In the project's units.
  JOV_String FormatPosition(Position head) const;
  /// A line of its own beside the pad, of four.
  void ShowValue(size_t line, const JOV_String& label, const JOV_String& value);
  /// A machine that draws in its mat gets a button for that, and shows its version.
  void OfferMat();
  /// Goes on once such a machine knows that it has one.
  void RequireMat(std::function<void()> then);

  CutSession& m_Session;
  std::vector<Step> m_vSteps;
  bool m_bKeepAlive = false;
  bool m_bCanGoBack = true;
  std::atomic<bool> m_bSessionOpen = false;

 private:
  void OnInitDialog() override;
  void OnTimer(long id) override;
  bool HasPad() const;
  void ShowStep(size_t step);
  void ShowState();
  void ShowPosition();
  void ReportFailure();

  const unsigned m_nTitle;
  const CutLayout m_Mat;
  size_t m_nStep = 0;
  int m_nCalls = 0;      // of Do, that aren't through
  bool m_bLost = false;  // the machine, which even the first step needs
  bool m_bSignOfLifeWaits = false;
  JOV_String m_sVersion;

  JOV_WebBrowserControl m_controlHelp{this, 'uHlp'};
  JOV_VektControlBladeMover m_BladeMover{this, 'uDir'};
  JOV_ControlStaticText m_textPosition{this, 'sPos'};
  JOV_ControlStaticText m_textVersion{this, 'sVer'};
  JOV_ControlStaticText m_textBusy{this, 'sBsy'};
  JOV_ControlStaticText m_Labels[4] = {
      {this, 'lRg1'}, {this, 'lRg2'}, {this, 'lRg3'}, {this, 'lRg4'}};
  JOV_ControlStaticText m_Values[4] = {
      {this, 'sRg1'}, {this, 'sRg2'}, {this, 'sRg3'}, {this, 'sRg4'}};
  JOV_ControlButton m_buttonMat{this, 'bMat'};
  JOV_ControlButton m_buttonPrevious{this, 'bPrv'};
  JOV_ControlButton m_buttonNext{this, 'bNxt'};
  HeadSession m_Head;
};
