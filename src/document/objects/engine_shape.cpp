/*
 * Passes outlines through the polygon engine and appends the results to the shape's own paths.
 * Document paths become a CurvePath, which is filled into a region or simplified, and each way
 * ends in SetFromCurvePath. The two that start from an object also take over its z ids.
 */
#include "document/objects/engine_shape.h"

#include "document/paths/engine_path.h"
#include "geometry/engine/shape.h"
#include "geometry/units.h"

void JOV_VektObjectEngineShape::SetFromObject(const JOV_VektObject& source) {
  CurvePath curves;
  source.VisitShownPaths([&](const JOV_VektPath& path) { AddToCurvePath(curves, path); });
  curves.Flatten(kFineTolerance);
  Shape region;
  curves.Fill(region);
  // By the odd-even rule a spot covered twice is outside, so an inner path makes a hole whichever
  // way it runs.
  region.BuildFromPolygon(region, FillRule::OddEven);
  SetFromShape(region, kFitTolerance);
  MergeZList(source);
}

void JOV_VektObjectEngineShape::SetSourceObject(const JOV_VektObject& source, double tolerance) {
  constexpr double kFinest = 0.01;
  source.VisitShownPaths([&](const JOV_VektPath& path) {
    CurvePath curves;
    AddToCurvePath(curves, path);
    curves.Simplify(tolerance > 0 ? tolerance : kFinest);
    SetFromCurvePath(curves);
  });
  MergeZList(source);
}

void JOV_VektObjectEngineShape::SetFromShape(const Shape& region, double tolerance) {
  if (tolerance > 0) return SetFromCurvePath(GetSmoothOutline(region, tolerance));
  CurvePath path;
  region.ToPath(path);
  SetFromCurvePath(path);
}

void JOV_VektObjectEngineShape::SetFromCurvePath(const CurvePath& path) {
  AddCurvePath(GetOwnPaths(), path);
}
