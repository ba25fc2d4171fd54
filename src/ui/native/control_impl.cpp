/*
 * Moves, shows and fills Qt widgets for controls, translating between rectangles kept as edges and
 * Qt's, kept as position and size. A child that is added first gets its place under the container
 * and then its place in the window's focus chain, since the second is worked out from who is whose
 * ancestor.
 */
#include "ui/native/control_impl.h"

#include <QLayout>
#include <QScrollArea>

namespace {

QRect ToQRect(const JOV_Rect<long>& rect) {
  return {int(rect.left), int(rect.top), int(rect.Width()), int(rect.Height())};
}

JOV_Rect<long> FromQRect(const QRect& rect) {
  // QRect::right() and bottom() fall one pixel short of the edge, so the size is added instead: x
  // 10 and width 100 give 110, where right() says 109.
  return {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()};
}

}  // namespace

JOV_Rect<long> JOVNS_Control_Impl::GetFrame() const {
  return m_pView ? FromQRect(m_pView->geometry()) : JOV_Rect<long>();
}

void JOVNS_Control_Impl::SetFrame(const JOV_Rect<long>& rect) {
  if (m_pView) m_pView->setGeometry(ToQRect(rect));
}

JOV_Rect<long> JOVNS_Control_Impl::GetScreenRect() const {
  if (!m_pView) return {};
  return FromQRect({m_pView->mapToGlobal(QPoint(0, 0)), m_pView->size()});
}

bool JOVNS_Control_Impl::IsEnabled() const {
  // Asking only up to the parent leaves a disabled pane around the view out of the answer.
  return m_pView && m_pView->isEnabledTo(m_pView->parentWidget());
}

void JOVNS_Control_Impl::Show(bool show) {
  if (m_pView) m_pView->setVisible(show);
}

void JOVNS_Control_Impl::Enable(bool enable) {
  if (m_pView) m_pView->setEnabled(enable);
}

void JOVNS_Control_Impl::Redraw() {
  if (m_pView) m_pView->update();
}

bool JOVNS_Control_Impl::Add(QWidget* child, const JOV_Rect<long>* rect) {
  if (!m_pView || !child) return false;
  // A rectangle equal to the default one counts as none.
  if (rect && *rect != JOV_Rect<long>()) {
    child->setParent(m_pView);
    child->setGeometry(ToQRect(*rect));
  } else if (auto* area = qobject_cast<QScrollArea*>(m_pView)) {
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    if (QWidget* before = area->takeWidget()) {  // Qt would delete it
      before->hide();
      // takeWidget() gives up ownership, so the area is made the owner again.
      before->setParent(area);
    }
    area->setWidget(child);
  } else {
    if (!m_pView->layout()) {
      auto* layout = new QVBoxLayout(m_pView);
      layout->setContentsMargins(0, 0, 0, 0);
    }
    m_pView->layout()->addWidget(child);
  }
  FollowInTabOrder(m_pView, child);
  child->show();  // Qt leaves what is added to a visible window hidden
  return true;
}

// Walks the focus chain once, setting aside the added views and noting the place behind the
// container's last one. With a box holding a, the chain window, box, a, c, new gives place 2 and
// becomes window, box, a, new, c.
void FollowInTabOrder(const QWidget* container, const QWidget* added) {
  const auto isIn = [](const QWidget* view, const QWidget* around) {
    return view == around || around->isAncestorOf(view);
  };
  QList<QWidget*> order;  // also of what takes no focus: an empty box has to keep its place
  QList<QWidget*> inside;
  qsizetype place = 0;
  QWidget* window = container->window();
  for (QWidget* view = window->nextInFocusChain(); view != window;
       view = view->nextInFocusChain()) {
    if (view->focusProxy()) continue;
    if (isIn(view, added)) {
      inside.append(view);
      continue;
    }
    order.append(view);
    if (isIn(view, container)) place = order.size();
  }
  // The chain is a ring, in which last is as good as first until the window marks its beginning.
  order = QList{window} + order.first(place) + inside + order.sliced(place);
  // Qt orders only what takes the focus.
  QList<QWidget*> passive = order;
  passive.removeIf([](const QWidget* view) { return view->focusPolicy() != Qt::NoFocus; });
  // Only views without a policy are lent one, so NoFocus afterwards restores each exactly.
  for (QWidget* view : passive) view->setFocusPolicy(Qt::TabFocus);
  for (qsizetype i = 1; i < order.size(); ++i) QWidget::setTabOrder(order[i - 1], order[i]);
  for (QWidget* view : passive) view->setFocusPolicy(Qt::NoFocus);
}
