/*
 * Saves nodes and weeds out doubled paths. Collect and Refit both flatten paths and fit new curves
 * to them. Collect only reads its sources, tries the engine's smoothing as well and returns a
 * change for the leaves that get simpler; Refit alters the object in place and compares no node
 * counts. RemoveAll stands apart: within each leaf it pairs paths by their boxes and drops one of
 * the two.
 */
#include "document/operations/refit.h"

#include "document/objects/engine_shape.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"

namespace {

void AddRefitted(JOV_VektPathList& target, const JOV_VektPath& path, double tolerance) {
  const size_t before = target.GetPathCount();
  if (!path.IsPierce()) AddPolygon(target, PathToPolyline(path), path.IsClosed(), tolerance);
  // No path gets lost here: a pierce, or a path from which the fitter makes nothing, goes over as
  // it is.
  if (target.GetPathCount() == before) AddCopy(target, path);
}

void RemoveDoubleLines(JOV_VektPathList& list, double tolerance) {
  const auto& paths = list.GetPaths();
  const auto getBox = [&](size_t i) { return paths[i]->GetCurveBounds(); };
  PointGrid grid(std::max(tolerance, kFineTolerance));
  for (size_t i = 0; i < paths.size(); ++i) grid.Add({getBox(i).left, getBox(i).top}, i);
  std::vector<bool> isGone(paths.size());
  for (size_t i = 0; i < paths.size(); ++i) {
    if (isGone[i]) continue;
    const JOV_Rect<double> box = getBox(i);
    // Starts with i itself, so that a path without a match is its own twin. Pairs compare by
    // length first, then by index.
    std::pair<double, size_t> shortest{HUGE_VAL, i};
    grid.VisitNear({box.left, box.top}, [&](size_t other) {
      const JOV_Rect<double> near = getBox(other);
      const double difference =
          std::max({std::abs(near.left - box.left), std::abs(near.top - box.top),
                    std::abs(near.right - box.right), std::abs(near.bottom - box.bottom)});
      if (other != i && !isGone[other] && difference <= tolerance)
        shortest = std::min(shortest, {paths[other]->GetLength(), other});
    });
    const size_t twin = shortest.second;
    // Of two matching boxes 10 and 9.8 wide, the path with 9.8 goes. At equal widths it is i that
    // goes, and its twin stays.
    if (twin != i) isGone[box.Width() > getBox(twin).Width() ? twin : i] = true;
  }
  JOV_VektPathList kept;
  for (size_t i = 0; i < paths.size(); ++i)
    if (!isGone[i]) AddCopy(kept, *paths[i]);
  if (kept.GetPathCount() == paths.size()) return;
  // The copies must be complete by now, since `paths` refers to the list that is emptied.
  list.Clear();
  list.AppendCopies(kept);
}

}  // namespace

size_t JOV_VektPathCollector::CountNodes(const JOV_VektObject& object) {
  size_t count = 0;
  object.VisitTree([&count](const JOV_VektObject& part) {
    part.VisitShownPaths([&count](const JOV_VektPath& path) { count += path.CountOnCurveNodes(); });
  });
  return count;
}

OperationResult JOV_VektPathCollector::Collect(Sources sources, double tolerance,
                                               const Cancel& cancel) {
  if (!(tolerance >= 0 && tolerance <= kFarthest))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const auto simplify = [&](const JOV_VektObject& leaf) -> Rewritten {
    // The engine smooths rough outlines, the fitter keeps corners: the one with fewer nodes wins.
    JOV_VektObjectEngineShape smoothed, fitted;
    smoothed.SetSourceObject(leaf, tolerance);
    leaf.VisitShownPaths([&](const JOV_VektPath& path) {
      AddRefitted(fitted.GetOwnPaths(), path, std::max(tolerance, kPolygonTolerance));
    });
    // Fewer nodes count only if the number of paths is the same, or the engine could win by losing
    // some. With 12 nodes against 15 its outline is chosen, and then used if the leaf has more
    // than 12.
    const bool isSmoothedBetter = smoothed.GetPathCount() == fitted.GetPathCount() &&
                                  CountNodes(smoothed) < CountNodes(fitted);
    const JOV_VektObject& best = isSmoothedBetter ? smoothed : fitted;
    if (CountNodes(best) >= CountNodes(leaf)) return std::nullopt;
    ObjectPointer shape = MakeReworked(leaf);
    shape->SetPathsFrom(best.GetOwnPaths());
    return shape;
  };
  return RewriteLeaves(sources, simplify, cancel, Clipped::kInPlace);
}

void JOV_VektPathCollector::Refit(JOV_VektObject& object, double tolerance) {
  object.VisitLeaves([tolerance](JOV_VektObject& leaf) {
    if (leaf.GetKind() != JOV_VektObject::kShape) return;
    // Filled apart from the leaf, since the loop still reads the leaf's own paths.
    JOV_VektPathList fitted;
    for (const auto& path : leaf.GetOwnPaths().GetPaths()) AddRefitted(fitted, *path, tolerance);
    leaf.SetPathsFrom(fitted);
  });
}

void JOV_VektObjectUtilsRemoveDoubleLines::RemoveAll(JOV_VektObject& object, double tolerance) {
  if (!(tolerance >= 0)) return;
  object.VisitLeaves(
      [&](JOV_VektObject& leaf) { RemoveDoubleLines(leaf.GetOwnPaths(), tolerance); });
}
