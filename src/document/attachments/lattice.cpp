/*
 * Turns an object into a lattice by cutting its area, and its open lines, with one or two families
 * of parallel bars. BuildLatticeBars lays a family out from the corner of a box; BuildAttachment
 * centres the families on the object, crops them and combines them with its shape. Inverse
 * settings keep the spaces between the bars instead.
 */
#include <cmath>
#include <optional>

#include "document/attachments/attachment.h"
#include "document/objects/object.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

double GetPeriod(const JOV_VektLatticeSettings& settings) {
  return (settings.fWidth + settings.fGap) * kDocumentUnitsPerInch;
}

/// Of a line there stays what lies on the bars, or what lies between them.
void AddOpenPaths(const JOV_VektObject& object, const Polygons& bars, bool bOnBars,
                  JOV_VektPathList& paths) {
  std::optional<PolygonRegion> region;
  object.VisitShownPaths([&](const JOV_VektPath& path) {
    if (path.IsClosed()) return;
    // The bars are prepared once, and only when an open path turns up; closed ones are cut as
    // areas.
    if (!region) region.emplace(polygons::Clean(bars));
    for (const JOV_VektPath& piece : ClipToRegion(path, *region, bOnBars)) AddCopy(paths, piece);
  });
}

}  // namespace

Polygons BuildLatticeBars(const JOV_VektLatticeSettings& settings, bool bVertical,
                          const JOV_Rect<double>& box) {
  Polygons bars;
  const int family = bVertical ? settings.kVertical : settings.kHorizontal;
  if (!(settings.nLineTypes & family) || !settings.IsValid()) return bars;
  const bool isTurned = settings.fAngle != 0 || settings.fRotate != 0;
  // Turned bars must still cover the box, so both sides grow by twice its diagonal. A box of 300
  // by 400 has a diagonal of 500 and becomes 1300 by 1400.
  const double more = isTurned ? 2 * std::hypot(box.Width(), box.Height()) : 0;
  JOV_Rect<double> extent{box.left, box.top, box.right + more, box.bottom + more};
  const JOV_Point<double> middle = extent.Center();
  const double period = GetPeriod(settings), width = settings.fWidth * kDocumentUnitsPerInch;
  const double columns = CountSteps(extent.Width(), period) + 1;
  const double rows = CountSteps(extent.Height(), period) + 1;
  const double count = bVertical ? columns : rows;
  // Phrased so that a count that isn't a number is refused too.
  if (!(count <= kMostAttachmentPieces)) return bars;
  if (!isTurned) {
    // The last bars may reach beyond the box, and then those that cross them go as far.
    extent.right = std::max(extent.right, extent.left + (columns - 1) * period + width);
    extent.bottom = std::max(extent.bottom, extent.top + (rows - 1) * period + width);
  }
  for (double bar = 0; bar < count; ++bar) {
    JOV_Rect<double> rect =
        extent.Moved(bVertical ? bar * period : 0, bVertical ? 0 : bar * period);
    if (bVertical)
      rect.right = rect.left + width;
    else
      rect.bottom = rect.top + width;
    bars.push_back(RectToPolygon(rect));
  }
  // fRotate turns the whole lattice, while fAngle slants only the vertical family: 10 and 30 give
  // angles of 10 and 40. Both families turn about the same point, so they stay in place towards
  // each other.
  const double angle = settings.fRotate + (bVertical ? settings.fAngle : 0);
  polygons::Transform(bars, GetTurnMatrix(angle).About(middle));
  return bars;
}

bool BuildAttachment(const JOV_VektObject& object, const JOV_VektLatticeSettings& settings,
                     JOV_VektPathList& paths) {
  const JOV_Rect<double> box = object.GetBounds();
  // The library's time grows with the square of the bars side by side.
  constexpr double kMostBars = 2000;
  const double across = std::hypot(box.Width(), box.Height()) / GetPeriod(settings);
  const bool isGrid = (settings.nLineTypes & settings.kAll) == settings.kAll;
  // A grid's pieces grow with the square: 500 bars across already make 500 * 500 = 250,000. A grid
  // is refused beyond that, a single family beyond 2000 bars.
  if (across > kMostBars || (isGrid && across * across > kMostAttachmentPieces)) return false;

  Polygons families[] = {BuildLatticeBars(settings, false, box),
                         BuildLatticeBars(settings, true, box)};
  // With no bars to cut with, the object keeps its plain outline, and that counts as success.
  if (families[0].empty() && families[1].empty()) {
    object.VisitShownPaths([&](const JOV_VektPath& path) { AddCopy(paths, path); });
    return true;
  }
  // One shift serves both families, so their crossings are kept. It also undoes the growth to the
  // right and bottom in BuildLatticeBars.
  const JOV_Point<double> shift =
      box.Center() -
      Unite(polygons::GetBounds(families[0]), polygons::GetBounds(families[1])).Center();
  // Cut to size before they cross each other, most of their length never does.
  const Polygons surroundings{RectToPolygon(Grown(box, 1))};
  Polygons bars;
  for (Polygons& family : families) {
    polygons::Transform(family, Matrix3x3::Translation(shift.x, shift.y));
    polygons::Append(bars,
                     polygons::Combine(family, surroundings, polygons::Operation::kIntersection));
  }
  const auto operation =
      settings.bInverse ? polygons::Operation::kDifference : polygons::Operation::kIntersection;
  AddPolygons(paths, polygons::Combine(GetShownArea(object), bars, operation), kRefitTolerance);
  // Open lines have no area to combine, so they are cut on their own, with the same choice between
  // bars and spaces.
  AddOpenPaths(object, bars, !settings.bInverse, paths);
  return true;
}
