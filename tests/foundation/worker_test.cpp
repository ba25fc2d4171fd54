// Built twice: among the other tests, and alone under the thread sanitizer.
#include "foundation/worker.h"

#include <chrono>
#include <random>
#include <vector>

#include <gtest/gtest.h>
#include <pthread.h>

#include "platform/main_queue.h"

using std::chrono::microseconds;

namespace {

// A modal window as the run sees it. It may close by itself, before or after the work has ended.
class Window : public JOV_WorkerWindow {
 public:
  void Show(JOV_Thread& thread) override {
    ++shown;
    // The work of a cancelled job loops until it sees the cancel, so without this a run behind a
    // window would not end.
    if (cancels) platform::PostToMain([&thread] { thread.Cancel(); });
    // The main queue has to be served while the window is open, or the posted cancel and the
    // worker's calls to the main thread would wait.
    if (!returnsAtOnce) platform::ServeMainUntil([this] { return closed > 0; });
    // From here on Close must not be called any more, which Close itself checks.
    showing = false;
  }
  void Close() override {
    EXPECT_TRUE(showing);
    ++closed;
  }
  bool cancels = false;
  bool returnsAtOnce = false;
  bool showing = true;
  int shown = 0;
  int closed = 0;
};

}  // namespace

TEST(Worker, FinishesOnceOnItsStartersThreadHoweverItEnds) {
  constexpr int kJobs = 2000;
  // The fixed seed gives the same jobs in each run; only the timing between threads differs.
  std::mt19937 random(1);
  const auto starter = std::this_thread::get_id();
  int finished = 0;
  for (int job = 0; job < kJobs; ++job) {
    // Kind 0 ends at once, 1 waits for its cancel, 2 sleeps for up to 199 microseconds and 3 calls
    // back to the main thread.
    const int kind = static_cast<int>(random() % 4);
    const microseconds time(random() % 200);
    auto window = std::make_unique<Window>();
    window->cancels = kind == 1;
    window->returnsAtOnce = random() % 4 == 0;
    // Not atomic on purpose: the end of the work comes before the finish step.
    auto result = std::make_shared<int>(0);
    JOV_WorkerThreadParams params;
    params.work = [=](JOV_Thread& thread) {
      EXPECT_NE(std::this_thread::get_id(), starter);
      if (kind == 1) {
        while (!thread.IsCancelled()) std::this_thread::sleep_for(microseconds(10));
      } else if (kind == 2) {
        std::this_thread::sleep_for(time);
      } else if (kind == 3) {
        // The call sets 1 and the increment after it makes 2. The finish step can only see 2 if
        // the call was over before the worker went on.
        EXPECT_TRUE(platform::CallOnMain([result] { *result = 1; }));
      }
      ++*result;
    };
    params.finish = [=, &finished] {
      EXPECT_EQ(std::this_thread::get_id(), starter);
      EXPECT_EQ(*result, kind == 3 ? 2 : 1);
      ++finished;
    };
    const bool behindWindow = random() % 2 == 0;
    if (behindWindow) params.window = window.get();
    const auto thread = StartWorkerThread(std::move(params));
    ASSERT_TRUE(thread);
    // Behind a window the start returns after the finish step. Without one, that step cannot run
    // before this thread waits, so the count is still the old one.
    if (behindWindow) {
      EXPECT_EQ(finished, job + 1);
      EXPECT_EQ(window->shown, 1);
      EXPECT_LE(window->closed, 1);
    } else {
      EXPECT_EQ(finished, job);
      if (kind == 1) thread->Cancel();
      thread->WaitUntilFinished();
    }
    EXPECT_TRUE(thread->IsFinished());
    EXPECT_EQ(finished, job + 1);
    // Only the local pointer is left, so the work and finish functions, which held copies, have
    // been released although the thread object still exists.
    EXPECT_EQ(result.use_count(), 1);
  }
}

TEST(Worker, RunsManyAtOnce) {
  std::vector<std::shared_ptr<JOV_Thread>> threads;
  // The workers count at the same time and need an atomic; the finish steps run one by one on this
  // thread, so a plain int will do.
  std::atomic<int> worked = 0;
  int finished = 0;
  for (int i = 0; i < 50; ++i)
    threads.push_back(
        StartWorkerThread({.work = [&](JOV_Thread&) { ++worked; }, .finish = [&] { ++finished; }}));
  for (const auto& thread : threads) thread->WaitUntilFinished();
  EXPECT_EQ(worked, 50);
  EXPECT_EQ(finished, 50);
}

TEST(Worker, MayLoseItsOwnerInItsFinishStep) {
  struct Owner {
    ~Owner() {
      thread->Cancel();
      // This runs inside the finish step, so the wait must not wait for that very step to end.
      thread->WaitUntilFinished();
    }
    std::shared_ptr<JOV_Thread> thread;
  };
  auto owner = std::make_unique<Owner>();
  owner->thread = StartWorkerThread({.finish = [&] { owner.reset(); }});
  platform::ServeMainUntil([&] { return !owner; });
}

TEST(Worker, TellsWhenNoThreadCanBeMade) {
  pthread_attr_t usual, huge;
  pthread_getattr_default_np(&usual);
  pthread_attr_init(&huge);
  // A stack of 2^50 bytes cannot be had, so creating the thread fails.
  pthread_attr_setstacksize(&huge, size_t{1} << 50);
  ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
  Window window;
  const auto thread = StartWorkerThread({.work = [](JOV_Thread&) { ADD_FAILURE(); },
                                         .finish = [] { ADD_FAILURE(); },
                                         .window = &window});
  // The default holds for the whole process and must be put back, or later tests could start no
  // threads.
  pthread_setattr_default_np(&usual);
  EXPECT_FALSE(thread);
  EXPECT_EQ(window.shown, 0);
}
