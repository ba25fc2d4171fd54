#include <algorithm>
#include <cmath>

#include "document/paths/path_list.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/box_tree.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// How far apart polygons may run that follow the same curve: their edges are chords of it, and
/// their points were rounded.
constexpr double kNear = 3 * kPolygonTolerance;

/// A closed path that an area was made of. Places on it are the numbers of its points and what lies
/// between them; they go on counting where it begins anew.
struct Source {
  const JOV_VektPath* path;
  std::vector<OutlineSegment> segments;
  std::vector<size_t> starts;  // the point where each segment starts, and the number of all
  Polygon points;

  explicit Source(const JOV_VektPath& closed) : path(&closed) {
    closed.VisitSegments([this](const JOV_VektPath::Segment& segment) {
      const Point start = segment.start->Position(), end = segment.end->Position();
      starts.push_back(points.size());
      points.push_back(start);
      segments.push_back({{start, start, end, end}, !segment.IsCurve()});
      if (!segment.IsCurve()) return;
      segments.back().curve = segment.GetCurve();
      AppendCurve(points, segment.GetCurve(), kPolygonTolerance);
      points.pop_back();
    });
    starts.push_back(points.size());
  }

  size_t GetIndex(double place) const {
    const double count = double(points.size());
    return size_t(place - std::floor(place / count) * count) % points.size();
  }
};

/// Edges of a polygon that run along a source.
struct Run {
  const Source* source = nullptr;
  int way = 1;  // or -1, against it
  double from = 0, to = 0;
  size_t edges = 0;

  /// Goes on along an edge that starts where the run ends. False if the source doesn't go there.
  bool Follow(Point start, Point end) {
    double place = to;
    for (size_t passed = 0; passed < source->points.size(); ++passed) {
      const double before = way > 0 ? std::floor(place) : std::ceil(place), after = before + way;
      const Point a = source->points[source->GetIndex(before)];
      const Point b = source->points[source->GetIndex(after)];
      const double length = GetPointDistance(a, b), along = Dot(end - a, Unit(b - a));
      const bool isEnd = IsNear(end, b, kPolygonTolerance);
      if (isEnd || (along < length && along > std::abs(place - before) * length - kNear &&
                    GetPointSegmentDistance(end, a, b) <= kNear)) {
        to = isEnd ? after : before + way * std::max(along, 0.0) / length;
        ++edges;
        return true;
      }
      // What lies in line has no point in the polygon.
      if (GetPointSegmentDistance(b, start, end) > kNear) return false;
      place = after;
    }
    return false;
  }

  bool IsWhole() const { return std::abs(to - from) > double(source->points.size()) - 1; }
};

/// A segment from one parameter to another, which may be the smaller one.
struct Part {
  OutlineSegment segment;
  double from = 0, to = 1;

  JOV_BezierCurve GetCurve() const {
    return from < to ? segment.curve.GetSegment(from, to)[1]
                     : segment.curve.Reversed().GetSegment(1 - from, 1 - to)[1];
  }
};

void AddPart(std::vector<Part>& parts, const OutlineSegment& segment, double from = 0,
             double to = 1) {
  constexpr double kShortest = 0.05;
  Part& part = parts.emplace_back(Part{segment, from, to});
  auto& [start, control1, control2, end] = part.segment.curve;
  if (segment.bStraight) {
    control1 = Interpolate(start, end, 1.0 / 3);
    control2 = Interpolate(start, end, 2.0 / 3);
  }
  // A cut right beside a node is one at the node.
  if (std::abs(to - from) < 1 && part.GetCurve().ComputeLength() < kShortest) parts.pop_back();
}

void AddParts(std::vector<Part>& parts, const Run& run) {
  const auto& [path, segments, starts, points] = *run.source;
  for (double place = run.from; (run.to - place) * run.way > 0;) {
    const double edge = run.way > 0 ? std::floor(place) : std::ceil(place) - 1;
    const size_t index = run.source->GetIndex(edge);
    const size_t segment = size_t(std::ranges::upper_bound(starts, index) - starts.begin()) - 1;
    const double start = edge - double(index - starts[segment]);
    const double pieces = double(starts[segment + 1] - starts[segment]);
    const double next = run.way > 0 ? std::min(run.to, start + pieces) : std::max(run.to, start);
    AddPart(parts, segments[segment], (place - start) / pieces, (next - start) / pieces);
    place = next;
  }
}

/// Moves the ends of two parts to where their curves cross, if that is right there.
void Meet(Part& part, Part& next) {
  const Point end = part.segment.curve.GetPointAtTFrom(part.to);
  double t = part.to, u = next.from;
  for (int round = 0; round < 8; ++round) {
    const auto [a, alongA] = part.segment.curve.GetPointAndTangent(t);
    const auto [b, alongB] = next.segment.curve.GetPointAndTangent(u);
    const Point gap = b - a;
    if (IsNear(a, b, kSamePoint)) {
      if (GetPointDistance(a, end) < 10 * kNear && std::min(t, u) >= 0 && std::max(t, u) <= 1 &&
          (t - part.from) * (part.to - part.from) > 0 &&
          (next.to - u) * (next.to - next.from) > 0) {
        part.to = t;
        next.from = u;
      }
      return;
    }
    const double across = Cross(alongA, alongB);
    t += Cross(gap, alongB) / across;
    u += Cross(gap, alongA) / across;
  }
}

void AddJoined(JOV_VektPathList& paths, std::vector<Part>& parts) {
  std::vector<OutlineSegment> segments;
  for (size_t i = 0; i < parts.size() && parts.size() > 1; ++i)
    Meet(parts[i], parts[(i + 1) % parts.size()]);
  for (const Part& part : parts) segments.push_back({part.GetCurve(), part.segment.bStraight});
  Point end = segments.back().curve.end;
  for (auto& [curve, bStraight] : segments) {
    curve.control1 = curve.control1 + (end - curve.start);
    curve.start = end;
    end = curve.end;
  }
  AddSegments(paths, segments, true);
}

class SourcePaths {
 public:
  SourcePaths(const std::vector<const JOV_VektPath*>& paths, const JOV_Rect<double>& box) {
    for (const JOV_VektPath* path : paths)
      if (path->IsClosed() && box.Touches(path->GetCurveBounds())) m_vSources.emplace_back(*path);
    for (const Source& source : m_vSources)
      for (size_t i = 0; i < source.points.size(); ++i) m_vEdges.emplace_back(&source, i);
    m_Tree = BoxTree(m_vEdges.size(), [this](size_t edge) {
      const auto [source, i] = m_vEdges[edge];
      return Grown(BoxBetween(source->points[i], source->points[source->GetIndex(i + 1.0)]), kNear);
    });
  }

  /// The longest run from a point of a polygon on.
  Run FindRun(const Polygon& polygon, size_t first, size_t most) const {
    limits::Check(0);
    const auto getPoint = [&](size_t i) { return polygon[i % polygon.size()]; };
    const Point start = getPoint(first);
    Run best;
    const JOV_Rect<double> box = BoxBetween(start, start);
    for (size_t edge = 0; (edge = m_Tree.FindEnclosing(box, edge)) != SIZE_MAX; ++edge) {
      const auto [source, i] = m_vEdges[edge];
      const Point a = source->points[i], b = source->points[source->GetIndex(i + 1.0)];
      Point foot;
      // Where one ends the next one starts.
      if (GetPointSegmentDistance(start, a, b, &foot) > kNear ||
          IsNear(start, b, kPolygonTolerance))
        continue;
      const double place = IsNear(start, a, kPolygonTolerance)
                               ? double(i)
                               : double(i) + GetPointDistance(a, foot) / GetPointDistance(a, b);
      for (const int way : {1, -1}) {
        Run run{source, way, place, place};
        while (run.edges < most &&
               run.Follow(getPoint(first + run.edges), getPoint(first + run.edges + 1))) {
        }
        if (run.edges > best.edges) best = run;
      }
      if (best.edges == most) break;
    }
    return best;
  }

 private:
  std::vector<Source> m_vSources;
  std::vector<std::pair<const Source*, size_t>> m_vEdges;
  BoxTree m_Tree{0, {}};
};

void AddFollowed(JOV_VektPathList& paths, const Polygon& polygon, const SourcePaths& sources,
                 double tolerance) {
  const size_t count = polygon.size();
  size_t first = 0;
  Run run;
  while (first < count && (run = sources.FindRun(polygon, first, count)).edges == 0) ++first;
  if (run.edges == count && run.IsWhole()) {
    JOV_VektPath whole = *run.source->path;
    if (run.way < 0) whole.Reverse();
    return AddCopy(paths, whole);
  }
  std::vector<Part> parts;
  Polygon rest;
  const auto fitRest = [&](Point end) {
    rest.push_back(end);
    for (const OutlineSegment& segment : FitOutline(rest, false, tolerance))
      AddPart(parts, segment);
    rest.clear();
  };
  // From the end of a run, or it would be cut in two.
  const size_t end = first + run.edges + count;
  for (size_t at = end - count; run.edges > 0 && at < end;) {
    const Point start = polygon[at % count];
    const Run next = sources.FindRun(polygon, at, end - at);
    if (next.edges > 0) {
      fitRest(start);
      AddParts(parts, next);
    } else {
      rest.push_back(start);
    }
    at += std::max(next.edges, size_t(1));
  }
  fitRest(polygon[end % count]);
  parts.empty() ? AddPolygon(paths, polygon, true, tolerance) : AddJoined(paths, parts);
}

}  // namespace

void AddPolygons(JOV_VektPathList& paths, const Polygons& area, double tolerance,
                 std::vector<const JOV_VektPath*> sources) {
  if (!(tolerance > 0)) sources.clear();
  const SourcePaths followed(sources, polygons::GetBounds(area));
  // Rounding leaves slivers where edges ran along each other.
  for (const Polygon& polygon : area) {
    if (IsSliver(polygon)) continue;
    const size_t count = paths.GetPathCount();
    AddFollowed(paths, polygon, followed, tolerance);
    // One hardly wider may have followed the same edge on both sides.
    const JOV_VektPath* path = paths.GetPath(count);
    if (path && IsSliver(PathToPolyline(*path))) paths.RemovePath(path);
  }
}
