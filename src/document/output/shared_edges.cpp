/*
 * Decides which object cuts each stretch along the edge of a clip or tile. The constructors put
 * the objects in order of precedence and pass them to Add one by one. Add compares each with the
 * edges noted for those before it, notes the stretches that are left to it, and stores its
 * remaining paths if it lost something. The order of these calls thus decides who keeps an edge,
 * and VisitPaths only reads the result.
 */
#include "document/output/shared_edges.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "document/output/cut_job_objects.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

/// Two outlines that were fitted to one edge lie no farther apart.
constexpr double kSameEdge = 2.5 * kRefitTolerance;

// Grown, so that two edges side by side within the tolerance still touch.
Rect GetBoxNear(Point a, Point b) { return Grown(BoxBetween(a, b), kSameEdge); }

double GetLength(const Polygon& line) {
  double length = 0;
  for (size_t i = 1; i < line.size(); ++i) length += GetPointDistance(line[i - 1], line[i]);
  return length;
}

/// From where to where, between 0 and 1, the edge from c to d runs along the one from a to b.
std::optional<std::pair<double, double>> GetOverlap(Point a, Point b, Point c, Point d) {
  // The sine of the angle between them, so about 17 degrees. The direction doesn't matter, as
  // neighbours may run opposite ways.
  constexpr double kMostSlope = 0.3;
  const Point along = Unit(d - c), way = b - a;
  if (std::abs(Cross(Unit(way), along)) > kMostSlope) return std::nullopt;
  // Needs a and b to differ, or it would divide by zero. For a = (0, 0), b = (10, 0), c = (4, 0)
  // and d = (14, 0) it gives 0.4 and, clamped from 1.4, 1.
  const auto project = [&](Point p) { return std::clamp(Dot(p - a, way) / Dot(way, way), 0., 1.); };
  const double from = std::min(project(c), project(d)), to = std::max(project(c), project(d));
  const auto isNear = [&](double t) { return std::abs(Cross(along, a + way * t - c)) < kSameEdge; };
  // Both projections fall on the same end when the edge lies wholly before or beyond this one.
  // Being near at one end only isn't enough, as lines that cross are.
  if (from == to || !isNear(from) || !isNear(to)) return std::nullopt;
  return std::pair(from, to);
}

}  // namespace

SharedEdges::SharedEdges(const JOV_VektCutJobObjects& output, std::vector<Member> members,
                         const std::optional<Rect>& tile) {
  // Front to back, which the stable sort keeps among objects of one size. The rounding makes 99.8
  // and 100.2 equal, so that of these the one in front comes first.
  std::ranges::reverse(members);
  std::ranges::stable_sort(members, std::greater(), [](const Member& member) {
    const Rect box = member.pObject->GetOutputBounds();
    return std::round(box.Width() + box.Height());
  });
  const ClipArea sheet = tile ? ClipArea().Within(*tile) : ClipArea();
  for (const auto& [object, source] : members) {
    const ClipArea* clip = output.GetClipAtEdge(source);
    // An object in no clip only has the tile's edge, if there is a tile. One in a clip has the
    // clip's, narrowed to the tile.
    Add(*object, !clip ? sheet : tile ? clip->Within(*tile) : *clip);
  }
}

SharedEdges::SharedEdges(const std::vector<const JOV_VektObject*>& objects, const ClipArea& area) {
  for (const JOV_VektObject* object : objects | std::views::reverse) Add(*object, area);
}

bool SharedEdges::IsNearEdge(const Rect& box, const ClipArea& area) {
  return area.Judge(Grown(box, kSameEdge)) == ClipArea::kAtTheEdge;
}

Polygons SharedEdges::Subtract(const Polygon& line, const std::vector<Edge>& cut,
                               const ClipArea& area, std::vector<Edge>& noted) {
  Polygons rest;
  for (size_t i = 1; i < line.size(); ++i) {
    const Point a = line[i - 1], b = line[i];
    if (a == b) continue;
    const Rect box = GetBoxNear(a, b);
    const bool isAtEdge = area.Judge(box) == ClipArea::kAtTheEdge;
    // The empty range at 1 closes the list, so that the loop also gives out what follows the last
    // overlap. With 0.2 to 0.5 and 0.4 to 0.7 covered, 0 to 0.2 and 0.7 to 1 remain.
    std::vector<std::pair<double, double>> covered{{1, 1}};
    if (isAtEdge)
      for (const auto& [c, d] : cut)
        if (box.Touches(GetBoxNear(c, d)))
          if (const auto overlap = GetOverlap(a, b, c, d)) covered.push_back(*overlap);
    std::ranges::sort(covered);
    double at = 0;
    for (const auto& [from, to] : covered) {
      if (from > at) {
        const Point start = Interpolate(a, b, at), end = Interpolate(a, b, from);
        // A stretch that begins where the last one ended goes on with it, so a line is only split
        // where something was taken out.
        if (rest.empty() || !IsNear(rest.back().back(), start, kPolygonTolerance))
          rest.push_back({start});
        rest.back().push_back(end);
        if (isAtEdge) noted.push_back({start, end});
      }
      // A range may end inside an earlier, longer one, so this must not go back.
      at = std::max(at, to);
    }
  }
  // On a closed outline the first and the last piece may meet at its starting point, which is no
  // real gap: they become one.
  if (rest.size() > 1 && IsNear(rest.back().back(), rest[0][0], kPolygonTolerance)) {
    rest.back().insert(rest.back().end(), rest[0].begin() + 1, rest[0].end());
    rest.erase(rest.begin());
  }
  std::erase_if(rest, [](const Polygon& piece) { return GetLength(piece) < kSameEdge; });
  return rest;
}

void SharedEdges::Add(const JOV_VektObject& object, const ClipArea& area) {
  // What stays clear of the edge shares nothing and needn't be known to later objects.
  if (!IsNearEdge(object.GetOutputBounds(), area)) return;
  // A pen doesn't do the work of a blade, nor a fold that of a cut.
  Taken own{Grown(object.GetOutputBounds(), kSameEdge), object.GetAppearance().GetLineType().work};
  std::vector<Edge> cut;
  for (const Taken& other : m_vTaken)
    if (other.work == own.work && other.box.Touches(own.box))
      for (const Edge& edge : other.edges)
        if (own.box.Touches(GetBoxNear(edge.from, edge.to))) cut.push_back(edge);

  JOV_VektPathList rest;
  bool isShared = false;
  object.VisitOutputPaths([&](const JOV_VektPath& path) {
    if (path.IsPierce() || !IsNearEdge(path.GetCurveBounds(), area)) return AddCopy(rest, path);
    const Polygon line = PathToPolyline(path);
    const Polygons pieces = Subtract(line, cut, area, own.edges);
    // What was covered is measured as the length that the pieces no longer have.
    double lost = GetLength(line);
    for (const Polygon& piece : pieces) lost -= GetLength(piece);
    // An outline that only touches another stays closed.
    if (lost < 4 * kSameEdge) return AddCopy(rest, path);
    isShared = true;
    for (const Polygon& piece : pieces) AddPolygon(rest, piece, false, kRefitTolerance);
  });
  // Noted even if this object lost nothing, or those after it would cut the same edge again.
  if (!own.edges.empty()) m_vTaken.push_back(std::move(own));
  if (!isShared) return;
  // An object without an entry is visited with all its output paths; one with an empty entry has
  // nothing left to cut. The key is its address, so it has to stay where it is while this is in
  // use.
  std::vector<JOV_VektPath>& paths = m_mapRests[&object];
  for (const auto& path : rest.GetPaths()) paths.push_back(*path);
}
