#pragma once

#include <QAbstractScrollArea>
#include <QPointer>

/// An area with scroll bars that moves nothing itself: the view inside fills what is in sight and
/// draws the part of its content that belongs there.
class JOVNS_NSScrollView : public QAbstractScrollArea {
  Q_OBJECT

 public:
  explicit JOVNS_NSScrollView(QWidget* parent = nullptr);

  void SetContentView(QWidget* view);
  /// Says where the bars stand, how far they reach and what is in sight; a step is what an arrow
  /// moves. Nothing is reported.
  void SetBars(QPoint position, QPoint range, QSize page, QSize step);

 Q_SIGNALS:
  void ScrolledByUser(int x, int y);
  void ViewResized();

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  QPointer<QWidget> m_pContentView;
  bool m_bSettingBars = false;
};
