#pragma once

#include "editing/tools/drag_tool.h"

/// The base of tools that select as the arrow does. What a click takes is outlined under the
/// pointer, and the arrow keys nudge.
///
/// - A click takes what lies on top, or else an outline close by. Small letters are hit between
///   their strokes too, unless something smaller or thin is hit there (FindLetteringAt).
/// - A drag moves the selection if it starts on that, under other things too, or in its box beside
///   everything else. A frame is also moved from between the small letters in it; tiny ones are
///   moved themselves, and so are those in the box of a selected text.
/// - A click on a handle takes the neighbour that it covers, but not what the selection lies upon.
/// - Any other drag moves what lies on top, or from an empty place selects by a rectangle.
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
  /// Selects what a drag from there moves, or on nothing starts the rectangle. After a mere click
  /// on the selection or on nothing, the release selects what that takes.
  Picked Pick(const ToolMouse& mouse);
  /// For a press on a handle: a mere click there is for the neighbour that it covers.
  void PickBeside(const ToolMouse& mouse);
  void BeginDrag() { m_Click.reset(); }
  /// For moves without a drag. Over a handle nothing is outlined, and the cursor is the handle's.
  void Hover(const ToolMouse& mouse, std::optional<CursorKind> overHandle);

  const unsigned m_nSearch;  // for FindObjectAt

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag& drag) override;

  const unsigned m_nNudgeText;
  int64_t m_nHoveredId = 0;
  std::optional<ToolMouse> m_Click;  // the press for which the release selects, until a drag
};
