#pragma once

#include <QPointer>
#include <QWidget>

#include "ui/dialog.h"

/// For developers, in the gallery: the views of any open window as a tree. A click on a row flashes
/// its view. Its form is "HTViewHierarchyCtl".
class HTViewHierarchyCtl : public JOV_Dialog {
 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void RefreshWindowList();
  void ShowViewsOfCurrentWindow();

  QList<QPointer<QWidget>> m_Windows;
  QList<QPointer<QWidget>> m_Views;  // by the number that each row holds
};
