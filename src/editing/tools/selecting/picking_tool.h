#pragma once

#include "editing/tools/drag_tool.h"

/// The base of tools that select as the arrow does: by a click, or by a rectangle dragged from an
/// empty place. The object under the pointer is outlined, and the arrow keys nudge.
class PickingTool : public DragTool {
 public:
  PickingTool(ToolCanvas& canvas, unsigned nudgeText, unsigned search = 0)
      : DragTool(canvas), m_nSearch(search), m_nNudgeText(nudgeText) {}

  void OnMouseUp(const ToolMouse& mouse) override;
  void OnMouseLeave() override { m_nHoveredId = 0; }
  void OnDeactivate() override { m_nHoveredId = 0; }
  bool OnKeyArrow(int dx, int dy, unsigned modifiers) override;
  void CancelAction() override {
    DragTool::CancelAction();
    m_Click.reset();
  }
  void DrawOverlay(JOV_GfxContext2d& context) override;

 protected:
  enum class Picked { kNothing, kNewObject, kSelection };
  /// What a click takes and the pointer outlines. Null where only an outline close by is left.
  JOV_VektObject* FindPickedAt(JOV_Point<double> point) const;
  /// Selects what a press means. On nothing it starts the rectangle; without a drag the release
  /// takes what is close by. What is selected may be dragged now, from under other things too, and
  /// by its box where no other outline is hit; else the release selects only what lies on top.
  Picked Pick(const ToolMouse& mouse);
  void BeginDrag() { m_Click.reset(); }
  /// For moves without a drag. Over a handle nothing is outlined, and the cursor is the handle's.
  void Hover(const ToolMouse& mouse, std::optional<CursorKind> overHandle);

  const unsigned m_nSearch;  // for FindObjectAt

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag& drag) override;

  const unsigned m_nNudgeText;
  int64_t m_nHoveredId = 0;
  std::optional<ToolMouse> m_Click;  // the press on the selection or on nothing, until a drag
};
