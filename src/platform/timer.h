#pragma once

#include <functional>
#include <memory>

namespace platform {

/// A timer of the main thread. It goes on while modal windows are open, and ends with the object;
/// the object may be deleted in its own call.
class Timer {
 public:
  Timer();
  ~Timer();
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;

  /// Calls `work` every so many milliseconds, or only once.
  void Start(int milliseconds, std::function<void()> work, bool once = false);
  void Stop();
  bool IsRunning() const;

 private:
  struct Impl;
  std::unique_ptr<Impl> m_pImpl;
};

}  // namespace platform
