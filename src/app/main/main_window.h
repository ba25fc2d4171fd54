#pragma once

#include "ui/dialog.h"
#include "ui/menu.h"

/// The program's window: the cutting mat below the main menu, whose items reach OnCommand with
/// their four-character codes.
class JOV_VektWorkspaceUI : public JOV_Dialog {
 public:
  JOV_VektWorkspaceUI();

  bool OnCommand(long id) override;
  bool OnClose() override;

 private:
  JOV_MenuBar m_MenuBar;
};
