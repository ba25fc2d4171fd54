/*
 * Runs jobs with StartWorkerThread under a progress window and checks when that window is updated,
 * cancelled and hidden. StartWorkerThread returns after the job and its finish step, and the main
 * thread handles events meanwhile, which lets steps queued with Later or PostToMain run during the
 * job. Worker and main thread signal each other through atomics.
 */
#include "ui/dialogs/progress_hud.h"

#include <QLabel>
#include <QProgressBar>

#include "ui/user.h"

TEST(ProgressHUD, ShowsWhatTheWorkerSays) {
  JOV_ProgressHUD wait(nullptr, "First");
  std::atomic<bool> seen = false;
  int finished = 0;
  Later([&] {
    const auto* status = qobject_cast<QLabel*>(ViewOf(wait, 'sSta'));
    const auto* bar = qobject_cast<QProgressBar*>(ViewOf(wait, 'pbCt'));
    EXPECT_TRUE(QTest::qWaitFor([&] { return status->text() == "Second" && bar->value() == 7; }));
    EXPECT_EQ(bar->maximum(), 9);
    EXPECT_FALSE(ViewOf(wait, 'not!')->isEnabled());
    // The worker spins until seen is set, so its check of IsCancelled comes after both of these
    // attempts.
    PressKey(wait, Qt::Key_Escape);
    wait.GetImpl()->View()->close();
    EXPECT_TRUE(wait.IsVisible()) << "it can't be cancelled";
    seen = true;
  });
  StartWorkerThread({.work =
                         [&](JOV_Thread& thread) {
                           wait.SetRange(0, 9);
                           wait.SetProgress(7);
                           wait.SetStatus("Second");
                           while (!seen) std::this_thread::yield();
                           EXPECT_FALSE(thread.IsCancelled());
                         },
                     .finish =
                         [&] {
                           EXPECT_FALSE(wait.IsVisible());
                           ++finished;
                         },
                     .window = &wait});
  EXPECT_EQ(finished, 1);
}

TEST(ProgressHUD, StaysUntilACancelledWorkerHasEnded) {
  JOV_ProgressHUD wait(nullptr, "Working", JOV_ProgressHUD::kCanCancel);
  std::atomic<bool> cancelled = false, mayEnd = false, ended = false;
  Later([&] {
    Click(wait, 'not!');
    // Cancel is only a request. The worker notices it and then waits for mayEnd, which gives time
    // to check that the window is still there with its button disabled.
    EXPECT_TRUE(QTest::qWaitFor([&] { return cancelled.load(); }));
    EXPECT_TRUE(wait.IsVisible());
    EXPECT_FALSE(ViewOf(wait, 'not!')->isEnabled());
    mayEnd = true;
  });
  bool finished = false;
  StartWorkerThread({.work =
                         [&](JOV_Thread& thread) {
                           while (!thread.IsCancelled()) std::this_thread::yield();
                           cancelled = true;
                           while (!mayEnd) std::this_thread::yield();
                           // The finish step copies this flag, so finished becomes true only if
                           // the worker had ended by then.
                           ended = true;
                         },
                     .finish = [&] { finished = ended; },
                     .window = &wait});
  EXPECT_TRUE(finished);
}

TEST(ProgressHUD, ManyShortJobsOneAfterTheOther) {
  int finished = 0;
  for (int i = 0; i < 100; ++i) {
    JOV_ProgressHUD wait(nullptr, "Working", JOV_ProgressHUD::kCanCancel);
    // Every third job (0, 3, 6 and so on) is also closed by a posted call. That call refers to
    // wait, so it has to run before this turn of the loop ends.
    if (i % 3 == 0) platform::PostToMain([&] { wait.GetImpl()->View()->close(); });
    StartWorkerThread({.work = [&](JOV_Thread&) { wait.SetProgress(i); },
                       .finish = [&] { ++finished; },
                       .window = &wait});
  }
  EXPECT_EQ(finished, 100);
}

TEST(ProgressHUD, DoesNotAppearAfterTheWorkIsDone) {
  JOV_ProgressHUD wait(nullptr, "Working");
  std::atomic<bool> done = false;
  // A question that opens during the work outlasts it.
  platform::PostToMain([&] {
    // Runs inside the qWait below, so the job ends early in those 400 ms while the main thread is
    // still held up here. The window must not appear in the time that is left.
    platform::PostToMain([&] { done = true; });
    QTest::qWait(400);
    EXPECT_FALSE(wait.IsVisible());
  });
  StartWorkerThread({.work =
                         [&](JOV_Thread&) {
                           while (!done) std::this_thread::yield();
                         },
                     .finish =
                         [&] {
                           QTest::qWait(300);
                           EXPECT_FALSE(wait.IsVisible());
                         },
                     .window = &wait});
}
