#pragma once

#include <QPushButton>

/// A push button with a field of colour in place of a text.
class JOVNS_NSColorButton : public QPushButton {
  Q_OBJECT

 public:
  explicit JOVNS_NSColorButton(QWidget* parent = nullptr);

  void SetColor(const QColor& color);

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QColor m_Color = Qt::black;
};
