#pragma once

#include <initializer_list>
#include <vector>

#include "foundation/point.h"
#include "foundation/rect.h"

class CurvePath;

/// The regions that the engine makes have their points on a grid this wide, in document units.
inline constexpr double kGridStep = 1.0 / 32;

/// Which regions count as inside, by how often the outline winds around them. Negative takes the
/// regions that Positive leaves out because their outline runs the other way round.
enum class FillRule { OddEven = 0, NonZero = 1, Positive = 2, Negative };
bool IsInside(FillRule rule, int winding);

enum class BooleanOperation { Union = 0, Intersection = 1, Difference = 2, ExclusiveOr = 3 };

/// What an offset puts at the outside of a corner. A miter is cut off where it reaches the limit; a
/// tip that would reach beyond it is cut off at the offset's distance.
enum class JoinKind { Bevel = 0, Round = 1, Miter = 2, Tip = 3 };

/// A directed straight edge between two points of a shape, by their indices.
struct ShapeEdge {
  int start = 0;
  int end = 0;
};

/// Where an edge comes from: a command of an outline and the range on it, 0 at its start and 1 at
/// its end.
struct ShapeBackData {
  int path = -1;
  int command = -1;
  double start = 0;
  double end = 0;
};

/// Points joined by directed edges: what the polygon engine works on.
///
/// A raw shape is any set of closed contours, crossing and overlapping as they like;
/// CurvePath::Fill and Offset make such ones. BuildFromPolygon turns it into a prepared one:
/// outlines that meet in their ends only, with the inside on the left of every edge (y grows
/// downwards), all on the engine's grid. Combine, Offset and the scans take prepared shapes.
/// Editing a shape makes it raw again.
///
/// Operations that answer false leave the shape empty. The result may replace a source.
class Shape {
 public:
  using Point = JOV_Point<double>;

  void Clear();
  void Reserve(std::size_t points, std::size_t edges);

  int NewPoint(double x, double y);
  /// Returns -1 and adds nothing for an edge from a point to itself or to no point.
  int NewEdge(int start, int end, const ShapeBackData& source = {});

  const std::vector<Point>& GetPoints() const { return m_points; }
  const std::vector<ShapeEdge>& GetEdges() const { return m_edges; }
  bool IsEmpty() const { return m_points.empty(); }
  bool IsPrepared() const { return m_prepared; }
  /// All zeros for an empty shape.
  JOV_Rect<double> GetBounds() const;
  /// Whether as many edges end at every point as start there: the contours are closed.
  bool DegreesBalanced() const;

  /// Back data are one record for each edge, or none at all while they are switched off.
  void KeepBackData(bool keep);
  const std::vector<ShapeBackData>& GetBackData() const { return m_backData; }

  /// Becomes the region that the rule finds inside the source's contours. False when they are not
  /// closed, or run to where there are no numbers for them.
  bool BuildFromPolygon(const Shape& source, FillRule rule);
  /// Becomes what the operation makes of two prepared shapes. A shape combined with itself is
  /// refused and leaves the result as it was.
  bool Combine(const Shape& a, const Shape& b, BooleanOperation operation);
  /// Becomes the raw outline of a prepared shape grown by the distance, or shrunk by a negative
  /// one; BuildFromPolygon with the Positive rule makes it a region. A miter reaches no further
  /// from its corner than the limit.
  bool Offset(const Shape& source, JoinKind join, double distance, double miterLimit);

  /// Adds the raw outline of all that lies within the distance of an open line, with the joins that
  /// Offset has. At the line's ends it is cut off straight unless they are round.
  void AddBand(const std::vector<Point>& line, JoinKind join, double distance, double miterLimit);

  /// Writes the contours into the emptied path: outer ones counter-clockwise, holes clockwise.
  /// Contours that are not closed leave the path as it is.
  void ToPath(CurvePath& path) const;

  /// The nearest coordinate on the engine's grid.
  static double RoundToGrid(double value);

 private:
  /// The closed contours by their points. Where several meet in a point, they part there at the
  /// inside of a prepared shape or at its outside.
  enum class PartAt { Inside, Outside };
  std::vector<std::vector<Point>> FindContours(PartAt side) const;
  /// Adds a closed contour with every edge moved to its right.
  void AddMoved(const std::vector<Point>& corners, JoinKind join, double distance,
                double miterLimit);
  /// A shape and how often each of its windings counts.
  struct Operand {
    const Shape& shape;
    int weight;
  };
  template <class Inside>
  bool TakeRegion(std::initializer_list<Operand> operands, Inside isInside);

  std::vector<Point> m_points;
  std::vector<ShapeEdge> m_edges;
  std::vector<ShapeBackData> m_backData;
  bool m_keepsBackData = false;
  bool m_prepared = true;
};
