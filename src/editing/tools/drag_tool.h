#pragma once

#include <optional>

#include "workspace/tools/tool.h"

/// From a press to the pointer, in inches.
struct ToolDrag {
  JOV_Point<double> from;
  JOV_Point<double> to;

  JOV_Rect<double> GetRect() const;
  /// Whether the pointer is less than so far from the press, both in x and in y.
  bool IsWithin(double inches) const;
  /// To carry is to take the start along, as the space bar does with a rectangle.
  void Follow(JOV_Point<double> pointer, bool bCarry = false);
};

/// The point as far from `from` as `to` is, in the nearest of the eight directions.
JOV_Point<double> SnapTo45Degrees(JOV_Point<double> from, JOV_Point<double> to);

/// Draws in document units, with lines one pixel wide, for as long as it lives.
class DocumentDrawing {
 public:
  DocumentDrawing(const ToolCanvas& canvas, JOV_GfxContext2d& context);
  ~DocumentDrawing();
  DocumentDrawing(const DocumentDrawing&) = delete;
  DocumentDrawing& operator=(const DocumentDrawing&) = delete;

 private:
  JOV_GfxContext2d& m_Context;
};

/// The base of tools that only show something while the button is down, and act at its release.
/// Escape is a release too; a command or another tool drops the drag.
class DragTool : public JOV_VektToolUI {
 public:
  using JOV_VektToolUI::JOV_VektToolUI;

  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse& mouse) override;
  bool OnKeyEscape() override;
  void CancelAction() override { m_Drag.reset(); }

 protected:
  /// After the press and after every move.
  virtual void Track(ToolDrag& drag, const ToolMouse& mouse) { drag.to = mouse.point; }
  virtual void Finish(const ToolDrag& drag) = 0;
  /// Whether the pointer has gone no further than the hand does while it clicks.
  bool IsClick(const ToolDrag& drag, double pixels = 2) const;

  std::optional<ToolDrag> m_Drag;
};

/// Those that drag a line, which Shift keeps to steps of 45 degrees.
class LineTool : public DragTool {
 public:
  using DragTool::DragTool;

  unsigned GetSelectionLook() const override { return m_Drag ? kNothing : kBox; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

 protected:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  virtual uint32_t GetLineColor() const;
  /// What can be edited of the objects whose boxes the line meets, back to front.
  std::vector<JOV_VektObject*> FindObjectsAlong(const ToolDrag& line) const;
};
