/*
 * Measures a dragged line and shows its start, extent, length and angle in the footer. While the
 * drag goes on, the tool keeps a copy of it and notifies the workspace; the footer section reads
 * that copy from the tool object whenever it updates its controls. The copy outlasts the drag and
 * is dropped when the tool is deactivated.
 */
#include "editing/tools/drag_tool.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/controls/static_text.h"
#include "workspace/length_fields.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTip = 2183, kStatus = 109018 };

/// Measures a line, for its footer section to show.
class JOV_VektToolUI_Ruler : public LineTool {
 public:
  using LineTool::LineTool;

  const std::optional<ToolDrag>& GetMeasured() const { return m_Measured; }

 private:
  void OnDeactivate() override { m_Measured.reset(); }
  void Track(ToolDrag& drag, const ToolMouse& mouse) override {
    LineTool::Track(drag, mouse);
    // Copied after the base class has tracked the move, so that it holds the line's new end, and
    // before the notice, so that listeners find it.
    m_Measured = drag;
    m_Workspace.Notify(Workspace::kTool);
  }
  void Finish(const ToolDrag&) override {}

  std::optional<ToolDrag> m_Measured;
};

class JOV_VektFooterSectionUI_ToolRuler : public JOV_VektFooterSectionUI {
 public:
  using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;

 private:
  void UpdateControls() override {
    // The cast relies on the row for kRuler below, which makes this very class.
    const auto* ruler = static_cast<JOV_VektToolUI_Ruler*>(m_Canvas.GetToolObject(ToolId::kRuler));
    if (ruler->GetMeasured()) return ShowMeasurement(*ruler->GetMeasured());
    for (auto* text : {&m_Position, &m_Size, &m_Distance, &m_Angle}) text->ClearText();
  }

  void ShowMeasurement(const ToolDrag& line) {
    const DocumentUnits units = m_Workspace.GetCurrentData()->GetUnits();
    const char* name = units == DocumentUnits::kInch ? "in." : GetUnitName(units);
    // The drag is in inches: in a unit with 2.54 to the inch, an x of 2 shows as 5.08.
    const JOV_Point<double> start = line.from * GetUnitsPerInch(units);
    const JOV_Point<double> way = (line.to - line.from) * GetUnitsPerInch(units);
    m_Position.FormatText("%.2f, %.2f %s", start.x, start.y, name);
    // The extent has no sign, whichever way the line was drawn; the angle below keeps the
    // direction.
    m_Size.FormatText("%.2f x %.2f %s", std::abs(way.x), std::abs(way.y), name);
    m_Distance.FormatText("%.2f %s", Length(way), name);
    // From -180 to 180 degrees: a way of (1, 1) gives 45, one of (-1, 0) gives 180.
    m_Angle.FormatText("%.2f", std::atan2(way.y, way.x) / kDegree);
  }

  JOV_ControlStaticText m_Position{this, 'sPos'};
  JOV_ControlStaticText m_Size{this, 'sSiz'};
  JOV_ControlStaticText m_Distance{this, 'sDis'};
  JOV_ControlStaticText m_Angle{this, 'sAng'};
};

const ToolRow s_tool({.id = ToolId::kRuler,
                      .make = Make<JOV_VektToolUI_Ruler>,
                      .statusText = kStatus,
                      .button = 'bRul',
                      .icon = "tool_ruler32",
                      .nameText = kTip});
const FooterSectionRow s_footer({ToolId::kRuler, "JOVNS_VektFooterSectionRulerViewController",
                                 Make<JOV_VektFooterSectionUI_ToolRuler>});

}  // namespace
