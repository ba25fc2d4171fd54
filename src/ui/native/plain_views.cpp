/*
 * Sets up a window with nothing behind its content, and a half transparent veil that covers its
 * parent and follows the parent's size through an event filter.
 */
#include "ui/native/plain_views.h"

#include <QEvent>
#include <QPainter>

JOVNS_NSWindowTransparent::JOVNS_NSWindowTransparent(QWidget* parent)
    : QWidget(parent, Qt::Window | Qt::FramelessWindowHint) {
  setAttribute(Qt::WA_TranslucentBackground);
}

JOVNS_DisabledOverlayNSView::JOVNS_DisabledOverlayNSView(QWidget* parent) : QWidget(parent) {
  setAttribute(Qt::WA_TransparentForMouseEvents);
  if (!parent) return;
  parent->installEventFilter(this);
  setGeometry(parent->rect());
}

bool JOVNS_DisabledOverlayNSView::eventFilter(QObject* watched, QEvent* event) {
  if (watched == parent() && event->type() == QEvent::Resize) setGeometry(parentWidget()->rect());
  // False passes the event on; true would keep the parent from its own resize event.
  return false;
}

void JOVNS_DisabledOverlayNSView::paintEvent(QPaintEvent*) {
  QColor veil = palette().color(QPalette::Window);
  veil.setAlphaF(0.5f);
  QPainter(this).fillRect(rect(), veil);
}
