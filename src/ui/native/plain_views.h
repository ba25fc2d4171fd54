#pragma once

#include <QWidget>

/// A window without frame or background of its own: what is drawn in it seems to lie on the
/// desktop. For forms whose outermost view has this class.
class JOVNS_NSWindowTransparent : public QWidget {
  Q_OBJECT
 public:
  explicit JOVNS_NSWindowTransparent(QWidget* parent = nullptr);
};

/// A veil over all of the view around it, which shows that this is out of use for now. Clicks go
/// through it.
class JOVNS_DisabledOverlayNSView : public QWidget {
  Q_OBJECT
 public:
  explicit JOVNS_DisabledOverlayNSView(QWidget* parent = nullptr);

  bool eventFilter(QObject* watched, QEvent* event) override;

 protected:
  void paintEvent(QPaintEvent* event) override;
};
