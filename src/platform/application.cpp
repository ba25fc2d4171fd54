#include "platform/application.h"

#include <QApplication>
#include <QBasicTimer>
#include <QSessionManager>
#include <clocale>

#include "platform/appearance.h"
#include "platform/main_loop.h"
#include "platform/main_queue.h"

namespace platform {
namespace {

using main_loop::Clock;

std::function<bool()> s_mayQuit;

// Serves the main queue from Qt's event loop, whichever of its nested loops is running.
class QueueHost : public QObject, public main_loop::Host {
 public:
  QueueHost() { main_loop::Attach(this); }
  ~QueueHost() override { main_loop::Detach(); }

  void Wake() override {
    if (!m_bWoken.exchange(true)) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
  }

  void WakeAt(std::optional<Clock::time_point> time) override {
    if (time == m_wakeTime) return;
    m_wakeTime = time;
    if (!time) return m_timer.stop();
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>(*time - Clock::now());
    m_timer.start(std::max(static_cast<int>(wait.count()), 0), Qt::PreciseTimer, this);
  }

  void HandleEvents() override { QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); }

 protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::User) {
      m_bWoken = false;
      main_loop::Serve();
      return true;
    }
    if (event->type() == QEvent::Timer) {
      // Qt holds back a timer whose event is being handled, and a nested loop needs the next one.
      m_timer.stop();
      m_wakeTime.reset();
      main_loop::Serve();
      main_loop::UpdateWakeTime();
      return true;
    }
    return QObject::event(event);
  }

 private:
  std::atomic<bool> m_bWoken = false;
  QBasicTimer m_timer;
  std::optional<Clock::time_point> m_wakeTime;
};

bool MayQuit() { return !s_mayQuit || s_mayQuit(); }

class DesktopApplication : public QApplication {
 public:
  using QApplication::QApplication;

 protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::Quit) {
      if (MayQuit()) exit(0);
      return true;
    }
    return QApplication::event(event);
  }
};

}  // namespace

struct Application::Impl {
  Impl(int& argc, char** argv) : application(argc, argv) {}

  DesktopApplication application;
  QueueHost queue;
  Appearance appearance;
};

Application::Application(int& argc, char** argv) {
  QCoreApplication::setApplicationName(QStringLiteral("marlune"));
  QGuiApplication::setDesktopFileName(QStringLiteral("marlune"));
  m_pImpl = std::make_unique<Impl>(argc, argv);
  std::setlocale(LC_NUMERIC, "C");
  // The main window decides what closing it means, not the number of windows.
  QGuiApplication::setQuitOnLastWindowClosed(false);
  QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, [](QSessionManager& session) {
    if (session.allowsInteraction() && !MayQuit()) session.cancel();
  });
}

Application::~Application() {
  // Windows that were to be deleted on the next turn of the loop.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  s_mayQuit = nullptr;
}

int Application::Run() { return QApplication::exec(); }

void Application::OnQuitRequest(std::function<bool()> mayQuit) { s_mayQuit = std::move(mayQuit); }

void Application::QuitSoon() {
  PostToMain([] {
    if (MayQuit()) QCoreApplication::exit(0);
  });
}

}  // namespace platform
