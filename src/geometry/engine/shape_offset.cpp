/*
 * Grows or shrinks a prepared shape, or widens an open line into a band, by moving edges sideways
 * and joining them at the corners. Contours and lines are thinned first, then AddMoved walks round
 * the corners and links one join to the next. The result is a raw outline that may overlap itself
 * until BuildFromPolygon cleans it up.
 */
#include <algorithm>
#include <cmath>

#include "geometry/engine/offset_join.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"

namespace {

using Point = Shape::Point;

/// Leaves out the points that lie within a step of the engine's grid of the line between others.
/// Rounding has turned the short edges between them to and fro, which joins would multiply by the
/// distance.
class Thinner {
 public:
  static std::vector<Point> ThinContour(const std::vector<Point>& contour) {
    const auto [first, last] = std::minmax_element(
        contour.begin(), contour.end(),
        [](Point a, Point b) { return a.y < b.y || (a.y == b.y && a.x < b.x); });
    // A contour has no ends to hold on to, so it is split at its topmost and bottommost points,
    // which are kept in any case.
    const std::size_t top = first - contour.begin();
    const std::size_t bottom = last - contour.begin();
    Thinner thinner(contour);
    thinner.AddBetween(top, bottom);
    thinner.AddBetween(bottom, top);
    return std::move(thinner.m_kept);
  }

  /// Of an open line the ends remain.
  static std::vector<Point> ThinLine(const std::vector<Point>& line) {
    Thinner thinner(line);
    thinner.AddBetween(0, line.size() - 1);
    thinner.m_kept.push_back(line.back());
    return std::move(thinner.m_kept);
  }

 private:
  explicit Thinner(const std::vector<Point>& contour) : m_contour(contour) {}

  /// Keeps what is needed from one point, included, to another.
  void AddBetween(std::size_t first, std::size_t last) {
    Start(m_contour[first]);
    Point previous = m_contour[first];
    for (std::size_t i = first; i != last;) {
      i = i + 1 == m_contour.size() ? 0 : i + 1;
      // When a point is out of sight, the one before it is kept as the new start. The second call
      // then sets up the directions from there to the current point.
      if (!Sees(m_contour[i])) {
        Start(previous);
        Sees(m_contour[i]);
      }
      previous = m_contour[i];
    }
  }

  void Start(Point point) {
    m_kept.push_back(point);
    m_low = m_high = {};
    m_farthest = 0;
  }

  /// Whether a line from the last kept point to this one passes all points in between; the lines
  /// that do lie between two directions.
  bool Sees(Point point) {
    const Point way = point - m_kept.back();
    const double length = Length(way);
    // Coming back by more than a step is a turn that the check of directions alone would miss.
    if (length < m_farthest - kGridStep) return false;
    if (m_farthest > kGridStep && (Cross(m_low, way) < 0 || Cross(way, m_high) < 0)) return false;
    if (length > kGridStep) {
      // These are the tangents to a circle of one step around the point, and the range between
      // them only narrows. From (0, 0), the point (1, 0) allows slopes up to about 0.031: (2,
      // 0.05) is still seen, but (2, 0.1) is not, so (1, 0) is kept.
      const Point along = way * std::sqrt(length * length - kGridStep * kGridStep);
      const Point across = Point{-way.y, way.x} * kGridStep;
      if (m_farthest <= kGridStep || Cross(m_low, along - across) > 0) m_low = along - across;
      if (m_farthest <= kGridStep || Cross(along + across, m_high) > 0) m_high = along + across;
    }
    m_farthest = std::max(m_farthest, length);
    return true;
  }

  const std::vector<Point>& m_contour;
  std::vector<Point> m_kept;
  Point m_low;
  Point m_high;
  double m_farthest = 0;
};

}  // namespace

void Shape::AddMoved(const std::vector<Point>& corners, JoinKind join, double distance,
                     double miterLimit) {
  const std::size_t count = corners.size();
  Point before = Unit(corners[0] - corners[count - 1]);
  int start = -1;
  int previous = -1;
  for (std::size_t i = 0; i < count; ++i) {
    const Point after = Unit(corners[(i + 1) % count] - corners[i]);
    const OffsetJoin ends =
        AddOffsetJoin(*this, join, distance, corners[i], before, after, miterLimit);
    if (i == 0) start = ends.first;
    // NewEdge refuses the -1 of the first round; the edge into the first join follows after the
    // loop.
    NewEdge(previous, ends.first);
    previous = ends.last;
    before = after;
  }
  NewEdge(previous, start);
}

void Shape::AddBand(const std::vector<Point>& line, JoinKind join, double distance,
                    double miterLimit) {
  if (line.size() < 2) return;
  std::vector<Point> thereAndBack = Thinner::ThinLine(line);
  if (thereAndBack.size() == 2 && thereAndBack[0] == thereAndBack[1]) return;
  // A line A, B, C becomes the contour A, B, C, B. One distance thus moves both sides outwards,
  // and the joins at A and C, where it turns back, shape the ends.
  for (std::size_t i = thereAndBack.size() - 1; i > 1; --i)
    thereAndBack.push_back(thereAndBack[i - 1]);
  AddMoved(thereAndBack, join, distance, miterLimit);
}

bool Shape::Offset(const Shape& source, JoinKind join, double distance, double miterLimit) {
  // The result is built apart because the source may be this very shape.
  Shape outline;
  if (distance == 0) {
    outline = source;
    outline.KeepBackData(false);
    *this = std::move(outline);
    return true;
  }
  const bool valid = std::isfinite(distance) && source.m_prepared && source.m_edges.size() > 1;
  if (valid) {
    // Where contours meet in a point, growing moves edges into the outside wedges and shrinking
    // into the inside ones, so the edges joined there must border the same wedge.
    for (const std::vector<Point>& contour :
         source.FindContours(distance < 0 ? PartAt::Inside : PartAt::Outside))
      outline.AddMoved(Thinner::ThinContour(contour), join, distance, miterLimit);
  }
  *this = std::move(outline);
  return valid;
}
