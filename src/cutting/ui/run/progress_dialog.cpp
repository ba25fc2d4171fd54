#include "cutting/ui/run/progress_dialog.h"

#include "cutting/ui/form_rows.h"
#include "platform/stay_awake.h"
#include "platform/termination.h"

namespace {

enum Texts : unsigned {
  kPause = 1141,
  kResume = 1142,
  kPaused = 111006,
  kStopping = 111007,
  kCutting = 111033,
  kHeld = 130308,
  kPausing = 138250,
};

constexpr long kLook = 1;
constexpr int kLookMs = 100;

}  // namespace

long JOV_VektProgressDialog::Run(std::function<void()> work) {
  SetCanCancel(true);
  const platform::StayAwake awake(JOV_String(kCutting).Std());
  const platform::DeferredTermination termination;
  const bool bRan = nullptr != StartWorkerThread({.work = [&](JOV_Thread&) { work(); },
                                                  .finish = [this] { SetDone(true); },
                                                  .window = this});
  return bRan && !IsCancelled() ? 'ok  ' : 'not!';
}

void JOV_VektProgressDialog::Show(JOV_Thread&) {
  DoModal(kForm, m_pOwner);
  KillTimer(kLook);
}

void JOV_VektProgressDialog::SetStatus(const JOV_String& text) {
  const std::lock_guard lock(m_mutex);
  m_Report.status = text;
}

void JOV_VektProgressDialog::SetRange(long min, long max) {
  const std::lock_guard lock(m_mutex);
  m_Report.min = min;
  m_Report.max = max;
}

void JOV_VektProgressDialog::SetDetail(Detail detail, const JOV_String& text) {
  const std::lock_guard lock(m_mutex);
  m_Report.details[size_t(detail)] = text;
}

// The bar takes the keys, so that one too many presses no button, however early Pause is offered.
void JOV_VektProgressDialog::InitControls() {
  if (m_nTitle) SetTitleById(m_nTitle);
  StartTimer(kLook, kLookMs);
}

void JOV_VektProgressDialog::UpdateControls() {
  if (platform::DeferredTermination::IsRequested() && CanCancel()) SetCancelled(true);
  const Report report = [this] {
    const std::lock_guard lock(m_mutex);
    return m_Report;
  }();
  const bool bGoing = !IsCancelled();
  m_Status.SetText(!bGoing      ? JOV_String(kStopping)
                   : IsPaused() ? JOV_String(IsPauseAcknowledged() ? kPaused : kPausing)
                   : IsHeld()   ? JOV_String(kHeld)
                                : report.status);
  m_Bar.SetRange(report.min, report.max);
  m_Bar.SetPos(m_nProgress);
  for (size_t i = 0; i < report.details.size(); ++i) {
    m_Details[i].SetText(report.details[i]);
    ShowRow(*this, m_Details[i].GetId(), !report.details[i].IsEmpty());
  }
  m_Cancel.Enable(bGoing && CanCancel());
  m_Pause.Show(!IsPauseHidden());
  m_Pause.Enable(bGoing && (IsPaused() || (CanPause() && CanCancel())));
  m_Pause.SetTextFromId(IsPaused() ? kResume : kPause);
  m_Refresh.Show(bGoing && CanRefresh());
  m_Start.Show(bGoing && CanStart());
}

bool JOV_VektProgressDialog::OnCommand(long id) {
  if (id == 'bStp' && CanCancel()) SetCancelled(true);
  if (id == 'bPau' && (IsPaused() || CanPause())) SetPaused(!IsPaused());
  if (id == 'bCut') SetCanStart(false);
  if (id == 'bRef') {
    for (const Detail detail : {Detail::kMachine, Detail::kFirmware, Detail::kMat})
      SetDetail(detail, {});
    SetCanRefresh(false);
  }
  UpdateControls();
  return true;
}

// The window stays until the work has ended; closing it, or Escape, is a way to cancel.
bool JOV_VektProgressDialog::OnClose() { return bOnlyByButton || OnCommand('bStp'); }
