#pragma once

#include "cutting/ui/preview/cut_preview.h"
#include "cutting/ui/window/colors_pane.h"
#include "cutting/ui/window/copies_pane.h"
#include "cutting/ui/window/general_pane.h"
#include "cutting/ui/window/layers_pane.h"
#include "cutting/ui/window/tiles_pane.h"
#include "ui/controls/tab.h"

/// The window through which every cut passes. Machines differ in it only by the rows and buttons
/// that they have. What the user chooses holds at once, and stays after Cancel.
class JOV_VektCutSettings2Dialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutSettings2Dialog(CutSession& session);

  /// As often as the run likes. 'ok  ' to cut, 'bPct' to print and cut, 'bLzr' to trace, 'bSav' to
  /// save to the session's path, the id of a button that leads to another window, or 'not!'.
  long Run(JOV_Dialog* owner);
  const JOV_VektControlCutPreview& GetPreview() const { return m_Preview; }

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  bool OnClose() override { return OnCommand('not!'); }
  void OnTimer(long) override { ShowJobs(); }
  /// False, after a message, when there is nothing to cut.
  bool CheckJobs(bool bForFile = false);
  void Leave(long code);
  void ShowAll();
  void ShowJobs();

  CutSession& m_Session;
  JOV_VektControlCutPreview m_Preview{this};
  JOV_ControlButtonSticky m_Target{this, 'bTgt'};
  JOV_ControlStaticText m_Misfit{this, 'sFit'};
  JOV_ControlTab m_Tabs{this, 'tbCt'};
  JOV_Dialog m_GeneralPage;
  JOV_Dialog m_CopiesPage;
  JOV_VektCutSettings2Pane_General4 m_General{m_Session};
  JOV_VektCutSettings2Pane_Layers m_Layers{m_Session};
  JOV_VektCutSettings2Pane_CutByColor m_Colors{m_Session};
  JOV_VektCutSettings2Pane_Tiles m_Tiles{m_Session};
  JOV_VektCutSettings2Pane_Weed m_Copies{m_Session};
  JOV_Point<double> m_Head;
};
