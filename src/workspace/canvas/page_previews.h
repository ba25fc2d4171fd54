#pragma once

#include "workspace/tools/tool_canvas.h"

// What the canvas shows in place of the page:
//
//     workspace.GetCanvas()->ShowPreview(MakeCutPreview(workspace, {.cut = outlines}));
//
// They read the settings "show_preview_..." whenever they are drawn.

struct CutPreviewContent {
  ToolCanvas::PreviewObjects welded;        // shown pale: what was welded into the outlines
  ToolCanvas::PreviewObjects cut;           // what the machine follows
  std::shared_ptr<JOV_VektObject> printed;  // what a printer puts on the sheet
  bool bNodes = false;
  bool bMarks = false;  // the current cutter's registration marks
};
ToolCanvas::Preview MakeCutPreview(Workspace& workspace, CutPreviewContent content);
/// The current page as a printer and the machine see it.
ToolCanvas::Preview MakePrintPreview(Workspace& workspace, bool marks);
/// All pages over each other, the first on top.
ToolCanvas::Preview MakePagesOverview(Workspace& workspace);

/// Makes the paper of the workspace's JOV_Printer the one that everything goes by. The first call
/// asks the print service, which may be slow.
void FollowPrintersPaper(Workspace& workspace);
/// A frame around what can be printed of the current page.
void DrawPrinterPage(JOV_GfxContext2d& context, Workspace& workspace);
/// In the bottom right corner, in pixels.
void DrawCutDrawLegend(JOV_GfxContext2d& context);
