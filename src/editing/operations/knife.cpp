#include "editing/operations/knife.h"

#include "document/operations/results.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

OperationResult JOV_VektObjectUtilsKnife::Cut(Sources sources, JOV_Point<double> from,
                                              JOV_Point<double> to) {
  if (from == to) return {};
  const auto cut = [&](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer sides[] = {MakeShapeLike(leaf), MakeShapeLike(leaf)};
    bool isCut = false;
    for (const JOV_VektPath* path : GetOperandPaths(leaf)) {
      const std::vector<PathPiece> pieces =
          SplitAtSegment(*path, from * kDocumentUnitsPerInch, to * kDocumentUnitsPerInch);
      for (const PathPiece& piece : pieces) {
        isCut |= pieces.size() > 1 || piece.path.IsClosed() != path->IsClosed();
        AddCopy(sides[piece.side == PathPiece::kRight]->GetOwnPaths(), piece.path);
      }
    }
    if (!isCut) return std::nullopt;
    ObjectPointer layer = MakeHolder(leaf, true);
    for (ObjectPointer& side : sides) {
      KeepPattern(*side, leaf);
      if (side->GetPathCount() > 0) layer->AddChild(std::move(side));
    }
    return layer;
  };
  return RewriteLeaves(sources, cut, {}, Clipped::kAsSeen, true);
}
