#include "document/appearance/shadow.h"

#include <algorithm>
#include <cmath>

#include "document/appearance/appearance.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_list.h"
#include "geometry/engine/shape.h"
#include "geometry/units.h"

namespace {

/// The points of an open path, followed there and back.
std::vector<Shape::Point> GetWayThereAndBack(const JOV_VektPath& path) {
  CurvePath line;
  AddToCurvePath(line, path);
  line.Flatten(kFineTolerance);
  std::vector<Shape::Point> points;
  for (const FlatPoint& point : line.GetPoints()) points.emplace_back(point.x, point.y);
  for (size_t i = points.size(); i > 2; --i) points.push_back(points[i - 2]);
  return points;
}

}  // namespace

void MakeShadow(const JOV_VektPathList& outline, const JOV_VektAppearance& look,
                JOV_VektPathList& shadow) {
  const double distance = look.shadowSize * kUnitsPerInch;
  const JoinKind join = look.shadowType == ShadowType::kRounded ? JoinKind::Round : JoinKind::Miter;
  // A straight shadow cuts its corners off at the distance, a pointed one at twice that or more.
  const double limit =
      look.shadowType == ShadowType::kPointed ? std::max(look.shadowMiterLimit, 2.0) : 1;
  const double miterLimit = limit * std::abs(distance);

  CurvePath path;
  for (const auto& closed : outline.GetPaths())
    if (closed->IsClosed()) AddToCurvePath(path, *closed);
  path.Flatten(kFineTolerance);
  Shape region, moved;
  path.Fill(region);
  region.BuildFromPolygon(
      region, look.fillRule == ObjectFillRule::kWinding ? FillRule::NonZero : FillRule::OddEven);
  moved.Offset(region, join, distance, miterLimit);
  for (const auto& open : outline.GetPaths())
    if (!open->IsClosed() && distance > 0)
      moved.AddMoved(GetWayThereAndBack(*open), join, distance, miterLimit);

  region.BuildFromPolygon(moved, FillRule::Positive);
  AddCurvePath(shadow, GetSmoothOutline(region, kFitTolerance));
  if (look.LeavesOutHoles()) shadow.RemoveContainedPaths();
}
