/*
 * A push button of fixed size that paints its colour over the usual button face.
 */
#include "ui/native/color_button_view.h"

#include <QPainter>

#include "ui/native/form_loader.h"

namespace {
const FormView<JOVNS_NSColorButton> s_formView;
}

JOVNS_NSColorButton::JOVNS_NSColorButton(QWidget* parent) : QPushButton(parent) {
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void JOVNS_NSColorButton::SetColor(const QColor& color) {
  m_Color = color;
  update();
}

QSize JOVNS_NSColorButton::sizeHint() const { return {52, 26}; }

void JOVNS_NSColorButton::paintEvent(QPaintEvent* event) {
  QPushButton::paintEvent(event);
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  if (!isEnabled()) painter.setOpacity(0.4);
  QColor edge = palette().color(QPalette::ButtonText);
  edge.setAlphaF(0.35f);
  painter.setPen(edge);
  painter.setBrush(m_Color);
  // The half pixels put the thin edge on whole pixels: at 52 by 26 the field is 41 by 15, and the
  // button's frame stays visible around it.
  painter.drawRoundedRect(QRectF(rect()).adjusted(5.5, 5.5, -5.5, -5.5), 2, 2);
}
