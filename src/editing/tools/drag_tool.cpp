/*
 * Carries a drag from press to release for the tools built on it. The press stores a ToolDrag and
 * tracks it at once, moves update it through Track, and the release takes it out and passes it to
 * Finish. Points are kept in inches and turned into view coordinates for drawing, while thresholds
 * are given in pixels and divided by the zoom.
 */
#include "editing/tools/drag_tool.h"

#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/tools/overlay.h"

using Point = JOV_Point<double>;

JOV_Rect<double> ToolDrag::GetRect() const { return BoxBetween(from, to); }

bool ToolDrag::IsWithin(double inches) const { return IsNear(from, to, inches); }

void ToolDrag::Follow(Point pointer, bool bCarry) {
  // Must come before the end is overwritten, as it needs the old one. From (1,1) to (3,2), a
  // pointer at (4,2) moves the start to (2,1), so the size stays.
  if (bCarry) from = from + (pointer - to);
  to = pointer;
}

Point SnapTo45Degrees(Point from, Point to) {
  // From a table, so that a horizontal line is horizontal to the last bit.
  constexpr Point kWays[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
  const int degrees = int(std::atan2(to.y - from.y, to.x - from.x) / kDegree);
  // Rounds to the nearest eighth, with the sign because division truncates towards zero: -30 gives
  // -52 / 45 = -1, and + 8 makes that index 7, the way (1,-1).
  const int eighths = (degrees + (degrees > 0 ? 22 : -22)) / 45;
  return from + Unit(kWays[(eighths + 8) % 8]) * GetPointDistance(from, to);
}

DocumentDrawing::DocumentDrawing(const ToolCanvas& canvas, JOV_GfxContext2d& context)
    : m_Context(context) {
  context.Save();
  canvas.ApplyViewTransform(context);
  context.SetLineWidth(1 / canvas.GetZoom());
}

DocumentDrawing::~DocumentDrawing() { m_Context.Restore(); }

void DragTool::OnMouseDown(const ToolMouse& mouse) {
  Track(m_Drag.emplace(ToolDrag{mouse.point, mouse.point}), mouse);
}

void DragTool::OnMouseMove(const ToolMouse& mouse) {
  if (!m_Drag) return;
  Track(*m_Drag, mouse);
  m_Canvas.InvalidateOverlay();
}

// Named with its class so that no override is called: a tool whose Escape cancels still finishes
// at the release.
void DragTool::OnMouseUp(const ToolMouse&) { DragTool::OnKeyEscape(); }

bool DragTool::OnKeyEscape() {
  // m_Drag is empty before Finish runs, so a drag is finished once, and a release without a press
  // does nothing.
  if (const std::optional<ToolDrag> drag = std::exchange(m_Drag, {})) Finish(*drag);
  return true;
}

bool DragTool::IsClick(const ToolDrag& drag, double pixels) const {
  return drag.IsWithin((pixels + 0.5) / kDocumentUnitsPerInch / m_Canvas.GetZoom());
}

void LineTool::Track(ToolDrag& drag, const ToolMouse& mouse) {
  drag.to = mouse.HasShift() ? SnapTo45Degrees(drag.from, mouse.point) : mouse.point;
}

uint32_t LineTool::GetLineColor() const { return overlay::kAccent; }

void LineTool::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_Drag) return;
  const Point from = m_Canvas.DocumentToView(m_Drag->from);
  const Point to = m_Canvas.DocumentToView(m_Drag->to);
  // White between the dots: they may lie on a design of their own colour.
  overlay::DrawLine(context, from, to, false, 0xFFFFFF);
  overlay::DrawLine(context, from, to, true, GetLineColor());
}

std::vector<JOV_VektObject*> LineTool::FindObjectsAlong(const ToolDrag& line) const {
  JOV_VektSelection found;
  SelectAlongLine(GetPage().GetRoot(), &found, line.from, line.to, kSearchNoImages);
  return found.GetObjectsInTreeOrder();
}
