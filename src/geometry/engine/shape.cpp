/*
 * Stores points and the directed edges between them by index, with back data parallel to the edges
 * while that is switched on. Points are only appended here, so an index holds until Clear. A new
 * edge makes the shape raw, and Clear makes it count as prepared again.
 */
#include "geometry/engine/shape.h"

#include <algorithm>
#include <cmath>

#include "geometry/plane.h"

void Shape::Clear() {
  m_points.clear();
  m_edges.clear();
  m_backData.clear();
  m_prepared = true;
}

void Shape::Reserve(std::size_t points, std::size_t edges) {
  m_points.reserve(points);
  m_edges.reserve(edges);
  if (m_keepsBackData) m_backData.reserve(edges);
}

int Shape::NewPoint(double x, double y) {
  m_points.emplace_back(x, y);
  return static_cast<int>(m_points.size()) - 1;
}

int Shape::NewEdge(int start, int end, const ShapeBackData& source) {
  const int points = static_cast<int>(m_points.size());
  if (start == end || std::min(start, end) < 0 || std::max(start, end) >= points) return -1;
  m_edges.push_back({start, end});
  if (m_keepsBackData) m_backData.push_back(source);
  m_prepared = false;
  return static_cast<int>(m_edges.size()) - 1;
}

JOV_Rect<double> Shape::GetBounds() const {
  if (IsEmpty()) return {};
  JOV_Rect<double> bounds = BoxBetween(m_points[0], m_points[0]);
  for (Point point : m_points) bounds = Enclose(bounds, point);
  return bounds;
}

bool Shape::DegreesBalanced() const {
  std::vector<int> balance(m_points.size());
  for (ShapeEdge edge : m_edges) {
    ++balance[edge.start];
    --balance[edge.end];
  }
  return std::all_of(balance.begin(), balance.end(), [](int edges) { return edges == 0; });
}

void Shape::KeepBackData(bool keep) {
  m_keepsBackData = keep;
  // Earlier records are lost: the existing edges get blank ones, so that both vectors stay equally
  // long.
  m_backData.assign(keep ? m_edges.size() : 0, {});
}

double Shape::RoundToGrid(double value) {
  // Halves go away from zero. For example, 0.05 is 1.6 steps and becomes 2 steps, 0.0625.
  return std::round(static_cast<float>(value) / kGridStep) * kGridStep;
}
