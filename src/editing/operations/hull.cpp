/*
 * Samples points along the outlines of the seen leaves and wraps one closed shape around them all.
 */
#include "editing/operations/hull.h"

#include <cmath>

#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "geometry/concave_hull.h"

// With an infinite concavity no bay is wide enough to be entered, and the extra points on straight
// sides are left out.
ObjectPointer JOV_VektObjectUtilsHull::ConvexHull(Sources sources) {
  return ConcaveHull(sources, HUGE_VAL);
}

ObjectPointer JOV_VektObjectUtilsHull::ConcaveHull(Sources sources, double concavity) {
  Polygon points;
  for (const JOV_VektObject* leaf : GetSeenLeaves(sources, kCollectVisible | kWithPictures)) {
    const JOV_Rect<double> box = leaf->GetBounds();
    // Small objects are sampled more finely: a box of 8 by 12 has an area of 96 and gets steps of
    // 2, one of 10 by 10 steps of 5.
    const double step = box.Width() * box.Height() < 100 ? 2 : 5;
    // Points along a straight side are of use only for digging in.
    for (const JOV_VektPath* path : GetOperandPaths(*leaf))
      std::ranges::copy(path->BuildFlattenedNodes(step, std::isfinite(concavity)),
                        std::back_inserter(points));
  }
  const Polygon hull = ComputeConcaveHull(std::move(points), concavity);
  // Fewer than three corners enclose no area.
  if (hull.size() < 3) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddPolygon(shape->GetOwnPaths(), hull, true);
  return shape;
}
