/*
 * Cuts paths at the edges that a Blade supplies and labels each piece with the side it lies on.
 * Split does the work: FindCuts turns the crossings of a segment into parameters, GetPart takes
 * the stretches between them, and neighbouring stretches on one side are gathered in one
 * PathPiece. The public functions build a blade for a line, a rectangle or a region, and the
 * clipping ones then keep the pieces of one side. Region blades refer to the caller's region and
 * mustn't outlive it. RunsBeside only measures and cuts nothing.
 */
#include "document/operations/split.h"

#include <functional>
#include <optional>

#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Edge = PolygonRegion::Edge;
using Side = PathPiece::Side;

/// What a path is cut at.
struct Blade {
  /// All edges that a segment in this box may cross.
  std::function<std::vector<Edge>(const JOV_Rect<double>& box)> getEdges;
  std::function<Side(Point)> getSide;
  Side edgeSide = PathPiece::kOnLine;  // what runs along an edge belongs to
  /// Where the side may change without a cut.
  std::function<bool(Point)> isBlunt = {};
  /// Runs so near to an edge that it counts as on it.
  std::function<bool(const OutlineSegment&)> isBeside = {};
};

// Expects a signed distance, positive on the right. Within kSamePoint of zero, the sign would be
// mere rounding.
Side GetSideOf(double distance) {
  if (std::abs(distance) <= kSamePoint) return PathPiece::kOnLine;
  return distance > 0 ? PathPiece::kRight : PathPiece::kLeft;
}

// A straight segment has its control points on its ends, so its curve doesn't move evenly with t:
// at 0.25 it has covered only 0.156 of the way. FindCuts gives plain fractions of the length for
// lines, so these must be interpolated.
Point GetPointAt(const OutlineSegment& segment, double t) {
  return segment.bStraight ? Interpolate(segment.curve.start, segment.curve.end, t)
                           : segment.curve.GetPointAtTFrom(t);
}

OutlineSegment GetOutline(const JOV_VektPath::Segment& segment) {
  const Point start = segment.start->Position(), end = segment.end->Position();
  if (segment.IsCurve()) return {segment.GetCurve()};
  return {{start, start, end, end}, true};
}

/// From 0 to 1, both included, without places that are one point.
std::vector<double> FindCuts(const OutlineSegment& segment, const std::vector<Edge>& edges) {
  const Point start = segment.curve.start, along = segment.curve.end - start;
  std::vector<double> found;
  for (const auto& [a, b] : edges) {
    if (!segment.bStraight) {
      for (const auto& place : segment.curve.IntersectLine(a, b)) found.push_back(place.t);
      continue;
    }
    // A cut too many does no harm; one missed at the end of an edge would.
    constexpr double kSlack = 1e-9;
    // For a line from (0, 0) to (10, 0) and an edge from (4, -2) to (4, 2), across is 40, t is 16
    // / 40 = 0.4 and onEdge is 20 / 40 = 0.5: they cross at (4, 0), in the middle of the edge.
    const double across = Cross(along, b - a);
    // Parallel to the edge, perhaps on it: there is no single crossing, and dividing would fail.
    // The edges next to it supply the cuts where such a run ends.
    if (across == 0) continue;
    const double t = Cross(a - start, b - a) / across, onEdge = Cross(a - start, along) / across;
    if (t > 0 && t < 1 && onEdge >= -kSlack && onEdge <= 1 + kSlack) found.push_back(t);
  }
  std::ranges::sort(found);
  // The place halfway is tested too, because a curve may loop back to where it was; its two ends
  // alone would make the loop look like a point.
  const auto isOnePoint = [&](double from, double to) {
    const Point first = GetPointAt(segment, from);
    return IsNear(first, GetPointAt(segment, to), kSamePoint) &&
           IsNear(first, GetPointAt(segment, (from + to) / 2), kSamePoint);
  };
  std::vector<double> cuts{0};
  for (const double t : found)
    if (!isOnePoint(cuts.back(), t) && !isOnePoint(t, 1)) cuts.push_back(t);
  // A segment that is one point as a whole yields just {0}, so that Split finds no stretch in it.
  // Otherwise there are at least two cuts, in rising order.
  if (cuts.size() > 1 || !isOnePoint(0, 1)) cuts.push_back(1);
  return cuts;
}

OutlineSegment GetPart(const OutlineSegment& segment, double from, double to) {
  if (!segment.bStraight) return {segment.curve.GetSegment(from, to)[1]};
  const Point start = GetPointAt(segment, from), end = GetPointAt(segment, to);
  return {{start, start, end, end}, true};
}

std::vector<PathPiece> Split(const JOV_VektPath& path, const Blade& blade) {
  std::vector<PathPiece> pieces;
  Side side = PathPiece::kOnLine;
  // A change of side at a blunt place doesn't end the piece.
  const auto isCut = [&](Side next, Point at) {
    return next != side && !(blade.isBlunt && blade.isBlunt(at));
  };
  path.VisitSegments([&](const JOV_VektPath::Segment& whole) {
    const OutlineSegment segment = GetOutline(whole);
    const std::vector<double> cuts = FindCuts(segment, blade.getEdges(whole.GetBox()));
    for (size_t i = 1; i < cuts.size(); ++i) {
      const OutlineSegment part = GetPart(segment, cuts[i - 1], cuts[i]);
      // One point of it may be where it grazes an edge.
      Side next = PathPiece::kOnLine;
      for (const double t : {0.5, 0.25, 0.75})
        if (next == PathPiece::kOnLine) next = blade.getSide(GetPointAt(part, t));
      // For a region the side is never kOnLine, so there only isBeside can lead to edgeSide.
      if (next == PathPiece::kOnLine || (blade.isBeside && blade.isBeside(part)))
        next = blade.edgeSide;
      if (pieces.empty() || isCut(next, part.curve.start)) pieces.push_back({{}, next});
      // Follows the line even where a blunt place kept it in the same piece, so the next crossing
      // is judged from the side it is on now. The piece keeps the side on which it began.
      side = next;
      AppendSegment(pieces.back().path, part);
    }
  });
  // The path closes without a cut at its start: side still holds that of the last stretch, which
  // is compared with the first piece's.
  const bool isRing = !pieces.empty() && path.IsClosed() &&
                      !isCut(pieces[0].side, pieces[0].path.GetNodes()[0].Position());
  if (pieces.size() == 1 && (isRing || !path.IsClosed())) {
    // Uncut, so the original is taken instead of the copy put together from stretches, which has
    // extra nodes at crossings that didn't count and isn't closed.
    pieces[0].path = path;
  } else if (isRing) {
    // The start of a closed path is no cut, so the first piece is the continuation of the last.
    // Pieces A, B, C become B and C with A added to it.
    ContinuePath(pieces.back().path, pieces[0].path);
    pieces.erase(pieces.begin());
  }
  return pieces;
}

Blade MakeLineBlade(Point a, Point b) {
  // Of unit length, so that the cross product below is a distance, which GetSideOf can compare
  // with kSamePoint.
  const Point along = Unit(b - a);
  return {[=](const JOV_Rect<double>& box) {
            // Stands for the endless line near this box. The foot is the point of the line nearest
            // to the box's centre, and the reach is longer than half the diagonal: for a box of 30
            // by 40 it is 71 against 25. The 1 keeps the edge from shrinking to a point when the
            // box has no size.
            const Point foot = a + along * Dot(box.Center() - a, along);
            const Point reach = along * (box.Width() + box.Height() + 1);
            return std::vector<Edge>{{foot - reach, foot + reach}};
          },
          [=](Point point) { return GetSideOf(Cross(along, point - a)); }};
}

Blade MakeRegionBlade(const PolygonRegion& region) {
  // Inside is right and outside is left, whichever way the region's edges run.
  return {[&](const JOV_Rect<double>& box) { return region.GetEdgesNear(box); },
          [&](Point point) { return GetSideOf(region.Contains(point) ? 1 : -1); }};
}

std::vector<JOV_VektPath> Keep(std::vector<PathPiece> pieces, Side side) {
  std::vector<JOV_VektPath> kept;
  for (PathPiece& piece : pieces)
    if (piece.side == side) kept.push_back(std::move(piece.path));
  return kept;
}

/// The nearest point of an edge that is no farther than this.
std::optional<Point> FindEdge(const PolygonRegion& region, Point point, double farthest) {
  std::optional<Point> nearest;
  for (const auto& [a, b] : region.GetEdgesNear(Grown(BoxBetween(point, point), farthest))) {
    Point foot;
    const double distance = GetPointSegmentDistance(point, a, b, &foot);
    if (distance > farthest) continue;
    // Narrows the search, so that a later edge must be at least as near to take over.
    farthest = distance;
    nearest = foot;
  }
  return nearest;
}

// Samples the segment, both ends included, and wants an edge within reach of each sample. The
// edges may differ, so a segment can follow the area around a corner.
bool IsBeside(const OutlineSegment& segment, const PolygonRegion& region, double farthest) {
  limits::Check(0);
  const auto& [start, control1, control2, end] = segment.curve;
  const JOV_Rect<double> box = Enclose(BoxBetween(start, control1), BoxBetween(control2, end));
  // Samples lie about as far apart as the permitted distance: a box of 30 by 10 with 5 permitted
  // gives 8 steps. The limits keep a tiny segment from being judged by its ends alone and a long
  // one from costing too much.
  const double steps = std::clamp(std::ceil((box.Width() + box.Height()) / farthest), 2., 64.);
  const auto isNear = [farthest](Point point, const Edge& edge) {
    return GetPointSegmentDistance(point, edge.start, edge.end) <= farthest;
  };
  std::optional<Edge> edge;
  for (double step = 0; step <= steps; ++step) {
    const Point point = GetPointAt(segment, step / steps);
    // The edge that served the last sample often serves the next, which saves a search in the
    // region.
    if (edge && isNear(point, *edge)) continue;
    edge.reset();
    for (const Edge& other : region.GetEdgesNear(Grown(BoxBetween(point, point), farthest))) {
      if (!isNear(point, other)) continue;
      edge = other;
      // A line is nowhere farther from an edge than at its ends.
      if (segment.bStraight && isNear(segment.curve.end, other)) return true;
    }
    if (!edge) return false;
  }
  return true;
}

}  // namespace

std::vector<PathPiece> SplitAtLine(const JOV_VektPath& path, Point a, Point b) {
  return Split(path, MakeLineBlade(a, b));
}

std::vector<PathPiece> SplitAtSegment(const JOV_VektPath& path, Point a, Point b) {
  Blade blade = MakeLineBlade(a, b);
  // The blade still crosses the endless line, but beyond the two points a change of side is blunt
  // and the path stays whole there. The slack lets a cut count that lies at the very end of the
  // knife.
  blade.isBlunt = [=](Point at) { return GetPointSegmentDistance(at, a, b) > 100 * kSamePoint; };
  return Split(path, blade);
}

std::vector<JOV_VektPath> ClipToRect(const JOV_VektPath& path, const JOV_Rect<double>& rect) {
  if (path.IsEmpty()) return {};
  if (rect.Contains(path.GetCurveBounds())) return {path};
  if (!rect.Touches(path.GetCurveBounds())) return {};
  // The nodes are holes with no line between them to cut, so those outside are simply dropped.
  if (path.IsPierce()) {
    JOV_VektPath holes = path;
    std::erase_if(holes.EditNodes(), [&](const auto& node) { return !node.IsInRect(rect); });
    return holes.IsEmpty() ? std::vector<JOV_VektPath>{} : std::vector{std::move(holes)};
  }
  const Polygon c = RectToPolygon(rect);
  const std::vector<Edge> edges{{c[0], c[1]}, {c[1], c[2]}, {c[2], c[3]}, {c[3], c[0]}};
  const auto getSide = [&](Point p) {
    // The distance to the nearest side, negative outside: in a rectangle from 0 to 10, (3, 4)
    // gives 3 and (12, 4) gives -2.
    return GetSideOf(
        std::min({p.x - rect.left, rect.right - p.x, p.y - rect.top, rect.bottom - p.y}));
  };
  // With kRight as the side of the edge, lines that run on the rectangle's border are kept.
  return Keep(Split(path, {[&](const auto&) { return edges; }, getSide, PathPiece::kRight}),
              PathPiece::kRight);
}

std::vector<JOV_VektPath> ClipToRegion(const JOV_VektPath& path, const PolygonRegion& region,
                                       bool bInside) {
  return Keep(Split(path, MakeRegionBlade(region)), bInside ? PathPiece::kRight : PathPiece::kLeft);
}

bool RunsBeside(const JOV_VektPath& path, const PolygonRegion& region, double farthest,
                double average) {
  double length = 0, sum = 0, distance = 0;
  std::optional<Edge> nearest;
  const auto measure = [&](Point point) {
    const auto getDistance = [point](const Edge& edge) {
      return GetPointSegmentDistance(point, edge.start, edge.end);
    };
    // The last edge's distance from the new point limits the search: whatever is nearer must lie
    // in that box. If the edge is now too far away, the search starts afresh with the full
    // distance.
    if (nearest) distance = getDistance(*nearest);
    if (!nearest || distance > farthest) {
      nearest.reset();
      distance = farthest;
    }
    for (const Edge& edge : region.GetEdgesNear(Grown(BoxBetween(point, point), distance)))
      if (const double other = getDistance(edge); other <= distance) {
        distance = other;
        nearest = edge;
      }
  };
  bool isBeside = true;
  path.VisitSegments([&](const JOV_VektPath::Segment& whole) {
    // The visit goes on after a failure, so the remaining segments are passed over here.
    if (!isBeside) return;
    const OutlineSegment segment = GetOutline(whole);
    const JOV_Rect<double> box = whole.GetBox();
    const double steps = std::max(2., std::ceil((box.Width() + box.Height()) / (2 * average)));
    Point from = segment.curve.start;
    // Later segments start where the one before ended, so distance and nearest already hold for
    // their first point.
    if (!nearest) measure(from);
    for (double step = 1; nearest && step <= steps; ++step) {
      limits::Check();
      const Point to = GetPointAt(segment, step / steps);
      const double way = GetPointDistance(from, to), before = distance;
      measure(to);
      length += way;
      // The mean of both ends' distances, weighted by the way between them: 4 units from distance
      // 1 to distance 3 add 8. Dividing by the length is left to the comparison at the end, which
      // thus works for a length of 0 too.
      sum += way * (before + distance) / 2;
      from = to;
    }
    isBeside = nearest.has_value();
  });
  return isBeside && sum <= average * length;
}

std::vector<JOV_VektPath> ClipBeside(const JOV_VektPath& path, const PolygonRegion& region,
                                     double farthest) {
  Blade blade = MakeRegionBlade(region);
  // Stretches beside the edge count as inside, so that keeping the left side drops them along with
  // what is really inside.
  blade.edgeSide = PathPiece::kRight;
  blade.isBeside = [&](const OutlineSegment& part) { return IsBeside(part, region, farthest); };
  std::vector<PathPiece> pieces = Split(path, blade);
  // The path's own ends stay where they were drawn.
  PathPiece* last = path.IsClosed() && !pieces.empty() ? &pieces.back() : nullptr;
  for (PathPiece& piece : pieces) {
    // A closed path left in one piece would be its own neighbour; it has no joint to move.
    if (last && last != &piece)
      for (JOV_VektPoint* end : {&last->path.EditNodes().back(), &piece.path.EditNodes().front()})
        if (const auto edge = FindEdge(region, end->Position(), farthest)) end->SetPosition(*edge);
    last = &piece;
  }
  return Keep(std::move(pieces), PathPiece::kLeft);
}

void ContinuePath(JOV_VektPath& path, const JOV_VektPath& more) {
  if (more.IsEmpty()) return;
  auto& nodes = path.EditNodes();
  // Skips the first new node if there are nodes already, since it repeats the last of them.
  // Without the return above, this would step past the end of an empty path.
  nodes.insert(nodes.end(), more.GetNodes().begin() + !nodes.empty(), more.GetNodes().end());
}
