#include <algorithm>
#include <cmath>

#include "geometry/engine/offset_join.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"

bool Shape::Offset(const Shape& source, JoinKind join, double distance, double miterLimit) {
  Shape outline;
  const bool valid = std::isfinite(distance) && source.m_prepared && source.m_edges.size() > 1;
  if (distance == 0) {
    outline = source;
    outline.KeepBackData(false);
  } else if (valid) {
    const std::size_t count = source.m_edges.size();
    outline.Reserve(3 * count, 3 * count);
    std::vector<Point> directions;
    directions.reserve(count);
    for (ShapeEdge edge : source.m_edges)
      directions.push_back(Unit(source.m_points[edge.end] - source.m_points[edge.start]));

    // Every edge moves out; a join at each point leads from one to the next.
    const std::vector<int> successors = source.FindSuccessors(distance < 0);
    std::vector<ShapeEdge> moved(count);
    for (std::size_t i = 0; i < count; ++i) {
      const int next = successors[i];
      const OffsetJoin ends =
          AddOffsetJoin(outline, join, distance, source.m_points[source.m_edges[i].end],
                        directions[i], directions[next], miterLimit);
      moved[i].end = ends.first;
      moved[next].start = ends.last;
    }
    for (ShapeEdge edge : moved) outline.NewEdge(edge.start, edge.end);
  }
  *this = std::move(outline);
  return distance == 0 || valid;
}
