/*
 * Scrolls the view with the pointer: a press sets the anchor, a move scrolls by the step since the
 * last one, and a release or a cancel drops the anchor, without which moves are ignored.
 */
#include <optional>

#include "workspace/tools/tool.h"
#include "workspace/tools/tool_table.h"

namespace {

enum Texts : unsigned { kStatus = 1139, kTip = 2142 };

/// Drags the view.
class JOV_VektToolUI_Hand : public JOV_VektToolUI {
 public:
  using JOV_VektToolUI::JOV_VektToolUI;

 private:
  void OnMouseDown(const ToolMouse& mouse) override {
    m_Anchor = mouse.view;
    m_Canvas.SetCursor(CursorKind::kHandClosed);
  }
  void OnMouseMove(const ToolMouse& mouse) override {
    if (!m_Anchor) return;
    // The exchange yields the old place and stores the new one: from x 100 to 90 it scrolls by 10,
    // and the next step counts from 90.
    const JOV_Point<double> way = *std::exchange(m_Anchor, mouse.view) - mouse.view;
    m_Canvas.ScrollBy(way.x, way.y);
  }
  void OnMouseUp(const ToolMouse&) override {
    CancelAction();
    m_Canvas.SetCursor(CursorKind::kHand);
  }
  void CancelAction() override { m_Anchor.reset(); }

  void OnModifiersChanged(unsigned modifiers) override {
    if (!(modifiers & kModifierControl)) return;
    // Read once before a tool is pushed, so that both tests judge the same base tool.
    const ToolId chosen = m_Canvas.GetBaseToolType();
    if (chosen == ToolId::kHand) m_Canvas.PushTool(ToolId::kArrow);
    if (chosen == ToolId::kArrow || chosen == ToolId::kArrowNode) m_Canvas.PushTool(ToolId::kZoom);
  }

  std::optional<JOV_Point<double>> m_Anchor;  // in pixels
};

const ToolRow s_tool({.id = ToolId::kHand,
                      .make = Make<JOV_VektToolUI_Hand>,
                      .cursor = CursorKind::kHand,
                      .statusText = kStatus,
                      .hintPage = 7,
                      .button = 'bHnd',
                      .icon = "tool_hand32",
                      .nameText = kTip,
                      .key = 'h'});

}  // namespace
