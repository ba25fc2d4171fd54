#include "ui/native/dialog_impl.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractScrollArea>
#include <QAbstractSlider>
#include <QApplication>
#include <QComboBox>
#include <QCompleter>
#include <QDropEvent>
#include <QKeyEvent>
#include <QLayout>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QResizeEvent>
#include <QScreen>
#include <QSlider>
#include <QStyleOption>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <set>

#include "platform/file_address.h"
#include "platform/main_queue.h"
#include "ui/dialog.h"
#include "ui/native/composed_text.h"
#include "ui/native/drops.h"
#include "ui/native/form_body.h"
#include "ui/native/form_loader.h"
#include "ui/native/stepper.h"
#include "ui/refused_edit.h"

namespace {

// On the widget of every dialog: its bridge, null once the dialog is gone.
constexpr char kDialogProperty[] = "dialog";
constexpr int kLeastScrolled = 120;

// What is inside a view and not a window of its own.
QList<QWidget*> Inside(const QWidget* view) {
  QList<QWidget*> inside;
  for (QObject* child : view->children())
    if (auto* widget = qobject_cast<QWidget*>(child); widget && !widget->isWindow())
      inside.append(widget);
  return inside;
}

QWidget* FindInside(const QWidget* view, long id) {
  for (QWidget* child : Inside(view)) {
    if (GetViewId(child) == id) return child;
    if (child->property(kDialogProperty).isValid()) continue;
    if (QWidget* found = FindInside(child, id)) return found;
  }
  return nullptr;
}

/// Hands the wheel to the pane around a view: scrolling past must neither change a setting nor
/// give it the keys.
class WheelPasser : public QObject {
 public:
  explicit WheelPasser(QWidget* view) : QObject(view) {
    view->installEventFilter(this);
    if (view->focusPolicy() == Qt::WheelFocus) view->setFocusPolicy(Qt::StrongFocus);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::Wheel) return false;
    event->ignore();
    return true;
  }
};

bool IsAnswer(const QKeyEvent& key) {
  return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter || key.key() == Qt::Key_Escape;
}

/// The arrows move the focus between buttons, which Qt then shows only after a Tab.
class FocusShower : public QObject {
 public:
  explicit FocusShower(QPushButton* button) : QObject(button) { button->installEventFilter(this); }

  bool eventFilter(QObject* button, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key >= Qt::Key_Left && key <= Qt::Key_Down)
      static_cast<QWidget*>(button)->window()->setAttribute(Qt::WA_KeyboardFocusChange);
    return false;
  }
};

/// What was typed may decide which fields are in use: it counts before Tab looks for the next.
class TabListener : public QObject {
 public:
  explicit TabListener(QWidget* field) : QObject(field) { field->installEventFilter(this); }

  bool eventFilter(QObject* view, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Tab && key != Qt::Key_Backtab) return false;
    const QPointer<QWidget> window = static_cast<QWidget*>(view)->window();
    AskForComposedText();
    if (QLineEdit* field = FocusedField(window)) Q_EMIT field->editingFinished();
    return !window || window->focusWidget() != view;  // that has moved the keys already
  }
};

void ConnectReport(QWidget* view) {
  const auto command = [view] { JOVNS_Dialog_Impl::Command(view, GetViewId(view)); };
  if (auto* button = qobject_cast<QAbstractButton*>(view)) {
    // A click leaves the focus in the field that is being edited.
    if (button->focusPolicy() != Qt::NoFocus) button->setFocusPolicy(Qt::TabFocus);
    QObject::connect(button, &QAbstractButton::clicked, view, command);
  } else if (auto* list = qobject_cast<QComboBox*>(view)) {
    QObject::connect(list, &QComboBox::activated, view, command);
  } else if (auto* slider = qobject_cast<QAbstractSlider*>(view)) {
    QObject::connect(slider, &QAbstractSlider::valueChanged, view, command);
  } else if (auto* stepper = qobject_cast<JOVNS_EditNSStepper*>(view)) {
    QObject::connect(stepper, &JOVNS_EditNSStepper::Stepped, view,
                     [view](int direction) { JOVNS_Dialog_Impl::Spin(view, direction); });
  }
  if (qobject_cast<QComboBox*>(view) || qobject_cast<QSlider*>(view)) new WheelPasser(view);
  if (qobject_cast<QComboBox*>(view) || qobject_cast<QLineEdit*>(view)) new TabListener(view);
  if (auto* button = qobject_cast<QPushButton*>(view)) {
    new FocusShower(button);
    // Else the form may name one. With autoDefault off, it says that its window asks nothing.
    if (GetViewId(button) == 'ok  ' && button->autoDefault()) button->setDefault(true);
    button->setAutoDefault(false);
  }
}

// Views get the size that their content needs, and those inside them theirs, only when they are
// shown. A dialog wants to know them earlier.
void TakeNaturalSize(QWidget* view) {
  if (view->testAttribute(Qt::WA_Resized)) return;
  QSize size = view->sizeHint();
  if (const QLayout* layout = view->layout(); layout && layout->hasHeightForWidth())
    size.setHeight(layout->totalHeightForWidth(size.width()));
  if (size.isValid()) view->resize(size);
  view->setAttribute(Qt::WA_Resized, false);  // it goes on following its content
}

void LayOut(QWidget* view) {
  if (view->layout()) view->layout()->activate();
  for (QWidget* child : Inside(view)) {
    QResizeEvent resized(child->size(), child->size());
    if (child->layout()) QCoreApplication::sendEvent(child, &resized);
    LayOut(child);
  }
}

// Layouts don't hear of the pages and panes that a hidden window gets.
void LayOutAnew(QWidget* view) {
  const QList<QWidget*> views = view->findChildren<QWidget*>();
  for (QWidget* inner : views) inner->updateGeometry();
  for (QLayout* layout : view->findChildren<QLayout*>()) layout->invalidate();
  // From the inside: a pane keeps the least size that it had before some of its rows were hidden.
  for (auto inner = views.rbegin(); inner != views.rend(); ++inner)
    if (QLayout* layout = (*inner)->layout()) {
      layout->activate();
      // A form keeps a pane narrow, and large letters may need more than that.
      const int needed = layout->totalMinimumSize().width();
      if ((*inner)->maximumWidth() < needed) (*inner)->setMaximumWidth(needed);
    }
  if (view->layout()) view->layout()->activate();
}

// A dialog may show all its values anew after an edit. What the user has just chosen in another
// view is not yet among them, and must still be there for its command.
void EndEdit(QLineEdit* field, const QPointer<QWidget>& sender) {
  const auto* list = qobject_cast<QComboBox*>(sender);
  const char* choice = qobject_cast<QAbstractButton*>(sender)   ? "checked"
                       : qobject_cast<QAbstractSlider*>(sender) ? "value"
                       : list && !list->isEditable()            ? "currentIndex"
                                                                : nullptr;
  const QVariant chosen = choice ? sender->property(choice) : QVariant();
  Q_EMIT field->editingFinished();
  if (!sender || !choice || sender->property(choice) == chosen) return;
  const QSignalBlocker silence(sender.data());
  sender->setProperty(choice, chosen);
}

// True when there is such a button, also when it can't be pressed now.
bool Press(QWidget* view) {
  auto* button = qobject_cast<QPushButton*>(view);
  if (!button || button->isHidden()) return false;
  button->click();
  return true;
}

bool IsTypedIn(const QWidget* view) {
  const auto* list = qobject_cast<const QComboBox*>(view);
  const auto* field = list ? list->lineEdit() : qobject_cast<const QLineEdit*>(view);
  const auto* page = qobject_cast<const QPlainTextEdit*>(view);
  return (field && !field->isReadOnly()) || (page && !page->isReadOnly());
}

bool IsWithin(const QWidget* view, const QWidget* container) {
  for (; view; view = view->parentWidget())
    if (view == container) return true;
  return false;
}

}  // namespace

void GiveKeysTo(QWidget* window) {
  if (!window) return;
  if (QGuiApplication::applicationState() == Qt::ApplicationActive) window->activateWindow();
  // This asks nothing of the desktop.
  QApplication::setActiveWindow(window);
  // Nor does it tell the input methods, where the desktop had given the window the keys before.
  if (QWindow* handle = window->windowHandle())
    Q_EMIT handle->focusObjectChanged(handle->focusObject());
  // After one of its own windows, Qt takes them away once more when it hears late who had them.
  constexpr int kSettledMilliseconds = 250;
  QTimer::singleShot(kSettledMilliseconds, window, [window] {
    if (window->isVisible() && !QApplication::activeWindow()) QApplication::setActiveWindow(window);
  });
}

void TieList(QWidget& list, const QWidget& view) {
  list.ensurePolished();  // the style decides how the native window is made
  list.winId();
  list.windowHandle()->setTransientParent(view.window()->windowHandle());
}

void TieSuggestions(const QLineEdit& field) {
  QWidget* list = field.completer() ? field.completer()->popup() : nullptr;
  if (!list) return;
  field.window()->winId();  // makes the native window
  TieList(*list, field);
  // GNOME gives the keys to a popup, and loses the one that closes it. To Qt it stays one.
  list->windowHandle()->setFlag(Qt::ToolTip);
}

QLineEdit* FocusedField(const QWidget* window) {
  QWidget* focus = window->focusWidget();
  const auto* combo = qobject_cast<QComboBox*>(focus);
  return combo ? combo->lineEdit() : qobject_cast<QLineEdit*>(focus);
}

QList<QWidget*> GetTabStops(const QWidget* place) {
  QList<QWidget*> stops;
  QWidget* window = place->window();
  for (QWidget* view = window->nextInFocusChain(); view != window; view = view->nextInFocusChain())
    if (view->focusPolicy() & Qt::TabFocus && !view->focusProxy() && view->isEnabled() &&
        view->isVisible() && place->isAncestorOf(view))
      stops.append(view);
  return stops;
}

JOVNS_Dialog_Impl::JOVNS_Dialog_Impl(JOV_Dialog& dialog, QWidget* view)
    : JOVNS_Control_Impl(view), m_Dialog(dialog) {
  view->setProperty(kDialogProperty, QVariant::fromValue<QObject*>(this));
  view->installEventFilter(this);
  ConnectReports(view);
  TakeNaturalSize(view);
  LayOut(view);
}

JOVNS_Dialog_Impl::~JOVNS_Dialog_Impl() {
  QWidget* view = View();
  if (!view) return;
  view->removeEventFilter(this);
  view->setProperty(kDialogProperty, QVariant::fromValue<QObject*>(nullptr));
  view->hide();
  view->deleteLater();  // it may be in the middle of an event
}

JOVNS_Dialog_Impl* JOVNS_Dialog_Impl::Around(const QWidget* view) {
  for (; view; view = view->parentWidget()) {
    const QVariant dialog = view->property(kDialogProperty);
    if (dialog.isValid()) return qobject_cast<JOVNS_Dialog_Impl*>(dialog.value<QObject*>());
  }
  return nullptr;
}

QWidget* JOVNS_Dialog_Impl::FindView(long id) const {
  return View() && id ? FindInside(View(), id) : nullptr;
}

void JOVNS_Dialog_Impl::EnableAll(bool enable) {
  if (!View()) return;
  // What holds views with ids stays enabled itself, so that each of them can be switched alone.
  std::set<QWidget*> holders{View()};
  for (QWidget* view : View()->findChildren<QWidget*>())
    if (GetViewId(view))
      for (QWidget* around = view->parentWidget(); holders.insert(around).second;)
        around = around->parentWidget();
  for (QWidget* holder : holders)
    for (QWidget* view : Inside(holder))
      if (!holders.contains(view)) view->setEnabled(enable);
}

void JOVNS_Dialog_Impl::ConnectReports(QWidget* view) {
  if (GetViewId(view)) ConnectReport(view);
  for (QWidget* inside : view->findChildren<QWidget*>())
    if (GetViewId(inside)) ConnectReport(inside);
}

void JOVNS_Dialog_Impl::Command(QWidget* sender, long id) {
  const QPointer<JOVNS_Dialog_Impl> dialog = Around(sender);
  if (!dialog) return;
  const QPointer<QWidget> window = sender->window();
  const bool open = window->isVisible();
  // The keys of the menu bar may be pressed in a floating window.
  const QWidget* active = sender->isWindow() ? QApplication::activeWindow() : nullptr;
  const QPointer<QLineEdit> field = FocusedField(active ? active : window.data());
  if (id != 'not!') AskForComposedText();
  if (field && id != 'not!') EndEdit(field, sender);
  if (!dialog || !window || (open && !window->isVisible())) return;  // the edit has ended it
  if (IsEditRefused() && id != 'not!' && qobject_cast<QPushButton*>(sender)) return;
  if (dialog->m_Dialog.OnCommand(id) || !dialog) return;

  if (!qobject_cast<JOVNS_Window_Impl*>(dialog)) return;
  if (id == 'not!') {
    dialog->m_Dialog.EndModal(id);
  } else if (id == 'ok  ' && dialog->m_Dialog.UpdateData() && dialog) {
    dialog->m_Dialog.EndModal(id);
  }
}

void JOVNS_Dialog_Impl::Spin(QWidget* sender, int direction) {
  if (auto* dialog = Around(sender)) dialog->m_Dialog.OnSpin(GetViewId(sender), direction);
}

bool JOVNS_Dialog_Impl::eventFilter(QObject* watched, QEvent* event) {
  if (watched != View()) return false;
  switch (event->type()) {
    case QEvent::Resize: {
      const QSize size = static_cast<QResizeEvent*>(event)->size();
      m_Dialog.OnSize(size.width(), size.height());
      return false;
    }
    case QEvent::DragMove:  // of what was taken when it came in
      TakeCopy(*static_cast<QDropEvent*>(event));
      return true;
    case QEvent::DragEnter:
    case QEvent::Drop: {
      auto* drop = static_cast<QDropEvent*>(event);
      const std::vector<std::string> files = platform::LocalFiles(*drop->mimeData());
      if (files.empty()) return false;
      TakeCopy(*drop);
      if (event->type() != QEvent::Drop) return true;
      const QPointer<JOVNS_Dialog_Impl> alive = this;
      for (const std::string& file : files)
        if (alive) alive->m_Dialog.OnDropFile(file);
      return true;
    }
    default:
      return false;
  }
}

struct JOVNS_Window_Impl::Run {
  bool ended = false;
  long code = 0;
};

JOVNS_Window_Impl::JOVNS_Window_Impl(JOV_Dialog& dialog, QWidget* view)
    : JOVNS_Dialog_Impl(dialog, view) {}

JOVNS_Window_Impl::~JOVNS_Window_Impl() { EndModal(0); }

long JOVNS_Window_Impl::RunModal() {
  if (!View() || m_pRun) return -1;
  // Nothing of this object is used after the run: the dialog may have been deleted in it.
  const auto run = std::make_shared<Run>();
  m_pRun = run;
  View()->setWindowModality(Qt::ApplicationModal);
  GiveAccessKeys(View());
  const QPointer<QWidget> behind = Center();
  Appear();
  View()->activateWindow();
  platform::ServeMainUntil([run] { return run->ended; });
  // When a question and its window close together, or one closes before it was active, the desktop
  // may give the keys to neither's owner.
  QWidget* next = QApplication::activeModalWidget();
  const QWidget* active = QApplication::activeWindow();
  if (!next && !(active && active->isVisible())) next = behind;
  GiveKeysTo(next);
  return run->code;
}

void JOVNS_Window_Impl::EndModal(long code) {
  if (m_pRun) {
    m_pRun->ended = true;
    m_pRun->code = code;
    m_pRun.reset();
    platform::WakeMain();
  }
  if (!View()) return;
  // What was typed last is not reported any more when the field loses the focus.
  if (QLineEdit* field = FocusedField(View())) field->setModified(false);
  View()->hide();
}

QWidget* JOVNS_Window_Impl::GetOwnerWindow() const {
  const JOV_Dialog* owner = Dialog().GetParent();
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  return view ? view->window() : nullptr;
}

// Keeps this window above another, and makes it fit that one's screen.
void JOVNS_Window_Impl::TieTo(QWidget* window) {
  if (window && window != View()) View()->setScreen(window->screen());
  View()->winId();  // makes the native window
  View()->windowHandle()->installEventFilter(this);
  if (window && window != View() && window->windowHandle())
    View()->windowHandle()->setTransientParent(window->windowHandle());
}

void JOVNS_Window_Impl::Open() {
  if (!View()) return;
  if (!View()->isVisible() && View()->findChild<FormBody*>()) LayOutAnew(View());
  if (QWidget* owner = GetOwnerWindow()) {
    TieTo(owner);
    FitInto(owner->screen()->availableGeometry());
  }
  Appear();
}

void JOVNS_Window_Impl::Appear() {
  const bool open = View()->isVisible();
  // Qt would leave a window that follows its content two thirds of the screen, and cut off what is
  // explained in it.
  const bool follows = !View()->testAttribute(Qt::WA_Resized);
  View()->setAttribute(Qt::WA_Resized);
  View()->show();
  View()->setAttribute(Qt::WA_Resized, !follows);
  if (!open && View()->focusWidget() != View()) TakeKeys();
}

// To what the dialog has chosen, or else the first field that is typed in.
void JOVNS_Window_Impl::TakeKeys() {
  QWidget* first = View()->focusWidget();
  if (!first || first == View()) {
    const QList<QWidget*> stops = GetTabStops(View());
    const auto field = std::ranges::find_if(stops, IsTypedIn);
    first = field != stops.end() ? *field : stops.value(0);
    // Not another button than the one that is shown as the default.
    if (QWidget* usual = FindDefaultButton(); usual && qobject_cast<QPushButton*>(first))
      first = usual->isEnabled() ? usual : View();
  }
  if (first) first->setFocus();
  // What the user types takes the place of the text.
  if (QLineEdit* field = FocusedField(View())) field->selectAll();
}

void JOVNS_Window_Impl::BringToFront() {
  if (!View()) return;
  View()->raise();
  View()->activateWindow();
  if (View()->focusWidget() == View()) TakeKeys();
}

// No larger than the screen with its title bar, as far as the content allows. What scrolls can be
// lower than its form says.
void JOVNS_Window_Impl::FitInto(const QRect& screen) {
  TakeNaturalSize(View());
  const QSize room = screen.size() - kWindowFrame;
  const auto* body = View()->findChild<FormBody*>();
  if (body ? body->MustScroll() : View()->minimumSizeHint().height() > room.height()) {
    for (auto* area : View()->findChildren<QAbstractScrollArea*>())
      area->setMinimumHeight(std::min(area->minimumHeight(), kLeastScrolled));
    LayOutAnew(View());
  }
  const QSize fitting = View()->size().boundedTo(room);
  if (fitting != View()->size()) View()->resize(fitting.expandedTo(View()->minimumSizeHint()));
}

QWidget* JOVNS_Window_Impl::Center() {
  QWidget* view = View();
  LayOutAnew(view);
  QWidget* over = GetOwnerWindow();
  if (!over) over = QApplication::activeWindow();
  TieTo(over);
  const QRect area = (over ? over : view)->screen()->availableGeometry();
  FitInto(area);
  // Who has moved the window out of the way wants to find it there again.
  if (view->testAttribute(Qt::WA_Moved)) return over;
  QRect frame = view->frameGeometry();
  frame.moveCenter(over ? over->frameGeometry().center() : area.center());
  frame.setSize(view->size() + kWindowFrame);
  frame.moveRight(std::min(frame.right(), area.right()));
  frame.moveBottom(std::min(frame.bottom(), area.bottom()));
  frame.moveLeft(std::max(frame.left(), area.left()));
  frame.moveTop(std::max(frame.top(), area.top()));
  view->move(frame.topLeft());
  return over;
}

void JOVNS_Window_Impl::OpenAsPopup() {
  if (!View()) return;
  View()->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
  Open();
  View()->activateWindow();
  if (!std::exchange(m_bPopup, true)) qApp->installEventFilter(this);
}

void JOVNS_Window_Impl::ClosePopup() {
  Show(false);
  Dialog().OnPopupClosed();
}

QWidget* JOVNS_Window_Impl::FindDefaultButton() const {
  for (auto* button : View()->findChildren<QPushButton*>())
    if (button->isDefault() && !button->isHidden() && Around(button) == this) return button;
  return nullptr;
}

bool JOVNS_Window_Impl::eventFilter(QObject* watched, QEvent* event) {
  if (m_bPopup) {
    const auto* widget = qobject_cast<QWidget*>(watched);
    const bool outside = widget && !IsWithin(widget, View());
    if (event->type() == QEvent::ApplicationDeactivate ||
        (outside && (event->type() == QEvent::MouseButtonPress ||
                     (event->type() == QEvent::Show && qobject_cast<const QMenu*>(widget))))) {
      ClosePopup();
      return false;
    }
  }
  if (!View()) return false;
  // GNOME moves a hidden window up by its title bar. The widget stays, and is shown there again.
  if (event->type() == QEvent::Move && watched == View()->windowHandle()) return View()->isHidden();
  if (watched != View()) return false;

  if (event->type() == QEvent::Hide && !event->spontaneous()) {
    View()->setAttribute(Qt::WA_Moved);  // the next time it opens in the same place
    if (std::exchange(m_bPopup, false)) qApp->removeEventFilter(this);
  }
  if (event->type() == QEvent::Paint && m_bPopup &&
      !View()->testAttribute(Qt::WA_TranslucentBackground)) {
    QPainter painter(View());
    QStyleOption frame;
    frame.initFrom(View());
    View()->style()->drawPrimitive(QStyle::PE_Frame, &frame, &painter, View());
  }
  if (event->type() == QEvent::Close) {
    event->setAccepted(!Dialog().OnClose());
    return true;
  }
  if (event->type() == QEvent::KeyPress) {
    const auto* key = static_cast<QKeyEvent*>(event);
    if (key->key() == Qt::Key_Alt && m_pRun) GiveAccessKeys(View());
    if (!IsAnswer(*key) || (key->modifiers() & ~Qt::KeypadModifier)) return false;
    if (View()->isHidden()) return true;
    if (key->key() != Qt::Key_Escape) {
      // A button's focus is shown only once the keyboard has moved it.
      const bool shown = View()->testAttribute(Qt::WA_KeyboardFocusChange);
      return (shown && Press(View()->focusWidget())) || Press(FindDefaultButton()) ||
             Press(View()->focusWidget());
    }
    if (m_bPopup) {
      ClosePopup();
      return true;
    }
    if (Press(FindView('not!'))) return true;
    return View()->windowType() == Qt::Dialog && Dialog().OnClose();
  }
  return JOVNS_Dialog_Impl::eventFilter(watched, event);
}
