#include "formats/paint/stroke_outline.h"

#include <algorithm>
#include <cmath>

#include "geometry/outline_fitter.h"
#include "geometry/polygons.h"

namespace paint {

Path OutlineStroke(const Path& path, const State& state, double unitsPerPoint) {
  using polygons::End;
  using polygons::Join;
  constexpr int kChords = 64;
  constexpr double kThinnest = 0.25, kTolerance = 0.05;  // points
  constexpr End kCaps[] = {End::kButt, End::kRound, End::kSquare};
  constexpr Join kJoins[] = {Join::kMiter, Join::kRound, Join::kSquare};

  Polygons open, closed;
  const Path flat = path.Flattened(kChords);
  for (const auto& [kind, point] : flat.GetNodes()) {
    if (kind == Path::kMove) open.emplace_back();
    if (kind != Path::kClose) {
      open.back().push_back(point * (1 / unitsPerPoint));
    } else {
      closed.push_back(std::move(open.back()));
      open.pop_back();
    }
  }
  std::erase_if(open, [](const Polygon& line) { return line.size() < 2; });
  const Matrix3x3& m = state.matrix;
  const double scale = std::sqrt(std::abs(m.m11 * m.m22 - m.m12 * m.m21)) / unitsPerPoint;
  const double reach = Within(std::abs(state.lineWidth) * scale, kThinnest, 14'400) / 2;
  polygons::OffsetStyle style{kJoins[std::clamp(state.lineJoin, 0, 2)],
                              Within(state.miterLimit, 1, 1000), End::kClosedLine};
  Polygons area = polygons::Offset(closed, reach, style);
  style.end = kCaps[std::clamp(state.lineCap, 0, 2)];
  polygons::Append(area, polygons::Offset(open, reach, style));

  Path outline;
  for (const Polygon& edge : polygons::Clean(area)) {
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

}  // namespace paint
