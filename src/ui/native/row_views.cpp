/*
 * Trees and tables that tell apart what the user does with rows from what code does. The mouse and
 * key handlers clear m_bSelectionChanged, let Qt handle the event and then look whether the
 * selection model's signal has set it, so one event gives at most one report. The tree's
 * constructor installs RowDelegate, which paints progress bars and exchanges icons by the roles
 * that the model answers.
 */
#include "ui/native/row_views.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <algorithm>
#include <utility>

#include "ui/native/form_loader.h"

namespace {

const FormView<JOVNS_NSTreeView> s_treeFormView;
const FormView<JOVNS_NSListView> s_listFormView;

}  // namespace

JOVNS_NSTreeView::JOVNS_NSTreeView(QWidget* parent) : QTreeView(parent) {
  setEditTriggers(NoEditTriggers);
  setUniformRowHeights(true);
  setAllColumnsShowFocus(true);
  setHeaderHidden(true);
  setItemDelegate(new RowDelegate(this));
}

void JOVNS_NSTreeView::setModel(QAbstractItemModel* model) {
  QTreeView::setModel(model);
  // Qt makes a new selection model when the model is set, so the connection has to be made anew.
  if (selectionModel())
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this] { m_bSelectionChanged = true; });
}

bool JOVNS_NSTreeView::viewportEvent(QEvent* event) {
  const auto type = event->type();
  if (type != QEvent::MouseButtonPress && type != QEvent::MouseButtonRelease &&
      type != QEvent::MouseMove && type != QEvent::MouseButtonDblClick)
    return QTreeView::viewportEvent(event);

  const auto* mouse = static_cast<QMouseEvent*>(event);
  const bool left = mouse->button() == Qt::LeftButton;
  if (left && type != QEvent::MouseButtonRelease) m_Pressed = indexAt(mouse->position().toPoint());

  // Handling the event, or a slot of the first signal, may delete the view, and no member may be
  // touched after that.
  const QPointer<JOVNS_NSTreeView> alive = this;
  m_bSelectionChanged = false;
  const bool handled = QTreeView::viewportEvent(event);
  if (alive && std::exchange(m_bSelectionChanged, false)) Q_EMIT SelectedByUser(true);
  // Reports the row of the press, even if the button is let go over another. The index is
  // persistent, so it follows its row when the model moves it in between.
  if (alive && left && type == QEvent::MouseButtonRelease) Q_EMIT RowClicked(m_Pressed);
  return handled;
}

void JOVNS_NSTreeView::keyPressEvent(QKeyEvent* event) {
  m_bSelectionChanged = false;
  QTreeView::keyPressEvent(event);
  if (std::exchange(m_bSelectionChanged, false)) Q_EMIT SelectedByUser(false);
}

void JOVNS_NSTreeView::contextMenuEvent(QContextMenuEvent* event) {
  const bool keyboard = event->reason() == QContextMenuEvent::Keyboard;
  // The menu key means the current row, and the point is then the middle of that row; an empty
  // place gives no signal.
  const QModelIndex row = keyboard ? currentIndex() : indexAt(event->pos());
  if (!row.isValid()) return;
  const QPoint point = keyboard ? visualRect(row).center() : event->pos();
  Q_EMIT MenuWanted(row, viewport()->mapTo(this, point));
}

JOVNS_NSListView::JOVNS_NSListView(QWidget* parent) : JOVNS_NSTreeView(parent) {
  setRootIsDecorated(false);
  setItemsExpandable(false);
  setAlternatingRowColors(true);
  header()->setSectionsMovable(false);
  header()->setHighlightSections(false);
  header()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
}

void JOVNS_NSListView::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Space) return JOVNS_NSTreeView::keyPressEvent(event);
  const QModelIndex current = currentIndex();
  // The first checkable cell of the row is switched and the search ends; a partly checked one
  // becomes checked. With no such cell the key goes to the tree.
  for (int column = 0; current.isValid() && column < model()->columnCount(); ++column) {
    const QModelIndex cell = current.siblingAtColumn(column);
    if (!(cell.flags() & Qt::ItemIsUserCheckable)) continue;
    const bool checked = cell.data(Qt::CheckStateRole).toInt() == Qt::Checked;
    model()->setData(cell, checked ? Qt::Unchecked : Qt::Checked, Qt::CheckStateRole);
    return;
  }
  JOVNS_NSTreeView::keyPressEvent(event);
}

void RowDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                        const QModelIndex& index) const {
  const QVariant progress = index.data(kProgressRole);
  if (!progress.isValid()) return QStyledItemDelegate::paint(painter, option, index);

  QStyleOptionViewItem cell = option;
  initStyleOption(&cell, index);
  // Without text the style draws just the background, the selection and an icon, and the bar goes
  // on top.
  cell.text.clear();
  const QStyle* style = option.widget ? option.widget->style() : QApplication::style();
  style->drawControl(QStyle::CE_ItemViewItem, &cell, painter, option.widget);

  constexpr double kThickness = 6;
  QRectF bar = QRectF(option.rect).adjusted(6, 0, -6, 0);
  bar = QRectF(bar.left(), bar.center().y() - kThickness / 2, bar.width(), kThickness);
  const bool selected = option.state & QStyle::State_Selected;
  const QPalette& palette = option.palette;
  QColor track = palette.color(selected ? QPalette::HighlightedText : QPalette::Text);
  track.setAlphaF(0.18f);
  const QColor fill = palette.color(selected ? QPalette::HighlightedText : QPalette::Highlight);

  painter->save();
  painter->setRenderHint(QPainter::Antialiasing);
  painter->setPen(Qt::NoPen);
  painter->setBrush(track);
  painter->drawRoundedRect(bar, kThickness / 2, kThickness / 2);
  const double share = std::clamp(progress.toInt(), 0, 100) / 100.0;
  if (share > 0) {
    // At least as wide as it is thick, so that the round ends keep their shape: in a cell of 100
    // the track is 88 wide, 50 percent fill 44, and 1 percent gives 6 instead of 0.88.
    bar.setWidth(std::max(kThickness, bar.width() * share));
    painter->setBrush(fill);
    painter->drawRoundedRect(bar, kThickness / 2, kThickness / 2);
  }
  painter->restore();
}

// Qt's own paint calls this too, so cells without a bar get the other icon as well.
void RowDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
  QStyledItemDelegate::initStyleOption(option, index);
  if (!(option->state & QStyle::State_Selected)) return;
  const QVariant icon = index.data(kSelectedIconRole);
  if (icon.isValid()) option->icon = icon.value<QIcon>();
}
