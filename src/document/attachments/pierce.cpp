/*
 * Replaces each shown outline by a path whose points are the holes to pierce, evenly spaced along
 * it. Gives up with false once the holes of all outlines together pass kMostAttachmentPieces; the
 * list may then already hold some of them.
 */
#include <cmath>

#include "document/attachments/attachment.h"
#include "document/objects/object.h"
#include "document/paths/path_polygons.h"
#include "geometry/lines.h"
#include "geometry/units.h"

bool BuildAttachment(const JOV_VektObject& object, const JOV_VektPierceData& settings,
                     JOV_VektPathList& paths) {
  const double spacing = settings.dSpacing * kDocumentUnitsPerInch;
  double total = 0;
  object.VisitShownPaths([&](const JOV_VektPath& path) {
    if (path.IsEmpty()) return;
    const PolylineWalk walk(PathToPolyline(path));
    double count = CountSteps(walk.GetLength(), spacing) + 1, step = spacing;
    // Where the last hole meets the first, a gap that is left over would tear.
    if (path.IsClosed()) {
      // A closed outline of 1.02 inches at 0.05 gives 20.4, so 20 holes 0.051 apart.
      count = std::max(std::round(walk.GetLength() / spacing), 1.0);
      step = walk.GetLength() / count;
    }
    if ((total += count) > kMostAttachmentPieces) return;
    auto holes = std::make_unique<JOV_VektPath>();
    holes->SetPierce(true);
    for (double hole = 0; hole < count; ++hole) {
      const JOV_Point<double> point = walk.GetPlace(hole * step).point;
      holes->LineTo(point.x, point.y);
    }
    paths.AddPath(std::move(holes));
  });
  return total <= kMostAttachmentPieces;
}
