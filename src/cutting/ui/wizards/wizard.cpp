/*
 * Runs a window whose steps, pad and buttons work a connected machine. Derived classes fill
 * m_vSteps; Do posts a step's device call to m_Head, counts it in m_nCalls so that the window is
 * greyed meanwhile, and goes on when it has succeeded. OpenJob and CloseJob bracket the job and
 * keep m_bSessionOpen, on which the position display and the sign of life depend. Run ends by
 * posting Leave behind whatever is still waiting, then finishes m_Head and reads the outcome from
 * the device.
 */
#include "cutting/ui/wizards/wizard.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "document/data.h"
#include "foundation/localized_text.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "ui/key_home.h"
#include "workspace/settings/app_settings.h"

namespace {

using Wizard = JOV_VektHpglControllerDialogBase;

enum Texts : unsigned {
  kNoMatTitle = 3084,
  kNoMat = 3085,
  kFailedTitle = 3086,
  kFailed = 3087,
  kNoMarksFound = 3141,
  kProgram = 10000,
  kNone = 10021,
  kWaiting = 118000,
  kNeedsLine = 130300,
};

// InitControls hides all of these; a derived class shows the ones it uses after calling the base's
// InitControls.
constexpr long kOptionalViews[] = {'rRg1', 'rRg2', 'rRg3', 'rRg4', 'rVer', 'bMat', 'bRes', 'uCam',
                                   'vTst', 'vCut', 'bPrn', 'bCal', 'bEdt', 'bLzr', 'sMir'};

}  // namespace

void ShowHintPage(JOV_WebBrowserControl& view, const std::string& page) {
  // For "eclips/Controller/intro" the name looked up is "intro". Without a slash, rfind gives
  // npos, and npos + 1 is 0, so the whole text is the name.
  const size_t slash = page.rfind('/');
  const JOV_Path folder = GetLocalizedResource("Hints/" + page + ".html").GetDirectory();
  view.NavigateToFile(JOV_VektAppSettings::Get().GetHelpFilePath(page.substr(slash + 1), folder));
}

Wizard::JOV_VektHpglControllerDialogBase(CutSession& session, unsigned titleId)
    : m_Session(session),
      m_nTitle(titleId),
      m_Mat(CutLayout::Of(session.document)),
      m_Head(session.GetDevice()) {
  // Do takes a set error for a failure of its own call, so one left from earlier work would spoil
  // the first step.
  session.GetDevice().ClearError();
}

long Wizard::Run(JOV_Dialog* owner) {
  const long answer = DoModal("JOVNS_VektHpglControllerWindowController", owner);
  const long result = answer > 0 ? answer : 'not!';
  // Stopped before the rest, so that no further sign of life is posted behind Leave.
  KillTimer(0);
  if (IsBusy()) Interrupt();
  m_Head.Post([this, result](Device& device) {
    // What went wrong before is dropped here, so an error found after Finish belongs to the
    // leaving itself. It turns 'ok  ' into 'not!'; other results are returned without a report.
    device.ClearError();
    if (device.IsConnected() && device.GetJogging() == Device::Jogging::kUntilStopped)
      device.StopMoving();
    Leave(device, result);
    return true;
  });
  m_Head.Finish(owner);
  m_Session.GetDevice().StoreSettings(m_Session.GetSettings());
  if (result != 'ok  ' || m_Session.GetDevice().GetLastError() == CutError::kNone) return result;
  m_Session.ReportError(owner);
  return 'not!';
}

void Wizard::InitControls() {
  SetTitleById(m_nTitle);
  for (const long id : kOptionalViews) ShowView(*this, id, false);
  m_buttonPrevious.Show(m_bCanGoBack);
  m_textPosition.SetTextFromId(kNone);
  m_Head.Connect(m_BladeMover);
  m_Head.m_EventMoved.Attach([this](std::optional<Position>) { ShowPosition(); });
  // The pad's centre does the same as the Next button.
  m_BladeMover.m_EventCentre.Attach([this](Pad) { OnNext(); });
}

bool Wizard::HasPad() const {
  return std::ranges::any_of(m_vSteps, [](const Step& step) { return step.pad != Pad::kNone; });
}

void Wizard::LeaveKeysToPad(JOV_Dialog& pane) {
  if (HasPad()) LeaveKeysAt(m_BladeMover, pane);
}

void Wizard::OnInitDialog() {
  JOV_Dialog::OnInitDialog();
  ShowView(*this, 'vPad', HasPad());
  // Shows the page and the buttons before the first step's call starts; GoTo shows the step again
  // when that call has succeeded.
  ShowStep(m_nStep);
  if (m_vSteps[0].enter) GoTo(0);
  if (m_bKeepAlive) StartTimer(0);
}

void Wizard::ShowStep(size_t step) {
  m_nStep = step;
  ShowHintPage(m_controlHelp, m_vSteps[step].page);
  m_buttonNext.SetTextFromId(m_vSteps[step].next);
  m_BladeMover.SetCentreMode(m_vSteps[step].pad);
  ShowState();
}

void Wizard::ShowState() {
  const bool bFree = !IsBusy() && !m_bLost, bPad = bFree && m_vSteps[m_nStep].pad != Pad::kNone;
  // What is greyed would hand them on to a setting, or to Cancel.
  if (!bFree) m_textBusy.SetFocus();
  m_BladeMover.Enable(bPad);
  m_buttonNext.Enable(bFree);
  m_buttonPrevious.Enable(bFree && m_nStep > 0);
  // Loading moves the origin, from which all that was confirmed is counted.
  m_buttonMat.Enable(bFree && m_nStep == 0);
  m_textBusy.SetText(IsBusy() ? JOV_String(kWaiting) : JOV_String());
  if (bFree) bPad ? m_BladeMover.SetFocus() : m_buttonNext.SetFocus();
  OnStateChanged();
}

JOV_String Wizard::FormatPosition(Position head) const {
  const JOV_VektCutter& cutter = m_Session.cutter;
  // Turns document units into the user's: a distance of kDocumentUnitsPerInch reads 1.00 in inches
  // and 25.40 in millimetres.
  const double scale = GetUnitsPerInch(m_Session.document.GetUnits()) / kDocumentUnitsPerInch;
  return FormatString("(%.2f, %.2f)", cutter.DeviceToPixelsX(double(head.x)) * scale,
                      cutter.DeviceToPixelsY(double(head.y)) * scale);
}

// The driver is at rest.
void Wizard::ShowPosition() {
  const Device& device = m_Session.GetDevice();
  const bool bKnown = m_bSessionOpen && device.IsConnected();
  m_textPosition.SetText(bKnown ? FormatPosition(device.GetHeadPosition()) : JOV_String(kNone));
  // Stays empty unless the profile has placedByPad, as OpenJob asks for the version in that case
  // alone.
  if (m_sVersion.IsEmpty()) return;
  m_textVersion.SetText(m_sVersion);
  ShowRow(*this, 'sVer', true);
}

void Wizard::ShowValue(size_t line, const JOV_String& label, const JOV_String& value) {
  m_Labels[line].SetText(label);
  m_Values[line].SetText(value);
  ShowRow(*this, m_Values[line].GetId(), true);
}

// Posts a call and runs then if it has succeeded. The count rises before the call is posted, so
// ShowState already greys the window.
void Wizard::Do(HeadSession::Call call, std::function<void()> then) {
  ++m_nCalls;
  ShowState();
  // Moves answer nothing: the error tells of them, those by the pad too.
  const auto checked = [call](Device& device) {
    return call(device) && device.GetLastError() == CutError::kNone;
  };
  m_Head.Post(checked, [this, then](bool bDone) {
    // Reported while the call still counts as running, so the window stays greyed behind the
    // message.
    if (!bDone) ReportFailure();
    --m_nCalls;
    ShowPosition();
    ShowState();
    // Comes last, when the window is free again, because it may start the next call itself, as
    // RequireMat does.
    if (bDone && then) then();
  });
}

void Wizard::ReportFailure() {
  Device& device = m_Session.GetDevice();
  // Kept in a variable, because it is still needed after ClearError below.
  const CutError error = device.GetLastError();
  if (error == CutError::kNotReady)
    JOV_MessageBox(this, kNoMatTitle, kNoMat);
  else if (error == CutError::kMarksNotFound)
    JOV_MessageBox(this, kProgram, kNoMarksFound);
  else if (error == CutError::kNone)
    JOV_MessageBox(this, kFailedTitle, kFailed);
  else
    m_Session.ReportError(this);
  device.ClearError();
  // With the job open, a refused command leaves the user on the same step to try again. An opening
  // that failed, or data that wasn't sent, goes on to the restart below.
  if (m_bSessionOpen && error != CutError::kNotSent) return;

  // Nobody knows where the head is now: it all begins anew.
  m_Head.Post([this](Device& device) {
    m_bSessionOpen = false;
    device.Close();
    device.ClearError();
    return true;
  });
  // When the first step's call is what opens the job, pressing Next can't repeat it, so the window
  // stays locked. Without such a call the user may start again from the first step.
  m_bLost = bool(m_vSteps[0].enter);
  ShowStep(0);
}

void Wizard::Interrupt() {
  // Set at once for the call that is running, and taken back by a posted call, so the reset waits
  // its turn. Without it, the calls of Leave would find themselves cancelled too.
  m_Head.GetProgress().SetCancelled(true);
  m_Head.Post([this](Device& device) {
    m_Head.GetProgress().SetCancelled(false);
    device.ClearError();
    return true;
  });
}

// Takes the owner as a parameter because it is asked before the wizard has a window of its own.
bool Wizard::CheckLine(JOV_Dialog* owner) const {
  const ConnectionType type = m_Session.GetSettings().m_nConnectionType;
  const bool bQueue = type == ConnectionType::kPrinter || type == ConnectionType::kAirPrint ||
                      type == ConnectionType::kLocalNetwork;
  if (bQueue) JOV_MessageBox(owner, m_nTitle, kNeedsLine);
  return !bQueue;
}

// The step changes in arrive, after its enter call has succeeded; on failure the user stays where
// they were.
void Wizard::GoTo(size_t step, std::function<void()> then) {
  const auto arrive = [=, this] {
    ShowStep(step);
    if (then) then();
  };
  m_vSteps[step].enter ? Do(m_vSteps[step].enter, arrive) : arrive();
}

void Wizard::OnNext() {
  if (IsBusy() || m_bLost) return;
  const auto confirm = m_vSteps[m_nStep].confirm;
  // The last step must therefore have a confirm, or GoTo would index past the end of m_vSteps.
  if (!confirm) return GoTo(m_nStep + 1);
  if (m_vSteps[m_nStep].pad == Pad::kNone) return confirm({});
  // The machine is asked anew, so confirm gets the position at the time of the click. Steps
  // without a pad have no use for it and get a default one.
  Do(&Device::QueryHeadPosition, [=, this] { confirm(m_Session.GetDevice().GetHeadPosition()); });
}

bool Wizard::OnCommand(long id) {
  if (id == 'bNxt') OnNext();
  // Relies on ShowState disabling the button on the first step: m_nStep is unsigned and 0 - 1
  // would wrap.
  if (id == 'bPrv') GoTo(m_nStep - 1);
  if (id == 'bMat') Do([this](Device& device) { return OpenJob(device) && device.LoadMat(); });
  return id != 'not!';
}

void Wizard::OnTimer(long) {
  // The exchange stands last so that the flag is set only when a sign of life is really posted.
  // Ticks that come while one is waiting are dropped. It bypasses Do, so the window isn't greyed
  // for it.
  if (!m_bSessionOpen || IsBusy() || std::exchange(m_bSignOfLifeWaits, true)) return;
  m_Head.Post(
      [](Device& device) {
        device.KeepAlive();
        return true;
      },
      [this](bool) { m_bSignOfLifeWaits = false; });
}

// May be called at the start of any device call: once the job is open it does nothing. The flag is
// set after the header is sent, so a failed BeginJob leaves the job closed.
bool Wizard::OpenJob(Device& device) {
  if (m_bSessionOpen) return true;
  if (!device.BeginJob(m_Mat, &m_Head.GetProgress())) return false;
  m_sVersion = device.GetCutter().GetProfile().placedByPad ? device.QueryVersion() : "";
  device.SendJobHeader();
  return m_bSessionOpen = true;
}

void Wizard::CloseJob(Device& device, unsigned trailerFlags) {
  // The exchange makes sure that the trailer is sent once per opened job, even if CloseJob is
  // called again. The connection is closed in either case.
  if (m_bSessionOpen.exchange(false)) {
    if (device.GetCutter().GetProfile().placedByPad) device.SwitchPointerOff(false);
    device.SendJobTrailer(trailerFlags);
  }
  device.Close();
}

void Wizard::Leave(Device& device, long) { CloseJob(device, Device::kReturnHome); }

// To be called after the base's InitControls, which hides this button.
void Wizard::OfferMat() { m_buttonMat.Show(m_Session.cutter.GetProfile().placedByPad); }

// Runs then with a mat in the machine. If none is known to be loaded, 'ok  ' takes the user's word
// and just sets the flag, 'No!!' has the machine load it, and any other answer ends here without
// calling then.
void Wizard::RequireMat(std::function<void()> then) {
  Do([this](Device& device) { return OpenJob(device); },
     [=, this] {
       if (m_Session.GetDevice().IsMatLoaded()) return then();
       const long answer = AskForMat(this);
       if (answer != 'ok  ' && answer != 'No!!') return;
       Do(
           [answer](Device& device) {
             if (answer == 'ok  ') device.SetMatLoaded(true);
             return answer == 'ok  ' || device.LoadMat();
           },
           then);
     });
}
