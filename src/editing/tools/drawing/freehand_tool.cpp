/*
 * Offers a tool that turns a stroke drawn by hand into a smoothed open line. When the drag ends,
 * Finish has the stroke's points fitted with the user's smoothing and hands the result to
 * AddNewShape, which puts it on the page in one undo step.
 */
#include "document/objects/object.h"
#include "editing/tools/drawing/new_shape.h"
#include "editing/tools/drawing/stroke_tool.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kName = 2178, kStatus = 109002 };

/// Draws a line by hand, and smooths it.
class JOV_VektToolUI_DrawFreehand : public StrokeTool {
 public:
  using StrokeTool::StrokeTool;

 private:
  Look GetLook() const override { return {}; }
  void Finish(const ToolDrag& drag) override {
    // The stroke keeps document units and the drag inches, so a point is scaled back first.
    const auto isAtPress = [&](JOV_Point<double> point) {
      return IsClick({drag.from, point * (1 / kDocumentUnitsPerInch)});
    };
    // The whole stroke is tested, not only its end: a closed loop ends at the press and is still a
    // drawing.
    if (std::ranges::all_of(GetStroke().GetPoints(), isAtPress)) return;
    AddNewShape(m_Workspace, kName,
                GetStroke().ConvertToShape(m_Workspace.GetSettings().freehand_smooth,
                                           1 / m_Canvas.GetZoom()),
                NewShapeLook::kLine);
  }
};

const ToolRow s_tool({.id = ToolId::kDrawFreehand,
                      .make = Make<JOV_VektToolUI_DrawFreehand>,
                      .statusText = kStatus,
                      .button = 'bFrh',
                      .icon = "tool_freehand32",
                      .nameText = kName});

const FooterSectionRow s_footer({ToolId::kDrawFreehand,
                                 "JOVNS_VektFooterSectionFreehandViewController",
                                 MakeOptionsSection([](auto& fields, auto& settings) {
                                   fields.AddCount('eSmt', settings.freehand_smooth, {0, 1000});
                                 })});

}  // namespace
