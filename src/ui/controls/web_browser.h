#pragma once

#include <string>

#include "ui/control.h"

class JOV_Path;

/// Shows pages of help, in simple HTML, on a QTextBrowser. Links to other pages are followed there,
/// those to the web in the user's browser; no page can start anything else.
class JOV_WebBrowserControl : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;

  /// False, leaving the page, when there is no such file.
  bool NavigateToFile(const JOV_Path& file, const JOV_String& anchor = {});
  /// The same for one of the program's own, "scan/intro" say, in the user's language if there is
  /// one.
  bool ShowHelpPage(const std::string& page, const JOV_String& anchor = {});
  /// False for an address that isn't of the web.
  bool Navigate(const JOV_String& address);
  void GoBack();
  void GoForward();

 protected:
  void OnCreate() override;
};
