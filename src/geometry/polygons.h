#pragma once

#include <utility>
#include <vector>

#include "foundation/point.h"
#include "foundation/rect.h"
#include "geometry/matrix.h"

/// A row of points. As the edge of an area it doesn't repeat its first point.
using Polygon = std::vector<JOV_Point<double>>;
using Polygons = std::vector<Polygon>;

/// Areas, worked on by the Clipper library on a grid of a hundredth of a document unit.
///
/// What these answer is *clean*: no edges cross, and holes run against the outlines around them.
/// Clean areas can be put into one list, where they may overlap, and are then taken as their union.
namespace polygons {

enum class Operation { kUnion, kIntersection, kDifference, kExclusiveOr };
enum class Join : int { kSquare = 0, kRound = 1, kMiter = 2 };
enum class End { kArea, kClosedLine, kButt, kRound, kSquare };

/// The area that any outlines cover, by the odd-even rule or else by winding.
Polygons Clean(const Polygons& outlines, bool bOddEven = false);
Polygons Combine(const Polygons& first, const Polygons& second, Operation operation);
/// Without the points that stray less than a step of the grid from a line: at its full distance an
/// offset would follow each of them.
Polygons DropStrays(const Polygons& area);

struct OffsetStyle {
  Join join = Join::kRound;
  double miterLimit = 2;  // in distances
  End end = End::kArea;   // all others take the polygons for lines, and widen them to both sides
};
/// Grows a clean area, or shrinks it by a negative distance.
Polygons Offset(const Polygons& polygons, double distance, const OffsetStyle& style = {});

/// Of a clean area: holes count against it.
double GetArea(const Polygons& area);
JOV_Rect<double> GetBounds(const Polygons& polygons);
void Transform(Polygons& polygons, const Matrix3x3& matrix);
void Append(Polygons& target, Polygons more);

}  // namespace polygons

/// Answers many questions about one clean area, each from the few edges at its height.
class PolygonRegion {
 public:
  /// As it runs around the area, which lies on the same side of all of them.
  struct Edge {
    JOV_Point<double> start;
    JOV_Point<double> end;
  };

  explicit PolygonRegion(const Polygons& area);

  const JOV_Rect<double>& GetBounds() const { return m_bounds; }
  bool Contains(JOV_Point<double> point) const;
  /// Where a horizontal line is inside, from left to right.
  std::vector<std::pair<double, double>> GetSpans(double y) const;
  /// The edges whose boxes touch this one.
  std::vector<Edge> GetEdgesNear(const JOV_Rect<double>& box) const;

 private:
  size_t GetRow(double y) const;
  std::vector<double> GetCrossings(double y) const;

  JOV_Rect<double> m_bounds;
  std::vector<std::vector<Edge>> m_rows;
};
