#pragma once

#include <memory>
#include <vector>

#include "workspace/tools/cursors.h"
#include "workspace/tools/tool_id.h"

class JOV_VektToolUI;
class ToolCanvas;

/// All that the window knows of a tool. The row stands in the tool's own file:
///
///     const RegisterTool s_ruler({.id = ToolId::kRuler,
///                                 .make = MakeTool<JOV_VektToolUI_Ruler>,
///                                 .button = 'bRul',
///                                 .icon = "tool_ruler32",
///                                 .nameText = kRulerName});
struct ToolRow {
  ToolId id;
  std::unique_ptr<JOV_VektToolUI> (*make)(ToolCanvas& canvas);
  CursorKind cursor = CursorKind::kCross;
  unsigned statusText = 0;  // shown when it is chosen
  int hintPage = 0;
  /// Its button in the form JOVNS_VektToolsPanelViewController; 0 for none. Tools that share one
  /// are listed by `place` in its pop-up. A button without a tool is hidden.
  long button = 0;
  int place = 0;
  const char* icon = "";
  unsigned nameText = 0;  // in the pop-up, and the tool tip unless there is one
  unsigned tipText = 0;
  char key = 0;  // the small letter that chooses it
};

template <class Tool>
std::unique_ptr<JOV_VektToolUI> MakeTool(ToolCanvas& canvas) {
  return std::make_unique<Tool>(canvas);
}

struct RegisterTool {
  explicit RegisterTool(const ToolRow& row);
};

/// By button and place.
const std::vector<ToolRow>& GetToolRows();
/// Null when there is no such tool.
const ToolRow* FindToolRow(ToolId id);
