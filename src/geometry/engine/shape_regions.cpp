/*
 * Turns weighted shapes into the outline of a region chosen by winding number. The points of each
 * operand are rounded onto an integer grid and put into one Arrangement, and once Resolve has run,
 * TakeRegion keeps the edges that part inside from outside and turns them all the same way round.
 * BuildFromPolygon does this to a single shape under a fill rule and so makes it prepared. Combine
 * accepts prepared shapes only, since its tests count on a winding number of 1 inside and 0
 * outside.
 */
#include <algorithm>
#include <cfloat>
#include <cmath>

#include "geometry/engine/arrangement.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"

namespace {

/// Counts coordinates in grid steps. Shapes too large for that are worked on at a smaller scale, a
/// power of two.
class Grid {
 public:
  /// For coordinates up to the given size.
  explicit Grid(double reach) {
    while (reach * m_scale > kGridLimit * kGridStep) m_scale /= 2;
  }

  GridPoint ToGrid(Shape::Point point) const { return {ToGrid(point.x), ToGrid(point.y)}; }
  Shape::Point FromGrid(GridPoint point) const {
    return {point.x * kGridStep / m_scale, point.y * kGridStep / m_scale};
  }

 private:
  int32_t ToGrid(double value) const {
    return static_cast<int32_t>(Shape::RoundToGrid(value * m_scale) / kGridStep);
  }

  double m_scale = 1;
};

/// The size of the largest coordinate; infinity when one of them is not a number.
double FindReach(const Shape& shape) {
  double reach = 0;
  for (Shape::Point point : shape.GetPoints()) {
    // The sum is not finite as soon as either coordinate is infinite or NaN, so one test serves
    // both.
    if (!std::isfinite(point.x + point.y)) return HUGE_VAL;
    reach = std::max({reach, std::abs(point.x), std::abs(point.y)});
  }
  return reach;
}

void AddShape(Arrangement& arrangement, const Grid& grid, const Shape& shape, int weight,
              int firstSource) {
  // Edges name points by their index within the shape, so they are shifted by the points that
  // earlier operands have added.
  const int firstPoint = arrangement.PointCount();
  for (Shape::Point point : shape.GetPoints()) arrangement.AddPoint(grid.ToGrid(point));
  for (ShapeEdge edge : shape.GetEdges())
    arrangement.AddEdge(firstPoint + edge.start, firstPoint + edge.end, weight, firstSource++);
}

/// The place on an edge that is nearest to a point, as back data.
double FindSource(const Shape& shape, int edge, Shape::Point point) {
  const ShapeBackData& source = shape.GetBackData()[edge];
  const Shape::Point start = shape.GetPoints()[shape.GetEdges()[edge].start];
  const Shape::Point vector = shape.GetPoints()[shape.GetEdges()[edge].end] - start;
  const double squaredLength = Dot(vector, vector);
  // An edge without length has no direction to project on; its start stands for all of it.
  const double t = squaredLength > 0 ? Dot(vector, point - start) / squaredLength : 0;
  // Rounding to the grid can push the point a little past an end, hence the clamp. With back data
  // from 2 to 3, a point a quarter of the way along gives 2.25.
  return std::lerp(source.start, source.end, std::clamp(t, 0.0, 1.0));
}

}  // namespace

bool IsInside(FillRule rule, int winding) {
  switch (rule) {
    case FillRule::OddEven:
      // The remainder of a negative odd number is -1, so a test against 1 would miss it.
      return winding % 2 != 0;
    case FillRule::NonZero:
      return winding != 0;
    case FillRule::Positive:
      return winding > 0;
    case FillRule::Negative:
      return winding < 0;
  }
  return false;
}

/// Becomes the region inside, which is told from the sum of the operands' winding numbers.
template <class Inside>
bool Shape::TakeRegion(std::initializer_list<Operand> operands, Inside isInside) {
  double reach = 0;
  bool backData = true;
  std::size_t points = 0;
  std::size_t edges = 0;
  for (const Operand& operand : operands) {
    points += operand.shape.m_points.size();
    edges += operand.shape.m_edges.size();
    reach = std::max(reach, FindReach(operand.shape));
    // One operand without back data is enough to leave the result without any.
    backData = backData && operand.shape.m_keepsBackData;
  }
  // Built apart from this shape, which may itself be an operand and is read until the last edge is
  // done.
  Shape region;
  region.KeepBackData(backData);
  // An infinite reach would halve the scale of the grid down to zero, so such input ends here with
  // an empty shape.
  if (!(reach < FLT_MAX)) {
    *this = std::move(region);
    return false;
  }

  // One grid for all operands, so that equal points of two shapes fall on the same grid point.
  const Grid grid(reach);
  Arrangement arrangement;
  arrangement.Reserve(points, edges);
  int sources = 0;
  for (const Operand& operand : operands) {
    AddShape(arrangement, grid, operand.shape, operand.weight, sources);
    sources += static_cast<int>(operand.shape.m_edges.size());
  }
  arrangement.Resolve();

  // The outline is where the inside is on one side only; its points keep their order.
  std::vector<Arrangement::Edge> outline;
  outline.reserve(arrangement.Edges().size());
  std::vector<int> renamed(arrangement.Points().size(), -1);
  for (const Arrangement::Edge& edge : arrangement.Edges()) {
    // These are the sums on the two sides of the edge. In a union an edge between 1 and 2 is
    // dropped, as both sides are inside; one between 0 and 1 stays.
    if (isInside(edge.winding) == isInside(edge.winding + edge.weight)) continue;
    outline.push_back(edge);
    // The 0 only marks the point as used; the next loop replaces it with the index in the region.
    renamed[edge.top] = renamed[edge.bottom] = 0;
  }
  region.Reserve(outline.size(), outline.size());
  for (std::size_t i = 0; i < renamed.size(); ++i) {
    if (renamed[i] < 0) continue;
    const Point point = grid.FromGrid(arrangement.Points()[i]);
    renamed[i] = region.NewPoint(point.x, point.y);
  }
  for (const Arrangement::Edge& edge : outline) {
    ShapeEdge ends{renamed[edge.top], renamed[edge.bottom]};
    // Puts the inside on the same side of every edge, whichever way the operands ran.
    if (isInside(edge.winding)) std::swap(ends.start, ends.end);
    region.NewEdge(ends.start, ends.end);
    if (!backData) continue;
    // Sources were numbered through all operands in this same order. With 10 edges in the first
    // operand, source 12 is edge 2 of the second.
    int source = edge.source;
    const Operand* operand = operands.begin();
    for (; source >= static_cast<int>(operand->shape.m_edges.size()); ++operand)
      source -= static_cast<int>(operand->shape.m_edges.size());
    ShapeBackData& data = region.m_backData.back();
    data = operand->shape.m_backData[source];
    // Read after the swap, so the back data follows the new direction and may run backwards along
    // the old edge.
    data.start = FindSource(operand->shape, source, region.m_points[ends.start]);
    data.end = FindSource(operand->shape, source, region.m_points[ends.end]);
  }
  region.m_prepared = true;
  *this = std::move(region);
  return true;
}

bool Shape::BuildFromPolygon(const Shape& source, FillRule rule) {
  if (!source.DegreesBalanced()) {
    Clear();
    return false;
  }
  return TakeRegion({{source, 1}}, [rule](int winding) { return IsInside(rule, winding); });
}

bool Shape::Combine(const Shape& a, const Shape& b, BooleanOperation operation) {
  // This shape stays as it was here, while an operand that is not prepared empties it.
  if (&a == &b) return false;
  if (!a.m_prepared || !b.m_prepared) {
    Clear();
    return false;
  }
  switch (operation) {
    case BooleanOperation::Union:
      return TakeRegion({{a, 1}, {b, 1}}, [](int winding) { return winding > 0; });
    case BooleanOperation::Intersection:
      return TakeRegion({{a, 1}, {b, 1}}, [](int winding) { return winding > 1; });
    // With b counted as -1, the sum is 1 in a alone, 0 in both and -1 in b alone. The difference
    // keeps what is positive, the exclusive or whatever is not 0.
    case BooleanOperation::Difference:
      return TakeRegion({{a, 1}, {b, -1}}, [](int winding) { return winding > 0; });
    case BooleanOperation::ExclusiveOr:
      return TakeRegion({{a, 1}, {b, -1}}, [](int winding) { return winding != 0; });
  }
  return false;
}
