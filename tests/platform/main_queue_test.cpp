/*
 * Checks the queue that brings work to the main thread, and the timers that fire there. Tests post
 * or call work, often from other threads, and then serve the queue with ServeMainUntil until a
 * condition holds. Work runs while the main thread serves, so local variables captured by
 * reference stay valid as long as the test waits for that work before returning.
 */
#include "platform/main_queue.h"

#include <atomic>
#include <chrono>
#include <thread>

#include <gmock/gmock.h>

#include "platform/timer.h"

// Built into two programs: one whose queue is served by a window system, and one without windows.

namespace {

using platform::CallOnMain;
using platform::IsMainThread;
using platform::PostToMain;
using platform::ServeMainUntil;
using platform::Timer;
using platform::WakeMain;
using testing::ElementsAre;

class MainQueue : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(IsMainThread()); }
};

TEST_F(MainQueue, RunsPostedWorkInOrderAndNeverBeforeThePostReturns) {
  std::vector<int> order;
  // The nested post goes behind work already waiting: 1 and 2 come from the first piece, 3 was
  // queued before it ran, and 4 comes last.
  PostToMain([&] {
    order.push_back(1);
    PostToMain([&] { order.push_back(4); });
    order.push_back(2);
  });
  PostToMain([&] { order.push_back(3); });
  EXPECT_TRUE(order.empty());
  ServeMainUntil([&] { return order.size() == 4; });
  EXPECT_THAT(order, ElementsAre(1, 2, 3, 4));
}

TEST_F(MainQueue, StopsServingRightAfterTheWorkThatEndsTheWait) {
  std::vector<int> order;
  for (int i = 1; i <= 3; ++i) PostToMain([&order, i] { order.push_back(i); });
  // The condition has to be looked at after each piece of work, or 2 and 3 would run as well.
  ServeMainUntil([&] { return order.size() == 1; });
  EXPECT_THAT(order, ElementsAre(1));
  // Runs the two remaining pieces, which refer to the local vector and must not outlive it.
  ServeMainUntil([&] { return order.size() == 3; });
}

TEST_F(MainQueue, CallsFromManyThreadsRunOnceEachOnTheMainThread) {
  constexpr int kThreads = 8, kCalls = 500;
  int sum = 0;  // only touched on the main thread
  std::atomic<int> ended = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&] {
      for (int call = 0; call < kCalls; ++call) {
        int result = 0;
        EXPECT_TRUE(CallOnMain([&] {
          EXPECT_TRUE(IsMainThread());
          result = ++sum;
        }));
        // The result is set on the main thread, so a value above zero here shows that CallOnMain
        // waited for its work.
        EXPECT_GT(result, 0);
      }
      EXPECT_FALSE(IsMainThread());
      ++ended;
      // Changing the counter does not wake the main thread by itself, so the wake has to follow
      // the increment.
      WakeMain();
    });
  }
  ServeMainUntil([&] { return ended == kThreads; });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(sum, kThreads * kCalls);
}

TEST_F(MainQueue, NestedWaitsServeTheRestAndEndOnTheirOwnConditions) {
  std::vector<std::string> order;
  bool innerDone = false, outerDone = false;
  Timer timer;
  timer.Start(
      1, [&] { outerDone = true; }, true);
  PostToMain([&] {
    order.push_back("modal opens");
    // The inner wait has to serve both the queue and the timer, as its two flags come from one
    // each. The outer wait cannot end before this piece of work returns.
    ServeMainUntil([&] { return innerDone && outerDone; });
    order.push_back("modal ends");
  });
  std::thread worker([&] {
    // Blocks the worker until a wait on the main thread serves the call, so innerDone is posted
    // strictly after "call" is recorded.
    CallOnMain([&] { order.push_back("call"); });
    PostToMain([&] { innerDone = true; });
  });
  ServeMainUntil([&] { return order.size() == 3; });
  worker.join();
  EXPECT_THAT(order, ElementsAre("modal opens", "call", "modal ends"));
}

TEST_F(MainQueue, WakesAWaitWhoseConditionAnotherThreadFulfils) {
  // Many rounds, because a wake-up lost between checking the condition and going to sleep would
  // show only now and then.
  for (int round = 0; round < 200; ++round) {
    std::atomic<bool> done = false;
    std::thread worker([&] {
      done = true;
      WakeMain();
    });
    ServeMainUntil([&] { return done.load(); });
    worker.join();
  }
}

TEST(MainTimer, RepeatsUntilStoppedAndOnceMeansOnce) {
  int ticks = 0, once = 0;
  Timer repeating, single;
  single.Start(
      0, [&] { ++once; }, true);
  repeating.Start(1, [&] {
    if (++ticks == 5) repeating.Stop();
  });
  EXPECT_TRUE(repeating.IsRunning());
  ServeMainUntil([&] { return !repeating.IsRunning() && once; });
  // Goes on serving for a while after the stop, so that a sixth tick or a second single call would
  // have time to show.
  Timer end;
  bool over = false;
  end.Start(
      20, [&] { over = true; }, true);
  ServeMainUntil([&] { return over; });
  EXPECT_EQ(ticks, 5);
  EXPECT_EQ(once, 1);
  EXPECT_FALSE(repeating.IsRunning());
  EXPECT_FALSE(single.IsRunning());
}

TEST(MainTimer, MayBeDeletedInItsOwnCall) {
  auto timer = std::make_unique<Timer>();
  bool called = false;
  // The callback destroys the timer that is calling it and then reads its own captured string, so
  // the callable has to stay alive until the call returns.
  timer->Start(0, [&, text = std::string("still here after the timer is gone")] {
    timer.reset();
    called = !text.empty();
  });
  ServeMainUntil([&] { return called; });
  EXPECT_EQ(timer, nullptr);
}

TEST(MainTimer, OthersGoOnWhileACallWaitsButItIsNotCalledAgain) {
  int outer = 0, inner = 0;
  Timer waiting, other;
  waiting.Start(1, [&] {
    ++outer;
    // The first call waits inside itself until the other timer has fired ten times. Were this
    // timer called again meanwhile, outer would reach 2 and the check below would fail when the
    // first call resumed.
    if (outer == 1) ServeMainUntil([&] { return inner == 10; });
    EXPECT_TRUE(outer != 1 || inner == 10);
  });
  other.Start(1, [&] { ++inner; });
  ServeMainUntil([&] { return outer == 2; });
  EXPECT_GE(inner, 10);
}

}  // namespace
