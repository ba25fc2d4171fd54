/*
 * Hides a floating window while a preview or the welcome screen takes over the canvas and brings
 * it back afterwards, driven by the workspace's notices.
 */
#include "workspace/canvas/clear_view.h"

#include "ui/dialog.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

bool NeedsClearView(Workspace& workspace) {
  const ToolCanvas* canvas = workspace.GetCanvas();
  return !workspace.GetCurrentData() || (canvas && canvas->IsPreviewing());
}

Subscription StepAsideForClearView(Workspace& workspace, JOV_Dialog& window) {
  return workspace.Subscribe(
      Workspace::kDocuments | Workspace::kTool,
      [&, wasNeeded = NeedsClearView(workspace), isPutAway = false](unsigned) mutable {
        const bool isNeeded = NeedsClearView(workspace);
        if (std::exchange(wasNeeded, isNeeded) == isNeeded) return;
        // The window comes back only if this handler hid it, so one that was closed beforehand
        // stays closed.
        if (std::exchange(isPutAway, isNeeded && window.IsVisible())) window.Show(true);
        if (isPutAway) window.Hide();
      });
}
