/*
 * Scrolls a content view that stays as large as the viewport and draws itself shifted, so the
 * position is only a pair of numbers kept here. ScrollTo is where that position changes: it limits
 * it to the range, sets the bars and tells the content. Movements of the bars by the user arrive
 * there through ScrolledByUser. Scroll view and content point at each other, and their native
 * views may be created in either order; HoldContent joins them once both exist.
 */
#include "ui/controls/scroll_view.h"

#include <QScrollBar>
#include <algorithm>

#include "ui/native/drawn_view.h"
#include "ui/native/form_loader.h"
#include "ui/native/scroll_area.h"

namespace {

const FormView<JOVNS_NSScrollView> s_formView;

constexpr int kPixelStep = 20;  // of an arrow, where the content counts in pixels

}  // namespace

JOVNS_NSScrollView::JOVNS_NSScrollView(QWidget* parent) : QAbstractScrollArea(parent) {
  setFocusPolicy(Qt::NoFocus);
  const auto report = [this] {
    // The bars signal changes made by SetBars as well; reporting those would lead back into
    // ScrollTo.
    if (m_bSettingBars) return;
    Q_EMIT ScrolledByUser(horizontalScrollBar()->value(), verticalScrollBar()->value());
  };
  for (const QScrollBar* bar : {horizontalScrollBar(), verticalScrollBar()})
    connect(bar, &QScrollBar::valueChanged, this, report);
}

void JOVNS_NSScrollView::SetContentView(QWidget* view) {
  m_pContentView = view;
  view->setParent(viewport());
  view->setGeometry(viewport()->rect());
  // Qt hides a widget that gets a new parent, so it has to be shown again.
  view->show();
}

void JOVNS_NSScrollView::SetBars(QPoint position, QPoint range, QSize page, QSize step) {
  m_bSettingBars = true;
  horizontalScrollBar()->setPageStep(page.width());
  verticalScrollBar()->setPageStep(page.height());
  horizontalScrollBar()->setSingleStep(step.width());
  verticalScrollBar()->setSingleStep(step.height());
  // The ranges come before the values, because a bar cuts its value to its range: going from a
  // range of 50 to 200, a position of 120 set first would end at 50.
  horizontalScrollBar()->setRange(0, range.x());
  verticalScrollBar()->setRange(0, range.y());
  horizontalScrollBar()->setValue(position.x());
  verticalScrollBar()->setValue(position.y());
  m_bSettingBars = false;
}

void JOVNS_NSScrollView::resizeEvent(QResizeEvent*) {
  if (m_pContentView) m_pContentView->setGeometry(viewport()->rect());
  Q_EMIT ViewResized();
}

void JOV_ControlScrollViewContent::OnCreate() {
  JOV_DrawnControl::OnCreate();
  // When the scroll view was created first, its own HoldContent found no view to hold, so the
  // content asks again.
  if (m_pScrollView) m_pScrollView->HoldContent();
}

void JOV_ControlScrollViewContent::SetScrollView(JOV_ControlScrollView* scrollView) {
  // This also clears `m_pScrollView`, so the old scroll view no longer points here when the new
  // one takes over.
  if (m_pScrollView) m_pScrollView->SetContent(nullptr);
  if (scrollView) scrollView->SetContent(this);
}

void JOV_ControlScrollViewContent::GetScrollPos(long& x, long& y) const {
  x = y = 0;
  if (m_pScrollView) m_pScrollView->GetScrollPos(x, y);
}

void JOV_ControlScrollView::OnCreate() {
  auto* view = NativeView<JOVNS_NSScrollView>(*this);
  if (!view) return;
  QObject::connect(view, &JOVNS_NSScrollView::ScrolledByUser, GetImpl(),
                   [this](int x, int y) { ScrollTo(x, y); });
  QObject::connect(view, &JOVNS_NSScrollView::ViewResized, GetImpl(),
                   [this] { UpdateContentSize(); });
  HoldContent();
}

void JOV_ControlScrollView::SetContent(JOV_ControlScrollViewContent* content) {
  // The old content is released before the new one is linked, or it would go on asking this view
  // for its position.
  if (m_pContent) m_pContent->m_pScrollView = nullptr;
  m_pContent = content;
  if (!content) return;
  content->m_pScrollView = this;
  HoldContent();
}

void JOV_ControlScrollView::HoldContent() {
  auto* view = NativeView<JOVNS_NSScrollView>(*this);
  auto* inside = m_pContent ? NativeView<QWidget>(*m_pContent) : nullptr;
  if (!view || !inside) return;
  view->SetContentView(inside);
  UpdateContentSize();
}

void JOV_ControlScrollView::SetVerticalUnit(long pixels) {
  // At least 1, since GetScrollRange divides by it.
  m_nVerticalUnit = std::max(pixels, 1L);
  UpdateContentSize();
}

void JOV_ControlScrollView::GetViewRect(JOV_Rect<long>& rect) const {
  if (const auto* view = NativeView<JOVNS_NSScrollView>(*this))
    rect = {0, 0, view->viewport()->width(), view->viewport()->height()};
}

// Widths are in pixels, heights in vertical units. 50 rows with a unit of 20 in a view 200 high
// give a page of 10 and a `maxY` of 40. Content that fits has the range 0.
long JOV_ControlScrollView::GetScrollRange(long& maxX, long& maxY) const {
  maxX = maxY = 0;
  if (!m_pContent) return 0;
  JOV_Rect<long> view;
  GetViewRect(view);
  long width = 0;
  long height = 0;
  m_pContent->GetContentSize(width, height);
  long units = view.Height() / m_nVerticalUnit;
  if (view.Height() % m_nVerticalUnit != 0) --units;
  maxX = std::max(width - view.Width(), 0L);
  maxY = std::max(height - units, 0L);
  return units;
}

void JOV_ControlScrollView::GetScrollPos(long& x, long& y) const {
  x = m_Position.x;
  y = m_Position.y;
}

void JOV_ControlScrollView::ScrollTo(long x, long y) {
  long maxX = 0;
  long maxY = 0;
  const long page = GetScrollRange(maxX, maxY);
  const JOV_Point<long> before = m_Position;
  // Since both limits depend on the sizes of now, scrolling to the present position also corrects
  // it after the view has grown or the content shrunk.
  m_Position = {std::clamp(x, 0L, maxX), std::clamp(y, 0L, maxY)};
  if (auto* view = NativeView<JOVNS_NSScrollView>(*this))
    view->SetBars({int(m_Position.x), int(m_Position.y)}, {int(maxX), int(maxY)},
                  {view->viewport()->width(), int(page)},
                  {kPixelStep, m_nVerticalUnit == 1 ? kPixelStep : 1});
  if (!m_pContent) return;
  if (m_Position != before) m_pContent->OnScrollPosChanged();
  // Even at the same position, as the size of the view or content may be what has changed.
  m_pContent->Redraw();
}
