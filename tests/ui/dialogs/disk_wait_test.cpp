/*
 * Checks that a wait on the main thread paints its message but leaves posted work queued until the
 * wait is over.
 */
#include "ui/dialogs/disk_wait.h"

#include <QLabel>
#include <QTimer>

#include "platform/queue_pause.h"
#include "ui/user.h"

TEST(DiskWait, OnlyPaintsAndTellsWhatIsGoingOn) {
  bool served = false;
  platform::PostToMain([&served] { served = true; });
  std::atomic<bool> seen = false;
  // The job below spins until this timer has seen the label, so it must run off the main thread,
  // or the timer could never fire.
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [&seen] {
    for (const QWidget* window : QApplication::topLevelWidgets())
      for (const auto* label : window->findChildren<QLabel*>())
        if (label->isVisible() && label->text() == "Saving") seen = true;
  });
  look.start(5);
  WaitForDisk(nullptr, "Saving", [&seen] {
    while (!seen) std::this_thread::yield();
  });
  EXPECT_FALSE(served || platform::QueuePause::IsOn());
  EXPECT_TRUE(QTest::qWaitFor([&served] { return served; }));

  // What is done in a moment shows no window and keeps nothing waiting.
  bool done = false;
  WaitForDisk(nullptr, "Saving", [&done] { done = true; });
  EXPECT_TRUE(done);
}
