/*
 * Runs work on another thread while the calling thread waits and lets windows repaint. WaitForDisk
 * looks every 20 milliseconds or so whether the future is ready, processes a restricted set of
 * events in between, and creates a WaitWindow only once a second has passed. That window lives
 * until the function returns.
 */
#include "ui/dialogs/disk_wait.h"

#include <QCoreApplication>
#include <QWidget>
#include <future>
#include <system_error>

#include "platform/queue_pause.h"
#include "platform/termination.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"

namespace {

using namespace std::chrono_literals;

class WaitWindow : public JOV_Dialog {
 public:
  WaitWindow(JOV_Dialog* owner, const JOV_String& status) {
    if (!CreateModeless("JOVNS_PleaseWaitWindowController", owner)) return;
    auto* window = NativeView<QWidget>(*this);
    // Set before Show, since Qt hides a visible window when its flags change.
    window->setWindowFlag(Qt::WindowDoesNotAcceptFocus);
    window->setAttribute(Qt::WA_ShowWithoutActivating);
    m_Status.SetText(status);
    m_Progress.SetRange(0, 0);
    m_Cancel.Show(false);
    Show(true);
  }

 private:
  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlProgressBar m_Progress{this, 'pbCt'};
  JOV_ControlButton m_Cancel{this, 'not!'};
};

}  // namespace

void WaitForDisk(JOV_Dialog* owner, const JOV_String& status, const std::function<void()>& work) {
  const platform::DeferredTermination termination;
  std::future<void> done;
  try {
    done = std::async(std::launch::async, work);
  } catch (const std::system_error&) {
    // The work then runs on the calling thread, with no repainting and no window meanwhile.
    return work();  // there can be no thread
  }
  const platform::QueuePause pause;
  // Declared after the pause, so that the window is destroyed before the pause ends.
  std::unique_ptr<WaitWindow> window;
  const auto start = std::chrono::steady_clock::now();
  while (done.wait_for(20ms) != std::future_status::ready) {
    if (!window && std::chrono::steady_clock::now() - start > 1s)
      window = std::make_unique<WaitWindow>(owner, status);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents |
                                    QEventLoop::ExcludeSocketNotifiers);
  }
  // Throws again here whatever exception the work ended with.
  done.get();
}
