/*
 * Runs jobs one after another on its own thread and posts each answer to the main thread, where
 * the count of untold jobs goes down.
 */
#include "workspace/recovery/background_writer.h"

#include "platform/main_queue.h"

BackgroundWriter::BackgroundWriter() : m_thread(&BackgroundWriter::Work, this) {}

BackgroundWriter::~BackgroundWriter() {
  {
    const std::lock_guard lock(m_mutex);
    m_bEnding = true;
  }
  m_Wake.notify_one();
  m_thread.join();
}

void BackgroundWriter::Add(std::function<bool()> job, std::function<void(bool)> done) {
  ++*m_pUntold;
  const std::lock_guard lock(m_mutex);
  m_vJobs.push_back(
      [job = std::move(job), done = std::move(done), untold = std::weak_ptr(m_pUntold)] {
        // The job runs here on the worker, while the capture is built; only the inner body runs on
        // the main thread. Its weak count is gone once the writer is, which silences late answers.
        platform::PostToMain([succeeded = job(), done, untold] {
          const auto count = untold.lock();
          if (!count) return;
          if (done) done(succeeded);
          --*count;
        });
      });
  m_Wake.notify_one();
}

void BackgroundWriter::Flush() {
  platform::ServeMainUntil([this] { return *m_pUntold == 0; });
}

void BackgroundWriter::Work() {
  while (true) {
    std::unique_lock lock(m_mutex);
    m_Wake.wait(lock, [this] { return m_bEnding || !m_vJobs.empty(); });
    // Ending counts only once the queue is empty, so jobs that are left still run.
    if (m_vJobs.empty()) return;
    const std::function<void()> job = std::move(m_vJobs.front());
    m_vJobs.pop_front();
    // Unlocked, so that Add needn't wait for a slow job.
    lock.unlock();
    job();
  }
}
