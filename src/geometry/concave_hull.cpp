/*
 * Takes the convex hull of the points and digs into it, replacing a long edge by two that go by
 * way of a point inside. Points are known by their places in the sorted list, so sorting and
 * dropping duplicates must come first. Digger keeps the ring as a successor for each point, and
 * its grid serves both to look for points near an edge and to find the edges that a new one might
 * cross. A queue of edges drives the digging until it is empty.
 */
#include "geometry/concave_hull.h"

#include <deque>
#include <tuple>

#include "geometry/lines.h"
#include "geometry/plane.h"
#include "geometry/polygons.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

/// The numbers of the corners, for points that are sorted; the inside is on the positive side.
std::vector<size_t> ConvexHullOfSorted(const std::vector<Point>& points) {
  std::vector<size_t> hull;
  // One chain goes from the first point to the last and the other comes back; `start` keeps the
  // second from removing corners of the first.
  for (const bool backwards : {false, true}) {
    const size_t start = hull.size();
    for (size_t step = 0; step < points.size(); ++step) {
      const size_t i = backwards ? points.size() - 1 - step : step;
      // Equality drops points on a straight side too; they can still be dug to later.
      while (hull.size() >= start + 2 && Cross(points[hull.back()] - points[hull[hull.size() - 2]],
                                               points[i] - points[hull.back()]) <= 0)
        hull.pop_back();
      hull.push_back(i);
    }
    hull.pop_back();
  }
  return hull;
}

/// A hull as a ring of numbered points, with a grid of the points and of the edges.
class Digger {
 public:
  Digger(const std::vector<Point>& points, const std::vector<size_t>& hull)
      : m_points(points), m_box(polygons::GetBounds({points})), m_next(points.size(), kInside) {
    const double count = double(points.size());
    // Evenly spread points come to about four in a cell: 100 of them in a box of 10 by 10 get
    // cells of 2. The second term limits the cells along a thin box, and keeps the size above zero
    // when the box has no area.
    m_cell = std::max(2 * std::sqrt(m_box.Width() * m_box.Height() / count),
                      std::max(m_box.Width(), m_box.Height()) / std::min(count, 1000.0));
    m_columns = size_t(m_box.Width() / m_cell) + 1;
    m_rows = size_t(m_box.Height() / m_cell) + 1;
    m_cells.resize(m_columns * m_rows);
    for (size_t i = 0; i < points.size(); ++i)
      VisitCells(points[i], points[i], 0, [i](Cell& cell) { cell.points.push_back(i); });
    for (size_t i = 0; i < hull.size(); ++i) Link(hull[i], hull[(i + 1) % hull.size()]);
  }

  std::vector<Point> Dig(const std::vector<size_t>& hull, double concavity) {
    // Each edge waits under its start, and m_next gives its end when its turn comes. A split moves
    // a point onto the ring for good, so this ends.
    for (std::deque<size_t> waiting(hull.begin(), hull.end()); !waiting.empty();
         waiting.pop_front()) {
      const size_t from = waiting.front(), to = m_next[from];
      if (!(GetPointDistance(m_points[from], m_points[to]) >= concavity)) continue;
      const size_t middle = FindMidPoint(from, to);
      if (middle == kInside) continue;
      Link(from, middle);
      Link(middle, to);
      waiting.insert(waiting.end(), {from, middle});
    }
    std::vector<Point> ring{m_points[hull[0]]};
    size_t at = hull[0];
    do ring.push_back(m_points[at = m_next[at]]);
    while (at != hull[0]);
    return ring;
  }

 private:
  static constexpr size_t kInside = SIZE_MAX;
  struct Cell {
    std::vector<size_t> points;
    std::vector<size_t> edges;  // by their starts; some have moved on since
  };

  /// The cells of the box around two points.
  template <class Visit>
  void VisitCells(Point a, Point b, double margin, Visit&& visit) {
    const auto getIndex = [&](double offset, size_t count) {
      return size_t(std::clamp(offset / m_cell, 0.0, double(count - 1)));
    };
    const size_t left = getIndex(std::min(a.x, b.x) - margin - m_box.left, m_columns);
    const size_t right = getIndex(std::max(a.x, b.x) + margin - m_box.left, m_columns);
    const size_t bottom = getIndex(std::max(a.y, b.y) + margin - m_box.top, m_rows);
    for (size_t row = getIndex(std::min(a.y, b.y) - margin - m_box.top, m_rows); row <= bottom;
         ++row)
      for (size_t column = left; column <= right; ++column)
        visit(m_cells[row * m_columns + column]);
  }

  /// The cells along a line, some of them twice.
  template <class Visit>
  void VisitCellsAlong(Point a, Point b, Visit&& visit) {
    // A piece is no longer than a cell, so its box takes in few of them, where the box of a whole
    // diagonal would take in many.
    const double steps = std::ceil(GetPointDistance(a, b) / m_cell);
    for (double step = 0; step < steps; ++step)
      VisitCells(Interpolate(a, b, step / steps), Interpolate(a, b, (step + 1) / steps), 0, visit);
  }

  void Link(size_t from, size_t to) {
    m_next[from] = to;
    VisitCellsAlong(m_points[from], m_points[to], [from](Cell& cell) {
      if (cell.edges.empty() || cell.edges.back() != from) cell.edges.push_back(from);
    });
  }

  // The ends of edges are looked up as they are now, so entries left by replaced edges stand for
  // the new ones. Edges that begin or end at onHull are skipped, as they meet the line there
  // anyway.
  bool CrossesHull(size_t onHull, size_t inner) {
    bool crosses = false;
    VisitCellsAlong(m_points[onHull], m_points[inner], [&](const Cell& cell) {
      Point crossing;
      for (const size_t edge : cell.edges)
        crosses |= edge != onHull && m_next[edge] != onHull &&
                   IntersectSegments(crossing, m_points[onHull], m_points[inner], m_points[edge],
                                     m_points[m_next[edge]]) == SegmentMeeting::kCrossing;
    });
    return crosses;
  }

  /// The point that is seen at the flattest angles from both ends. No other lies in its triangle,
  /// so none is left outside.
  size_t FindMidPoint(size_t from, size_t to) {
    constexpr double kWidestSearch = 0.6;
    const Point a = m_points[from], b = m_points[to], along = Unit(b - a);
    for (double margin = 0;; margin = margin * 2 + m_cell) {
      std::tuple<double, double, size_t> best{0, 0, kInside};
      VisitCells(a, b, margin, [&](const Cell& cell) {
        for (const size_t i : cell.points) {
          const Point p = m_points[i];
          if (m_next[i] != kInside || Dot(p - a, along) <= 0 || Dot(b - p, along) <= 0 ||
              Cross(b - a, p - a) < -1e-9)
            continue;
          // Cosines, so the flatter angle has the larger. From (0, 0) to (10, 0), the point (2, 1)
          // has 0.89 and 0.99 and beats (5, 5) with 0.71 twice, as the smaller of the two counts
          // first.
          const double atA = Dot(Unit(p - a), along), atB = Dot(Unit(b - p), along);
          best = std::max(best, {std::min(atA, atB), atA + atB, i});
        }
      });
      // The cells visited form a rectangle around both ends and the point found, so their whole
      // triangle has been searched. If the way to the point is blocked, the edge stays as it is.
      if (const size_t found = std::get<2>(best); found != kInside)
        return CrossesHull(from, found) || CrossesHull(to, found) ? kInside : found;
      if (std::abs(b.x - a.x) + 2 * margin >= m_box.Width() * kWidestSearch &&
          std::abs(b.y - a.y) + 2 * margin >= m_box.Height() * kWidestSearch)
        return kInside;
    }
  }

  const std::vector<Point>& m_points;
  Rect m_box;
  std::vector<size_t> m_next;
  double m_cell;
  size_t m_columns, m_rows;
  std::vector<Cell> m_cells;
};

}  // namespace

std::vector<Point> ComputeConcaveHull(std::vector<Point> points, double concavity) {
  // NaN would break the ordering that the sort needs.
  std::erase_if(points, [](Point p) { return !std::isfinite(p.x) || !std::isfinite(p.y); });
  std::ranges::sort(points, {}, [](Point p) { return std::pair(p.x, p.y); });
  points.erase(std::unique(points.begin(), points.end()), points.end());
  if (points.size() < 2) return points;
  const std::vector<size_t> hull = ConvexHullOfSorted(points);
  // Fewer than three corners mean that all points are on one line. Those between the ends would
  // count as inside for both edges, so nothing is dug and the ring runs there and back.
  return Digger(points, hull).Dig(hull, hull.size() < 3 ? HUGE_VAL : concavity);
}
