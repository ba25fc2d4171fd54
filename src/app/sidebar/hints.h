#pragma once

#include "ui/controls/web_browser.h"
#include "workspace/tables/section_table.h"

/// A few lines on the tool in hand: the pages of resources/Hints/Hints, in the user's language
/// where there is one. Its form is "JOVNS_VektPropHintsViewController".
class JOV_VektPropertiesSectionUI4Hints : public WorkspacePane {
 public:
  explicit JOV_VektPropertiesSectionUI4Hints(Workspace& workspace) : WorkspacePane(workspace, 0) {}

  static bool HasPage(int index);
  /// False, leaving the page, for a number that names none.
  bool ShowPage(int index);

 private:
  void InitControls() override { ShowPage(0); }
  bool OnCommand(long id) override;

  JOV_WebBrowserControl m_Browser{this, 'uHlp'};
};

/// The same in a window of its own.
class JOV_VektHintsDialog : public JOV_Dialog {
 public:
  JOV_VektHintsDialog(Workspace& workspace, JOV_Dialog* owner);

  /// While the window is hidden the page is only remembered.
  bool ShowPage(int index);
  void ShowHints(bool show);

 private:
  JOV_VektPropertiesSectionUI4Hints m_Pane;
  int m_nPage = 0;
};
