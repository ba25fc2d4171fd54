/*
 * Builds the previews that a tool shows on the canvas, and draws the printer's page and the colour
 * legend. The Make functions return a closure that runs at a later drawing, so the workspace they
 * refer to has to outlive the preview. Settings are read at the time of drawing, so a changed
 * option shows without a new preview. The paper is shared state: TakePaper copies it from the
 * printer, and DrawPrinterPage relies on that before it asks for the printable area.
 */
#include "workspace/canvas/page_previews.h"

#include "document/current_cutter.h"
#include "document/data.h"
#include "document/drawing/draw_flags.h"
#include "document/operations/sources.h"
#include "document/output/output_tree.h"
#include "document/output/printed_sheet.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"
#include "ui/dialogs/printer.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kPrintableArea = 1155, kLegendCut = 101001, kLegendDraw = 101002 };

bool IsShownInPreview(const JOV_VektObject& object, const JOV_VektAppSettings& settings) {
  // An object that reports no type keeps kMixed, which ends in the default case and is shown
  // whatever the settings say.
  CutDrawType type = CutDrawType::kMixed;
  object.GetCutDrawType(type);
  switch (type) {
    case CutDrawType::kDraw:
      return settings.show_preview_draw;
    case CutDrawType::kScore:
      return settings.show_preview_score;
    case CutDrawType::kPrintCutPrint:
      return settings.show_preview_print;
    case CutDrawType::kPrintCutCut:
    case CutDrawType::kCut:
    case CutDrawType::kFlexCut:
    case CutDrawType::kFlexCutToVak:
      return settings.show_preview_cut;
    default:
      return true;
  }
}

void DrawPreviewObject(JOV_GfxContext2d& context, const JOV_VektObject& object,
                       const JOV_VektAppSettings& settings, bool nodes) {
  unsigned flags = kDrawCutTypes;
  if (!settings.show_preview_pen_colors) flags |= kDrawCutTypesOnly;
  if (nodes) flags |= kDrawNodes | kDrawSmallNodes;
  // The filter works on single leaves, so a group with both cut and drawn parts can appear in
  // part.
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(object, kCollectVisible | kWithPictures | kWithCutFrames))
    if (IsShownInPreview(*leaf, settings)) leaf->Draw(context, flags);
}

void DrawMarginsAndMarks(JOV_GfxContext2d& context, Workspace& workspace, bool marks) {
  const JOV_VektAppSettings& settings = workspace.GetSettings();
  if (settings.show_preview_print_margins) DrawPrinterPage(context, workspace);
  const CurrentCutter* cutter = GetCurrentCutter();
  if (marks && cutter && settings.show_preview_reg_marks)
    cutter->DrawMarks(context, *workspace.GetCurrentPage());
}

/// Whether everything went by another one until now.
bool TakePaper(JOV_Printer& printer) {
  // Has to come before the geometry is read, which is then compared with the paper in use.
  printer.EnsurePaper();
  const JOV_Printer::Geometry& page = printer.GetGeometry();
  const Paper paper{{page.dWidth, page.dHeight},
                    {page.dMarginLeft, page.dMarginTop, page.dMarginRight, page.dMarginBottom}};
  // Compared before SetPaper, as afterwards the two would be equal.
  const bool isOther = !(paper == GetPaper());
  SetPaper(paper);
  return isOther;
}

}  // namespace

ToolCanvas::Preview MakeCutPreview(Workspace& workspace, CutPreviewContent content) {
  return {.draw = [&workspace, content = std::move(content)](JOV_GfxContext2d& context) {
    const JOV_VektAppSettings& settings = workspace.GetSettings();
    // The welded objects lie at the bottom as pale hairlines, then the print, and the cut lines on
    // top where neither hides them.
    const JOV_Color pale(200, 200, 200);
    for (const auto& object : content.welded)
      object->Draw(context, kDrawUnstroked | kDrawHairline | kDrawStrokeColor, nullptr, &pale);
    if (settings.show_preview_print && content.printed)
      content.printed->Draw(context, kDrawFill | kDrawStroke);
    for (const auto& object : content.cut)
      DrawPreviewObject(context, *object, settings, content.bNodes);
    DrawMarginsAndMarks(context, workspace, content.bMarks);
  }};
}

ToolCanvas::Preview MakePrintPreview(Workspace& workspace, bool marks) {
  // The tree is built once and shared by the copies of the closure. The print therefore stays as
  // it was when the preview was made, while the lines drawn over it come from the current page at
  // each drawing.
  const std::shared_ptr<JOV_VektObject> printed =
      MakeOutputTree(workspace.GetCurrentPage()->GetRoot(), kPrinted);
  WeldMarked(*printed);
  const auto draw = [&workspace, marks, printed](JOV_GfxContext2d& context) {
    printed->Draw(context, kDrawFill | kDrawStroke);
    DrawPreviewObject(context, workspace.GetCurrentPage()->GetRoot(), workspace.GetSettings(),
                      false);
    DrawMarginsAndMarks(context, workspace, marks);
  };
  return {.draw = draw, .bLegend = true};
}

ToolCanvas::Preview MakePagesOverview(Workspace& workspace) {
  const auto draw = [&workspace](JOV_GfxContext2d& context) {
    const JOV_VektData::Pages& pages = workspace.GetCurrentData()->GetPages();
    // Runs backwards, so the first page is drawn last and lies on top.
    for (auto page = pages.rbegin(); page != pages.rend(); ++page)
      DrawPreviewObject(context, (*page)->GetRoot(), workspace.GetSettings(), false);
  };
  return {.draw = draw, .bLegend = true};
}

void FollowPrintersPaper(Workspace& workspace) {
  // Notifies only on a real change, so calling this repeatedly with the same paper causes no
  // further updates.
  if (TakePaper(workspace.Get<JOV_Printer>())) workspace.Notify(Workspace::kCutter);
}

void DrawPrinterPage(JOV_GfxContext2d& context, Workspace& workspace) {
  JOV_Printer& printer = workspace.Get<JOV_Printer>();
  TakePaper(printer);  // telling nobody: where there are marks it was asked for before
  const JOV_Printer::Geometry& paper = printer.GetGeometry();
  const JOV_Rect<double> area =
      GetPrintableArea(*workspace.GetCurrentData()) * kDocumentUnitsPerInch;
  // The size of a screen pixel in document units: 0.5 at a zoom factor of 2. The line then is 0.75
  // units wide, which stays 1.5 pixels on the screen. The label below is not scaled this way and
  // grows with the zoom.
  const double pixel = 1 / context.GetZoomFactor();
  const double dots[] = {4 * pixel, 4 * pixel};
  context.Save();
  context.SetColor(0);
  context.SetLineWidth(1.5 * pixel);
  context.SetDash(dots, 2);
  context.AddRect(area);
  context.Stroke();
  JOV_String label = paper.sPaperName + ' ' + JOV_String(kPrintableArea).Std();
  // Removes the leading space that is left when the paper has no name.
  label.Trim();
  constexpr double kLetters = 16;
  context.SetFont({"", kLetters});
  context.TextOut(label, area.left + kLetters / 2, area.top + 1.25 * kLetters);
  context.Restore();
}

void DrawCutDrawLegend(JOV_GfxContext2d& context) {
  // Placed from the bottom right corner of the context: at 800 by 600 the box spans 680 to 790 and
  // 544 to 590. This needs a context that still draws in pixels, without the viewport applied.
  const JOV_Rect<double> box = JOV_Rect<double>(-120, -56, -10, -10)
                                   .Moved(double(context.GetWidth()), double(context.GetHeight()));
  context.Save();
  context.AddRoundRect(box, 6);
  context.SetColorAlpha(0xFFFFFF, 0.9);
  context.Fill();
  context.SetFont({"", 11});
  double y = box.top + 10;
  // Red is the low byte here, so cutting is shown in red and drawing in blue.
  for (const auto& [color, text] : {std::pair(0x0000FFu, kLegendCut), {0xFF0000u, kLegendDraw}}) {
    context.FillRect({box.left + 10, y, box.left + 26, y + 8}, color, 0.8);
    context.SetColor(0);
    context.TextOut(JOV_String(text), box.left + 34, y + 8);
    // The rows start at 10 and 28 below the top of the box; the second swatch ends at 36, which
    // leaves 10 of the 46 as a margin.
    y += 18;
  }
  context.Restore();
}
