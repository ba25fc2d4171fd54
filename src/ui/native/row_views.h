#pragma once

#include <QStyledItemDelegate>
#include <QTreeView>

/// The model's answer for a cell that shows progress: 0 to 100.
constexpr int kProgressRole = Qt::UserRole + 1;
/// The icon that a row shows while it is selected, where that is another one.
constexpr int kSelectedIconRole = Qt::UserRole + 2;

/// A tree that tells what the user did with its rows: each selection made by mouse or keyboard is
/// reported once, after the event that made it, and none that code makes.
class JOVNS_NSTreeView : public QTreeView {
  Q_OBJECT

 public:
  explicit JOVNS_NSTreeView(QWidget* parent = nullptr);

  void setModel(QAbstractItemModel* model) override;

 Q_SIGNALS:
  void SelectedByUser(bool byMouse);
  /// With an invalid index for the empty space below the rows.
  void RowClicked(const QModelIndex& row);
  /// With the point of the view at which a menu is to open.
  void MenuWanted(const QModelIndex& row, QPoint point);

 protected:
  bool viewportEvent(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  QPersistentModelIndex m_Pressed;
  bool m_bSelectionChanged = false;
};

/// A flat table of rows.
class JOVNS_NSListView : public JOVNS_NSTreeView {
  Q_OBJECT

 public:
  explicit JOVNS_NSListView(QWidget* parent = nullptr);

 protected:
  /// The space bar changes the check mark of the current row, in whichever column it is.
  void keyPressEvent(QKeyEvent* event) override;
};

/// Draws a bar in the cells that have a progress, and the other icon in selected rows that have
/// one.
class RowDelegate : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override;

 protected:
  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
};
