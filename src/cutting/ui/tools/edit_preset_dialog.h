#pragma once

#include "cutting/ui/tools/tool_controls.h"

/// Chooses or adjusts the material with which some objects are cut. The cutter's own tools stay as
/// they are.
class JOV_VektEditMaterialPresetDialog : public JOV_Dialog {
 public:
  /// It starts from the preset that the objects carry, if the cutter has that for their holder and
  /// kind.
  JOV_VektEditMaterialPresetDialog(Workspace& workspace, const JOV_VektCutter& cutter, int holder,
                                   ToolKind kind, const JOV_VektCutMaterialPreset& carried);
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektEditMaterialPresetWindowController", owner);
  }
  JOV_VektCutMaterialPreset GetPreset() const;

 private:
  void InitControls() override;

  JOV_VektCutter m_Cutter;
  JOV_VektCutSettingsMaterialControls4 m_Tool;
};

/// The same for the selection and the current cutter, as one undo step. False when nothing changed.
bool EditMaterialOfSelection(Workspace& workspace);
