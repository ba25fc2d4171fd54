#pragma once

#include <map>

#include "app/frame/frame_panes.h"
#include "workspace/canvas/canvas.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

/// The program's window: a frame around the workspace, its canvas and the panes of frame_panes.h.
/// It does nothing itself, and only the start-up and tests include it; all others have the
/// Workspace and its WorkspaceWindow.
class JOV_VektWorkspaceUI : public JOV_Dialog, private WorkspaceWindow {
 public:
  JOV_VektWorkspaceUI();
  ~JOV_VektWorkspaceUI() override;

  Workspace& GetWorkspace() { return m_Workspace; }
  /// Shows the window with the keyboard in the canvas.
  void Open();

  bool OnCommand(long id) override { return m_Workspace.Run(id); }
  bool OnClose() override;
  void OnDropFile(const JOV_String& path) override;

 private:
  JOV_Dialog* GetOwner() override { return this; }
  void SetStatusText(const JOV_String& text) override;
  void ShowCursorPosition(double x, double y) override;
  void ShowHint(int page) override;
  void ShowSection(SectionType type) override;
  bool OfferCommandToTool(long code) override { return m_Canvas.OfferCommand(code); }
  void EndToolAction() override { m_Canvas.CancelToolActions(); }

  void UpdateFrame();
  void ShowPlace(long tag, bool show);

  Workspace m_Workspace;
  JOV_ControlScrollView m_ScrollView{this, 'uPgs'};
  JOV_VektControlMatUI m_Canvas{this, 'uPgv', m_Workspace};
  std::map<FramePlace, std::unique_ptr<FramePane>> m_Panes;
  Subscription m_Subscription;
  std::vector<JOV_Path> m_DroppedFiles;  // of one drop, until they are opened together
};
