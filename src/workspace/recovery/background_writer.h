#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

/// The one thread that writes the working files, a job at a time in the order in which they came.
class BackgroundWriter {
 public:
  BackgroundWriter();
  /// Waits for the jobs that are left, but tells nobody of them any more.
  ~BackgroundWriter();

  /// `done` gets the job's answer, on the main thread.
  void Add(std::function<bool()> job, std::function<void(bool)> done = {});
  /// Serves the main queue until all jobs are done and told.
  void Flush();

 private:
  void Work();

  std::mutex m_mutex;
  std::condition_variable m_Wake;
  std::deque<std::function<void()>> m_vJobs;
  bool m_bEnding = false;
  const std::shared_ptr<size_t> m_pUntold = std::make_shared<size_t>(0);  // of the main thread
  std::thread m_thread;
};
