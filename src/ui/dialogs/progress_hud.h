#pragma once

#include <mutex>

#include "foundation/worker.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

/// The window that is open while a worker works: it says what is being done and how far it is, and
/// can let the user cancel. All of it may be changed by the worker itself.
///
///     JOV_ProgressHUD wait(this, JOV_String(5103), JOV_ProgressHUD::kCanCancel);
///     StartWorkerThread({.work = [&](JOV_Thread& thread) { Trace(picture, thread, wait); },
///                        .finish = [&] { Show(picture); },
///                        .window = &wait});
///
/// It appears when the work takes longer than a moment. A cancelled worker is still waited for;
/// `JOV_Thread::IsCancelled` tells it to stop.
class JOV_ProgressHUD : public JOV_Dialog, public JOV_WorkerWindow {
 public:
  enum Options : bool { kNoCancel = false, kCanCancel = true };
  explicit JOV_ProgressHUD(JOV_Dialog* owner, const JOV_String& status = {},
                           bool canCancel = kNoCancel);

  // From any thread. They show at the next look of the window, several times a second.
  void SetStatus(const JOV_String& text);
  /// Without a range the window only shows that work is going on.
  void SetRange(long min, long max);
  void SetProgress(long pos);
  void SetCanCancel(bool canCancel);

  using JOV_Dialog::Show;
  void Show(JOV_Thread& thread) override;
  void Close() override { EndModal('ok  '); }

 private:
  struct State {
    JOV_String status;
    long min = 0;
    long max = 0;
    long pos = 0;
    bool canCancel = false;
  };

  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  bool OnClose() override;
  void OnTimer(long id) override;

  JOV_Dialog* const m_pOwner;
  JOV_Thread* m_pThread = nullptr;
  std::mutex m_mutex;
  State m_State;

  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlProgressBar m_Progress{this, 'pbCt'};
  JOV_ControlButton m_Cancel{this, 'not!'};
};

/// Has a worker do something behind such a window. False when the user has cancelled it.
bool WaitFor(JOV_Dialog* owner, const JOV_String& status,
             const std::function<void(const Cancel&)>& work);
