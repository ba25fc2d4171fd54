#include "platform/application.h"

#include <QAbstractButton>
#include <QApplication>
#include <QBasicTimer>
#include <QComboBox>
#include <QGroupBox>
#include <QImageReader>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <QPushButton>
#include <QSessionManager>
#include <QToolButton>
#include <QWindow>
#include <clocale>

#include "platform/appearance.h"
#include "platform/main_loop.h"
#include "platform/main_queue.h"
#include "platform/queue_pause.h"
#include "platform/stray_keys.h"
#include "platform/xwayland.h"

namespace platform {
namespace {

using main_loop::Clock;

using Quit = Application::Quit;

std::function<bool(Quit)> s_mayQuit;
bool s_bLogoutAgreed = false;
int s_nHeldPress = 0;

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

bool MayQuit(Quit quit) { return !QueuePause::IsOn() && (!s_mayQuit || s_mayQuit(quit)); }

/// Whether some desktops have Return press, open or tick this, and not the default button. Only an
/// icon's button may do so, once the focus is seen there.
bool TakesReturn(const QObject& view) {
  if (const auto* icon = qobject_cast<const QToolButton*>(&view))
    return !icon->window()->testAttribute(Qt::WA_KeyboardFocusChange);
  if (const auto* button = qobject_cast<const QPushButton*>(&view)) return !button->isDefault();
  const auto* list = qobject_cast<const QComboBox*>(&view);
  return (list && !list->isEditable()) || qobject_cast<const QGroupBox*>(&view) ||
         qobject_cast<const QAbstractButton*>(&view);
}

/// Whether a key is an open menu's. A letter that none of its items has comes by the menu bar once
/// more.
bool IsForMenu(const QObject& view, const QEvent& event) {
  const auto& key = static_cast<const QKeyEvent&>(event);
  return qobject_cast<const QMenu*>(&view) ||
         (qobject_cast<const QMenuBar*>(&view) && QApplication::activePopupWidget() &&
          !key.text().isEmpty() && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)));
}

/// Keeps from the windows what was meant for another one: the second click of a double click and a
/// key that is still held would answer the next question unseen. It also numbers the presses.
class DesktopApplication : public QApplication {
 public:
  DesktopApplication(int& argc, char** argv) : QApplication(argc, argv) {
    installEventFilter(this);
  }

  /// Return is the window's, which knows its default button, whatever has the keys. A letter in an
  /// open menu is for its items, and chooses no tool behind it.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::ShortcutOverride && IsForMenu(*watched, *event)) {
      event->accept();
      return true;
    }
    if (event->type() != QEvent::KeyPress || !TakesReturn(*watched)) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
    event->ignore();
    return true;
  }

  bool notify(QObject* receiver, QEvent* event) override {
    const bool widget = receiver->isWidgetType();
    if (IsBetweenMenus(*event)) return true;
    if (m_StrayKeys.Include(*receiver, *event)) return true;
    if (widget && IsLeftOver(*event, static_cast<QWidget&>(*receiver))) return true;
    const QEvent::Type type = event->type();
    if (widget) CountPress(*event);
    const bool done = QApplication::notify(receiver, event);
    if (type == QEvent::MouseButtonRelease || type == QEvent::KeyRelease) s_nHeldPress = 0;
    return done;
  }

 protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::Quit) {
      if (MayQuit(s_bLogoutAgreed ? Quit::kLogout : Quit::kByUser)) exit(0);
      return true;
    }
    return QApplication::event(event);
  }

 private:
  /// When a key leads from one menu to the next, some desktops give the keys to nobody for a
  /// moment. Qt would close the next one before it is seen.
  static bool IsBetweenMenus(const QEvent& event) {
    const QWidget* menu =
        event.type() == QEvent::ApplicationDeactivate ? activePopupWidget() : nullptr;
    return menu && menu->windowHandle() && !menu->windowHandle()->isExposed();
  }

  bool IsLeftOver(const QEvent& event, const QWidget& view) {
    switch (event.type()) {
      case QEvent::MouseButtonPress: {
        const auto& press = static_cast<const QMouseEvent&>(event);
        m_bSecondClick = m_pClicked != view.window() && IsSecondClick(press);
        if (m_bSecondClick) return true;
        const bool isInside = view.rect().contains(press.position().toPoint());
        // Beside an open list or menu it only closes that: the next one is the window's first.
        m_pClicked = isInside ? view.window() : activeWindow();
        return false;
      }
      case QEvent::MouseButtonRelease: {
        // Who clicks on and on answers with the third.
        if (std::exchange(m_bSecondClick, false)) return false;
        const auto& release = static_cast<const QMouseEvent&>(event);
        // A menu of the right button opens under the pointer, ready for the left one.
        m_ClickTime = release.button() == Qt::LeftButton ? release.timestamp() : 0;
        m_ClickPlace = release.globalPosition();
        return false;
      }
      case QEvent::Hide:  // it may come up again for the next question
        if (m_pClicked == &view) m_pClicked = nullptr;
        return false;
      case QEvent::MouseButtonDblClick:
        // A button that confirms one thing after the other stays where it is.
        return m_bSecondClick = m_pClicked != view.window() || view.property("confirms").toBool();
      default:
        return false;
    }
  }

  void CountPress(const QEvent& event) {
    switch (event.type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
        s_nHeldPress = ++m_nPresses;
        return;
      case QEvent::ShortcutOverride:  // a menu's key comes to a widget only so
      case QEvent::KeyPress:
        if (!m_StrayKeys.IsRepeated(event)) m_nKeyPress = ++m_nPresses;
        s_nHeldPress = m_nKeyPress;
        return;
      default:
        return;
    }
  }

  /// A hand that isn't still makes two single clicks of a double one.
  bool IsSecondClick(const QMouseEvent& press) const {
    const QPointF way = press.globalPosition() - m_ClickPlace;
    return m_ClickTime != 0 && press.timestamp() - m_ClickTime < quint64(doubleClickInterval()) &&
           way.manhattanLength() <= startDragDistance();
  }

  QPointer<QWidget> m_pClicked;  // the window
  quint64 m_ClickTime = 0;
  QPointF m_ClickPlace;
  bool m_bSecondClick = false;
  StrayKeys m_StrayKeys;
  int m_nPresses = 0;
  int m_nKeyPress = 0;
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
  // Who asks for a hidden window's handle would turn the parts of its owner into windows, too.
  QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
  StartOnDesktop([&] { m_pImpl = std::make_unique<Impl>(argc, argv); });
  std::setlocale(LC_NUMERIC, "C");
  // Qt refuses what is pasted or dropped at a third of the pixels that files may have.
  constexpr int kPictureMegabytes = 440;
  QImageReader::setAllocationLimit(kPictureMegabytes);
  // The main window decides what closing it means, not the number of windows.
  QGuiApplication::setQuitOnLastWindowClosed(false);
  QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, [](QSessionManager& session) {
    const bool isAsked = session.allowsInteraction();
    s_bLogoutAgreed = isAsked && MayQuit(Quit::kLogoutAhead);
    if (isAsked && !s_bLogoutAgreed) session.cancel();
  });
}

Application::~Application() {
  // Windows that were to be deleted on the next turn of the loop.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  s_mayQuit = nullptr;
}

int Application::Run() { return QApplication::exec(); }

int Application::GetHeldPress() { return s_nHeldPress; }

void Application::TellEveryMove(bool bOn) {
  QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, !bOn);
}

void Application::OnQuitRequest(std::function<bool(Quit)> mayQuit) {
  s_mayQuit = std::move(mayQuit);
}

void Application::QuitSoon() {
  PostToMain([] {
    if (MayQuit(Quit::kByUser)) QCoreApplication::exit(0);
  });
}

}  // namespace platform
