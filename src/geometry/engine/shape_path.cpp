/*
 * Converts between the outlines of CurvePath and the points and edges of Shape. Fill turns a
 * flattened polyline into closed contours, with the back data of each edge if wanted. In the other
 * direction, ToPath has FindContours chain the edges into loops and writes each as a subpath of
 * lines. Where several contours meet in a point, the edges are sorted by direction to decide which
 * one follows which.
 */
#include <algorithm>

#include "geometry/engine/curve_path.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// An edge as seen from one of its ends.
struct EdgeEnd {
  int point;
  int edge;
  bool leaves;
  Shape::Point direction;  // away from the point

  /// Sorts by points, then clockwise around them.
  bool operator<(const EdgeEnd& other) const {
    if (point != other.point) return point < other.point;
    // Splitting the directions into halves leaves Cross to compare only those less than half a
    // turn apart, where its sign gives a consistent order.
    const auto isFirstHalf = [](Shape::Point way) {
      return way.y > 0 || (way.y == 0 && way.x > 0);
    };
    const bool half = isFirstHalf(direction);
    if (half != isFirstHalf(other.direction)) return half;
    return Cross(direction, other.direction) > 0;
  }
};

/// Joins every edge that arrives at a point with the next one that leaves it.
void JoinAround(const EdgeEnd* first, const EdgeEnd* last, bool clockwise,
                std::vector<int>& successors) {
  std::vector<int> arrived;
  std::vector<bool> joined(last - first);
  // The second round joins those that the first one came to too early.
  for (int round = 0; round < 2; ++round) {
    for (std::ptrdiff_t i = 0; i < last - first; ++i) {
      // The inside of a prepared shape lies clockwise of an arriving edge. Going clockwise thus
      // joins the two edges of an inside wedge, and two squares that touch in a corner stay two
      // contours; the other way round they become one.
      const std::ptrdiff_t place = clockwise ? i : last - first - 1 - i;
      const EdgeEnd& end = first[place];
      if (joined[place]) continue;
      if (!end.leaves) {
        if (round == 0) arrived.push_back(end.edge);
      } else if (!arrived.empty()) {
        // Taking the latest arrival pairs the edges like brackets, so that the contours touch in
        // the point without crossing.
        successors[arrived.back()] = end.edge;
        arrived.pop_back();
        joined[place] = true;
      }
    }
  }
}

bool IsSamePoint(const FlatPoint& a, const FlatPoint& b) {
  return IsNear({a.x, a.y}, {b.x, b.y}, kSamePoint);
}

}  // namespace

std::vector<std::vector<Shape::Point>> Shape::FindContours(PartAt side) const {
  std::vector<int> leaving(m_points.size(), -1);
  std::vector<int> degree(m_points.size());
  for (std::size_t i = 0; i < m_edges.size(); ++i) {
    leaving[m_edges[i].start] = static_cast<int>(i);
    ++degree[m_edges[i].start];
  }
  std::vector<int> successors(m_edges.size());
  std::vector<EdgeEnd> ends;  // at the points where contours meet
  for (std::size_t i = 0; i < m_edges.size(); ++i) {
    const auto [start, end] = m_edges[i];
    // This settles points with a single leaving edge; JoinAround replaces it at the others. The
    // contours must be closed, as a point that no edge leaves would give -1.
    successors[i] = leaving[end];
    const Point vector = m_points[end] - m_points[start];
    if (degree[start] > 1) ends.push_back({start, static_cast<int>(i), true, vector});
    if (degree[end] > 1) ends.push_back({end, static_cast<int>(i), false, vector * -1});
  }
  std::sort(ends.begin(), ends.end());
  for (std::size_t first = 0, last = 0; first < ends.size(); first = last) {
    while (last < ends.size() && ends[last].point == ends[first].point) ++last;
    JoinAround(&ends[first], &ends[0] + last, side == PartAt::Inside, successors);
  }

  std::vector<std::vector<Point>> contours;
  std::vector<bool> taken(m_edges.size());
  for (std::size_t first = 0; first < m_edges.size(); ++first) {
    if (taken[first]) continue;
    std::vector<Point>& contour = contours.emplace_back();
    // Every edge follows exactly one other in closed contours, so the walk ends at the edge it
    // began with.
    for (int edge = static_cast<int>(first); !taken[edge]; edge = successors[edge]) {
      contour.push_back(m_points[m_edges[edge].end]);
      taken[edge] = true;
    }
  }
  return contours;
}

void Shape::ToPath(CurvePath& path) const {
  if (!DegreesBalanced()) return;
  path.Reset();
  path.EnableBackData(false);
  for (const std::vector<Point>& contour : FindContours(PartAt::Inside)) {
    path.MoveTo(contour[0].x, contour[0].y);
    for (std::size_t i = 1; i < contour.size(); ++i) path.LineTo(contour[i].x, contour[i].y);
    // The closing line stands for the first edge of the walk, which runs from the contour's last
    // point to contour[0].
    path.Close();
  }
}

void CurvePath::Fill(Shape& shape) const {
  shape.Clear();
  shape.KeepBackData(m_backData);
  if (m_points.size() < 2) return;
  shape.Reserve(m_points.size(), m_points.size());
  // All points are added, even repeated ones that no edge will use, so that indices in the
  // polyline and the shape agree.
  for (const FlatPoint& point : m_points) shape.NewPoint(point.x, point.y);

  const auto addEdge = [&](int start, int end, const FlatPoint& to) {
    const FlatPoint& from = m_points[start];
    // At a change of command the range starts at 0: from command 3 at 1 to command 4 at 0.5, the
    // edge covers 0 to 0.5 of command 4.
    const bool sameCommand = from.sourceCommand == to.sourceCommand;
    shape.NewEdge(start, end, {0, to.sourceCommand, sameCommand ? from.sourceT : 0, to.sourceT});
  };
  const int count = static_cast<int>(m_points.size());
  for (int first = 0, next = 0; first < count; first = next) {
    next = first + 1;
    while (next < count && m_points[next].kind == FlatPoint::Kind::Line) ++next;
    // A subpath that comes back to its first point ends on that point itself.
    int last = next - 1;
    while (last > first && IsSamePoint(m_points[last], m_points[first])) --last;
    int previous = first;
    for (int i = first + 1; i <= last; ++i) {
      if (IsSamePoint(m_points[i], m_points[previous])) continue;
      addEdge(previous, i, m_points[i]);
      previous = i;
    }
    if (last < next - 1) {
      // The edge goes to the first point, but its back data come from the repeated one. With
      // points 0 to 4 and 4 equal to 0, the edge from 3 to 0 carries the source of 4.
      addEdge(previous, first, m_points[next - 1]);
    } else {
      // An open subpath is closed by an edge credited to the command of its first point. If only
      // one distinct point is left, NewEdge adds nothing.
      shape.NewEdge(previous, first, {0, m_points[first].sourceCommand, 0, 1});
    }
  }
}
