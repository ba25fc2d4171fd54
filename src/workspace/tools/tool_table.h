#pragma once

#include <functional>
#include <memory>

#include "foundation/table_row.h"
#include "workspace/tools/cursors.h"
#include "workspace/tools/tool_id.h"

class JOV_VektToolUI;
class ToolCanvas;

/// All that the window knows of a tool. The row stands in the tool's own file:
///
///     const ToolRow s_ruler({.id = ToolId::kRuler,
///                            .make = Make<JOV_VektToolUI_Ruler>,
///                            .button = 'bRul',
///                            .icon = "tool_ruler32",
///                            .nameText = kRulerName});
struct ToolInfo {
  ToolId id;
  std::function<std::unique_ptr<JOV_VektToolUI>(ToolCanvas&)> make;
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

  auto GetOrder() const { return std::pair(button, place); }
};

using ToolRow = TableRow<ToolInfo, &ToolInfo::id, &ToolInfo::GetOrder>;
