#pragma once

#include <QWidget>

/// The bar between two panes.
class JOVNS_NSSplitBarView : public QWidget {
  Q_OBJECT

 public:
  explicit JOVNS_NSSplitBarView(QWidget* parent = nullptr);

  QSize sizeHint() const override;

 Q_SIGNALS:
  /// The user wants the bar's left or top edge there, in the parent's coordinates.
  void Dragged(int edge);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool IsVertical() const { return height() > width(); }
  /// Of a point or size, the part in the direction in which the bar moves.
  int Along(QPoint point) const { return IsVertical() ? point.x() : point.y(); }

  bool m_bDragging = false;
  int m_nGrip = 0;  // from the bar's edge to the pointer
};
