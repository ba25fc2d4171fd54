/*
 * Drags a line and, at its release, cuts a strip of the set width along it through the objects it
 * meets. While the button is down, the overlay shows the line and the strip's four edges, worked
 * out from the same line and width that Finish uses. Escape gives the drag up instead of finishing
 * it.
 */
#include "document/pages/page.h"
#include "editing/operations/stencil_bridge.h"
#include "editing/tools/drag_tool.h"
#include "geometry/lines.h"
#include "geometry/units.h"
#include "workspace/apply.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTip = 2191, kStep = 4088, kStatus = 109013 };

constexpr double kReach = 3;  // pixels by which the hand may miss an edge

/// Cuts a strip through shapes, by which a stencil's islands hang on.
class JOV_VektToolUI_StencilBridge : public LineTool {
 public:
  using LineTool::LineTool;

 private:
  bool OnKeyEscape() override {
    CancelAction();
    return true;
  }

  // A click cuts nothing but still clears the selection. The reach is turned from pixels into
  // inches, the unit of the line: at zoom 2, the 3 pixels are 1.5 document units, so the hand may
  // miss by the same way on the screen at any zoom.
  void Finish(const ToolDrag& line) override {
    const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
    if (!IsClick(line))
      Apply(m_Workspace, kStep,
            JOV_VektObjectUtilsStencilBridge::Apply(
                FindObjectsAlong(line),
                {line.from, line.to, settings.stencil_width, settings.stencil_neg,
                 kReach / kDocumentUnitsPerInch / m_Canvas.GetZoom()}));
    GetPage().ClearSelection();
    m_Workspace.Notify(Workspace::kSelection);
  }

  void DrawOverlay(JOV_GfxContext2d& context) override {
    if (!m_Drag || IsClick(*m_Drag)) return;
    LineTool::DrawOverlay(context);
    const auto [from, to] = *m_Drag;
    // The way from the line to one edge of the strip, half its width: 0.25 inches for a width of
    // 0.5. Added and subtracted, it gives both edges.
    const auto aside =
        GetPerpendicularPoint(from, to, true, m_Workspace.GetSettings().stencil_width / 2) - from;
    // In order around the strip, so that neighbours share an edge; % 4 joins the last corner to
    // the first.
    const JOV_Point<double> corners[] = {from + aside, to + aside, to - aside, from - aside};
    for (size_t i = 0; i < 4; ++i)
      overlay::DrawLine(context, m_Canvas.DocumentToView(corners[i]),
                        m_Canvas.DocumentToView(corners[(i + 1) % 4]), false);
  }
};

const ToolRow s_tool({.id = ToolId::kStencilBridge,
                      .make = Make<JOV_VektToolUI_StencilBridge>,
                      .statusText = kStatus,
                      .button = 'bStn',
                      .icon = "tool_stencil32",
                      .nameText = kTip});

const FooterSectionRow s_footer(
    {ToolId::kStencilBridge, "JOVNS_VektFooterSectionStencilViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddLength('eRad', settings.stencil_width, {0.002, 40, 0.05});
     })});

}  // namespace
