#include "formats/united_strokes.h"

#include <algorithm>

#include "document/objects/object.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// Less is how closely programs lay outlines side by side.
constexpr double kOverlap = 0.06 / 25.4 * kDocumentUnitsPerInch;
constexpr double kLeastArea = kOverlap * kOverlap;

/// Where strokes that run the same way overlap, the two rules for filling differ.
bool HasOverlap(const Polygons& outlines, const Polygons& united) {
  if (std::abs(std::abs(polygons::GetArea(outlines)) - polygons::GetArea(united)) < kLeastArea)
    return false;
  const Polygons twice =
      polygons::Combine(united, polygons::Clean(outlines, true), polygons::Operation::kDifference);
  return !polygons::Offset(twice, -kOverlap / 2).empty();
}

}  // namespace

void UniteStrokes(JOV_VektObject& shape) {
  constexpr size_t kMostOutlines = 100, kMostPoints = 50'000;
  constexpr double kFitTolerance = 0.02;
  const auto& paths = shape.GetOwnPaths().GetPaths();
  if (paths.size() < 2 || paths.size() > kMostOutlines ||
      shape.GetAppearance().fillRule != ObjectFillRule::kWinding)
    return;
  Polygons outlines;
  size_t points = 0;
  for (const auto& path : paths) {
    outlines.push_back(PathToPolyline(*path));
    points += outlines.back().size();
    if (points > kMostPoints) return;
  }
  const Polygons edges = polygons::Clean(outlines);
  if (!HasOverlap(outlines, edges)) return;

  JOV_VektPathList united;
  for (const Polygon& edge : edges) {
    const double area = polygons::GetArea({edge});
    const JOV_Rect<double> box = polygons::GetBounds({edge});
    // Holes and other outlines that no stroke touches keep their nodes.
    const auto same = std::ranges::find_if(outlines, [&](const Polygon& outline) {
      return AreEdgesNear(polygons::GetBounds({outline}), box, kFineTolerance) &&
             std::abs(std::abs(polygons::GetArea({outline})) - std::abs(area)) < kLeastArea;
    });
    if (same == outlines.end()) {
      AddPolygons(united, {edge}, kFitTolerance);
      continue;
    }
    JOV_VektPath copy = *paths[size_t(same - outlines.begin())];
    if ((polygons::GetArea({*same}) > 0) != (area > 0)) copy.Reverse();
    AddCopy(united, copy);
  }
  shape.GetOwnPaths().Clear();
  shape.GetOwnPaths().AppendCopies(united);
}
