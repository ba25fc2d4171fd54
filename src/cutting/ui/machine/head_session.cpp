/*
 * Runs a window's calls to its machine one after another on a worker. Post queues a call;
 * StartNext takes the first one out, and its finish step hands on the answer and starts the next.
 * m_bWorking tells that a call is under way. The pad's moves pass through the same queue. Finish
 * takes no more calls, lets the waiting ones run and cancels the driver's work when that lasts too
 * long.
 */
#include "cutting/ui/machine/head_session.h"

#include <chrono>

#include "cutting/ui/machine/jog_pad.h"
#include "platform/main_queue.h"
#include "ui/dialogs/progress_hud.h"

namespace {

enum Texts : unsigned { kWaiting = 111008 };

using Device = JOV_VektDevice;
using namespace std::chrono_literals;

/// A question that isn't answered must be given up by the driver, which then tells of it.
constexpr auto kPatience = std::chrono::milliseconds(Wire::kQueryMs) + 1s;
/// A key repeats faster than a head moves; what is pressed beyond this would only make it run on.
constexpr size_t kMostWaitingSteps = 4;
/// Machines that move in steps are told their own axes, of which x runs away from the user.
constexpr Device::Direction kMachineWays[] = {Device::kRight, Device::kLeft, Device::kDown,
                                              Device::kUp};

}  // namespace

HeadSession::HeadSession(JOV_VektDevice& device) : m_Device(device) {
  device.SetProgress(&m_Progress);
}

void HeadSession::Post(Call call, std::function<void(bool)> then) {
  if (m_bFinished) return;
  m_Queue.push_back({std::move(call), std::move(then)});
  if (!m_bWorking) StartNext();
}

void HeadSession::StartNext() {
  m_bWorking = !m_Queue.empty();
  if (!m_bWorking) return;
  // Taken out of the queue before it runs, so the queue's size counts only the calls that still
  // wait.
  const auto entry = std::make_shared<Entry>(std::move(m_Queue.front()));
  m_Queue.pop_front();
  const auto answer = std::make_shared<bool>(false);
  // `then` may end this session, so it is the last to touch it.
  const auto finish = [this, entry, answer] {
    // Cleared before `then`, so that a call posted from there starts at once. The check of
    // m_bWorking below then keeps a second one from starting beside it.
    m_bWorking = false;
    // Expires with the session, and is asked before a member is read again.
    const std::weak_ptr<bool> alive = m_pAlive;
    if (entry->then && !m_bFinished) entry->then(*answer);
    if (!alive.expired() && !m_bWorking) StartNext();
  };
  // If no thread starts, the answer stays false and the queue goes on all the same.
  if (!StartWorkerThread(
          {.work = [this, entry, answer](JOV_Thread&) { *answer = entry->call(m_Device); },
           .finish = finish}))
    finish();
}

void HeadSession::PostMove(std::function<void(Device&)> move) {
  Post(
      [move](Device& device) {
        move(device);
        return device.IsConnected() && device.QueryHeadPosition();
      },
      [this](bool bKnown) {
        m_EventMoved.Fire(bKnown ? std::optional(m_Device.GetHeadPosition()) : std::nullopt);
      });
}

void HeadSession::Jog(Device::Direction direction, int nStep) {
  // With one call running and four waiting, a further press is dropped.
  if (m_Queue.size() >= kMostWaitingSteps) return;
  if (m_Device.GetJogging() != Device::Jogging::kUntilStopped)
    return PostMove([=](Device& device) { device.Jog(kMachineWays[direction], nStep); });
  // Whoever sets this back to false, the release or Finish, posts the stop, so a move is stopped
  // once.
  m_bMoving = true;
  Post([=](Device& device) {
    device.Jog(direction, nStep);
    return true;
  });
}

void HeadSession::Connect(JOV_VektControlBladeMover& pad) {
  m_pPad = &pad;
  pad.SetContinuous(m_Device.GetJogging() == Device::Jogging::kUntilStopped);
  pad.m_EventPress.Attach(
      [this](JOV_VektControlBladeMover::Press press) { Jog(press.direction, press.nStep); });
  pad.m_EventRelease.Attach([this](Device::Direction) {
    if (std::exchange(m_bMoving, false)) PostMove(&Device::StopMoving);
  });
}

void HeadSession::Finish(JOV_Dialog* owner) {
  if (m_bFinished) return;
  if (m_pPad) {
    m_pPad->m_EventPress.Clear();
    m_pPad->m_EventRelease.Clear();
  }
  // Must come before m_bFinished is set, after which Post refuses calls.
  if (std::exchange(m_bMoving, false)) PostMove(&Device::StopMoving);
  m_bFinished = true;
  // When called from within a `then`, no call is running although some may wait.
  if (!m_bWorking) StartNext();

  const auto isIdle = [this] { return !m_bWorking && m_Queue.empty(); };
  if (!isIdle()) {
    JOV_ProgressHUD wait(owner, JOV_String(kWaiting), JOV_ProgressHUD::kCanCancel);
    const auto watch = [&](JOV_Thread& thread) {
      const auto limit = std::chrono::steady_clock::now() + kPatience;
      // The queue and m_bWorking belong to the main thread, so the watch has them read there.
      for (bool bIdle = false; platform::CallOnMain([&] { bIdle = isIdle(); }) && !bIdle;) {
        if (thread.IsCancelled() || std::chrono::steady_clock::now() > limit)
          m_Progress.SetCancelled(true);
        std::this_thread::sleep_for(10ms);
      }
    };
    StartWorkerThread({.work = watch, .window = &wait});
    m_Progress.SetCancelled(true);
    // The finish steps use `this`, so the session may not end before the last of them has run.
    platform::ServeMainUntil(isIdle);
  }
  // The driver was given the address of a member, which must not outlast the session.
  m_Device.SetProgress(nullptr);
}
