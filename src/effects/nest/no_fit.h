#pragma once

#include <optional>

#include "document/operations/operation.h"
#include "geometry/polygons.h"

// The geometry of nesting, in document units. A part's place is how far it is moved; a no-fit area
// holds the places at which it would overlap another.

/// One outline around an object, of few points.
struct NestOutline {
  Polygon outline;
  Polygons pieces;  // convex, and together the same
  Polygon seen;     // with all its points, and without any room around it
};

/// Around all that is seen of an object and at least the growth away from it: its convex hull, or
/// one that reaches into bays as wide as the concavity. Nothing for an object without an outline.
std::optional<NestOutline> BuildPartShape(const JOV_VektObject& object, double concavity,
                                          double growth);
/// For one that stays and has parts in it: they find room there as well as around it. Those that
/// all lie on a background, which takes up most of the sheet, find room only there. Of the parts,
/// it takes the middles.
NestOutline BuildFrameShape(const JOV_VektObject& object, double growth, const Polygon& sheet,
                            const Polygon& parts);

/// Turned about the origin, an outline lies on itself again.
bool LooksTheSame(const Polygon& outline, int angle);

/// Where the moving part must not go while the fixed one stays.
Polygons MinkowskiNfp(const Polygons& fixedPieces, const Polygons& movingPieces);
bool IsRectangle(const Polygon& sheet);
/// Where a part lies within a sheet of any shape.
Polygons InnerNfp(const Polygon& sheet, const NestOutline& part);
