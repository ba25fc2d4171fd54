#pragma once

#include "ui/dialog.h"

/// The program's window: the cutting mat below the main menu, whose items reach OnCommand with
/// their four-character codes.
class MainWindow : public JOV_Dialog {
 public:
  MainWindow();

  bool OnCommand(long id) override;
  bool OnClose() override;
};
