/*
 * Runs work and timers on the main thread. Posted work and blocking calls from any thread go into
 * one queue under a mutex, while timers belong to the main thread and need no lock. With a host
 * attached, its event loop is woken to call Serve; without one, ServeMainUntil runs the work
 * itself and sleeps on a condition variable. Work may open nested loops, so it runs without the
 * lock and the state is settled before it starts. Detach closes the queue until the next Attach.
 */
#include "platform/main_queue.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/main_loop.h"
#include "platform/queue_pause.h"

namespace platform {
namespace {

using main_loop::Clock;

struct TimerEntry {
  Clock::time_point due;
  std::chrono::milliseconds interval;
  std::shared_ptr<const std::function<void()>> work;
  bool once;
  bool calling = false;
};

// A call of another thread that waits for its work.
struct Call {
  // The order matters: waiting callers take kDone and above as the end.
  enum State { kQueued, kRunning, kDone, kDropped };
  explicit Call(const std::function<void()>* work) : work(work) {}

  // Belongs to the caller, which stays blocked until the work has run or was dropped.
  const std::function<void()>* const work;
  State state = kQueued;
  std::condition_variable ended;
};

struct Queue {
  std::atomic<std::thread::id> mainThread;

  std::mutex mutex;
  std::condition_variable changed;  // for the main thread when it has no host
  bool closed = false;
  // Ends a wait even without new work, so that a loop checks its condition again.
  bool woken = false;
  std::deque<std::function<void()>> work;
  std::deque<std::shared_ptr<Call>> calls;
  main_loop::Host* host = nullptr;

  // Touched by the main thread only.
  std::map<uint64_t, TimerEntry> timers;
  uint64_t lastTimer = 0;
  // The condition of the innermost ServeMainUntil, by which Serve stops early.
  const std::function<bool()>* innermostDone = nullptr;
  int pauses = 0;
};

// Never destroyed: other threads may use it until the very end of the process.
Queue& TheQueue() {
  static Queue& queue = *new Queue;
  return queue;
}

// The caller holds the mutex, so the host can't be detached meanwhile.
void WakeLocked(Queue& queue) {
  queue.woken = true;
  if (queue.host) queue.host->Wake();
  queue.changed.notify_one();
}

std::optional<Clock::time_point> NextDue(const Queue& queue) {
  std::optional<Clock::time_point> next;
  for (const auto& [id, timer] : queue.timers)
    if (!timer.calling && (!next || timer.due < *next)) next = timer.due;
  return next;
}

void TellHost(Queue& queue) {
  if (queue.host) queue.host->WakeAt(NextDue(queue));
}

bool RunDueTimer(Queue& queue) {
  if (queue.timers.empty()) return false;
  const auto now = Clock::now();
  auto due = queue.timers.end();
  for (auto it = queue.timers.begin(); it != queue.timers.end(); ++it) {
    if (it->second.calling || it->second.due > now) continue;
    if (due == queue.timers.end() || it->second.due < due->second.due) due = it;
  }
  if (due == queue.timers.end()) return false;

  const uint64_t id = due->first;
  // Keeps the function alive when the entry is erased, be it below or by the work itself.
  const auto work = due->second.work;
  if (due->second.once) {
    queue.timers.erase(due);
  } else {
    due->second.calling = true;
  }
  // A nested loop in the work needs the next timer's time beforehand.
  TellHost(queue);
  (*work)();
  // The call may have stopped its own timer.
  if (const auto again = queue.timers.find(id); again != queue.timers.end()) {
    again->second.calling = false;
    // Keeps the beat but doesn't make up for missed calls: due at 0 with an interval of 100 ms, a
    // call that ends at 30 comes again at 100, one that ends at 350 is due again at once.
    again->second.due = std::max(again->second.due + again->second.interval, Clock::now());
    TellHost(queue);
  }
  return true;
}

bool RunQueuedWork(Queue& queue) {
  std::function<void()> work;
  {
    std::lock_guard lock(queue.mutex);
    if (queue.work.empty()) return false;
    work = std::move(queue.work.front());
    queue.work.pop_front();
    // The work may open a loop of its own, which has to serve the rest.
    if (!queue.work.empty() && queue.host) queue.host->Wake();
  }
  work();
  return true;
}

// Timers and queued work take turns, so that neither holds up the other.
bool RunOne(Queue& queue) {
  static bool s_timersFirst = false;
  s_timersFirst = !s_timersFirst;
  if (s_timersFirst) return RunDueTimer(queue) || RunQueuedWork(queue);
  return RunQueuedWork(queue) || RunDueTimer(queue);
}

void Wait(Queue& queue) {
  const auto due = NextDue(queue);
  std::unique_lock lock(queue.mutex);
  const auto ready = [&] { return queue.woken || !queue.work.empty(); };
  if (due) {
    queue.changed.wait_until(lock, *due, ready);
  } else {
    queue.changed.wait(lock, ready);
  }
  queue.woken = false;
}

}  // namespace

bool IsMainThread() {
  std::thread::id main;
  const std::thread::id self = std::this_thread::get_id();
  // The first thread to ask becomes the main one if none was set; otherwise the failed exchange
  // loads the real id into main.
  return TheQueue().mainThread.compare_exchange_strong(main, self) || main == self;
}

void PostToMain(std::function<void()> work) {
  if (!work) return;
  Queue& queue = TheQueue();
  std::lock_guard lock(queue.mutex);
  if (queue.closed) return;
  queue.work.push_back(std::move(work));
  WakeLocked(queue);
}

bool CallOnMain(const std::function<void()>& work) {
  if (IsMainThread()) {
    work();
    return true;
  }
  Queue& queue = TheQueue();
  const auto call = std::make_shared<Call>(&work);
  std::unique_lock lock(queue.mutex);
  if (queue.closed) return false;
  queue.calls.push_back(call);
  queue.work.push_back([&queue, call] {
    {
      std::lock_guard lock(queue.mutex);
      // Once off this list, the call can't be dropped by a Detach, even by one that its own work
      // makes.
      std::erase(queue.calls, call);
      call->state = Call::kRunning;
    }
    (*call->work)();
    std::lock_guard lock(queue.mutex);
    call->state = Call::kDone;
    call->ended.notify_one();
  });
  WakeLocked(queue);
  // Waiting releases the mutex, so the main thread can get at the work.
  call->ended.wait(lock, [&] { return call->state >= Call::kDone; });
  return call->state == Call::kDone;
}

void ServeMainUntil(const std::function<bool()>& done) {
  Queue& queue = TheQueue();
  const auto* outer = std::exchange(queue.innermostDone, &done);
  while (!done()) {
    if (queue.host) {
      queue.host->HandleEvents();
    } else if (!RunOne(queue)) {
      Wait(queue);
    }
  }
  queue.innermostDone = outer;
}

QueuePause::QueuePause() { ++TheQueue().pauses; }

QueuePause::~QueuePause() {
  // Serve did nothing during the pause, so work that came in needs a fresh wake-up.
  if (--TheQueue().pauses == 0) WakeMain();
}

bool QueuePause::IsOn() { return TheQueue().pauses > 0; }

void WakeMain() {
  Queue& queue = TheQueue();
  std::lock_guard lock(queue.mutex);
  WakeLocked(queue);
}

namespace main_loop {

void Attach(Host* host) {
  Queue& queue = TheQueue();
  std::lock_guard lock(queue.mutex);
  queue.mainThread = std::this_thread::get_id();
  queue.closed = false;
  queue.host = host;
  // Work posted before this host came hasn't woken it.
  if (host && !queue.work.empty()) host->Wake();
}

Host* Detach() {
  Queue& queue = TheQueue();
  std::deque<std::function<void()>> dropped;  // destroyed after the lock is gone
  std::lock_guard lock(queue.mutex);
  queue.closed = true;
  dropped.swap(queue.work);
  // Only calls that haven't started are listed, so a running one still reports its own end.
  for (const auto& call : queue.calls) {
    call->state = Call::kDropped;
    call->ended.notify_one();
  }
  queue.calls.clear();
  return std::exchange(queue.host, nullptr);
}

void Serve() {
  Queue& queue = TheQueue();
  if (queue.pauses > 0) return;
  // After about 8 ms the window system's events get their turn; a single long call can exceed
  // this.
  const auto pause = Clock::now() + std::chrono::milliseconds(8);
  while (RunOne(queue)) {
    const bool ends = queue.innermostDone && (*queue.innermostDone)();
    if (!ends && Clock::now() < pause) continue;
    std::lock_guard lock(queue.mutex);
    // Timers need no wake here, as the host has been told their time.
    if (!queue.work.empty() && queue.host) queue.host->Wake();
    return;
  }
}

void UpdateWakeTime() { TellHost(TheQueue()); }

uint64_t StartTimer(std::chrono::milliseconds interval, std::function<void()> work, bool once) {
  Queue& queue = TheQueue();
  // Counting starts at 1, so 0 never names a timer.
  const uint64_t id = ++queue.lastTimer;
  queue.timers[id] = {Clock::now() + interval, interval,
                      std::make_shared<const std::function<void()>>(std::move(work)), once};
  TellHost(queue);
  return id;
}

void StopTimer(uint64_t timer) {
  Queue& queue = TheQueue();
  if (queue.timers.erase(timer)) TellHost(queue);
}

bool IsTimerRunning(uint64_t timer) { return TheQueue().timers.count(timer) != 0; }

}  // namespace main_loop
}  // namespace platform
