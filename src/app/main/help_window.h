#pragma once

#include "ui/controls/web_browser.h"
#include "ui/dialog.h"

class Workspace;

/// The pages of resources/help, or of the language's own folder "help", in a window beside the
/// main one: `workspace.Get<HelpWindow>().ShowHelpPage()`.
class HelpWindow : public JOV_Dialog {
 public:
  explicit HelpWindow(Workspace& workspace);

  /// False when there is no such page.
  bool ShowHelpPage(const std::string& page = "index", const JOV_String& anchor = {});

 private:
  bool OnCommand(long id) override;

  JOV_WebBrowserControl m_Page{this, 'page'};
};
