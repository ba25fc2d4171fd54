#pragma once

#include <QAbstractButton>
#include <QWidget>

/// Buttons side by side of which one is pressed. The arrow keys go from one to the next.
class JOVNS_NSSegmentedControl : public QWidget {
  Q_OBJECT

 public:
  explicit JOVNS_NSSegmentedControl(QWidget* parent = nullptr);

  QAbstractButton* Segment(int index) const { return m_Segments.value(index); }
  QAbstractButton* AddSegment();
  int Selected() const;

 Q_SIGNALS:
  void SelectedByUser();

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  QList<QAbstractButton*> m_Segments;
};
