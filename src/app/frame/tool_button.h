#pragma once

#include <QToolButton>

/// A button of the tools column. One that stands for several tools has a mark in its corner, and
/// asks for their list when it is held or clicked with the right button.
class JOVNS_VektToolNSButton : public QToolButton {
  Q_OBJECT

 public:
  explicit JOVNS_VektToolNSButton(QWidget* parent = nullptr);

  void SetHasExtras(bool hasExtras) { m_bHasExtras = hasExtras; }

 Q_SIGNALS:
  void ExtrasWanted();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void nextCheckState() override {}  // it shows the tool, whoever has chosen it

 private:
  bool m_bHasExtras = false;
};
