#pragma once

#include "ui/controls/button.h"
#include "ui/controls/image_well.h"
#include "ui/dialog.h"
#include "workspace/subscription.h"

class Workspace;

/// Shows on the canvas what a cut of the current page would follow, with a small window that
/// chooses the kinds of lines. It ends with that window, with the choice of a tool, or when the
/// page changes.
///
///     workspace.Get<JOV_VektPreviewOptionsDialog4>().Open();
class JOV_VektPreviewOptionsDialog4 : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektPreviewOptions4WindowController";

  explicit JOV_VektPreviewOptionsDialog4(Workspace& workspace);
  void Open();

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  bool OnClose() override { return OnCommand('ok  '); }
  void ShowOnCanvas();
  void OnEnded();

  Workspace& m_Workspace;
  Subscription m_Changes;
  JOV_ControlCheckBox m_Checks[7] = {{this, 'cShc'}, {this, 'cShd'}, {this, 'cShp'}, {this, 'cRgm'},
                                     {this, 'cPma'}, {this, 'cPco'}, {this, 'cNod'}};
  JOV_ControlImage m_Colors[3] = {{this, 'bShc'}, {this, 'bShd'}, {this, 'bShp'}};
};
