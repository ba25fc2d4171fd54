/*
 * Shows an image in the middle of the view, shrunk to fit or also enlarged on request, with its
 * proportions kept. Painting reuses a scaled copy until the size in pixels changes.
 */
#include "ui/native/image_view.h"

#include <QPainter>

#include "ui/native/form_loader.h"

namespace {
const FormView<JOVNS_ControlImage> s_formView;
}

void JOVNS_ControlImage::SetImage(QImage image, bool enlarge) {
  m_Image = std::move(image);
  // The size alone decides whether the copy is still good, so a new image of equal size would
  // otherwise show the old one.
  m_Scaled = {};
  m_bEnlarge = enlarge;
  update();
}

void JOVNS_ControlImage::SetBackground(const QColor& color) {
  m_Background = color;
  update();
}

QRect JOVNS_ControlImage::PlaceImage(QSize image) const {
  // An image of 400 by 200 in a view of 200 by 200 becomes 200 by 100, at (0, 50).
  const bool fits = image.width() <= width() && image.height() <= height();
  if (m_bEnlarge || !fits) image.scale(size(), Qt::KeepAspectRatio);
  return {QPoint(width() / 2 - image.width() / 2, height() / 2 - image.height() / 2), image};
}

void JOVNS_ControlImage::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.fillRect(rect(), m_Background);
  if (m_Image.isNull()) return;
  const QRect place = PlaceImage(m_Image.size());
  const QSize pixels = place.size() * devicePixelRatio();
  if (m_Scaled.size() != pixels)
    m_Scaled = m_Image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  painter.drawImage(place, m_Scaled);
}
