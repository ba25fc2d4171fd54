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

}  // namespace

void MakeShadow(const JOV_VektPathList& outline, const JOV_VektAppearance& look,
                JOV_VektPathList& shadow) {
  const double distance = look.shadowSize * kUnitsPerInch;
  const JoinKind join = look.shadowType == ShadowType::kRounded ? JoinKind::Round : JoinKind::Tip;
  // A straight shadow has no tips; a pointed one has those that reach no further than its limit, at
  // least twice the distance.
  const double limit =
      look.shadowType == ShadowType::kPointed ? std::max(look.shadowMiterLimit, 2.0) : 1;
  const double miterLimit = limit * std::abs(distance);

  CurvePath path;
  for (const auto& area : outline.GetPaths())
    if (!IsLine(*area)) AddToCurvePath(path, *area);
  path.Flatten(kFineTolerance);
  Shape region, moved;
  path.Fill(region);
  region.BuildFromPolygon(
      region, look.fillRule == ObjectFillRule::kWinding ? FillRule::NonZero : FillRule::OddEven);
  moved.Offset(region, join, distance, miterLimit);
  for (const auto& line : outline.GetPaths())
    if (distance > 0 && IsLine(*line)) moved.AddBand(GetPoints(*line), join, distance, miterLimit);

  region.BuildFromPolygon(moved, FillRule::Positive);
  AddCurvePath(shadow, GetSmoothOutline(region, kFitTolerance));
  if (look.LeavesOutHoles()) shadow.RemoveContainedPaths();
}
