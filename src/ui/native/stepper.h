#pragma once

#include <QWidget>

class QToolButton;

/// Two small arrows, one above the other, that step a value as long as they are pressed. The keys
/// Up and Down do the same where the arrows can have the focus.
class JOVNS_EditNSStepper : public QWidget {
  Q_OBJECT
 public:
  explicit JOVNS_EditNSStepper(QWidget* parent = nullptr);

  QSize sizeHint() const override;

 Q_SIGNALS:
  void Stepped(int direction);

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void Step(QToolButton& button, int direction);

  bool m_bStepping = false;
};
