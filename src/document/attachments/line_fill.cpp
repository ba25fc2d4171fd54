/*
 * Fills an object's area with parallel lines, in one or more sets at different angles. AddLines
 * turns the area back so that its lines run level, cuts them into spans and turns the ends forward
 * again.
 */
#include <cmath>

#include "document/attachments/attachment.h"
#include "document/objects/object.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// The lines of one angle are laid over a square that covers the object however it is turned.
bool AddLines(Polygons area, const JOV_Rect<double>& box, const JOV_VektLineFillSettings& settings,
              double angle, JOV_VektPathList& paths) {
  constexpr double kMargin = 40;
  const Matrix3x3 turn = GetTurnMatrix(angle).About(box.Center());
  polygons::Transform(area, turn.Inverse());
  const PolygonRegion region(area);

  const double side = std::hypot(box.Width(), box.Height()) + kMargin;
  const double pitch = settings.fSpacing * kDocumentUnitsPerInch;
  if (side / pitch > kMostAttachmentPieces) return false;
  // Half of the steps lie on either side of the centre.
  double first = box.Center().y - CountSteps(side, pitch) * pitch / 2;
  // A line on an edge, or as good as there, would be cut again with the outline.
  const auto isOnLine = [&](double edge) {
    constexpr double kBeside = 0.5;
    // The remainder is the distance to the nearest line: with a pitch of 10 and the first line at
    // 0, an edge at 99.7 gives -0.3 and counts as on it.
    return std::abs(std::remainder(edge - first, pitch)) < kBeside;
  };
  if (isOnLine(region.GetBounds().top) || isOnLine(region.GetBounds().bottom)) first -= pitch / 2;
  const double end = box.Center().y + side / 2;
  for (int line = 0; first + line * pitch < end; ++line) {
    const double y = first + line * pitch;
    auto spans = region.GetSpans(y);
    const bool backwards = settings.bAlternate && line % 2;
    // Every other line runs back: spans 0 to 10 and 20 to 30 become 30 to 20, then 10 to 0.
    if (backwards) std::ranges::reverse(spans);
    for (auto [from, to] : spans) {
      if (backwards) std::swap(from, to);
      AddPolygon(paths, {turn.Map(Point(from, y)), turn.Map(Point(to, y))}, false);
    }
    // The list also holds the lines of earlier sets, so the limit is for all of them together.
    if (paths.GetPathCount() > kMostAttachmentPieces) return false;
  }
  return true;
}

}  // namespace

bool BuildAttachment(const JOV_VektObject& object, const JOV_VektLineFillSettings& settings,
                     JOV_VektPathList& paths) {
  const Polygons area = GetShownArea(object);
  const int64_t sets = settings.nCrossHatch + 1;
  for (int64_t set = 0; set < sets; ++set) {
    // The sets share a half turn: an nCrossHatch of 2 makes three, at 0, 60 and 120 degrees from
    // fAngle.
    const double angle = settings.fAngle + 180.0 * double(set) / double(sets);
    if (!AddLines(area, object.GetBounds(), settings, angle, paths)) return false;
  }
  if (settings.bKeepOutline)
    object.VisitShownPaths([&](const JOV_VektPath& path) { AddCopy(paths, path); });
  return true;
}
