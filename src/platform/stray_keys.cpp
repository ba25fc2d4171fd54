#include "platform/stray_keys.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QWindow>

namespace platform {
namespace {

const QKeyEvent& AsKey(const QEvent& event) { return static_cast<const QKeyEvent&>(event); }

/// Whether a key presses something in a view, and doesn't write, move or step.
bool Presses(const QKeyEvent& key, const QWidget& view) {
  switch (key.key()) {
    case Qt::Key_Escape:
      return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:  // begin a line in a longer text
      return !view.testAttribute(Qt::WA_InputMethodEnabled) ||
             !view.inputMethodHints().testFlag(Qt::ImhMultiLine);
    case Qt::Key_Space:
      if (qobject_cast<const QAbstractButton*>(&view)) return true;
      [[fallthrough]];
    default:  // an item by its underlined letter
      return qobject_cast<const QMenu*>(&view) && key.text() >= QLatin1String(" ");
  }
}

/// As Qt sees it, which then holds back the keys themselves, but neither shortcuts nor what input
/// methods compose. Lists, menus and the modal window's own windows are never behind it.
bool IsBehindModal(const QWindow* window) {
  const QWindow* modal = QGuiApplication::modalWindow();
  return window && modal && window != modal && window->type() != Qt::Popup &&
         window->type() != Qt::ToolTip && !modal->isAncestorOf(window, QWindow::IncludeTransients);
}

bool IsBehindModal(const QWidget* view) {
  return view && IsBehindModal(view->window()->windowHandle());
}

}  // namespace

StrayKeys::StrayKeys() {
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp, [](const QWindow* window) {
    if (IsBehindModal(window)) QGuiApplication::modalWindow()->requestActivate();
  });
}

bool StrayKeys::Include(const QObject& receiver, const QEvent& event) {
  const auto* view = qobject_cast<const QWidget*>(&receiver);
  switch (event.type()) {
    case QEvent::Shortcut:  // an underlined letter, or for a menu's item, which is no view
      return (view && m_bRepeated) || IsBehindModal(QApplication::activeWindow());
    case QEvent::InputMethod:
      return IsBehindModal(view);
    case QEvent::KeyRelease:
      // In menus KDE's Wayland tells one and the same time for all keys.
      if (view) m_Released = GetMoment(event) == m_Offered ? Moment() : GetMoment(event);
      return false;
    case QEvent::ShortcutOverride:
      if (!view) return false;
      m_bRepeated = IsRepeated(event);
      m_Offered = GetMoment(event);
      m_pList = QApplication::activePopupWidget();
      return false;
    case QEvent::KeyPress:
      return view && (IsBehindModal(view) || HasClosedList(event) ||
                      (IsRepeated(event) && Presses(AsKey(event), *view)));
    default:
      return false;
  }
}

// X11 repeats a key as a release and a press of the same moment. On a busy computer Qt often misses
// that they belong together.
bool StrayKeys::IsRepeated(const QEvent& press) const {
  return AsKey(press).isAutoRepeat() ||
         (AsKey(press).timestamp() != 0 && GetMoment(press) == m_Released);
}

StrayKeys::Moment StrayKeys::GetMoment(const QEvent& event) {
  return {AsKey(event).key(), AsKey(event).timestamp()};
}

// A list closes before the key is pressed, when it is offered as a shortcut. Some desktops have the
// window around it pressed then.
bool StrayKeys::HasClosedList(const QEvent& press) const {
  return m_pList && m_pList != QApplication::activePopupWidget() && AsKey(press).timestamp() != 0 &&
         GetMoment(press) == m_Offered;
}

}  // namespace platform
