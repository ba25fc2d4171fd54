#pragma once

#include <cstdint>
#include <functional>

namespace platform {

/// A timer of the main thread. It goes on while modal windows are open, and ends with the object;
/// the object may be deleted in its own call.
class Timer {
 public:
  Timer() = default;
  ~Timer();
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;

  /// Calls `work` every so many milliseconds, or only once.
  void Start(int milliseconds, std::function<void()> work, bool once = false);
  void Stop();
  bool IsRunning() const;

 private:
  uint64_t m_nTimer = 0;
};

}  // namespace platform
