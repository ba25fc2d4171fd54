/*
 * Changes the zoom of the canvas by clicks, by a dragged rectangle or from the footer. The zoom
 * tool decides on release whether the drag was a click or a rectangle, and lends out the arrow or
 * the zoom-out tool while a modifier is held. In the footer, the slider and the percent field both
 * go through SetZoomPercent, which then sets both controls from the zoom that the canvas really
 * has.
 */
#include <cmath>

#include "editing/tools/drag_tool.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/value_controls.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"

namespace {

enum Texts : unsigned { kInStatus = 1137, kOutStatus = 1138, kTip = 2140 };

constexpr double kStepIn = 1.2, kStepOut = 0.8;
constexpr double kFarthestOut = 0.2;
// Shared by Finish and DrawOverlay, so that the band shows just when a release would zoom to it.
constexpr double kLeastDrag = 10;  // pixels

/// Zooms in at a click, or to a rectangle.
class JOV_VektToolUI_Zoom : public DragTool {
 public:
  using DragTool::DragTool;

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override {
    // Space that lends the tool, with Ctrl, is held from the start.
    drag.Follow(mouse.point, m_Canvas.IsSpaceKeyDown() && !m_Canvas.HasTemporaryTool());
  }
  void Finish(const ToolDrag& drag) override {
    if (!IsClick(drag, kLeastDrag)) return m_Canvas.ZoomToRect(drag.GetRect());
    // From a zoom of 1 a click leads to 1.2, or to 0.8 with Alt. The steps aren't inverse: one in
    // and one out end at 0.96.
    const double step = m_Canvas.GetModifiers() & kModifierAlt ? kStepOut : kStepIn;
    m_Canvas.ZoomAround(m_Canvas.GetZoom() * step, m_Canvas.DocumentToView(drag.from));
  }
  bool OnKeyEscape() override {
    CancelAction();
    return true;
  }
  void OnModifiersChanged(unsigned modifiers) override {
    // Ctrl goes before Alt, but not while this tool is itself lent, when Ctrl may be part of what
    // lends it; then Alt is still looked at.
    if ((modifiers & kModifierControl) && !m_Canvas.HasTemporaryTool())
      m_Canvas.PushTool(ToolId::kArrow);
    else if (modifiers & kModifierAlt)
      m_Canvas.PushTool(ToolId::kZoomOut);
  }
  void DrawOverlay(JOV_GfxContext2d& context) override {
    if (m_Drag && !IsClick(*m_Drag, kLeastDrag))
      overlay::DrawRubberBand(context, m_Canvas.DocumentRectToView(m_Drag->GetRect()));
  }
};

class JOV_VektToolUI_ZoomOut : public JOV_VektToolUI {
 public:
  using JOV_VektToolUI::JOV_VektToolUI;

 private:
  void OnMouseDown(const ToolMouse& mouse) override {
    const double zoom = m_Canvas.GetZoom();
    // A zoom of 0.22 would become 0.176 and is held at 0.2. The footer can set less than that,
    // such as 0.1, and without this test std::max would then make a click zoom in.
    if (zoom > kFarthestOut)
      m_Canvas.ZoomAround(std::max(kFarthestOut, zoom * kStepOut), mouse.view);
  }
};

/// Its buttons carry the codes of the View menu.
class JOV_VektFooterSectionUI_ToolZoom : public JOV_VektFooterSectionUI {
 public:
  using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;

 private:
  void InitControls() override {
    // Percent, so a zoom of 0.1 to 10, the same range as the spinner's.
    m_Slider.SetRange(10, 1000);
    m_Percent.SetUnit(m_Percent.kPercent, false);
    m_Percent.SetFilter(m_Percent.kInteger);
    m_Percent.AttachSpinner(10, 1000, 10);
  }
  void UpdateControls() override {
    const long percent = std::lround(m_Canvas.GetZoom() * 100);
    m_Slider.SetPos(percent);
    m_Percent.SetInt(percent);
  }
  bool OnCommand(long id) override {
    if (id != m_Slider.GetId()) return JOV_VektFooterSectionUI::OnCommand(id);
    SetZoomPercent(m_Slider.GetPos());
    return true;
  }
  void OnEditEnd(long) override { SetZoomPercent(m_Percent.GetInt()); }

  void SetZoomPercent(long percent) {
    // An entry of 1 or less, such as an empty field read as 0, leaves the zoom alone, and the
    // update puts the current value back into the field.
    if (percent > 1) m_Canvas.ZoomAt(double(percent) / 100, m_Canvas.GetViewCentre());
    UpdateControls();
  }

  JOV_ControlSlider m_Slider{this, 'slZm'};
  JOV_ControlEditBoxMeasure m_Percent{this, 'eZmm'};
};

const ToolRow s_in({.id = ToolId::kZoom,
                    .make = Make<JOV_VektToolUI_Zoom>,
                    .cursor = CursorKind::kZoomIn,
                    .statusText = kInStatus,
                    .hintPage = 5,
                    .button = 'bZmi',
                    .icon = "tool_zoom32",
                    .nameText = kTip,
                    .key = 'z'});
// It has no button and no key of its own; the zoom tool pushes it for Alt.
const ToolRow s_out({.id = ToolId::kZoomOut,
                     .make = Make<JOV_VektToolUI_ZoomOut>,
                     .cursor = CursorKind::kZoomOut,
                     .statusText = kOutStatus,
                     .hintPage = 6});
const FooterSectionRow s_footer({ToolId::kZoom, "JOVNS_VektFooterSectionZoomViewController",
                                 Make<JOV_VektFooterSectionUI_ToolZoom>});

}  // namespace
