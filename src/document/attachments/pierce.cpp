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
    // A hole at the very end of a closed outline would be its first once more.
    const double length = walk.GetLength() - (path.IsClosed() ? 2 * kSizeSlack : 0);
    const double last = std::max(CountSteps(length, spacing), 0.0);
    if ((total += last + 1) > kMostAttachmentPieces) return;
    auto holes = std::make_unique<JOV_VektPath>();
    holes->SetPierce(true);
    for (double hole = 0; hole <= last; ++hole) {
      const JOV_Point<double> point = walk.GetPlace(hole * spacing).point;
      holes->LineTo(point.x, point.y);
    }
    paths.AddPath(std::move(holes));
  });
  return total <= kMostAttachmentPieces;
}
