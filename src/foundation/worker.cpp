#include "foundation/worker.h"

#include <system_error>

#include "platform/main_queue.h"

Cancel::Cancel(const JOV_Thread& thread)
    : m_isCancelled([&thread] { return thread.IsCancelled(); }) {}

JOV_Thread::~JOV_Thread() {
  // Only when the program ended before its worker did.
  if (m_thread.joinable()) m_thread.detach();
}

void JOV_Thread::WaitUntilFinished() {
  platform::ServeMainUntil([this] { return m_bFinished; });
}

void JOV_Thread::OnWorkEnded() {
  m_thread.join();  // its last act was to call for this
  m_bEnded = true;
  if (!m_params.window) {
    Finish();
  } else if (m_bShowing) {
    m_params.window->Close();
  }
}

void JOV_Thread::Finish() {
  // What the steps hold on to goes with them, on this thread.
  const JOV_WorkerThreadParams params = std::exchange(m_params, {});
  m_bFinished = true;  // before the step: its owner may go in it, and would wait for ever
  if (params.finish) params.finish();
}

std::shared_ptr<JOV_Thread> StartWorkerThread(JOV_WorkerThreadParams params) {
  const auto thread = std::make_shared<JOV_Thread>(std::move(params));
  try {
    thread->m_thread = std::thread([thread] {
      if (thread->m_params.work) thread->m_params.work(*thread);
      platform::PostToMain([thread] { thread->OnWorkEnded(); });
    });
  } catch (const std::system_error&) {
    return nullptr;
  }
  if (JOV_WorkerWindow* window = thread->m_params.window) {
    thread->m_bShowing = true;
    window->Show(*thread);
    thread->m_bShowing = false;
    platform::ServeMainUntil([&] { return thread->m_bEnded; });
    thread->Finish();
  }
  return thread;
}
