/*
 * Cleans, combines and offsets polygons with Clipper, and answers questions about an area. Clipper
 * works on integers, so ToGrid rounds the points to hundredths, the library runs on those paths,
 * and FromGrid takes them back. Clip has ChargeSweep estimate the work before the library starts.
 * A PolygonRegion files the edges of an area by horizontal rows, so that its queries look only at
 * the rows they need; inside is where an odd number of crossings lies to one side.
 */
#include "geometry/polygons.h"

#include <algorithm>
#include <cmath>
#include <random>

#include <clipper.hpp>

#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using Point = JOV_Point<double>;

namespace {

using namespace ClipperLib;

constexpr double kScale = 100;
/// In steps of the grid, like the next.
constexpr double kArcTolerance = 0.25;
// Slightly more than the diagonal between two neighbouring places of the grid, which is about
// 1.4142.
constexpr double kCleaningDistance = 1.415;

/// Polygons with points out of reach are left out.
Paths ToGrid(const Polygons& polygons) {
  // NaN fails these comparisons too. One such point drops its whole polygon, as the rest would
  // have another shape.
  const auto isUsable = [](Point p) {
    return std::abs(p.x) <= 2 * kFarthest && std::abs(p.y) <= 2 * kFarthest;
  };
  Paths paths;
  paths.reserve(polygons.size());
  for (const Polygon& polygon : polygons) {
    if (!std::ranges::all_of(polygon, isUsable)) continue;
    Path& path = paths.emplace_back();
    path.reserve(polygon.size());
    for (const Point p : polygon)
      path.emplace_back(std::llround(p.x * kScale), std::llround(p.y * kScale));
  }
  return paths;
}

Polygons FromGrid(const Paths& paths) {
  Polygons polygons;
  polygons.reserve(paths.size());
  for (const Path& path : paths) {
    if (path.size() < 3) continue;
    Polygon& polygon = polygons.emplace_back();
    polygon.reserve(path.size());
    for (const IntPoint& p : path) polygon.emplace_back(double(p.X) / kScale, double(p.Y) / kScale);
  }
  return polygons;
}

// Each argument is the first of two consecutive points. Both products have to be negative, so
// edges that merely touch or share a point don't count.
bool AreCrossing(const IntPoint* a, const IntPoint* b) {
  const auto getSide = [](const IntPoint* edge, const IntPoint& point) {
    return double(edge[1].X - edge[0].X) * double(point.Y - edge[0].Y) -
           double(edge[1].Y - edge[0].Y) * double(point.X - edge[0].X);
  };
  return getSide(a, b[0]) * getSide(a, b[1]) < 0 && getSide(b, a[0]) * getSide(b, a[1]) < 0;
}

/// The library can't be stopped, so its work is charged beforehand, as a sample of pairs of edges
/// lets it be expected: it passes an edge at the height of every point beside it, and takes long
/// over each crossing.
void ChargeSweep(const Paths& subject, const Paths& clip) {
  constexpr size_t kFewEdges = 200;
  // A tangle that is to be cleaned takes much longer than two areas that cross as often.
  const uint64_t ofACrossing = clip.empty() ? 160 : 32;
  // The second point follows the first in its path, which is why the edge that closes a path isn't
  // listed.
  std::vector<const IntPoint*> edges;  // their first points
  for (const Paths* paths : {&subject, &clip})
    for (const Path& path : *paths)
      for (size_t i = 1; i < path.size(); ++i) edges.push_back(&path[i - 1]);
  uint64_t steps = 0;
  // Seeded alike each time, so the same polygons are charged the same.
  std::minstd_rand random;
  // Each edge meets one random other, and the total is scaled up to all pairs at the end: of 1000
  // edges, 100 hits make 100 * 1000 = 100,000 steps. A crossing counts half, since its pair can be
  // drawn from either edge.
  for (size_t i = 0; edges.size() > kFewEdges && i < edges.size(); ++i) {
    const IntPoint *edge = edges[i], *other = edges[random() % edges.size()];
    steps += (edge[0].Y < other->Y) != (edge[1].Y < other->Y);
    steps += AreCrossing(edge, other) ? ofACrossing / 2 : 0;
  }
  limits::Check(steps * edges.size());
}

Polygons Clip(const Polygons& subject, const Polygons& clip, ClipType type, PolyFillType rule) {
  const Paths subjectPaths = ToGrid(subject), clipPaths = ToGrid(clip);
  ChargeSweep(subjectPaths, clipPaths);
  Clipper clipper;
  clipper.AddPaths(subjectPaths, ptSubject, true);
  clipper.AddPaths(clipPaths, ptClip, true);
  Paths result;
  clipper.Execute(type, result, rule, rule);
  return FromGrid(result);
}

Paths OffsetOnce(Paths paths, double distance, const polygons::OffsetStyle& style) {
  // Indexed by the numbers of Join and End, so the order here has to match theirs.
  constexpr JoinType kJoins[] = {jtSquare, jtRound, jtMiter};
  constexpr EndType kEnds[] = {etClosedPolygon, etClosedLine, etOpenButt, etOpenRound,
                               etOpenSquare};
  if (style.end == polygons::End::kArea) CleanPolygons(paths, kCleaningDistance);
  ClipperOffset offsetter(style.miterLimit, kArcTolerance);
  offsetter.AddPaths(paths, kJoins[std::min(unsigned(style.join), 2u)], kEnds[int(style.end)]);
  Paths result;
  offsetter.Execute(result, distance * kScale);
  return result;
}

}  // namespace

Polygons polygons::Clean(const Polygons& outlines, bool bOddEven) {
  return Clip(outlines, {}, ctUnion, bOddEven ? pftEvenOdd : pftNonZero);
}

Polygons polygons::Combine(const Polygons& first, const Polygons& second, Operation operation) {
  constexpr ClipType kTypes[] = {ctUnion, ctIntersection, ctDifference, ctXor};
  const ClipType type = kTypes[int(operation)];
  if (type == ctUnion || type == ctXor) return Clip(first, second, type, pftNonZero);
  // What lies beside the first changes nothing.
  const JOV_Rect<double> box = GetBounds(first);
  Polygons near;
  std::ranges::copy_if(second, std::back_inserter(near), [&box](const Polygon& polygon) {
    return box.Touches(GetBounds({polygon}));
  });
  return Clip(first, near, type, pftNonZero);
}

Polygons polygons::DropStrays(const Polygons& area) {
  Paths paths = ToGrid(area);
  // One step of the grid, or 0.01 in the units of the polygons. What is left with fewer than three
  // points goes in FromGrid.
  CleanPolygons(paths, 1);
  return FromGrid(paths);
}

Polygons polygons::Offset(const Polygons& polygons, double distance, const OffsetStyle& style) {
  // Negated so that NaN is turned away too.
  if (!(std::abs(distance) <= kFarthest)) return {};
  Paths paths = ToGrid(polygons);
  // In one wide step every edge crosses all others in its reach. Round offsets add up, and each
  // smooths away what would be slow in the next.
  if (style.join == Join::kRound && style.end == End::kArea)
    for (double step = std::copysign(8, distance); std::abs(distance) > 2 * std::abs(step);
         step *= 4) {
      // A distance of 100 goes in steps of 8 and 32 and a last one of 60, which isn't more than
      // twice the next step of 128. Negative distances are divided in the same way.
      paths = OffsetOnce(std::move(paths), step, style);
      distance -= step;
    }
  return FromGrid(OffsetOnce(std::move(paths), distance, style));
}

double polygons::GetArea(const Polygons& area) {
  double twice = 0;
  // Adds up triangles from the first point, signed by their direction, so holes that run against
  // their outline are subtracted. The square (0, 0), (2, 0), (2, 2), (0, 2) gives 4 + 4, halved to
  // 4.
  for (const Polygon& polygon : area)
    for (size_t i = 2; i < polygon.size(); ++i)
      twice += Cross(polygon[i - 1] - polygon[0], polygon[i] - polygon[0]);
  return twice / 2;
}

JOV_Rect<double> polygons::GetBounds(const Polygons& polygons) {
  JOV_Rect<double> box{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
  for (const Polygon& polygon : polygons)
    for (const Point p : polygon) box = Enclose(box, p);
  return box.left <= box.right ? box : JOV_Rect<double>{};
}

void polygons::Transform(Polygons& polygons, const Matrix3x3& matrix) {
  for (Polygon& polygon : polygons)
    for (Point& point : polygon) point = matrix.Map(point);
}

void polygons::Append(Polygons& target, Polygons more) {
  std::ranges::move(more, std::back_inserter(target));
}

PolygonRegion::PolygonRegion(const Polygons& area) : m_bounds(polygons::GetBounds(area)) {
  std::vector<Edge> edges;
  // For a square with sides of 10 this becomes 20, and its 4 edges make 1 + 4 * 10 / 20 = 3 rows.
  // Edges without any height leave one row.
  double heights = 0;
  for (const Polygon& polygon : area)
    for (size_t i = 0; i < polygon.size(); ++i) {
      const Point a = polygon[i], b = polygon[(i + 1) % polygon.size()];
      edges.push_back({a, b});
      heights += std::abs(b.y - a.y);
    }
  // A row is as high as the average edge, which so is listed twice or three times.
  m_rows.resize(1 + (heights > 0 ? size_t(double(edges.size()) * m_bounds.Height() / heights) : 0));
  for (const Edge& edge : edges) {
    const auto [upper, lower] = std::minmax(edge.start.y, edge.end.y);
    for (size_t row = GetRow(upper); row <= GetRow(lower); ++row) m_rows[row].push_back(edge);
  }
}

size_t PolygonRegion::GetRow(double y) const {
  const double row = (y - m_bounds.top) / m_bounds.Height() * double(m_rows.size());
  // Heights above the area, and the NaN of an area without height, go to row 0; those below it go
  // to the last row.
  return row > 0 ? size_t(std::min(row, double(m_rows.size() - 1))) : 0;
}

// One row is enough, as it lists the edges that pass this height, each once. Horizontal edges have
// both ends on one side and are skipped, which spares a division by 0. The result is unsorted.
std::vector<double> PolygonRegion::GetCrossings(double y) const {
  std::vector<double> crossings;
  // An edge has its upper end and not its lower one, so a node that is grazed counts twice or
  // never.
  for (const auto& [start, end] : m_rows[GetRow(y)])
    if ((start.y <= y) != (end.y <= y))
      crossings.push_back(std::lerp(start.x, end.x, (y - start.y) / (end.y - start.y)));
  return crossings;
}

bool PolygonRegion::Contains(Point point) const {
  return std::ranges::count_if(GetCrossings(point.y), [&](double x) { return x > point.x; }) % 2;
}

std::vector<std::pair<double, double>> PolygonRegion::GetSpans(double y) const {
  std::vector<double> crossings = GetCrossings(y);
  std::ranges::sort(crossings);
  std::vector<std::pair<double, double>> spans;
  // Crossings pair up into stretches inside the area. A gap narrower than kSamePoint joins two of
  // them, which is tested first so that a sliver beside a span extends it rather than getting
  // lost.
  for (size_t i = 1; i < crossings.size(); i += 2) {
    if (!spans.empty() && crossings[i - 1] - spans.back().second < kSamePoint)
      spans.back().second = crossings[i];
    else if (crossings[i] - crossings[i - 1] >= kSamePoint)
      spans.emplace_back(crossings[i - 1], crossings[i]);
  }
  return spans;
}

std::vector<PolygonRegion::Edge> PolygonRegion::GetEdgesNear(const JOV_Rect<double>& box) const {
  std::vector<Edge> near;
  if (!box.Touches(m_bounds)) return near;
  const size_t first = GetRow(box.top), last = GetRow(box.bottom);
  for (size_t row = first; row <= last; ++row)
    for (const Edge& edge : m_rows[row]) {
      const JOV_Rect<double> around = BoxBetween(edge.start, edge.end);
      // An edge can be listed in several rows and is reported only in the first that this walk
      // reaches: one in rows 2 to 6 comes up at row 4 when the box covers 4 and 5. Only boxes are
      // compared, so a slanting edge may still miss the box.
      if (around.Touches(box) && std::max(GetRow(around.top), first) == row) near.push_back(edge);
    }
  return near;
}
