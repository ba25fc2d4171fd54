#pragma once

#include <optional>

#include "document/tiling.h"

// Shaping tiles by hand. Points are in document units. What can't be done answers false and changes
// nothing; afterwards the tiles still cover their area, and none is empty.

/// A stretch of line that tiles share and that can be moved as one. It holds until they change.
struct JOV_VektTilingSeam {
  bool bHorizontal;
  /// The places of the tiles above it or to its left, and of the others. An outer edge has one
  /// kind.
  std::vector<size_t> vBefore, vAfter;

  bool IsHorizontal() const { return bHorizontal; }
};

/// The seam within `reach` of a point: as long as it runs, or as short as it can be.
std::optional<JOV_VektTilingSeam> FindSeamAt(const JOV_VektTilingData& tiling,
                                             JOV_Point<int64_t> point, bool bWholeLine,
                                             int64_t reach = 4);
/// A regular grid whose outer edge is moved is laid out again; any other move makes it custom.
bool MoveSeam(JOV_VektTilingData& tiling, const JOV_VektTilingSeam& seam, JOV_Point<int64_t> to);
/// Divides the tile at the point, or all that a line through it crosses.
bool SplitTiles(JOV_VektTilingData& tiling, JOV_Point<int64_t> point, bool bHorizontal,
                bool bWholeLine);
/// Gives the tile at the point to the neighbours that span one of its sides exactly.
bool DeleteTile(JOV_VektTilingData& tiling, JOV_Point<int64_t> point);

/// Has tiles follow their design to where it is now, and cover all of it. The lines go as most of
/// the shapes went. Where one ran between them and now cuts through one, it goes to the next clear
/// place. No tile becomes larger than `most` as long as there can be another beside it. What was
/// cut already, in a tile that isn't ticked, isn't cut again, and what is new is cut. False if they
/// have to be laid out anew: something else lies there, or what was cut in a grid has another size.
bool FitTiles(std::vector<JOV_VektTilingData::Tile>& tiles,
              const JOV_VektTilingData::Design& before, JOV_VektTilingData::Design& now,
              JOV_Point<double> most, bool bByHand);
