#pragma once

#include <cstdint>
#include <vector>

/// A point of the engine's grid, counted in grid steps. Points are ordered as a line that sweeps
/// downwards meets them: by y, then by x.
struct GridPoint {
  int32_t x = 0;
  int32_t y = 0;

  friend bool operator==(GridPoint, GridPoint) = default;
  friend GridPoint operator-(GridPoint a, GridPoint b) { return {a.x - b.x, a.y - b.y}; }
  friend bool operator<(GridPoint a, GridPoint b) { return a.y < b.y || (a.y == b.y && a.x < b.x); }
};

/// Coordinates up to this size can be multiplied without overflow.
inline constexpr int32_t kGridLimit = 1 << 29;

/// Straight edges between grid points, made planar: Resolve gives them a common point wherever they
/// cross, overlap or pass through the grid cell of another edge's end, and tells for each piece how
/// often the outline winds around the regions beside it.
class Arrangement {
 public:
  struct Edge {
    /// The ends as indices of points, top before bottom in the order of the sweep.
    int top = 0;
    int bottom = 0;
    /// How many edges run down here less how many run up.
    int weight = 0;
    /// The winding number of the region on the side of the smaller x, which is below a horizontal
    /// edge; on the other side it is higher by the weight.
    int winding = 0;
    /// What the caller named when it added the edge. Of edges that coincide one is named.
    int source = 0;
  };

  void Reserve(std::size_t points, std::size_t edges) {
    m_points.reserve(points);
    m_edges.reserve(edges);
  }
  int PointCount() const { return static_cast<int>(m_points.size()); }
  /// Until Resolve, edges name points by the order in which they were added, from 0.
  void AddPoint(GridPoint point) { m_points.push_back(point); }
  void AddEdge(int start, int end, int weight, int source) {
    m_edges.push_back({start, end, weight, 0, source});
  }

  void Resolve();

  /// After Resolve: sorted, without repeats, and each the end of some edge.
  const std::vector<GridPoint>& Points() const { return m_points; }
  /// After Resolve: sorted by their tops, and from left to right where they share one.
  const std::vector<Edge>& Edges() const { return m_edges; }

 private:
  class Sweep;

  void SortPoints();
  void SortEdges();

  std::vector<GridPoint> m_points;
  std::vector<Edge> m_edges;
};
