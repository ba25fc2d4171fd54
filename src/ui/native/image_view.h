#pragma once

#include <QImage>
#include <QWidget>

/// The view of an image well.
class JOVNS_ControlImage : public QWidget {
  Q_OBJECT
 public:
  explicit JOVNS_ControlImage(QWidget* parent = nullptr) : QWidget(parent) {}

  void SetImage(QImage image, bool enlarge);
  void SetBackground(const QColor& color);

  /// Where a picture of this size goes.
  QRect PlaceImage(QSize image) const;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QImage m_Image;
  QImage m_Scaled;  // to the size at which it was last shown
  bool m_bEnlarge = false;
  QColor m_Background = Qt::transparent;
};
