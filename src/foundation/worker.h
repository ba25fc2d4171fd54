#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <thread>
#include <utility>

#include "foundation/cancel.h"

/// A window that is open while a worker works, as the worker's run sees it. Both calls come on the
/// main thread.
class JOV_WorkerWindow {
 public:
  virtual ~JOV_WorkerWindow() = default;
  /// Shows the window and serves the program until Close. A Cancel button calls thread.Cancel() and
  /// leaves the window open: the work goes on until it has noticed.
  virtual void Show(JOV_Thread& thread) = 0;
  /// Ends Show. Called once, and not at all when Show has returned already.
  virtual void Close() = 0;
};

/// What a worker does, and how its starter learns of the end.
struct JOV_WorkerThreadParams {
  std::function<void(JOV_Thread& thread)> work = {};  // on the new thread
  std::function<void()> finish = {};                  // then, once, on the main thread
  JOV_WorkerWindow* window = nullptr;                 // shown meanwhile
};

/// A piece of work on a thread of its own, from StartWorkerThread to the end of its finish step.
class JOV_Thread {
 public:
  explicit JOV_Thread(JOV_WorkerThreadParams params) : m_params(std::move(params)) {}
  ~JOV_Thread();
  JOV_Thread(const JOV_Thread&) = delete;
  JOV_Thread& operator=(const JOV_Thread&) = delete;

  /// Asks the work to stop; it looks at IsCancelled where it can. From any thread.
  void Cancel() { m_bCancelled = true; }
  bool IsCancelled() const { return m_bCancelled; }

  /// Main thread: whether the finish step has run, or is running now.
  bool IsFinished() const { return m_bFinished; }
  /// Main thread: serves the program until then. An owner that goes before its worker has ended
  /// cancels and waits; it may go in the finish step, too.
  void WaitUntilFinished();

 private:
  friend std::shared_ptr<JOV_Thread> StartWorkerThread(JOV_WorkerThreadParams params);
  void OnWorkEnded();
  void Finish();

  JOV_WorkerThreadParams m_params;
  std::thread m_thread;
  std::atomic<bool> m_bCancelled = false;
  bool m_bShowing = false;
  bool m_bEnded = false;
  bool m_bFinished = false;
};

/// Starts a worker; main thread only. Without a window it returns at once and the finish step comes
/// through the main queue; with one it returns after the window has closed and the finish step has
/// run. Null when no thread can be made: neither step runs then, and no window appears.
std::shared_ptr<JOV_Thread> StartWorkerThread(JOV_WorkerThreadParams params);
