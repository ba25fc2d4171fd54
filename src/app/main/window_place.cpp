#include "app/main/window_place.h"

#include <QEvent>
#include <QGuiApplication>
#include <QScreen>

#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"

namespace {

/// Maximises a window that isn't in sight yet. GNOME forgets what it was told before that.
class Maximizer : public QObject {
 public:
  explicit Maximizer(QWidget* window) : QObject(window) { window->installEventFilter(this); }

  bool eventFilter(QObject* window, QEvent* event) override {
    if (event->type() != QEvent::Paint) return false;
    window->removeEventFilter(this);
    deleteLater();
    static_cast<QWidget*>(window)->setWindowState(Qt::WindowMaximized);
    return false;
  }
};

}  // namespace

void PlaceWindow(JOV_Dialog& window, const JOV_Rect<long>& place, bool maximized) {
  QRect frame(int(place.left), int(place.top), int(place.Width()), int(place.Height()));
  const QScreen* screen = place.IsEmpty() ? nullptr : QGuiApplication::screenAt(frame.center());
  const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
  frame.setSize((screen ? frame.size() : QSize(1400, 900)).boundedTo(area.size()));
  // One as large as the screen has no room for its title bar: it is maximised, and smaller after.
  const bool tooHigh = frame.height() == area.height();
  if (tooHigh) frame.setSize(frame.size().boundedTo(area.size() - kWindowFrame));
  if (!screen || tooHigh) frame.moveCenter(area.center() + QPoint(0, kWindowFrame.height() / 2));
  const bool fills = maximized || tooHigh;
  QWidget* view = NativeView<QWidget>(window);
  if (fills && view->isMaximized()) return;  // out of it and back, the desktop keeps the wrong size
  view->setWindowState(Qt::WindowNoState);
  view->setGeometry(frame);
  if (!fills) return;
  view->setWindowState(Qt::WindowMaximized);
  if (!view->isVisible()) new Maximizer(view);
}

void GetWindowPlace(const JOV_Dialog& window, JOV_Rect<long>& place, bool& maximized) {
  const QWidget* view = NativeView<QWidget>(window);
  const QRect frame = view->normalGeometry();
  place = {frame.x(), frame.y(), frame.x() + frame.width(), frame.y() + frame.height()};
  maximized = view->isMaximized();
}
