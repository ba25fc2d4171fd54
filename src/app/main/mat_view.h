#pragma once

#include <QAbstractScrollArea>

/// The empty cutting mat: 12 inches square, with its grid and rulers, on a quiet ground. It fits
/// the window until the user zooms.
class JOVNS_VektMatNSView : public QAbstractScrollArea {
  Q_OBJECT

 public:
  explicit JOVNS_VektMatNSView(QWidget* parent = nullptr);

  /// 1 shows an inch as 96 logical pixels.
  double GetZoom() const { return m_zoom; }
  /// Keeps the middle of the view in place.
  void SetZoom(double zoom);
  void ZoomToFit();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;

 private:
  double FitZoom() const;
  void ZoomAt(double zoom, QPointF kept);
  void UpdateScrollBars();
  QPointF MatOrigin() const;

  double m_zoom = 1;
  bool m_bFits = true;
};
