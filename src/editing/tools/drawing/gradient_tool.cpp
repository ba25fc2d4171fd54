/*
 * Offers a tool whose dragged line becomes the geometry of the selected objects' gradients, in one
 * undo step.
 */
#include "document/pages/page.h"
#include "editing/tools/drag_tool.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kName = 2182, kStatus = 109016 };

/// Lays the selection's gradients along a line.
class JOV_VektToolUI_Gradient : public LineTool {
 public:
  using LineTool::LineTool;

 private:
  void Finish(const ToolDrag& line) override {
    // A click has no direction to lay a gradient along. Leaving before the scope opens also keeps
    // it from making an undo step.
    if (IsClick(line)) return;
    UndoScope step(m_Workspace, kName);
    GetPage().GetSelection().Set(&JOV_VektObject::SetGradientGeometry, line.from.x, line.from.y,
                                 line.to.x, line.to.y);
    step.Commit();
  }
};

const ToolRow s_tool({.id = ToolId::kGradient,
                      .make = Make<JOV_VektToolUI_Gradient>,
                      .statusText = kStatus,
                      .button = 'bGra',
                      .icon = "tool_gradient32",
                      .nameText = kName});

}  // namespace
