/*
 * Records a freehand stroke while the pointer drags, and shows it through a cached surface,
 * m_Trail. The mouse handlers only store points and the pointer's place; the painting happens in
 * DrawOverlay, which has UpdateTrail add the points that are still missing and then copies the
 * surface to the screen. m_nDrawnPoints links the two: it counts the points already painted, and 0
 * means that the surface is cleared and the stroke painted from its start.
 */
#include "editing/tools/drawing/stroke_tool.h"

#include "geometry/plane.h"
#include "geometry/units.h"
#include "platform/application.h"
#include "workspace/tools/overlay.h"

void StrokeTool::OnMouseDown(const ToolMouse& mouse) {
  // Emptied before the base class sees the event, so that a point it tracks goes into the new
  // stroke.
  m_Stroke = {};
  m_nDrawnPoints = 0;
  m_Pointer = mouse.view;
  DragTool::OnMouseDown(mouse);
}

void StrokeTool::OnMouseMove(const ToolMouse& mouse) {
  m_Pointer = mouse.view;
  DragTool::OnMouseMove(mouse);
  // The outline of the tip follows the pointer without a drag too, so a plain move needs a redraw.
  if (GetLook().tip.size > 0) m_Canvas.InvalidateOverlay();
}

// A quick stroke would lose its bends where the pointer is faster than the screen.
void StrokeTool::OnActivate() { platform::Application::TellEveryMove(true); }

void StrokeTool::OnDeactivate() {
  platform::Application::TellEveryMove(false);
  m_Pointer.reset();
  m_Trail.ReleaseSurface();
}

void StrokeTool::UpdateTrail(const JOV_GfxContext2d& context, const Look& look) {
  const JOV_Rect<double> inch = m_Canvas.DocumentRectToView({0, 0, 1, 1});
  // After a scroll, a zoom or a resize the painted pixels lie in the wrong place, so everything is
  // painted anew. The exchange stores the new place in either case.
  if (std::exchange(m_rcDrawnInch, inch) != inch || m_Trail.GetRect() != context.GetRect())
    m_nDrawnPoints = 0;
  m_Trail.Create(context.GetWidth(), context.GetHeight(), JOV_GfxContext2d::kArgb32,
                 context.GetScale());
  if (m_nDrawnPoints == 0) m_Trail.Clear();
  const Polygon& all = m_Stroke.GetPoints();
  // This also catches a stroke without points, so fresh has a front and a back below.
  if (m_nDrawnPoints == all.size()) return;
  // Starts at the last painted point to join the pieces: with 5 of 8 points painted, it holds
  // those at 4 to 7.
  const auto fresh = std::span(all).subspan(m_nDrawnPoints ? m_nDrawnPoints - 1 : 0);
  m_nDrawnPoints = all.size();
  if (look.color) return DrawOnTrail(fresh, look);

  // Only where the piece is: a mask as large as the window takes too long for a move.
  JOV_Rect<double> box = BoxBetween(fresh.front(), fresh.back());
  for (const JOV_Point<double> point : fresh) box = Enclose(box, point);
  constexpr double kSoftEdges = 2;  // pixels: that of the stroke and that of the clip
  // In document units, hence the division of the pixels by the zoom; DocumentRectToView takes
  // inches.
  const double reach = look.tip.size / 2 * kDocumentUnitsPerInch + kSoftEdges / m_Canvas.GetZoom();
  const JOV_Rect<double> piece =
      m_Canvas.DocumentRectToView(Grown(box, reach) * (1 / kDocumentUnitsPerInch));
  m_Trail.Save();
  m_Trail.ClipRect(piece.left, piece.top, piece.Width(), piece.Height());
  m_Trail.DrawMasked([&] { DrawOnTrail(fresh, look); },
                     [this] { m_Canvas.DrawBackground(m_Trail); });
  m_Trail.Restore();
}

void StrokeTool::DrawOnTrail(std::span<const JOV_Point<double>> points, const Look& look) {
  const DocumentDrawing drawing(m_Canvas, m_Trail);
  const auto trace = [this](std::span<const JOV_Point<double>> line) {
    // The loop visits the first point again, so a single point still gives a segment, of no
    // length.
    m_Trail.MoveTo(line[0].x, line[0].y);
    for (const JOV_Point<double> point : line) m_Trail.LineTo(point.x, point.y);
  };
  m_Trail.SetColor(look.color.value_or(0));
  const double size = look.tip.size * kDocumentUnitsPerInch;
  if (look.tip.bSquare) {
    for (const Polygon& covered : SweepSquare(points, size)) trace(covered);
    m_Trail.SetFillRule(0);
    return m_Trail.Fill();
  }
  if (size > 0) m_Trail.SetLineWidth(size);
  m_Trail.SetLineCap(1);
  m_Trail.SetLineJoin(1);
  trace(points);
  m_Trail.Stroke();
}

void StrokeTool::DrawOverlay(JOV_GfxContext2d& context) {
  const Look look = GetLook();
  if (m_Drag) {
    UpdateTrail(context, look);
    m_Trail.BlitTo(context, 0, 0);
  }
  if (!m_Pointer || !(look.tip.size > 0)) return;
  const double half = look.tip.size * kDocumentUnitsPerInch * m_Canvas.GetZoom() / 2;
  if (look.tip.bSquare)
    context.AddRect(m_Pointer->x - half, m_Pointer->y - half, 2 * half, 2 * half);
  else
    context.AddCircle(m_Pointer->x, m_Pointer->y, half);
  overlay::StrokeWithRim(context, 0);
}
