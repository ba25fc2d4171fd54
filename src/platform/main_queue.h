#pragma once

#include <functional>

/// Work for the main thread. It runs in the order in which it was queued, also while a modal window
/// is open, and without any window system: a program without windows serves the queue itself.
namespace platform {

/// The thread that built the Application, or else the one that first asked.
bool IsMainThread();

/// Runs the work on the main thread, later; never before this call returns.
void PostToMain(std::function<void()> work);

/// Runs the work on the main thread and waits for it: at once when called there. False, without
/// having run it, once the program no longer serves the queue.
bool CallOnMain(const std::function<void()>& work);

/// On the main thread: goes on serving queued work, timers and windows until `done` answers true.
/// It is asked after every piece of work and when WakeMain is called. Calls may be nested, and each
/// ends on its own condition.
void ServeMainUntil(const std::function<bool()>& done);

/// From any thread: makes every ServeMainUntil look at its condition again.
void WakeMain();

}  // namespace platform
