/*
 * Flattens the outlines of a shape to polygons, unites them and, where strokes cover one another,
 * replaces the shape's paths by the united edges. UniteStrokes asks HasOverlap first and IsShownBy
 * only if there is an overlap. Each early return comes before the shape is changed, so it then
 * keeps its paths.
 */
#include "formats/united_strokes.h"

#include <algorithm>

#include "document/objects/object.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// Less is how closely programs lay outlines side by side.
constexpr double kOverlap = 0.06 / 25.4 * kDocumentUnitsPerInch;
constexpr double kLeastArea = kOverlap * kOverlap;

/// Where strokes that run the same way overlap, the two rules for filling differ.
bool HasOverlap(const Polygons& outlines, const Polygons& united) {
  // Ground covered twice counts twice in the sum: two squares of 10 by 10 that run the same way
  // and share 2 by 10 have 200, but 180 united.
  if (std::abs(std::abs(polygons::GetArea(outlines)) - polygons::GetArea(united)) < kLeastArea)
    return false;
  const Polygons twice =
      polygons::Combine(united, polygons::Clean(outlines, true), polygons::Operation::kDifference);
  // Moving the edges in by half of kOverlap makes strips narrower than kOverlap vanish.
  return !polygons::Offset(twice, -kOverlap / 2).empty();
}

/// Whether lines run along all that the outlines have inside the united edges.
bool IsShownBy(const PolygonRegion& lines, const std::vector<const JOV_VektPath*>& outlines,
               const Polygons& united) {
  const JOV_Rect<double> box = polygons::GetBounds(united);
  if (!lines.GetBounds().Touches(box)) return false;
  // Drawn in, so that the parts of the outlines that form the united edge itself fall outside.
  const PolygonRegion area(polygons::Offset(united, -kOverlap));
  std::vector<JOV_VektPath> inside;
  for (const JOV_VektPath* outline : outlines)
    std::ranges::move(ClipToRegion(*outline, area, true), std::back_inserter(inside));
  // At least a millimetre, or a hundredth of the longer side: a box 500 mm wide allows 5 mm.
  const double farthest =
      std::max({1 / 25.4 * kDocumentUnitsPerInch, box.Width() / 100, box.Height() / 100});
  // all_of is true for an empty list, so that case is ruled out first.
  return !inside.empty() && std::ranges::all_of(inside, [&](const JOV_VektPath& piece) {
    return RunsBeside(piece, lines, farthest, farthest / 3);
  });
}

}  // namespace

void UniteStrokes(JOV_VektObject& shape, const PolygonRegion& lines) {
  constexpr size_t kMostOutlines = 100, kMostPoints = 50'000;
  constexpr double kFitTolerance = 0.02;
  const auto& paths = shape.GetOwnPaths().GetPaths();
  if (paths.size() > kMostOutlines || shape.GetAppearance().fillRule != ObjectFillRule::kWinding)
    return;
  Polygons outlines;
  std::vector<const JOV_VektPath*> strokes;
  size_t points = 0;
  for (const auto& path : paths) {
    strokes.push_back(path.get());
    outlines.push_back(PathToPolyline(*path));
    points += outlines.back().size();
    if (points > kMostPoints) return;
  }
  const Polygons edges = polygons::Clean(outlines);
  if (!HasOverlap(outlines, edges) || IsShownBy(lines, strokes, edges)) return;
  JOV_VektPathList united;
  // The strokes point into the shape's own paths, so this has to run before Clear.
  AddPolygons(united, edges, kFitTolerance, strokes);
  shape.GetOwnPaths().Clear();
  shape.GetOwnPaths().AppendCopies(united);
}
