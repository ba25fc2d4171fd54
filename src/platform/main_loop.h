#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>

/// What the main queue and the window system's event loop need of each other. Only the sources of
/// platform/ include this.
namespace platform::main_loop {

using Clock = std::chrono::steady_clock;

/// An event loop that serves the main queue beside its own events.
class Host {
 public:
  virtual ~Host() = default;
  /// From any thread: makes the loop call Serve soon.
  virtual void Wake() = 0;
  /// On the main thread: has Serve called at this time, however deep loops are nested by then.
  virtual void WakeAt(std::optional<Clock::time_point> time) = 0;
  /// Waits for events, and handles them.
  virtual void HandleEvents() = 0;
};

/// Takes the calling thread as the main one. Without a host the program serves the queue itself.
void Attach(Host* host);
/// Ends the service: work that still waits is dropped and its callers are told so. The host
/// until now.
Host* Detach();

/// Runs due timers and queued work, until there is none or the window system's events are due.
void Serve();

/// Tells the host again when the next timer is due.
void UpdateWakeTime();

/// All on the main thread. A timer is not called again while its call is running.
uint64_t StartTimer(std::chrono::milliseconds interval, std::function<void()> work, bool once);
void StopTimer(uint64_t timer);
bool IsTimerRunning(uint64_t timer);

}  // namespace platform::main_loop
