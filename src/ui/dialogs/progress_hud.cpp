/*
 * Keeps a modal window open while a worker runs, and shows how far it is. The setters only store
 * into a state guarded by a mutex; a timer in the window copies it into the controls, so a worker
 * never touches these itself. A second timer makes the window visible if the work takes longer.
 * Cancelling only marks the thread, and the window stays until it is closed from outside.
 */
#include "ui/dialogs/progress_hud.h"

#include <QWidget>

#include "ui/native/dialog_impl.h"

namespace {
constexpr long kLook = 1;
constexpr long kAppear = 2;
}  // namespace

JOV_ProgressHUD::JOV_ProgressHUD(JOV_Dialog* owner, const JOV_String& status, bool canCancel)
    : m_pOwner(owner) {
  m_State.status = status;
  m_State.canCancel = canCancel;
}

void JOV_ProgressHUD::SetStatus(const JOV_String& text) {
  std::lock_guard lock(m_mutex);
  m_State.status = text;
}

void JOV_ProgressHUD::SetRange(long min, long max) {
  std::lock_guard lock(m_mutex);
  m_State.min = min;
  m_State.max = max;
}

void JOV_ProgressHUD::SetProgress(long pos) {
  std::lock_guard lock(m_mutex);
  m_State.pos = pos;
}

void JOV_ProgressHUD::SetCanCancel(bool canCancel) {
  std::lock_guard lock(m_mutex);
  m_State.canCancel = canCancel;
}

void JOV_ProgressHUD::Show(JOV_Thread& thread) {
  // Must be set before DoModal, which runs the timers and commands that use it.
  m_pThread = &thread;
  DoModal("JOVNS_PleaseWaitWindowController", m_pOwner);
  KillTimer(kLook);
  // Still running when the work took less than 250 ms.
  KillTimer(kAppear);
}

void JOV_ProgressHUD::InitControls() {
  // For work that is over in a moment the window only keeps the user's hands off the others.
  NativeView<QWidget>(*this)->setAttribute(Qt::WA_DontShowOnScreen);
  StartTimer(kAppear, 250);
  StartTimer(kLook, 50);
}

void JOV_ProgressHUD::OnTimer(long id) {
  if (!IsModal()) return;  // closed already, while a window opened meanwhile is still above it
  if (id == kLook) return UpdateControls();
  KillTimer(kAppear);
  auto* view = NativeView<QWidget>(*this);
  view->hide();
  // Qt heeds this attribute when a widget is shown, hence the hiding and showing around it.
  view->setAttribute(Qt::WA_DontShowOnScreen, false);
  view->show();
  view->activateWindow();
}

void JOV_ProgressHUD::UpdateControls() {
  State state;
  {
    // Held for the copy only, so that the worker doesn't wait while the controls are updated.
    std::lock_guard lock(m_mutex);
    state = m_State;
  }
  const bool cancelled = m_pThread && m_pThread->IsCancelled();
  m_Status.SetText(cancelled ? JOV_String(90020) : state.status);
  m_Progress.SetRange(state.min, state.max);
  m_Progress.SetPos(state.pos);
  // Goes grey after the first cancel, which also keeps OnClose from cancelling again.
  m_Cancel.Enable(state.canCancel && !cancelled);
}

bool JOV_ProgressHUD::OnCommand(long id) {
  if (id == 'not!') {
    m_pThread->Cancel();
    UpdateControls();
  }
  return true;
}

// The window stays until the work has ended; closing it is a way to cancel.
bool JOV_ProgressHUD::OnClose() {
  if (m_Cancel.IsEnabled()) OnCommand('not!');
  return true;
}

bool WaitFor(JOV_Dialog* owner, const JOV_String& status,
             const std::function<void(const Cancel&)>& work) {
  JOV_ProgressHUD wait(owner, status, JOV_ProgressHUD::kCanCancel);
  const auto thread = StartWorkerThread(
      {.work = [&work](JOV_Thread& thread) { work(Cancel(thread)); }, .window = &wait});
  // Without a thread the work runs right here, with an empty Cancel, and WaitFor returns true.
  if (!thread) work({});
  return !thread || !thread->IsCancelled();
}
