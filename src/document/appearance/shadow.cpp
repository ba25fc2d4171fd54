#include "document/appearance/shadow.h"

#include <algorithm>
#include <cmath>

#include "document/appearance/appearance.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_list.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

std::vector<Shape::Point> GetPoints(const JOV_VektPath& path) {
  CurvePath line;
  AddToCurvePath(line, path);
  line.Flatten(kFineTolerance);
  std::vector<Shape::Point> points;
  for (const FlatPoint& point : line.GetPoints()) points.emplace_back(point.x, point.y);
  return points;
}

/// A path without an area: open, or closed with all its nodes in a row.
bool IsLine(const JOV_VektPath& path) {
  if (!path.IsClosed()) return true;
  const auto& nodes = path.GetNodes();
  const Shape::Point start = nodes.front().Position();
  const auto getDistance = [start](const JOV_VektPoint& node) {
    return GetPointDistance(start, node.Position());
  };
  const Shape::Point way =
      Unit(std::ranges::max_element(nodes, {}, getDistance)->Position() - start);
  return std::ranges::all_of(nodes, [&](const JOV_VektPoint& node) {
    return std::abs(Cross(way, node.Position() - start)) < kGridStep;
  });
}

/// What lies within a distance of a region or of lines. It grows in steps: each one moves only what
/// the last has left of the outlines. Moving a crowd of them far at once would take minutes.
Shape Grow(Shape region, const std::vector<std::vector<Shape::Point>>& lines, double distance) {
  constexpr double kFirstStep = 6;
  Shape moved;
  for (double done = 0; done < distance;) {
    const double step = std::min(std::max(done, kFirstStep), distance - done);
    moved.Offset(region, JoinKind::Round, step, 0);
    if (done == 0)
      for (const auto& line : lines) moved.AddBand(line, JoinKind::Round, step, 0);
    region.BuildFromPolygon(moved, FillRule::Positive);
    done += step;
  }
  return region;
}

}  // namespace

void MakeShadow(const JOV_VektPathList& outline, const JOV_VektAppearance& look,
                JOV_VektPathList& shadow) {
  const double distance = look.shadowSize * kDocumentUnitsPerInch;
  CurvePath areas;
  std::vector<std::vector<Shape::Point>> lines;
  for (const auto& path : outline.GetPaths()) {
    if (!IsLine(*path))
      AddToCurvePath(areas, *path);
    else if (distance > 0)
      lines.push_back(GetPoints(*path));
  }
  areas.Flatten(kFineTolerance);
  Shape region;
  areas.Fill(region);
  region.BuildFromPolygon(
      region, look.fillRule == ObjectFillRule::kWinding ? FillRule::NonZero : FillRule::OddEven);

  if (look.shadowType == ShadowType::kRounded && distance > 0) {
    region = Grow(std::move(region), lines, distance);
  } else {
    const JoinKind join = look.shadowType == ShadowType::kRounded ? JoinKind::Round : JoinKind::Tip;
    // A straight shadow has no tips; a pointed one has those that reach no further than its limit,
    // at least twice the distance.
    const double limit =
        look.shadowType == ShadowType::kPointed ? std::max(look.shadowMiterLimit, 2.0) : 1;
    const double reach = limit * std::abs(distance);
    Shape moved;
    if (constexpr double kFar = 12; distance > kFar) {
      // What lies so deep in the shadow that no tip from there reaches its edge is filled: fewer
      // corners have to be moved.
      Shape inner = Grow(region, lines, distance);
      moved.Offset(inner, JoinKind::Round, -std::max(reach, 1.5 * distance), 0);
      inner.BuildFromPolygon(moved, FillRule::Positive);
      region.Combine(region, inner, BooleanOperation::Union);
    }
    moved.Offset(region, join, distance, reach);
    for (const auto& line : lines) moved.AddBand(line, join, distance, reach);
    region.BuildFromPolygon(moved, FillRule::Positive);
  }
  AddCurvePath(shadow, GetSmoothOutline(region, kFitTolerance));
  if (look.LeavesOutHoles()) shadow.RemoveContainedPaths();
}
