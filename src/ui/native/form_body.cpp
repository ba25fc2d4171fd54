#include "ui/native/form_body.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QEvent>
#include <QPointer>
#include <QScreen>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "ui/native/dialog_impl.h"

namespace {

/// Its texts move together, as in a window's layout, before anything scrolls.
class Content : public QWidget {
 public:
  using QWidget::QWidget;

  /// A pixel may be missing where the desktop enlarges all by one and a half.
  QSize minimumSizeHint() const override { return QWidget::minimumSizeHint() - QSize(1, 1); }

  int heightForWidth(int width) const override {
    const int least = minimumSizeHint().height();
    if (least <= parentWidget()->height()) return least;
    // That pixel must not cost a text another line.
    return layout()->totalMinimumHeightForWidth(
        std::max(width, QWidget::minimumSizeHint().width()));
  }
};

}  // namespace

void FormBody::AddTo(QWidget* window) {
  auto* rows = qobject_cast<QVBoxLayout*>(window->layout());
  if (!rows || rows->count() < 2) return;
  const int last = rows->count() - 1;
  if (!rows->itemAt(last)->layout() &&
      !qobject_cast<QDialogButtonBox*>(rows->itemAt(last)->widget()))
    return;

  const QMargins margins = rows->contentsMargins();
  const int spacing = rows->spacing();
  const auto constraint = rows->sizeConstraint();
  QLayoutItem* buttons = rows->takeAt(last);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setSpacing(spacing);
  rows->setSizeConstraint(QLayout::SetDefaultConstraint);
  auto* body = new FormBody(window, rows);
  body->lower();  // before the buttons also for whoever goes through all views

  auto* whole = new QVBoxLayout(window);
  whole->setContentsMargins(margins);
  whole->setSpacing(spacing);
  whole->setSizeConstraint(constraint);
  whole->addWidget(body, 1);
  if (buttons->layout())
    whole->addLayout(buttons->layout());
  else
    whole->addItem(buttons);
}

FormBody::FormBody(QWidget* window, QLayout* content) : QScrollArea(window) {
  setFrameShape(NoFrame);
  setFocusPolicy(Qt::NoFocus);
  setWidgetResizable(true);
  auto* page = new Content(this);
  setWidget(page);
  // Only now: drop lists keep the size that they are first asked for, and may still be filled. And
  // in this window, or its views would lose their order.
  page->setLayout(content);
  page->setAutoFillBackground(false);
  // Qt does so only for a Tab from one view to another in the same area.
  const auto reveal = [this, last = QPointer<QWidget>()](QWidget*, QWidget* now) mutable {
    if (!now || now->window() != parentWidget()) return;
    // When only the window gets the keys back, its pages stay as they were scrolled.
    const bool isBack = std::exchange(last, now) == now;
    // What is clicked must stay under the mouse.
    if (isBack || !isAncestorOf(now) || QApplication::mouseButtons()) return;
    for (QWidget* around = now->parentWidget(); around != parentWidget();
         around = around->parentWidget())
      if (auto* area = qobject_cast<QScrollArea*>(around)) area->ensureWidgetVisible(now);
  };
  connect(qApp, &QApplication::focusChanged, this, reveal);
}

QSize FormBody::GetRoom() const {
  const QLayout& rows = *parentWidget()->layout();
  const QMargins margins = rows.contentsMargins();
  const int buttons = rows.spacing() + rows.itemAt(rows.count() - 1)->sizeHint().height();
  return screen()->availableGeometry().size() - kWindowFrame -
         QSize(margins.left() + margins.right(), margins.top() + margins.bottom() + buttons);
}

QSize FormBody::Limit(QSize size) const {
  const QSize room = GetRoom();
  if (size.height() > room.height()) size.rwidth() += verticalScrollBar()->sizeHint().width();
  return size.boundedTo(room);
}

bool FormBody::MustScroll() const {
  return widget()->layout()->totalMinimumSize().height() > GetRoom().height();
}

QSize FormBody::sizeHint() const { return Limit(widget()->sizeHint()); }

QSize FormBody::minimumSizeHint() const { return Limit(widget()->layout()->totalMinimumSize()); }

bool FormBody::hasHeightForWidth() const { return widget()->hasHeightForWidth(); }

int FormBody::heightForWidth(int width) const {
  return std::min(widget()->layout()->totalHeightForWidth(width), GetRoom().height());
}

bool FormBody::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::LayoutRequest) updateGeometry();
  return QScrollArea::eventFilter(watched, event);
}
