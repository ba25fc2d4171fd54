/*
 * Turns mouse drags and arrow keys on a dotted bar into wished positions for it. The view emits
 * Dragged with an edge in its parent's coordinates, and the control clamps that to its limits and
 * fires m_EventDrag if it differs from the present edge.
 */
#include "ui/controls/split_bar.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>

#include "ui/native/control_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/split_bar_view.h"

namespace {

const FormView<JOVNS_NSSplitBarView> s_formView;

}  // namespace

JOVNS_NSSplitBarView::JOVNS_NSSplitBarView(QWidget* parent) : QWidget(parent) {
  setFocusPolicy(Qt::TabFocus);
  setAttribute(Qt::WA_Hover);
  setAccessibleName(QString::fromStdString(JOV_String(90046u).Std()));
}

QSize JOVNS_NSSplitBarView::sizeHint() const {
  return {JOV_ControlSplitBar::kThickness, JOV_ControlSplitBar::kThickness};
}

void JOVNS_NSSplitBarView::resizeEvent(QResizeEvent*) {
  setCursor(IsVertical() ? Qt::SplitHCursor : Qt::SplitVCursor);
}

void JOVNS_NSSplitBarView::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  const bool active = underMouse() || m_bDragging || hasFocus();
  QColor color = palette().color(active ? QPalette::Highlight : QPalette::WindowText);
  if (!active) color.setAlphaF(0.35f);
  painter.setBrush(color);

  constexpr double kRadius = 1.25;
  constexpr double kDistance = 6;
  const QPointF center = QRectF(rect()).center();
  for (int dot = -2; dot <= 2; ++dot) {
    const double away = dot * kDistance;
    painter.drawEllipse(center + (IsVertical() ? QPointF(0, away) : QPointF(away, 0)), kRadius,
                        kRadius);
  }
}

void JOVNS_NSSplitBarView::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  m_bDragging = true;
  m_nGrip = Along(event->position().toPoint());
}

// Measured in the parent, since the bar itself may move during the drag. Gripped at 3 and dragged
// to 150 in the parent, it asks for 147; once the bar is there, the same mouse position gives 147
// again.
void JOVNS_NSSplitBarView::mouseMoveEvent(QMouseEvent* event) {
  if (m_bDragging) Q_EMIT Dragged(Along(mapToParent(event->position().toPoint())) - m_nGrip);
}

void JOVNS_NSSplitBarView::mouseReleaseEvent(QMouseEvent*) {
  m_bDragging = false;
  update();
}

// QWidget would pass the second press of a double click to mousePressEvent and so start a drag.
void JOVNS_NSSplitBarView::mouseDoubleClickEvent(QMouseEvent*) {}

void JOVNS_NSSplitBarView::keyPressEvent(QKeyEvent* event) {
  constexpr int kStep = 10;
  const bool back = event->key() == (IsVertical() ? Qt::Key_Left : Qt::Key_Up);
  const bool on = event->key() == (IsVertical() ? Qt::Key_Right : Qt::Key_Down);
  if (!back && !on) return QWidget::keyPressEvent(event);
  Q_EMIT Dragged(Along(pos()) + (on ? kStep : -kStep));
}

void JOV_ControlSplitBar::OnCreate() {
  auto* view = NativeView<JOVNS_NSSplitBarView>(*this);
  if (!view) return;
  QObject::connect(view, &JOVNS_NSSplitBarView::Dragged, GetImpl(), [this](int edge) {
    JOV_Rect<long> rect;
    GetRect(rect);
    const long old = rect.Height() > rect.Width() ? rect.left : rect.top;
    // Clamped before it is compared: with limits 100 to 300 and the bar at 300, a wish for 350
    // becomes 300 and no event is fired.
    const long wanted = std::clamp<long>(edge, m_nMin, m_nMax);
    if (wanted != old) m_EventDrag.Fire(wanted);
  });
}

// A max below min is raised to min, because std::clamp needs an ordered range.
void JOV_ControlSplitBar::SetLimits(long min, long max) {
  m_nMin = min;
  m_nMax = std::max(min, max);
}
