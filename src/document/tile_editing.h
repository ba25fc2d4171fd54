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

// What lines are moved by.

/// The sides of a rectangle as a line sees them: across it, and along it.
template <class T>
struct TileAxis {
  T JOV_Rect<T>::*low, JOV_Rect<T>::*high, JOV_Rect<T>::*start, JOV_Rect<T>::*end;
  T JOV_Point<T>::*across;
};

template <class T = int64_t>
constexpr TileAxis<T> GetTileAxis(bool bHorizontal) {
  using Rect = JOV_Rect<T>;
  using Point = JOV_Point<T>;
  return bHorizontal ? TileAxis<T>{&Rect::top, &Rect::bottom, &Rect::left, &Rect::right, &Point::y}
                     : TileAxis<T>{&Rect::left, &Rect::right, &Rect::top, &Rect::bottom, &Point::x};
}

/// The seam that a tile has on a line.
JOV_VektTilingSeam FindSeam(const std::vector<JOV_VektTilingData::Tile>& tiles,
                            const JOV_Rect<int64_t>& tile, bool bHorizontal, int64_t line,
                            bool bWholeLine);
/// Has the tiles on both sides of a seam meet elsewhere. False if one would be gone.
bool PutSeam(std::vector<JOV_VektTilingData::Tile>& tiles, const JOV_VektTilingSeam& seam,
             int64_t line);
