#include "effects/nest/no_fit.h"

#include <algorithm>

#include "document/attachments/settings.h"
#include "document/objects/shown_name.h"
#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"
#include "effects/nest/orbit.h"
#include "geometry/concave_hull.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// What flattening and the polygons' grid may take off an outline.
constexpr double kSafety = 0.04;

Polygon GetHull(Polygon points, double concavity) {
  Polygon hull = ComputeConcaveHull(std::move(points), concavity);
  if (hull.size() > 1) hull.pop_back();
  if (polygons::GetArea({hull}) < 0) std::ranges::reverse(hull);
  return hull;
}

Polygon GetLargest(const Polygons& area) {
  if (area.empty()) return {};
  return *std::ranges::max_element(area, {},
                                   [](const Polygon& p) { return polygons::GetArea({p}); });
}

/// Takes bays as wide as the concavity out of a hull around lines, which goes only half way into
/// deep ones. Several outlines and loose lines keep their hull: what lies between them is theirs.
Polygon DigBays(const Polygon& hull, const Polygons& lines, const Polygons& strokes,
                double concavity) {
  const auto isOneOutline = [](const Polygons& area) {
    return std::ranges::count_if(
               area, [](const Polygon& ring) { return polygons::GetArea({ring}) > 0; }) == 1;
  };
  Polygons area;
  for (const Polygon& line : lines) polygons::Append(area, polygons::Clean({line}));
  if (area.empty()) return hull;
  area = polygons::Combine(area, strokes, polygons::Operation::kUnion);
  if (!isOneOutline(area)) return hull;
  // Blunt on the way out, or the gaps between a sun's rays would stay open.
  Polygons filled = polygons::Offset(area, concavity / 2, {polygons::Join::kSquare});
  filled = polygons::Offset(filled, -concavity / 2, {polygons::Join::kMiter});
  // On their way out and back, corners may lose some of what is theirs.
  filled = polygons::Combine(area, filled, polygons::Operation::kUnion);
  const Polygons dug = polygons::Combine({hull}, filled, polygons::Operation::kIntersection);
  return isOneOutline(dug) ? GetLargest(dug) : hull;
}

/// Adds those of the points after `from` and up to `to` that matter, and answers how far the others
/// stick out. Dents up to the given depth are filled: that takes little room and saves much time.
double Thin(const Polygon& ring, size_t from, size_t to, double tolerance, double dent,
            Polygon& kept) {
  const Point start = ring[from], end = ring[to % ring.size()];
  std::pair<double, size_t> farthest;
  double lost = 0;
  for (size_t i = from + 1; i < to; ++i) {
    const double distance = GetPointSegmentDistance(ring[i], start, end);
    const bool isDent = Cross(end - start, ring[i] - start) > 0;
    farthest = std::max(farthest, {distance / (isDent ? dent : tolerance), i});
    if (!isDent) lost = std::max(lost, distance);
  }
  if (farthest.first <= 1) {
    kept.push_back(end);
    return lost;
  }
  const double before = Thin(ring, from, farthest.second, tolerance, dent, kept);
  return std::max(before, Thin(ring, farthest.second, to, tolerance, dent, kept));
}

double GetTurn(const Polygon& ring, size_t at) {
  const size_t count = ring.size();
  return Cross(ring[at] - ring[(at + count - 1) % count], ring[(at + 1) % count] - ring[at]);
}

/// The line between two corners runs inside.
bool IsDiagonal(const Polygon& ring, size_t from, size_t to) {
  const size_t count = ring.size();
  const Point a = ring[from], way = ring[to] - a;
  const bool afterNext = Cross(ring[(from + 1) % count] - a, way) > 0;
  const bool beforePrevious = Cross(way, ring[(from + count - 1) % count] - a) > 0;
  if (!afterNext && !beforePrevious) return false;  // it starts at a dent
  for (size_t i = 0; i < count; ++i) {
    const size_t next = (i + 1) % count;
    if (i == from || i == to || next == from || next == to) continue;
    const Point edge = ring[next] - ring[i];
    if (Cross(way, ring[i] - a) * Cross(way, ring[next] - a) <= 0 &&
        Cross(edge, a - ring[i]) * Cross(edge, ring[to] - ring[i]) <= 0)
      return false;
  }
  return true;
}

/// Cuts from each dent, best to where that leaves no dent there or takes another one away too.
void AddConvexPieces(const Polygon& ring, Polygons& pieces) {
  const size_t count = ring.size();
  size_t dent = 0;
  while (dent < count && GetTurn(ring, dent) >= 0) ++dent;
  std::optional<std::tuple<int, double, size_t>> best;
  for (size_t step = 2; dent < count && step + 1 < count; ++step) {
    const size_t to = (dent + step) % count;
    if (!IsDiagonal(ring, dent, to)) continue;
    const Point way = ring[to] - ring[dent];
    const bool ends = Cross(ring[(dent + 1) % count] - ring[dent], way) >= 0 &&
                      Cross(way, ring[(dent + count - 1) % count] - ring[dent]) >= 0;
    const std::tuple cut(-2 * ends - (GetTurn(ring, to) < 0), Length(way), step);
    if (!best || cut < *best) best = cut;
  }
  if (!best) return pieces.push_back(GetHull(ring, HUGE_VAL));
  Polygon turned = ring;
  std::ranges::rotate(turned, turned.begin() + long(dent));
  turned.push_back(turned.front());
  const auto cut = turned.begin() + long(std::get<2>(*best));
  AddConvexPieces({turned.begin(), cut + 1}, pieces);
  AddConvexPieces({cut, turned.end()}, pieces);
}

/// Those of a clean area, which is cut through the middle of each hole.
void AddConvexPieces(const Polygons& area, Polygons& pieces) {
  const auto hole =
      std::ranges::find_if(area, [](const Polygon& ring) { return polygons::GetArea({ring}) < 0; });
  if (hole == area.end()) {
    for (const Polygon& ring : area) AddConvexPieces(ring, pieces);
    return;
  }
  JOV_Rect<double> left = polygons::GetBounds(area), right = left;
  left.right = right.left = polygons::GetBounds({*hole}).Center().x;
  for (const JOV_Rect<double>& half : {left, right})
    AddConvexPieces(
        polygons::Combine(area, {RectToPolygon(half)}, polygons::Operation::kIntersection), pieces);
}

/// In a whole turn that starts along the x axis.
bool ComesFirst(Point a, Point b) {
  const auto isInSecondHalf = [](Point way) { return way.y < 0 || (way.y == 0 && way.x < 0); };
  return isInSecondHalf(a) != isInSecondHalf(b) ? isInSecondHalf(b) : Cross(a, b) >= 0;
}

/// Of a convex polygon and another one's mirror image through the origin: their edges in the order
/// of their directions.
Polygon GetConvexDifference(const Polygon& a, const Polygon& b) {
  const auto getHeight = [](Point p) { return std::pair(p.y, p.x); };
  const size_t firstA = size_t(std::ranges::min_element(a, {}, getHeight) - a.begin());
  const size_t firstB = size_t(std::ranges::max_element(b, {}, getHeight) - b.begin());
  const auto getA = [&](size_t i) { return a[(firstA + i) % a.size()]; };
  const auto getB = [&](size_t i) { return b[(firstB + i) % b.size()]; };
  Polygon sum;
  for (size_t i = 0, j = 0; i < a.size() || j < b.size();) {
    sum.push_back(getA(i) - getB(j));
    const bool takesA =
        j == b.size() || (i < a.size() && ComesFirst(getA(i + 1) - getA(i), getB(j) - getB(j + 1)));
    ++(takesA ? i : j);
  }
  return sum;
}

bool IsConvex(const Polygon& ring) {
  bool turnsLeft = false, turnsRight = false;
  for (size_t i = 0; i < ring.size(); ++i) {
    turnsLeft |= GetTurn(ring, i) < 0;
    turnsRight |= GetTurn(ring, i) > 0;
  }
  return turnsLeft != turnsRight;
}

Polygons RectangleNfp(const JOV_Rect<double>& sheet, const JOV_Rect<double>& part) {
  if (part.Width() > sheet.Width() || part.Height() > sheet.Height()) return {};
  return {RectToPolygon({sheet.left - part.left, sheet.top - part.top, sheet.right - part.right,
                         sheet.bottom - part.bottom})};
}

}  // namespace

std::optional<NestOutline> BuildPartShape(const JOV_VektObject& object, double concavity,
                                          double growth) {
  const bool isConcave = std::isfinite(concavity);
  Polygon points;
  Polygons lines;
  JOV_Rect<double> bounds;
  double stones = 0;
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(object, kCollectVisible | kWithPictures | kWithCutFrames)) {
    // Turned, the object has them elsewhere along its outline.
    if (const auto* settings = leaf->HasAttachments() ? leaf->GetRhinestoneSettings() : nullptr)
      stones = std::max(stones, settings->fStoneSize / 2 / 25.4 * kDocumentUnitsPerInch);
    for (const JOV_VektPath* path : GetOperandPaths(*leaf, false)) {
      lines.push_back(PathToPolyline(*path));
      bounds = Unite(bounds, path->GetCurveBounds());
      std::ranges::copy(isConcave ? path->BuildFlattenedNodes(5, true) : lines.back(),
                        std::back_inserter(points));
    }
  }
  if (points.empty()) return std::nullopt;

  Polygon hull = GetHull(std::move(points), concavity);
  if (isConcave || hull.size() < 3) {
    // The hull went around some of the points only, or has no area.
    const Polygons strokes =
        polygons::Offset(lines, kSafety, {polygons::Join::kSquare, 2, polygons::End::kSquare});
    hull = GetLargest(polygons::Combine(strokes, {hull}, polygons::Operation::kUnion));
    if (hull.empty()) return std::nullopt;
    if (isConcave) hull = DigBays(hull, lines, strokes, concavity);
  }

  const Polygon seen = hull;
  const JOV_Rect<double> box = polygons::GetBounds({hull});
  const double tolerance = std::clamp((box.Width() + box.Height()) / 300, 0.1, 2.0);
  std::ranges::rotate(hull,
                      std::ranges::min_element(hull, {}, [](Point p) { return p.x + p.y / 1e3; }));
  Polygon thinned;
  constexpr double kFlat = 0.2;  // of a bay's least width, where nothing would go into it
  const double lost = Thin(hull, 0, hull.size(), tolerance, concavity * kFlat, thinned);
  const double distance = growth + stones + lost + kSafety;
  const bool isLine = polygons::GetArea({thinned}) < 1;
  NestOutline part{GetLargest(polygons::Offset(
      {thinned}, distance,
      {polygons::Join::kMiter, 2, isLine ? polygons::End::kSquare : polygons::End::kArea}))};
  if (part.outline.empty()) return std::nullopt;
  // Of what goes into a sheet without rest, not one would if each took a hair more than its box.
  const Polygons within =
      polygons::Combine({part.outline}, {RectToPolygon(Grown(bounds, growth + stones))},
                        polygons::Operation::kIntersection);
  if (within.size() == 1) part.outline = within[0];
  if (!isConcave) part.outline = GetHull(std::move(part.outline), HUGE_VAL);
  AddConvexPieces(part.outline, part.pieces);
  part.seen = seen;
  return part;
}

NestOutline BuildFrameShape(const JOV_VektObject& object, double growth, const Polygon& sheet,
                            const Polygon& parts) {
  constexpr double kTolerance = 1;
  Polygons closed, filled, lines;
  for (const JOV_VektObject* leaf : GetSeenLeaves(object, kCollectVisible | kWithCutFrames)) {
    const Polygons area = GetShownArea(*leaf);
    polygons::Append(closed, area);
    if (leaf->GetAppearance().fillType != FillType::kNone) polygons::Append(filled, area);
    for (const JOV_VektPath* path : GetOperandPaths(*leaf, false))
      lines.push_back(PathToPolyline(*path, kTolerance));
  }
  lines = polygons::Offset(lines, growth + kTolerance,
                           {polygons::Join::kMiter, 2, polygons::End::kSquare});
  closed = polygons::Clean(closed);
  const PolygonRegion region(closed);
  const auto holds = [&region](Point part) { return region.Contains(part); };
  // A smaller one is a part like the others, from which those that lie on it are to be taken.
  const bool isBackground = !IsWeeding(object) &&
                            polygons::GetArea(closed) > std::abs(polygons::GetArea({sheet})) / 2 &&
                            std::ranges::all_of(parts, holds);
  // Parts in the bay of a C don't lie on it, and there is no room for them in the C itself.
  if (std::ranges::none_of(parts, holds)) filled = closed;
  const Polygons area = polygons::Combine(
      isBackground ? polygons::Combine({sheet}, closed, polygons::Operation::kDifference) : filled,
      lines, polygons::Operation::kUnion);
  NestOutline frame;
  for (const Polygon& ring : area) std::ranges::copy(ring, std::back_inserter(frame.outline));
  AddConvexPieces(area, frame.pieces);
  return frame;
}

bool LooksTheSame(const Polygon& outline, int angle) {
  constexpr double kUnseen = 0.15, kStep = 5;
  const Matrix3x3 turn = GetTurnMatrix(angle);
  const auto getCorner = [&outline](size_t i) { return outline[i % outline.size()]; };
  const auto isOnOutline = [&](Point point) {
    for (size_t i = 0; i < outline.size(); ++i)
      if (GetPointSegmentDistance(point, getCorner(i), getCorner(i + 1)) < kUnseen) return true;
    return false;
  };
  // Corners aren't enough: those of a turned C lie on its arms.
  for (size_t i = 0; i < outline.size(); ++i) {
    const Point start = turn.Map(getCorner(i)), end = turn.Map(getCorner(i + 1));
    const double steps = std::ceil(GetPointDistance(start, end) / kStep);
    for (double step = 0; step < steps; ++step)
      if (!isOnOutline(Interpolate(start, end, step / steps))) return false;
  }
  return true;
}

Polygons MinkowskiNfp(const Polygons& fixedPieces, const Polygons& movingPieces) {
  Polygons area;
  for (const Polygon& fixed : fixedPieces) {
    Polygons sums;
    for (const Polygon& moving : movingPieces) sums.push_back(GetConvexDifference(fixed, moving));
    // In two steps, since each edge meets all others in one.
    polygons::Append(area, sums.size() > 1 ? polygons::Clean(sums) : std::move(sums));
  }
  return fixedPieces.size() > 1 ? polygons::Clean(area) : area;
}

bool IsRectangle(const Polygon& sheet) {
  const JOV_Rect<double> box = polygons::GetBounds({sheet});
  return std::abs(polygons::GetArea({sheet})) >= box.Width() * box.Height() * (1 - 1e-12);
}

Polygons InnerNfp(const Polygon& sheet, const NestOutline& part) {
  if (IsRectangle(sheet))
    return RectangleNfp(polygons::GetBounds({sheet}), polygons::GetBounds({part.outline}));
  // A sheet with dents may have room in several places, of which an orbit finds one.
  if (IsConvex(sheet))
    if (const Polygon orbit = OrbitNfp(sheet, part.outline, true); !orbit.empty())
      return polygons::Clean({orbit});
  Polygons edges, inside = polygons::Clean({sheet});
  for (size_t i = 0; i < sheet.size(); ++i)
    edges.push_back({sheet[i], sheet[(i + 1) % sheet.size()]});
  polygons::Transform(inside, Matrix3x3::Translation(-part.outline[0].x, -part.outline[0].y));
  return polygons::Combine(inside, MinkowskiNfp(edges, part.pieces),
                           polygons::Operation::kDifference);
}
