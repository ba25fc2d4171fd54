/*
 * Splits the outlines of each leaf at a line segment and sorts the pieces into two shapes, one for
 * each side. A layer with these shapes takes the leaf's place, while a leaf that the segment
 * doesn't cut stays as it is.
 */
#include "editing/operations/knife.h"

#include <ranges>

#include "document/operations/results.h"
#include "document/operations/split.h"
#include "document/paths/path_interior.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

OperationResult JOV_VektObjectUtilsKnife::Cut(Sources sources, JOV_Point<double> from,
                                              JOV_Point<double> to) {
  if (from == to) return {};
  const auto cut = [&](const JOV_VektObject& leaf) -> Rewritten {
    const std::vector<const JOV_VektPath*> paths = GetOperandPaths(leaf);
    std::vector<std::vector<PathPiece>> pieces;
    for (const JOV_VektPath* path : paths)
      pieces.push_back(
          SplitAtSegment(*path, from * kDocumentUnitsPerInch, to * kDocumentUnitsPerInch));
    // A closed outline that is crossed once comes back as a single piece, but an open one, so the
    // count of pieces alone doesn't tell.
    const auto isCut = [&](size_t path) {
      const std::vector<PathPiece>& parts = pieces[path];
      return parts.size() > 1 ||
             (!parts.empty() && parts[0].path.IsClosed() != paths[path]->IsClosed());
    };
    const auto all = std::views::iota(size_t(0), paths.size());
    if (std::ranges::none_of(all, isCut)) return std::nullopt;
    // What stays whole takes along what lies in it, or its holes would be filled.
    const std::vector<std::vector<size_t>> outers = FindOuterPaths(paths, 1);
    // A piece of a cut path knows its side. A whole path climbs through its outer paths as long as
    // these are whole too, and takes the side of the last one reached, so a hole goes with its
    // shape even if the line passes between them.
    const auto getSide = [&](size_t path, const PathPiece& piece) {
      if (isCut(path)) return piece.side;
      while (!outers[path].empty() && !isCut(outers[path][0])) path = outers[path][0];
      return pieces[path][0].side;
    };
    ObjectPointer sides[] = {MakeShapeLike(leaf), MakeShapeLike(leaf)};
    // The comparison serves as an index: pieces on the right go to the second shape, all others to
    // the first, also those on the line.
    for (const size_t path : all)
      for (const PathPiece& piece : pieces[path])
        AddCopy(sides[getSide(path, piece) == PathPiece::kRight]->GetOwnPaths(), piece.path);
    ObjectPointer layer = MakeHolder(leaf, true);
    for (ObjectPointer& side : sides) {
      KeepPattern(*side, leaf);
      // A side that got no paths adds no empty shape to the layer.
      if (side->GetPathCount() > 0) layer->AddChild(std::move(side));
    }
    return layer;
  };
  return RewriteLeaves(sources, cut, {}, Clipped::kAsSeen, true);
}
