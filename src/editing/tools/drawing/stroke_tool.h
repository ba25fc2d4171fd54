#pragma once

#include "editing/tools/drag_tool.h"
#include "editing/tools/drawing/freehand_stroke.h"

/// The base of tools that follow the pointer: freehand, lasso, brush and eraser.
class StrokeTool : public DragTool {
 public:
  using DragTool::DragTool;

  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseLeave() override { m_Pointer.reset(); }
  void OnActivate() override;
  void OnDeactivate() override;
  void DrawOverlay(JOV_GfxContext2d& context) override;

 protected:
  struct Look {
    std::optional<uint32_t> color = 0;  // without one the mat shows through
    /// Without a size the stroke is a thin line; with one the tip is shown around the pointer.
    StrokeTip tip;
  };
  virtual Look GetLook() const = 0;
  const JOV_VektObjectShapeFreehand& GetStroke() const { return m_Stroke; }

 private:
  void Track(ToolDrag&, const ToolMouse& mouse) override { m_Stroke.AddPoint(mouse.point); }
  void UpdateTrail(const JOV_GfxContext2d& context, const Look& look);
  void DrawOnTrail(std::span<const JOV_Point<double>> points, const Look& look);

  JOV_VektObjectShapeFreehand m_Stroke;
  std::optional<JOV_Point<double>> m_Pointer;  // in pixels
  /// The stroke as far as it has been drawn, so that a move costs the same however long it is.
  JOV_GfxContext2d m_Trail;
  size_t m_nDrawnPoints = 0;
  JOV_Rect<double> m_rcDrawnInch;  // where the page's first square inch lay in the view then
};
