#include "formats/united_strokes.h"

#include <algorithm>
#include <numeric>

#include "document/objects/object.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// Less is how closely programs lay outlines side by side.
constexpr double kOverlap = 0.06 / 25.4 * kDocumentUnitsPerInch;
constexpr double kLeastArea = kOverlap * kOverlap;

Polygons KeepThick(const Polygons& area) { return polygons::Offset(area, -kOverlap / 2); }

/// Where strokes that run the same way overlap, the two rules for filling differ.
bool HasOverlap(const Polygons& outlines) {
  const Polygons whole = polygons::Clean(outlines);
  if (std::abs(std::abs(polygons::GetArea(outlines)) - polygons::GetArea(whole)) < kLeastArea)
    return false;
  return !KeepThick(polygons::Combine(whole, polygons::Clean(outlines, true),
                                      polygons::Operation::kDifference))
              .empty();
}

/// For each outline the first of those that it overlaps, directly or by way of others.
std::vector<size_t> FindLetters(const Polygons& outlines) {
  std::vector<JOV_Rect<double>> boxes;
  for (const Polygon& outline : outlines) boxes.push_back(polygons::GetBounds({outline}));
  std::vector<size_t> letters(outlines.size());
  std::iota(letters.begin(), letters.end(), 0);
  for (size_t i = 1; i < outlines.size(); ++i)
    for (size_t j = 0; j < i; ++j)
      if (letters[i] != letters[j] && boxes[i].Touches(boxes[j]) &&
          !KeepThick(polygons::Combine(polygons::Clean({outlines[i]}),
                                       polygons::Clean({outlines[j]}),
                                       polygons::Operation::kIntersection))
               .empty()) {
        const auto [first, other] = std::minmax(letters[i], letters[j]);
        std::ranges::replace(letters, size_t(other), size_t(first));
      }
  return letters;
}

/// What is seen of strokes. Holes and other edges that no stroke touches keep their nodes.
void AddUnited(JOV_VektPathList& united, const std::vector<const JOV_VektPath*>& paths,
               const Polygons& strokes) {
  constexpr double kFitTolerance = 0.02;
  for (const Polygon& edge : polygons::Clean(strokes)) {
    const double area = polygons::GetArea({edge});
    const JOV_Rect<double> box = polygons::GetBounds({edge});
    const auto isEdge = [&](const Polygon& stroke) {
      const JOV_Rect<double> other = polygons::GetBounds({stroke});
      return Grown(other, kFineTolerance).Contains(box) &&
             Grown(box, kFineTolerance).Contains(other) &&
             std::abs(std::abs(polygons::GetArea({stroke})) - std::abs(area)) < kLeastArea;
    };
    const auto same = std::ranges::find_if(strokes, isEdge);
    if (same == strokes.end()) {
      AddPolygons(united, {edge}, kFitTolerance);
      continue;
    }
    JOV_VektPath copy = *paths[size_t(same - strokes.begin())];
    if ((polygons::GetArea({*same}) > 0) != (area > 0)) copy.Reverse();
    AddCopy(united, copy);
  }
}

}  // namespace

void UniteStrokes(JOV_VektObject& shape) {
  constexpr size_t kMostOutlines = 100, kMostPoints = 50'000;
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
  if (!HasOverlap(outlines)) return;

  const std::vector<size_t> letters = FindLetters(outlines);
  JOV_VektPathList united;
  for (size_t letter = 0; letter < paths.size(); ++letter) {
    Polygons strokes;
    std::vector<const JOV_VektPath*> own;
    for (size_t i = letter; i < paths.size(); ++i)
      if (letters[i] == letter) {
        strokes.push_back(outlines[i]);
        own.push_back(paths[i].get());
      }
    if (strokes.size() > 1 && HasOverlap(strokes))
      AddUnited(united, own, strokes);
    else
      for (const JOV_VektPath* path : own) AddCopy(united, *path);
  }
  shape.GetOwnPaths().Clear();
  shape.GetOwnPaths().AppendCopies(united);
}
