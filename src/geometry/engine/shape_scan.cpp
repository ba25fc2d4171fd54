/*
 * Cuts the edges of a shape into horizontal slices and hands the pieces to a row of runs, alpha or
 * mask. The edges are sorted by their tops, so TakeSlice gets by with the cursor m_next and the
 * list m_active of edges that reach on below the line. Each drawing call moves m_y through it, so
 * slices are drawn from top to bottom, and ScanTo starts over when it is sent back up.
 */
#include "geometry/engine/shape_scan.h"

#include <algorithm>
#include <limits>

#include "geometry/plane.h"

ShapeScan::ShapeScan(const Shape& shape) : m_y(-std::numeric_limits<double>::infinity()) {
  const std::vector<Shape::Point>& points = shape.GetPoints();
  for (ShapeEdge edge : shape.GetEdges()) {
    const bool runsDown = points[edge.start].y <= points[edge.end].y;
    m_edges.push_back({points[runsDown ? edge.start : edge.end],
                       points[runsDown ? edge.end : edge.start], runsDown ? 1 : -1});
  }
  std::sort(m_edges.begin(), m_edges.end(),
            [](const Edge& a, const Edge& b) { return a.top.y < b.top.y; });
}

std::vector<ShapeScan::Edge> ShapeScan::TakeSlice(double y) {
  for (; m_next < m_edges.size() && m_edges[m_next].top.y < y; ++m_next) m_active.push_back(m_next);
  std::vector<Edge> pieces;
  for (std::size_t i : m_active) {
    const auto [top, bottom, weight] = m_edges[i];
    const auto cutAt = [&](double height) {
      return Shape::Point{Interpolate(top, bottom, (height - top.y) / (bottom.y - top.y)).x,
                          height};
    };
    pieces.push_back({top.y < m_y ? cutAt(m_y) : top, bottom.y > y ? cutAt(y) : bottom, weight});
  }
  std::erase_if(m_active, [&](std::size_t i) { return m_edges[i].bottom.y <= y; });
  m_y = y;
  return pieces;
}

void ShapeScan::ScanTo(double y) {
  // Edges already dropped may be needed again, so the list is rebuilt from the first edge. The
  // pieces this yields are cut at the old height and mean nothing; they are thrown away.
  if (y < m_y) {
    m_next = 0;
    m_active.clear();
  }
  TakeSlice(y);
}

template <class Line>
void ShapeScan::AddSteps(double y, Line& line) {
  if (!(y > m_y)) return;
  for (const auto& [top, bottom, weight] : TakeSlice(y))
    line.AddStep(top.x, bottom.x, weight * (bottom.y - top.y));
}

void ShapeScan::ScanToRuns(double y, RunLine& line) { AddSteps(y, line); }

void ShapeScan::ScanToAlpha(double y, AlphaLine& line) { AddSteps(y, line); }

void ShapeScan::ScanToMask(double y, FillRule rule, MaskLine& line) {
  if (!(y > m_y)) return;
  // Kept because TakeSlice moves m_y.
  const double sliceTop = m_y;
  std::vector<Edge> pieces = TakeSlice(y);
  std::sort(pieces.begin(), pieces.end(),
            [](const Edge& a, const Edge& b) { return a.top.x < b.top.x; });
  int winding = 0;
  double start = 0;
  for (const auto& [top, bottom, weight] : pieces) {
    if (bottom.y == sliceTop) continue;
    line.MarkRange(MaskLine::Cover::Partial, std::min(top.x, bottom.x), std::max(top.x, bottom.x));
    // The winding is followed along the top of the slice, so an edge that starts lower down does
    // not count. Under NonZero, edges at 10 and 30 with the weights 1 and -1 mark 10 to 30 as
    // full.
    if (top.y > sliceTop) continue;
    if (IsInside(rule, winding)) line.MarkRange(MaskLine::Cover::Full, start, top.x);
    winding += weight;
    start = top.x;
  }
}
