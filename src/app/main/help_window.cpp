#include "app/main/help_window.h"

#include "workspace/workspace.h"

HelpWindow::HelpWindow(Workspace& workspace) {
  CreateModeless("JOVNS_VektHelpWindowController", workspace.GetOwner());
}

bool HelpWindow::ShowHelpPage(const std::string& page, const JOV_String& anchor) {
  if (!m_Page.ShowHelpPage(page, anchor)) return false;
  Show(true);
  BringToFront();
  m_Page.SetFocus();
  return true;
}

bool HelpWindow::OnCommand(long id) {
  if (id == 'back') m_Page.GoBack();
  if (id == 'forw') m_Page.GoForward();
  if (id == 'home') ShowHelpPage();
  return id != 'not!';
}
