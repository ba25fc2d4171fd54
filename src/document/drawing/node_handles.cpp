/*
 * Draws the squares and circles by which nodes are edited, at a fixed size on the screen whatever
 * the zoom. DrawNodeHandles covers an object in one pass for either the selected or the unselected
 * nodes, and the selected pass also draws the control handles of the curves beside them.
 * DrawNodeHandle draws a single node in a colour of the caller's choice.
 */
#include "document/drawing/node_handles.h"

#include "document/objects/object.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr uint32_t kNormal = 0xFFFFFF;
constexpr uint32_t kSelected = 0xFF5555;  // a light blue

void FinishHandle(JOV_GfxContext2d& context, uint32_t color) {
  context.SetColor(color);
  context.Fill(true);
  context.SetColor(0);
  context.Stroke();
}

void DrawSquare(JOV_GfxContext2d& context, const JOV_VektPoint& node, uint32_t color, double side) {
  context.AddRect(node.m_dX - side / 2, node.m_dY - side / 2, side, side);
  FinishHandle(context, color);
}

void DrawPathHandles(JOV_GfxContext2d& context, JOV_VektPath& path, double side, bool selected) {
  const auto& nodes = path.GetNodes();
  if (nodes.empty()) return;
  // The ends of a closed path are one node.
  const bool closed = path.IsClosed() && nodes.size() > 1;
  // If either end of a closed path is selected, both count as selected, since they are shown as
  // one node.
  const bool endSelected = closed && (nodes.front().m_bSelected || nodes.back().m_bSelected);
  const auto isSelected = [&](size_t i) {
    return nodes[i].m_bSelected || (endSelected && (i == 0 || i + 1 == nodes.size()));
  };
  // For a closed path this starts at 1, as node 0 would be drawn again by the last one.
  for (size_t i = closed; i < nodes.size(); ++i) {
    const JOV_VektPoint& node = nodes[i];
    if (!node.m_bVisible || isSelected(i) != selected) continue;
    if (!node.IsControlPoint()) DrawSquare(context, node, selected ? kSelected : kNormal, side);
    if (!selected) continue;
    const auto anchor = node.IsControlPoint() ? path.GetAnchor(i) : i;
    // A selected control point brings up the handles of its anchor, unless the anchor is selected
    // too and draws them on its own turn.
    if (anchor && (anchor == i || !isSelected(*anchor))) DrawControlHandles(context, path, *anchor);
  }
}

}  // namespace

void DrawNodeHandles(JOV_GfxContext2d& context, const JOV_VektObject& object, bool small,
                     bool selected) {
  // One pixel in the units of the drawing: at a zoom factor of 4 it is 0.25, so a square of 6
  // pixels has a side of 1.5.
  const double pixel = 1 / context.GetZoomFactor();
  // The marks start afresh here, and DrawControlHandles sets one for each control point it draws.
  for (const auto& path : object.GetPathList().GetPaths()) path->ClearNodeMarks();
  context.Save();
  context.SetLineWidth(pixel);
  context.SetColor(0);
  object.VisitShownPaths([&](JOV_VektPath& path) {
    DrawPathHandles(context, path, (small ? 4 : 6) * pixel, selected);
  });
  context.Restore();
}

void DrawNodeHandle(JOV_GfxContext2d& context, const JOV_VektPath& path, size_t index,
                    uint32_t color, bool small) {
  if (index >= path.GetNodeCount()) return;
  const JOV_VektPoint& node = path.GetNodes()[index];
  const double pixel = 1 / context.GetZoomFactor();
  context.Save();
  context.SetLineWidth(pixel);
  if (node.IsControlPoint()) {
    context.AddCircle(node.m_dX, node.m_dY, (small ? 2 : 5) * pixel);
    FinishHandle(context, color);
  } else {
    DrawSquare(context, node, color, (small ? 4 : 8) * pixel);
  }
  context.Restore();
}

// Colour and line width come from the caller's context. The path must have nodes, as the last
// index is their count less one.
void DrawControlHandles(JOV_GfxContext2d& context, JOV_VektPath& path, size_t index) {
  const auto& nodes = path.GetNodes();
  const double radius = 3 / context.GetZoomFactor();
  const auto drawHandle = [&](size_t control, size_t anchor) {
    const JOV_VektPoint& handle = nodes[control];
    if (!handle.m_bVisible) return;
    path.MarkNode(control);
    context.AddCircle(handle.m_dX, handle.m_dY, radius);
    if (handle.m_bSelected) FinishHandle(context, kSelected);  // the arrow keys move it
    context.MoveTo(handle.m_dX, handle.m_dY);
    context.LineTo(nodes[anchor].m_dX, nodes[anchor].m_dY);
    context.Stroke();
  };
  const size_t last = nodes.size() - 1;
  const size_t end = path.IsClosed() && index == 0 ? last : index;
  if (end >= 3 && nodes[end - 1].IsControlPoint()) {
    drawHandle(end - 1, end);
    drawHandle(end - 2, end - 3);
  }
  const size_t start = path.IsClosed() && index == last ? 0 : index;
  if (start + 3 <= last && nodes[start + 1].IsControlPoint()) {
    drawHandle(start + 1, start);
    drawHandle(start + 2, start + 3);
  }
}
