#include "ui/key_home.h"

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <QScrollBar>
#include <QSlider>
#include <QTextEdit>
#include <QTimer>
#include <QToolButton>
#include <QWindow>
#include <algorithm>
#include <utility>

#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/stepper.h"

namespace {

JOVNS_Window_Impl* WindowOf(const QWidget* view) {
  return qobject_cast<JOVNS_Window_Impl*>(JOVNS_Dialog_Impl::Around(view->window()));
}

// A search field has nothing to finish; its buttons and a page's viewport count as their text.
bool IsText(const QWidget* view) {
  const auto* field = qobject_cast<QLineEdit*>(view->parentWidget());
  return qobject_cast<const QLineEdit*>(view) || (field && field->isClearButtonEnabled()) ||
         qobject_cast<QTextEdit*>(view->parentWidget());
}

// The field that one of these arrows belongs to.
QLineEdit* FindSteppedField(const QWidget* arrow) {
  const auto* arrows = qobject_cast<JOVNS_EditNSStepper*>(arrow->parentWidget());
  return arrows ? qobject_cast<QLineEdit*>(arrows->parentWidget()) : nullptr;
}

QLineEdit* AsSettingField(QWidget* view) {
  QLineEdit* field = view->hasFocus() ? FocusedField(view->window()) : nullptr;
  return field && !field->isClearButtonEnabled() ? field : nullptr;
}

// In a bar that shows one of several panes, the button of that pane.
QWidget* FindEntrance(const QWidget* place) {
  const QList<QWidget*> stops = GetTabStops(place);
  const auto lit = std::ranges::find_if(stops, [](QWidget* view) {
    return qobject_cast<QToolButton*>(view) && view->property("checked").toBool();
  });
  return lit != stops.end() && !place->isWindow() ? *lit : stops.value(0);
}

// Ctrl with a letter other than those of the clipboard and of undoing. Qt's fields have some of
// them for the caret, and one that empties the field.
bool IsCommand(const QKeyEvent& key) {
  using enum QKeySequence::StandardKey;
  const auto standard = {Cut, Copy, Paste, SelectAll, Undo, Redo};
  return key.modifiers() & Qt::ControlModifier && key.key() < Qt::Key_Escape &&
         std::ranges::none_of(standard, [&key](auto text) { return key.matches(text); });
}

// Copied objects are no text.
bool IsForObjects(const QKeyEvent& key) {
  return key.matches(QKeySequence::Cut) || key.matches(QKeySequence::Copy) ||
         (key.matches(QKeySequence::Paste) && QApplication::clipboard()->text().isEmpty());
}

class KeyHome : public QObject {
 public:
  KeyHome(QWidget* home, std::vector<long> places)
      : QObject(home), m_pHome(home), m_pWindow(home->window()), m_vPlaces(std::move(places)) {
    qApp->installEventFilter(this);
    // Heard in a floating window, they take the keys home as any other typing does.
    for (const QAction* letter : home->actions())
      connect(letter, &QAction::triggered, this, &KeyHome::GiveBack);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
      if (now && now->window() == m_pWindow && !qobject_cast<QMenuBar*>(now)) m_pBeforeMenus = now;
      // Qt would hand them to whatever control comes next.
      if (before && before != m_pHome && Borrows(before) &&
          !(before->isVisible() && before->isEnabled()))
        GiveBackSoon();
    });
  }

 private:
  bool IsFloating(const QWidget* window) const {
    const JOVNS_Window_Impl* impl = window->isModal() ? nullptr : WindowOf(window);
    return impl && impl->View() == window && impl->GetOwnerWindow() == m_pWindow;
  }

  static bool KeepsItsKeys(const QWidget* window) { return window->property("keepsKeys").toBool(); }

  bool Borrows(const QWidget* view) const {
    const QWidget* window = view->window();
    return window == m_pWindow ||
           (IsFloating(window) && !WindowOf(window)->FindDefaultButton() && !KeepsItsKeys(window));
  }

  // A floating window holds its focus itself and hands the keys on, so that no control has them
  // unasked when the window appears or is taken by its title.
  void Release(QWidget* window) { (window == m_pWindow ? m_pHome : window)->setFocus(); }

  void GiveBack() {
    m_bOwed = false;
    if (!m_pHome->isVisible()) return;
    QWidget* active = QApplication::activeWindow();
    Release(m_pWindow);
    if (!active || active == m_pWindow || !Borrows(active)) return;
    Release(active);
    m_pWindow->activateWindow();
  }

  // Not before the drag, the list or the question is over that the user has begun.
  void GiveBackSoon() {
    m_bOwed = true;
    const auto settle = [this] {
      if (m_bOwed && !QApplication::mouseButtons() && !QApplication::activePopupWidget() &&
          !QApplication::activeModalWidget())
        GiveBack();
    };
    QMetaObject::invokeMethod(this, settle, Qt::QueuedConnection);
  }

  // Back to where they were. Qt has the menu bar keep them when Escape has closed a menu, and when
  // its window was left, as some desktops do for a moment with every menu.
  void LeaveMenus() {
    if (!qobject_cast<QMenuBar*>(m_pWindow->focusWidget()) || QApplication::activePopupWidget())
      return;
    // Under Wayland the closed menu passes for the window that has them until the desktop has
    // answered. Qt would crash on it.
    if (const QWindow* window = QGuiApplication::focusWindow(); window && !window->handle())
      return QTimer::singleShot(5, this, &KeyHome::LeaveMenus);
    const bool canHave =
        m_pBeforeMenus && m_pBeforeMenus->isVisible() && m_pBeforeMenus->isEnabled();
    (canHave ? m_pBeforeMenus.get() : m_pHome)->setFocus(Qt::MenuBarFocusReason);
  }
  void LeaveMenusSoon() {
    QMetaObject::invokeMethod(this, &KeyHome::LeaveMenus, Qt::QueuedConnection);
  }

  void OnMouseDown(QWidget* view) {
    if (!Borrows(view) || qobject_cast<QScrollBar*>(view)) return;
    QLineEdit* stepped = FindSteppedField(view);
    if (stepped)
      (m_pStepped = stepped)->setFocus();  // what is typed next is meant for it
    else
      LeaveSteppedField();
    if (qobject_cast<QMenuBar*>(view)) return;
    m_bOwed = view != m_pHome && !stepped && !IsText(view);
    // A check box may decide how the number is taken that was typed beside it.
    if (m_bOwed && !qobject_cast<QCheckBox*>(view)) Release(view->window());
  }

  // Who has only clicked the arrows of a number copies or deletes the design, and not the number.
  bool LeaveSteppedField() {
    QLineEdit* field = std::exchange(m_pStepped, nullptr);
    if (!field || !field->hasFocus() || field->isModified()) return false;
    Release(field->window());
    return true;
  }

  void GoToNextPlace(int step) {
    QList<QWidget*> places{m_pHome};
    for (const long id : m_vPlaces) places.append(WindowOf(m_pWindow)->FindView(id));
    for (QWidget* window : QApplication::topLevelWidgets())
      if (IsFloating(window)) places.append(window);
    places.removeIf([this](QWidget* place) { return place != m_pHome && !FindEntrance(place); });

    qsizetype at = places.size() - 1;
    const QWidget* focus = QApplication::focusWidget();
    while (at > 0 && places[at] != focus && !places[at]->isAncestorOf(focus)) --at;
    QWidget* next = places[(at + step + places.size()) % places.size()];
    next->window()->activateWindow();
    if (next == m_pHome) return GiveBack();
    m_bOwed = false;
    FindEntrance(next)->setFocus(Qt::ShortcutFocusReason);
  }

  // A floating window itself, which hands the keys on.
  bool IsFloatingFocus(const QWidget* view) const {
    return Borrows(view) && view->hasFocus() && view != m_pWindow && view->isWindow();
  }

  // With the keys go the input methods, which ask a view before they compose for it.
  bool HandOnComposing(QWidget* view, QEvent* event) {
    if (!IsFloatingFocus(view)) return false;
    QApplication::sendEvent(m_pHome, event);
    if (event->type() != QEvent::InputMethodQuery) return true;
    auto* query = static_cast<QInputMethodQueryEvent*>(event);
    const QRect caret = query->value(Qt::ImCursorRectangle).toRect();
    const QPoint way = view->mapFromGlobal(m_pHome->mapToGlobal(QPoint()));
    if (!caret.isEmpty()) query->setValue(Qt::ImCursorRectangle, caret.translated(way));
    return true;
  }

  bool OnKey(QWidget* view, QKeyEvent& key) {
    const bool press = key.type() == QEvent::KeyPress;
    const bool escape = key.key() == Qt::Key_Escape;
    if (press && key.key() == Qt::Key_F6 &&
        (view->window() == m_pWindow || IsFloating(view->window()))) {
      GoToNextPlace(key.modifiers() & Qt::ShiftModifier ? -1 : +1);
      return true;
    }
    if (!Borrows(view)) return false;
    if (IsFloatingFocus(view)) {
      // While a text is written, all are the text's: what is composed leaves the keys here.
      const bool isWriting = m_pHome->testAttribute(Qt::WA_InputMethodEnabled);
      const bool isOwn = escape || key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
      if (isOwn && !isWriting) return false;
      // Alt begins a menu's letter, which only the window with the menus hears.
      if (press && (!key.text().isEmpty() || key.key() == Qt::Key_Alt)) GiveBack();
      QApplication::sendEvent(m_pHome, &key);
      return true;
    }
    if (!press) return false;
    if (IsNotForText(view, key)) return true;  // a command that can't be given now
    QLineEdit* field = AsSettingField(view);
    if (field) m_bOwed = false;
    const bool done = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (field && escape) {
      while (field->isUndoAvailable()) field->undo();
      field->setModified(false);
    }
    if (!(field && (done || escape)) && !(view == m_pWindow && escape)) return false;
    GiveBack();  // which ends the edit
    return true;
  }

  // Not claimed by the field, the key is the menu's.
  bool IsNotForText(QWidget* view, const QKeyEvent& key) const {
    const QLineEdit* field = view->hasFocus() ? FocusedField(view->window()) : nullptr;
    if (!field || !Borrows(view)) return false;
    if (key.matches(QKeySequence::Undo)) return !field->isModified();
    if (key.matches(QKeySequence::Redo)) return !field->isRedoAvailable();
    return IsCommand(key);
  }

  void OnShow(QWidget* view) {
    if (!view->isWindow() || !IsFloating(view) || KeepsItsKeys(view)) return;
    if (const auto* menus = m_pWindow->findChild<QMenuBar*>()) view->addActions(menus->actions());
    view->addActions(m_pHome->actions());
    if (Borrows(view)) Release(view);  // its controls get them when it is brought to the front
  }

  bool eventFilter(QObject* watched, QEvent* event) override {
    auto* view = qobject_cast<QWidget*>(watched);
    if (!view) return false;
    // One that can be used beside a modal window has its keys for itself.
    if (event->type() != QEvent::Show && QApplication::activeModalWidget() &&
        IsFloating(view->window())) {
      if (event->type() != QEvent::ShortcutOverride) return false;
      event->accept();
      return true;
    }
    switch (event->type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
        // Only where it begins: a click that nothing takes comes by again for every view around.
        if (const auto* mouse = static_cast<QMouseEvent*>(event);
            !view->childAt(mouse->position().toPoint()))
          OnMouseDown(view);
        return false;
      case QEvent::Drop:
        // Behind what the drop begins: a window that waits for it would lose them.
        if (view == m_pHome)
          QMetaObject::invokeMethod(
              this, [this] { GiveBackSoon(); }, Qt::QueuedConnection);
        return false;
      case QEvent::Hide:
        if (qobject_cast<QMenu*>(view)) LeaveMenusSoon();
        [[fallthrough]];
      case QEvent::MouseButtonRelease:
      case QEvent::WindowActivate:
        if (m_bOwed) GiveBackSoon();
        return false;
      case QEvent::FocusIn:
        if (qobject_cast<QMenuBar*>(view) &&
            static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason)
          LeaveMenusSoon();
        return false;
      case QEvent::Show:
        OnShow(view);
        return false;
      case QEvent::InputMethod:
      case QEvent::InputMethodQuery:
        return HandOnComposing(view, event);
      case QEvent::ShortcutOverride:
        if (IsFloatingFocus(view)) return QApplication::sendEvent(m_pHome, event);
        // Asking for the clipboard's text waits for the program that has it, maybe for long.
        return (m_pStepped && IsForObjects(*static_cast<QKeyEvent*>(event)) &&
                LeaveSteppedField()) ||
               IsNotForText(view, *static_cast<QKeyEvent*>(event));
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
        return OnKey(view, *static_cast<QKeyEvent*>(event));
      default:
        return false;
    }
  }

  QWidget* const m_pHome;
  QWidget* const m_pWindow;
  const std::vector<long> m_vPlaces;
  QPointer<QWidget> m_pBeforeMenus;  // had them last in the window, but for the menu bar
  QPointer<QLineEdit> m_pStepped;    // has the keys because of a click on its arrows
  bool m_bOwed = false;              // the keys are to go home once the user's click is dealt with
};

}  // namespace

void KeepKeysAt(JOV_Control& home, std::vector<long> places) {
  new KeyHome(NativeView<QWidget>(home), std::move(places));
}

void LeaveKeysAt(JOV_Control& home, JOV_Dialog& pane) {
  auto* owner = NativeView<QWidget>(home);
  for (QWidget* view : pane.GetImpl()->View()->findChildren<QWidget*>())
    if (qobject_cast<QComboBox*>(view) || qobject_cast<QSlider*>(view))
      view->setFocusPolicy(Qt::TabFocus);
    else if (auto* field = qobject_cast<QLineEdit*>(view))
      QObject::connect(field, &QLineEdit::returnPressed, owner, [owner] { owner->setFocus(); });
}
