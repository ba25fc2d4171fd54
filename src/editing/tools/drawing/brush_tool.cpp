/*
 * Shows the stroke in the default fill colour while it is painted, then turns it into a filled
 * area and adds that to the page. The tip from GetLook serves both the display and the final
 * shape, so the two match.
 */
#include "document/objects/object.h"
#include "editing/tools/drawing/new_shape.h"
#include "editing/tools/drawing/stroke_tool.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kName = 2179, kStatus = 109003 };

/// Paints with a broad tip, and adds the outline of what it has covered.
class JOV_VektToolUI_DrawBrush : public StrokeTool {
 public:
  using StrokeTool::StrokeTool;

 private:
  // A default fill that isn't a plain colour, such as a gradient, has no single colour to paint
  // with, so the stroke is shown with 0 instead.
  Look GetLook() const override {
    const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
    const JOV_VektAppearance& look = m_Workspace.GetDefaultAppearance();
    return {look.fillType == FillType::kColor ? look.fillColor.GetPacked() : 0,
            {settings.brush_thick, settings.brush_shape == 1}};
  }
  void Finish(const ToolDrag&) override {
    AddNewShape(m_Workspace, kName,
                GetStroke().ConvertToShape(GetLook().tip, 1 / m_Canvas.GetZoom()),
                NewShapeLook::kArea);
  }
};

const ToolRow s_tool({.id = ToolId::kDrawBrush,
                      .make = Make<JOV_VektToolUI_DrawBrush>,
                      .statusText = kStatus,
                      .button = 'bBsh',
                      .icon = "tool_brush32",
                      .nameText = kName});

// Sets the thickness that GetLook reads; brush_shape has no field in this section.
const FooterSectionRow s_footer(
    {ToolId::kDrawBrush, "JOVNS_VektFooterSectionBrushViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddLength('eRad', settings.brush_thick, {0.002, 40, 0.05});
     })});

}  // namespace
