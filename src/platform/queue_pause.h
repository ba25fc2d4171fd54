#pragma once

namespace platform {

/// On the main thread: while one exists, queued work and timers wait, though windows are served.
class QueuePause {
 public:
  QueuePause();
  ~QueuePause();
  QueuePause(const QueuePause&) = delete;
  QueuePause& operator=(const QueuePause&) = delete;

  static bool IsOn();
};

}  // namespace platform
