/*
 * Carries Qt's events to the handlers of a control, and the control's drawing to the screen. The
 * helpers at the top turn Qt's mouse and key events into the program's own. The view then
 * remembers which keys and which button the control was told of, so that it can report their
 * release even when Qt sends none. A handler may delete its control, so the view asks Control()
 * anew before it calls the next one. The control's own methods at the end go the other way: they
 * look up the native view and do nothing when there is none.
 */
#include "ui/drawn_control.h"

#include <QAction>
#include <QBuffer>
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QWindow>

#include "platform/clipboard.h"
#include "platform/file_address.h"
#include "ui/native/drawn_view.h"
#include "ui/native/drops.h"
#include "ui/native/form_loader.h"
#include "ui/native/icon_image.h"
#include "ui/native/pictures.h"

namespace {

const FormView<JOVNS_DrawnView> s_formView;
const FormView<JOVNS_NSScrollContentView> s_contentFormView;

unsigned ToModifiers(Qt::KeyboardModifiers modifiers) {
  unsigned result = 0;
  if (modifiers & Qt::ShiftModifier) result |= kModifierShift;
  if (modifiers & Qt::ControlModifier) result |= kModifierControl;
  if (modifiers & Qt::AltModifier) result |= kModifierAlt;
  return result;
}

// Takes one button or a set of them. In a set the order of the tests decides: left and right
// together give kLeft.
JOV_MouseEvent::Button ToButton(Qt::MouseButtons buttons) {
  if (buttons & Qt::LeftButton) return JOV_MouseEvent::kLeft;
  if (buttons & Qt::RightButton) return JOV_MouseEvent::kRight;
  return buttons & Qt::MiddleButton ? JOV_MouseEvent::kMiddle : JOV_MouseEvent::kNone;
}

JOV_MouseEvent ToMouseEvent(const QMouseEvent& event) {
  // A move has no button of its own, so the held ones are read instead.
  const bool move = event.type() == QEvent::MouseMove;
  // Rounded down, not towards zero: -0.5 becomes -1 and stays outside the control, where a plain
  // cast would give 0.
  return {long(std::floor(event.position().x())), long(std::floor(event.position().y())),
          ToButton(move ? event.buttons() : event.button()), ToModifiers(event.modifiers()),
          event.type() == QEvent::MouseButtonDblClick};
}

JOV_KeyEvent::Key ToKey(const QKeyEvent& event) {
  using enum JOV_KeyEvent::Key;
  static const std::map<int, JOV_KeyEvent::Key> keys = {
      {Qt::Key_Left, kLeft},           {Qt::Key_Right, kRight},   {Qt::Key_Up, kUp},
      {Qt::Key_Down, kDown},           {Qt::Key_PageUp, kPageUp}, {Qt::Key_PageDown, kPageDown},
      {Qt::Key_Home, kHome},           {Qt::Key_End, kEnd},       {Qt::Key_Return, kReturn},
      {Qt::Key_Enter, kReturn},        {Qt::Key_Escape, kEscape}, {Qt::Key_Delete, kDelete},
      {Qt::Key_Backspace, kBackspace}, {Qt::Key_Tab, kTab},       {Qt::Key_Backtab, kTab},
      {Qt::Key_Space, kSpace}};
  // The table goes before the text, as Space and Return have a text too. A letter ends as kText,
  // and a key without text, such as Shift alone, as kOther.
  if (const auto key = keys.find(event.key()); key != keys.end()) return key->second;
  return event.text().isEmpty() ? kOther : kText;
}

JOV_KeyEvent ToKeyEvent(const QKeyEvent& event) {
  // Qt has a key of its own for Shift with Tab. ToKey makes it kTab, so the Shift bit has to be
  // there to tell the way back.
  const unsigned back = event.key() == Qt::Key_Backtab ? unsigned(kModifierShift) : 0;
  return {ToKey(event), event.text().toStdString(), ToModifiers(event.modifiers()) | back,
          event.modifiers().testFlag(Qt::KeypadModifier)};
}

/// With Shift held, Alt comes as Meta.
bool IsAlt(const QKeyEvent& event) {
  constexpr quint32 kMetaLeft = 0xFFE7, kMetaRight = 0xFFE8;  // the keyboard's names for it
  return event.key() == Qt::Key_Alt || event.nativeVirtualKey() == kMetaLeft ||
         event.nativeVirtualKey() == kMetaRight;
}

// Desktops differ in whether a modifier key's own event tells the state before it or after it.
unsigned ModifiersAfter(const QKeyEvent& event) {
  const unsigned own = event.key() == Qt::Key_Shift     ? unsigned(kModifierShift)
                       : event.key() == Qt::Key_Control ? unsigned(kModifierControl)
                       : IsAlt(event)                   ? unsigned(kModifierAlt)
                                                        : 0;
  // With Control held, a press of Shift may be told as 2 or as 3. Adding its own bit gives 3
  // either way, and taking it off at the release gives 2.
  const unsigned told = ToModifiers(event.modifiers());
  return event.type() == QEvent::KeyPress ? told | own : told & ~own;
}

}  // namespace

JOVNS_DrawnView::JOVNS_DrawnView(QWidget* parent) : QWidget(parent) {
  // Without this Qt sends moves only while a button is held.
  setMouseTracking(true);
  OfferToReaders();
}

void JOVNS_DrawnView::SetControl(JOV_DrawnControl& control) {
  m_pControl = &control;
  m_pImpl = control.GetImpl();
  Redraw();
}

// Only marks the picture as old. The next paintEvent calls Render, so several calls before it cost
// one drawing.
void JOVNS_DrawnView::Redraw() {
  m_bDrawn = false;
  update();
}

bool JOVNS_DrawnView::event(QEvent* event) {
  switch (event->type()) {
    case QEvent::PaletteChange:
    case QEvent::FocusIn:
      Redraw();
      break;
    // The focus is still here at this moment, so the input method can still be asked for its text.
    case QEvent::FocusAboutToChange:
      FinishComposing();
      break;
    case QEvent::FocusOut:
      Redraw();
      ReleaseAll();
      ReportModifiers(0);
      break;
    case QEvent::ShortcutOverride:
      if (!Control() || !Control()->ClaimsKey(ToKeyEvent(*static_cast<QKeyEvent*>(event)))) break;
      // An accepted override makes Qt send the key as an ordinary press and leave the shortcut
      // alone.
      event->accept();
      return true;
    case QEvent::KeyPress:  // Qt would move the focus without asking
      if (ToKey(*static_cast<QKeyEvent*>(event)) != JOV_KeyEvent::kTab) break;
      keyPressEvent(static_cast<QKeyEvent*>(event));
      if (event->isAccepted()) return true;
      // keyPressEvent has marked the refused key as ignored. Left so, it would go on to the parent
      // even after Qt has moved the focus with it.
      event->accept();
      break;
    case QEvent::NativeGesture:
      ReportGesture(*static_cast<QNativeGestureEvent*>(event));
      return true;
    case QEvent::Hide:
      m_bClicked = false;
      [[fallthrough]];
    case QEvent::EnabledChange:
    case QEvent::WindowBlocked:
      ReleaseAll();
      break;
    case QEvent::Leave:
      if (Control()) Control()->OnMouseLeave();
      break;
    default:
      break;
  }
  return QWidget::event(event);
}

void JOVNS_DrawnView::paintEvent(QPaintEvent*) {
  if (!Control() || size().isEmpty()) return;
  const double scale = devicePixelRatioF();
  // The scale counts too: on a screen with another one the same width and height need a new
  // picture.
  const bool same = m_Context.GetWidth() == width() && m_Context.GetHeight() == height() &&
                    m_Context.GetScale() == scale;
  if (!m_bDrawn || !same) {
    if (!m_Context.Create(width(), height(), JOV_GfxContext2d::kArgb32, scale)) return;
    m_Context.Save();
    m_Context.Clear();
    Control()->Render(m_Context);
    m_Context.Restore();
    m_bDrawn = true;
    TellReader();
  }
  QPainter painter(this);
  // Paleness is put on while the kept picture is copied, so disabling the control needs no new
  // Render.
  if (!isEnabled()) painter.setOpacity(0.4);
  painter.drawImage(0, 0, ShareQImage(m_Context));
  // Composed text goes over the kept picture and not into it. That is why inputMethodEvent can do
  // with update() and need not ask for a Redraw.
  m_Composed.Draw(painter, GetCaret(), rect());
  TellCaret();
}

void JOVNS_DrawnView::resizeEvent(QResizeEvent*) {
  if (Control()) Control()->OnSize(width(), height());
}

// The releases won't come here any more.
void JOVNS_DrawnView::ReleaseAll() {
  // Each key leaves the map before its OnKeyUp. A handler that opens a window brings us back here,
  // and would otherwise get the same release twice.
  while (Control() && !m_HeldKeys.empty())
    Control()->OnKeyUp(m_HeldKeys.extract(m_HeldKeys.begin()).mapped());
  const bool held = m_bMouseHeld;
  HoldMouse(false);
  // m_Mouse has the button of the press and the last place that mouseMoveEvent saw.
  if (held && Control()) Control()->OnMouseUp(m_Mouse);
}

void JOVNS_DrawnView::HoldMouse(bool held) {
  // The filter on the application goes in or out only when the state really changes.
  if (std::exchange(m_bMouseHeld, held) == held) return;
  held ? qApp->installEventFilter(this) : qApp->removeEventFilter(this);
}

// While the button is held, Escape reaches the control even if the focus is elsewhere. With the
// focus here the key comes through keyPressEvent, and would be reported twice.
bool JOVNS_DrawnView::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress || hasFocus()) return false;
  const JOV_KeyEvent key = ToKeyEvent(*static_cast<QKeyEvent*>(event));
  return key.nKey == JOV_KeyEvent::kEscape && Control() && Control()->OnKeyDown(key);
}

void JOVNS_DrawnView::ReportModifiers(unsigned modifiers) {
  if (std::exchange(m_nModifiers, modifiers) != modifiers && Control())
    Control()->OnModifiersChanged(modifiers);
}

// One button at a time. Those at the side are for nothing here.
void JOVNS_DrawnView::mousePressEvent(QMouseEvent* event) {
  // buttons() already contains the new one, so it is taken out. A right press while the left is
  // held is ignored; a held side button is no hindrance.
  const Qt::MouseButtons others = event->buttons() & ~event->button();
  if (ToButton(event->button()) == JOV_MouseEvent::kNone ||
      ToButton(others) != JOV_MouseEvent::kNone)
    return;
  // Before OnMouseDown, so that the text goes in where the caret was and not where the press puts
  // it.
  FinishComposing();
  ReportModifiers(ToModifiers(event->modifiers()));  // the keys may have gone to another view
  m_Mouse = ToMouseEvent(*event);
  HoldMouse(m_bClicked = true);
  if (Control()) Control()->OnMouseDown(m_Mouse);
}

// Qt sends this in place of the second press, so it takes the same way; ToMouseEvent sets
// bDoubleClick.
void JOVNS_DrawnView::mouseDoubleClickEvent(QMouseEvent* event) {
  // The first click may have been for what was here before, and have brought this view.
  if (m_bClicked) mousePressEvent(event);
}

void JOVNS_DrawnView::mouseMoveEvent(QMouseEvent* event) {
  JOV_MouseEvent move = ToMouseEvent(*event);
  // The drag keeps the button it began with. If the left joins a held right one, ToButton would
  // say kLeft, but the control was told of kRight.
  if (m_bMouseHeld && move.nButton != JOV_MouseEvent::kNone) move.nButton = m_Mouse.nButton;
  m_Mouse.x = move.x;
  m_Mouse.y = move.y;
  ReportModifiers(move.nModifiers);
  if (Control()) Control()->OnMouseMove(move);
  // When a window has closed above the pointer, Qt shows no other shape of it before it has left.
  if (QWindow* window = Control() ? this->window()->windowHandle() : nullptr;
      window && window->cursor() != cursor())
    window->setCursor(cursor());
}

void JOVNS_DrawnView::mouseReleaseEvent(QMouseEvent* event) {
  // Also drops a release that ReleaseAll has already reported.
  if (!m_bMouseHeld || ToButton(event->button()) != m_Mouse.nButton) return;
  HoldMouse(false);
  if (Control()) Control()->OnMouseUp(ToMouseEvent(*event));
}

void JOVNS_DrawnView::contextMenuEvent(QContextMenuEvent* event) {
  // The end of the drag would run whatever item came to lie under it.
  if (QGuiApplication::mouseButtons() & (Qt::LeftButton | Qt::MiddleButton)) return;
  // An open menu takes the releases that follow, so they are reported before it opens.
  ReleaseAll();
  if (!Control()) return;
  JOV_Point<long> point{event->x(), event->y()};
  // The menu key says nothing of a place: the menu comes at the middle of the current row, or of
  // the whole control if there is none.
  if (event->reason() == QContextMenuEvent::Keyboard) {
    const long row = Control()->GetCurrentRow();
    point =
        (row < 0 ? JOV_Rect<long>(0, 0, width(), height()) : Control()->ReadRow(row).rect).Center();
  }
  Control()->OnContextMenu(point.x, point.y);
}

void JOVNS_DrawnView::keyPressEvent(QKeyEvent* event) {
  ReportModifiers(ModifiersAfter(*event));
  const JOV_KeyEvent key = ToKeyEvent(*event);
  if (key.nKey != JOV_KeyEvent::kOther) FinishComposing();
  // Noted before the call: if OnKeyDown opens a window, ReleaseAll must find the key in order to
  // end it. A refused key is taken out again.
  m_HeldKeys[event->key()] = key;
  const bool taken = Control() && Control()->OnKeyDown(key);
  if (!taken) m_HeldKeys.erase(event->key());
  event->setAccepted(taken);
}

// As a shortcut, for which Qt looks into the other layouts too.
void JOVNS_DrawnView::HearLetter(char letter) {
  auto* key = new QAction(this);
  key->setShortcut(QString(QLatin1Char(letter)));
  // Heard only while a widget that has this action has the focus, so other fields can still be
  // given the letter.
  key->setShortcutContext(Qt::WidgetShortcut);
  connect(key, &QAction::triggered, this, [this, letter] {
    if (Control()) Control()->OnKeyDown({JOV_KeyEvent::kText, {letter}, 0});
  });
  addAction(key);
}

void JOVNS_DrawnView::keyReleaseEvent(QKeyEvent* event) {
  if (event->isAutoRepeat()) return;  // it is still held
  ReportModifiers(ModifiersAfter(*event));
  // Only presses that the control took are found here; other releases go on to the parent. OnKeyUp
  // gets the event of the press, with the modifiers of that time.
  const auto held = m_HeldKeys.extract(event->key());
  event->setAccepted(!held.empty());
  if (!held.empty() && Control()) Control()->OnKeyUp(held.mapped());
}

QRect JOVNS_DrawnView::GetCaret() const {
  const auto caret = Control() ? Control()->GetTextCaret() : std::nullopt;
  // This QRect includes both corners: with left and right at 10 it is one pixel wide, and not
  // empty. An empty one stands for no caret.
  return caret ? QRect(QPoint(int(caret->left), int(caret->top)),
                       QPoint(int(caret->right), int(caret->bottom)))
               : QRect();
}

void JOVNS_DrawnView::TellCaret() {
  const QRect caret = inputMethodQuery(Qt::ImCursorRectangle).toRect();
  // Runs at each paint, but goes on only when the place has changed.
  if (std::exchange(m_ToldCaret, caret) == caret) return;
  setInputMethodHints(caret.isEmpty() ? Qt::ImhNone : Qt::ImhMultiLine);
  if (hasFocus()) QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
}

QVariant JOVNS_DrawnView::inputMethodQuery(Qt::InputMethodQuery query) const {
  return query == Qt::ImCursorRectangle ? m_Composed.GetCursor(GetCaret(), rect())
                                        : QWidget::inputMethodQuery(query);
}

void JOVNS_DrawnView::inputMethodEvent(QInputMethodEvent* event) {
  // Emptied first, so that a handler of OnTextInput that calls FinishComposing finds nothing left
  // to finish.
  m_Composed = {};
  if (const QString text = event->commitString(); !text.isEmpty()) {
    m_bTextCame = true;
    // FinishComposing may have handed over this text already, and the input method sends it late.
    // It is dropped once; the exchange forgets it, so the same word counts the next time.
    const bool again = std::exchange(m_sFinished, {}) == text;
    if (!again && Control()) Control()->OnTextInput(text.toStdString());
  }
  // After the commit, as one event can end a text and begin the next.
  m_Composed = ComposedText(*event);
  if (!m_Composed.GetText().isEmpty()) {
    m_sFinished.clear();
    if (Control()) Control()->OnComposing();
  }
  update();
}

void JOVNS_DrawnView::FinishComposing() {
  const QString text = m_Composed.GetText();
  if (text.isEmpty()) return;
  // inputMethodEvent sets this if the input method answers during the request. If it does not, the
  // text is handed to the control below.
  m_bTextCame = false;
  AskForComposedText();
  m_Composed = {};
  m_sFinished = text;
  if (!m_bTextCame && Control()) Control()->OnTextInput(text.toStdString());
  update();
}

void JOVNS_DrawnView::wheelEvent(QWheelEvent* event) {
  // One notch is 120 in Qt's units, so a touch pad's 30 gives 0.25.
  const QPointF notches = QPointF(event->angleDelta()) / QWheelEvent::DefaultDeltasPerStep;
  const QPoint at = event->position().toPoint();
  event->setAccepted(Control() && Control()->OnWheel({at.x(), at.y(), notches.x(), notches.y(),
                                                      ToModifiers(event->modifiers())}));
}

void JOVNS_DrawnView::ReportGesture(const QNativeGestureEvent& event) {
  switch (event.gestureType()) {
    case Qt::BeginNativeGesture:
      // Starts again from factor 1 and 0 degrees. Later events add up: two zooms of 0.1 give 1.1 *
      // 1.1 = 1.21, and turns of 5 and 3 give 8.
      m_Gesture = {JOV_GestureEvent::kBegin};
      break;
    case Qt::ZoomNativeGesture:
      m_Gesture.nKind = JOV_GestureEvent::kMagnify;
      m_Gesture.fFactor *= 1 + event.value();
      break;
    case Qt::RotateNativeGesture:
      m_Gesture.nKind = JOV_GestureEvent::kRotate;
      m_Gesture.fDegrees += event.value();
      break;
    case Qt::EndNativeGesture:
      m_Gesture.nKind = JOV_GestureEvent::kEnd;
      break;
    default:
      return;
  }
  m_Gesture.x = long(event.position().x());
  m_Gesture.y = long(event.position().y());
  if (Control()) Control()->OnGesture(m_Gesture);
}

void JOVNS_DrawnView::dragEnterEvent(QDragEnterEvent* event) {
  if (event->mimeData()->hasImage() || !platform::LocalFiles(*event->mimeData()).empty())
    TakeCopy(*event);
}

void JOVNS_DrawnView::dragMoveEvent(QDragMoveEvent* event) { TakeCopy(*event); }

void JOVNS_DrawnView::dropEvent(QDropEvent* event) {
  const QPoint at = event->position().toPoint();
  JOV_DropEvent drop{at.x(), at.y(), platform::LocalFiles(*event->mimeData())};
  if (drop.vFiles.empty()) drop.sText = platform::PicturedText(*event->mimeData()).value_or("");
  // The picture is read only when there are neither files nor text. One that can't be written as
  // PNG ends the drop without a call to OnDrop.
  if (drop.vFiles.empty() && drop.sText.empty()) {
    QBuffer png;
    if (!event->mimeData()->imageData().value<QImage>().save(&png, "PNG")) return;
    drop.sPng = png.data().toStdString();
  }
  TakeCopy(*event);
  if (Control()) Control()->OnDrop(drop);
}

void JOV_DrawnControl::OnCreate() {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->SetControl(*this);
}

void JOV_DrawnControl::Redraw() {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->Redraw();
}

void JOV_DrawnControl::SetCursor(const JOV_Cursor& cursor) {
  auto* view = NativeView<QWidget>(*this);
  // Without a view the shape is not remembered either, so the same one still takes effect once
  // there is a view.
  if (!view || cursor == std::exchange(m_Cursor, cursor)) return;
  if (!cursor.sPicture.empty()) {
    const int size = int(cursor.nSize);
    const QPixmap picture =
        GetPicture(cursor.sPicture).pixmap({size, size}, view->devicePixelRatioF());
    // On X11 Qt takes the point in the picture's own pixels.
    const bool bInPixels = QGuiApplication::platformName() == QLatin1String("xcb");
    // At a ratio of 2 a point at 8 becomes 16 on X11 and stays 8 elsewhere.
    const QPoint hot =
        QPoint(int(cursor.nHotX), int(cursor.nHotY)) * (bInPixels ? picture.devicePixelRatio() : 1);
    view->setCursor(QCursor(picture, hot.x(), hot.y()));
    return;
  }
  static const std::map<JOV_Cursor::Kind, Qt::CursorShape> shapes = {
      {JOV_Cursor::kArrow, Qt::ArrowCursor},
      {JOV_Cursor::kCross, Qt::CrossCursor},
      {JOV_Cursor::kOpenHand, Qt::OpenHandCursor},
      {JOV_Cursor::kText, Qt::IBeamCursor},
      {JOV_Cursor::kResizeUpDown, Qt::SizeVerCursor},
      {JOV_Cursor::kResizeLeftRight, Qt::SizeHorCursor},
      {JOV_Cursor::kResizeFalling, Qt::SizeFDiagCursor},
      {JOV_Cursor::kResizeRising, Qt::SizeBDiagCursor},
      {JOV_Cursor::kClosedHand, Qt::ClosedHandCursor},
      {JOV_Cursor::kMove, Qt::SizeAllCursor},
      {JOV_Cursor::kHidden, Qt::BlankCursor}};
  // at() throws for a kind that is not in the table, so a new Kind needs a row there.
  view->setCursor(shapes.at(cursor.nKind));
}

void JOV_DrawnControl::TakeText(bool on) {
  // KeyHome reads this attribute of its home view too: while it is on, Escape and Tab in a
  // floating window go to the text.
  if (auto* view = NativeView<QWidget>(*this)) view->setAttribute(Qt::WA_InputMethodEnabled, on);
}

void JOV_DrawnControl::FinishComposing() {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->FinishComposing();
}

void JOV_DrawnControl::AcceptDrops() {
  if (auto* view = NativeView<QWidget>(*this)) view->setAcceptDrops(true);
}

void JOV_DrawnControl::HearLetter(char letter) {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->HearLetter(letter);
}

bool JOV_DrawnControl::HasFocus() const {
  const auto* view = NativeView<QWidget>(*this);
  return view && view->hasFocus();
}
