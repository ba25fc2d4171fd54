#pragma once

#include "library/views/browser.h"
#include "library/views/font_pane.h"
#include "ui/controls/tab.h"

/// The library window, which stays open beside the work:
/// `workspace.Get<JOV_VektMyLibraryDialog>()`. Its place, and whether it is open, are in the
/// settings; it follows them when they change.
class JOV_VektMyLibraryDialog : public JOV_Dialog {
 public:
  enum Page : long { kDesigns, kFonts, kProjects };

  explicit JOV_VektMyLibraryDialog(Workspace& workspace);

  void Open();
  void Close();
  void ShowPage(Page page);
  LibraryBrowser& GetDesigns() { return m_Designs; }
  /// Puts where it is now into the settings.
  void StorePlace();

 private:
  void InitControls() override;
  bool OnClose() override;
  bool OnCommand(long id) override;
  void OnTimer(long id) override { StorePlace(); }
  void Follow();
  void Appear(bool bShown);

  Workspace& m_Workspace;
  bool m_bViewNeeded;         // by the welcome screen or a preview
  bool m_bPutAway = false;    // for that time
  JOV_Rect<long> m_rcStored;  // as the settings had it last
  JOV_ControlTab m_Tabs{this, 'tabs'};
  JOV_ControlStaticText m_Advice{this, 'sAdv'};
  LibraryBrowser m_Designs;
  LibraryFontPane m_Fonts{m_Workspace};
  LibraryBrowser m_Projects;
  Subscription m_Subscription;
};
