#include "ui/drawn_control.h"

#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include "ui/native/drawn_view.h"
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

JOV_MouseEvent::Button ToButton(Qt::MouseButtons buttons) {
  if (buttons & Qt::LeftButton) return JOV_MouseEvent::kLeft;
  if (buttons & Qt::RightButton) return JOV_MouseEvent::kRight;
  return buttons & Qt::MiddleButton ? JOV_MouseEvent::kMiddle : JOV_MouseEvent::kNone;
}

JOV_MouseEvent ToMouseEvent(const QMouseEvent& event) {
  const bool move = event.type() == QEvent::MouseMove;
  return {long(std::floor(event.position().x())), long(std::floor(event.position().y())),
          ToButton(move ? event.buttons() : event.button()), ToModifiers(event.modifiers()),
          event.type() == QEvent::MouseButtonDblClick};
}

JOV_KeyEvent::Key ToKey(const QKeyEvent& event) {
  switch (event.key()) {
    case Qt::Key_Left:
      return JOV_KeyEvent::kLeft;
    case Qt::Key_Right:
      return JOV_KeyEvent::kRight;
    case Qt::Key_Up:
      return JOV_KeyEvent::kUp;
    case Qt::Key_Down:
      return JOV_KeyEvent::kDown;
    case Qt::Key_PageUp:
      return JOV_KeyEvent::kPageUp;
    case Qt::Key_PageDown:
      return JOV_KeyEvent::kPageDown;
    case Qt::Key_Home:
      return JOV_KeyEvent::kHome;
    case Qt::Key_End:
      return JOV_KeyEvent::kEnd;
    case Qt::Key_Return:
    case Qt::Key_Enter:
      return JOV_KeyEvent::kReturn;
    case Qt::Key_Escape:
      return JOV_KeyEvent::kEscape;
    case Qt::Key_Backspace:
    case Qt::Key_Delete:
      return JOV_KeyEvent::kDelete;
    case Qt::Key_Space:
      return JOV_KeyEvent::kSpace;
    default:
      return event.text().isEmpty() ? JOV_KeyEvent::kOther : JOV_KeyEvent::kText;
  }
}

}  // namespace

JOVNS_DrawnView::JOVNS_DrawnView(QWidget* parent) : QWidget(parent) { setMouseTracking(true); }

void JOVNS_DrawnView::SetControl(JOV_DrawnControl& control) {
  m_pControl = &control;
  m_pImpl = control.GetImpl();
  Redraw();
}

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
    case QEvent::FocusOut:
      Redraw();
      ReleaseAll();
      break;
    case QEvent::EnabledChange:
    case QEvent::Hide:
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
  const bool same = m_Context.GetWidth() == width() && m_Context.GetHeight() == height() &&
                    m_Context.GetScale() == scale;
  if (!m_bDrawn || !same) {
    if (!m_Context.Create(width(), height(), JOV_GfxContext2d::kArgb32, scale)) return;
    m_Context.Save();
    m_Context.Clear();
    Control()->Render(m_Context);
    m_Context.Restore();
    m_bDrawn = true;
  }
  QPainter painter(this);
  if (!isEnabled()) painter.setOpacity(0.4);
  painter.drawImage(0, 0, ShareQImage(m_Context));
}

void JOVNS_DrawnView::resizeEvent(QResizeEvent*) {
  if (Control()) Control()->OnSize(width(), height());
}

// The releases won't come here any more.
void JOVNS_DrawnView::ReleaseAll() {
  while (Control() && !m_HeldKeys.empty())
    Control()->OnKeyUp(m_HeldKeys.extract(m_HeldKeys.begin()).mapped());
  if (std::exchange(m_bMouseHeld, false) && Control()) Control()->OnMouseUp(m_Mouse);
}

void JOVNS_DrawnView::mousePressEvent(QMouseEvent* event) {
  m_Mouse = ToMouseEvent(*event);
  m_bMouseHeld = true;
  if (Control()) Control()->OnMouseDown(m_Mouse);
}

void JOVNS_DrawnView::mouseDoubleClickEvent(QMouseEvent* event) { mousePressEvent(event); }

void JOVNS_DrawnView::mouseMoveEvent(QMouseEvent* event) {
  const JOV_MouseEvent move = ToMouseEvent(*event);
  m_Mouse.x = move.x;
  m_Mouse.y = move.y;
  if (Control()) Control()->OnMouseMove(move);
}

void JOVNS_DrawnView::mouseReleaseEvent(QMouseEvent* event) {
  if (!m_bMouseHeld) return;
  m_bMouseHeld = event->buttons() != Qt::NoButton;
  if (Control()) Control()->OnMouseUp(ToMouseEvent(*event));
}

void JOVNS_DrawnView::contextMenuEvent(QContextMenuEvent* event) {
  ReleaseAll();
  const bool keyboard = event->reason() == QContextMenuEvent::Keyboard;
  const QPoint point = keyboard ? rect().center() : event->pos();
  if (Control()) Control()->OnContextMenu(point.x(), point.y());
}

void JOVNS_DrawnView::keyPressEvent(QKeyEvent* event) {
  const JOV_KeyEvent key{ToKey(*event), event->text().toStdString(),
                         ToModifiers(event->modifiers())};
  m_HeldKeys[event->key()] = key;
  const bool taken = Control() && Control()->OnKeyDown(key);
  if (!taken) m_HeldKeys.erase(event->key());
  event->setAccepted(taken);
}

void JOVNS_DrawnView::keyReleaseEvent(QKeyEvent* event) {
  if (event->isAutoRepeat()) return;  // it is still held
  const auto held = m_HeldKeys.extract(event->key());
  event->setAccepted(!held.empty());
  if (!held.empty() && Control()) Control()->OnKeyUp(held.mapped());
}

std::unique_ptr<JOVNS_Control_Impl> JOV_DrawnControl::MakeView() {
  return std::make_unique<JOVNS_Control_Impl>(new JOVNS_DrawnView);
}

void JOV_DrawnControl::OnCreate() {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->SetControl(*this);
}

void JOV_DrawnControl::Redraw() {
  if (auto* view = NativeView<JOVNS_DrawnView>(*this)) view->Redraw();
}

void JOV_DrawnControl::SetCursor(const JOV_Cursor& cursor) {
  auto* view = NativeView<QWidget>(*this);
  if (!view || cursor == std::exchange(m_Cursor, cursor)) return;
  if (!cursor.sPicture.empty()) {
    constexpr int kSize = 16;
    view->setCursor(
        QCursor(GetPicture(cursor.sPicture).pixmap({kSize, kSize}, view->devicePixelRatioF()),
                int(cursor.nHotX), int(cursor.nHotY)));
    return;
  }
  static const std::map<JOV_Cursor::Kind, Qt::CursorShape> shapes = {
      {JOV_Cursor::kArrow, Qt::ArrowCursor},
      {JOV_Cursor::kCross, Qt::CrossCursor},
      {JOV_Cursor::kOpenHand, Qt::OpenHandCursor},
      {JOV_Cursor::kText, Qt::IBeamCursor},
      {JOV_Cursor::kResizeUpDown, Qt::SizeVerCursor},
      {JOV_Cursor::kResizeLeftRight, Qt::SizeHorCursor}};
  view->setCursor(shapes.at(cursor.nKind));
}

bool JOV_DrawnControl::HasFocus() const {
  const auto* view = NativeView<QWidget>(*this);
  return view && view->hasFocus();
}
