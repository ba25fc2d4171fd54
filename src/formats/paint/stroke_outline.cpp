/*
 * Turns strokes and flat clip rows into filled areas. A path is flattened and split into open and
 * closed polygons in points, so that widths and tolerances mean the same at any page scale. The
 * polygons are widened by an offset, then curves are fitted to the edge and scaled back to page
 * units. The number of nodes is checked against a limit before any offset, since that work can't
 * be interrupted.
 */
#include "formats/paint/stroke_outline.h"

#include <algorithm>
#include <cmath>

#include "foundation/limits.h"
#include "geometry/outline_fitter.h"
#include "geometry/polygons.h"

namespace paint {
namespace {

using polygons::End;
using polygons::Join;

/// For each node, in a library that can't be stopped.
constexpr uint64_t kStepsToOutline = 2000;

struct Lines {
  Polygons open, closed;  // in points
};

Lines GetLines(const Path& path, double unitsPerPoint) {
  constexpr int kChords = 64;
  Lines lines;
  const Path flat = path.Flattened(kChords);
  for (const auto& [kind, point] : flat.GetNodes()) {
    // A line starts among the open ones and moves to the closed ones at its kClose.
    if (kind == Path::kMove) lines.open.emplace_back();
    if (kind != Path::kClose) {
      lines.open.back().push_back(point * (1 / unitsPerPoint));
    } else {
      lines.closed.push_back(std::move(lines.open.back()));
      lines.open.pop_back();
    }
  }
  // A move without a line leaves a single point, which is dropped here.
  std::erase_if(lines.open, [](const Polygon& line) { return line.size() < 2; });
  return lines;
}

Path FitPath(const Polygons& area, double unitsPerPoint) {
  constexpr double kTolerance = 0.05;  // points
  Path outline;
  for (const Polygon& edge : area) {
    const std::vector<OutlineSegment> segments = FitOutline(edge, true, kTolerance);
    for (const auto& [curve, isStraight] : segments) {
      const auto& [from, control1, control2, to] = curve;
      if (&curve == &segments[0].curve) outline.MoveTo(from * unitsPerPoint);
      if (isStraight)
        outline.LineTo(to * unitsPerPoint);
      else
        outline.CurveTo(control1 * unitsPerPoint, control2 * unitsPerPoint, to * unitsPerPoint);
    }
    outline.Close();
  }
  return outline;
}

/// It encloses nothing, and is no dot.
bool IsRow(const Polygon& part) {
  constexpr double kRounding = 1e-6;
  return std::abs(polygons::GetArea({part})) < kRounding &&
         std::ranges::any_of(part, [&](auto at) { return at != part[0]; });
}

}  // namespace

Path OutlineStroke(const Path& path, const State& state, double unitsPerPoint) {
  constexpr double kThinnest = 0.25;  // points
  constexpr End kCaps[] = {End::kButt, End::kRound, End::kSquare};
  constexpr Join kJoins[] = {Join::kMiter, Join::kRound, Join::kSquare};

  limits::Check(path.GetNodes().size() * kStepsToOutline);
  const Lines lines = GetLines(path, unitsPerPoint);
  const Matrix3x3& m = state.matrix;
  const double scale = std::sqrt(std::abs(m.m11 * m.m22 - m.m12 * m.m21)) / unitsPerPoint;
  const double reach = Within(std::abs(state.lineWidth) * scale, kThinnest, 14'400) / 2;
  polygons::OffsetStyle style{kJoins[std::clamp(state.lineJoin, 0, 2)],
                              Within(state.miterLimit, 1, 1000), End::kClosedLine};
  Polygons area = polygons::Offset(lines.closed, reach, style);
  // Closed lines have no ends, so the cap is set after they are done.
  style.end = kCaps[std::clamp(state.lineCap, 0, 2)];
  polygons::Append(area, polygons::Offset(lines.open, reach, style));
  return FitPath(polygons::Clean(area), unitsPerPoint);
}

Path MergeRows(const Path& path, ObjectFillRule rule, double unitsPerPoint) {
  constexpr double kReach = 0.06;  // points: half a dot of a printer
  auto [rows, closed] = GetLines(path, unitsPerPoint);
  polygons::Append(rows, std::move(closed));
  if (std::ranges::none_of(rows, IsRow)) return path;
  limits::Check(path.GetNodes().size() * kStepsToOutline);
  Polygons area = polygons::Offset(rows, kReach, {Join::kMiter, 2, End::kClosedLine});
  polygons::Append(area, polygons::Clean(rows, rule == ObjectFillRule::kEvenOdd));
  // Shrinking by as much as the rows grew brings the outer edge back: rows at heights 0 and 0.1
  // grow to the strip from -0.06 to 0.16 and end as the one from 0 to 0.1.
  area = polygons::Offset(polygons::Clean(area), -kReach, {Join::kMiter});
  return area.empty() ? path : FitPath(area, unitsPerPoint);
}

}  // namespace paint
