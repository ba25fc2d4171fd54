/*
 * Finds, moves and cuts the lines between tiles, and removes single tiles. TileAxis names the
 * sides through member pointers, so the same code serves horizontal and upright lines. FindSeamAt
 * picks a line near a point and FindSeam collects the tiles that must move with it; MoveSeam then
 * passes that seam to PutSeam or has a regular grid laid out again. Seams hold indexes into the
 * tile vector, so they are void once tiles are added, removed or laid out anew.
 */
#include "document/tile_editing.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Box = JOV_Rect<int64_t>;
using Tile = JOV_VektTilingData::Tile;
using Tiles = std::vector<Tile>;
using Side = int64_t Box::*;
using Run = std::vector<size_t>;
using Axis = TileAxis<int64_t>;

/// Those that have this side on a line and overlap a stretch of it, in their order along it.
Run CollectOnLine(const Tiles& tiles, const Axis& axis, Side side, int64_t line,
                  int64_t from = INT64_MIN, int64_t to = INT64_MAX) {
  Run run;
  for (size_t i = 0; i < tiles.size(); ++i) {
    const Box& box = tiles[i].rect;
    // Both comparisons are strict, so a tile that merely touches an end of the stretch is left
    // out.
    if (box.*side == line && box.*axis.start < to && from < box.*axis.end) run.push_back(i);
  }
  std::ranges::sort(run, {}, [&](size_t i) { return tiles[i].rect.*axis.start; });
  return run;
}

}  // namespace

JOV_VektTilingSeam FindSeam(const Tiles& tiles, const Box& tile, bool bHorizontal, int64_t line,
                            bool bWholeLine) {
  const Axis axis = GetTileAxis(bHorizontal);
  const Run before = CollectOnLine(tiles, axis, axis.high, line);
  const Run after = CollectOnLine(tiles, axis, axis.low, line);
  // With tiles on one side only, this is an outer edge, which is taken whole whatever bWholeLine
  // says.
  if (before.empty() || after.empty()) return {bHorizontal, before, after};

  // It grows until the tiles on both sides end together; a whole line goes on where they touch.
  const int64_t touch = bWholeLine ? 1 : 0;
  // Say tiles 0-10 and 10-20 lie above the line, 0-5 and 5-20 below, and the search starts from
  // 0-5. The first pass widens it to 0-10, the second to 0-20, and the third finds nothing wider
  // and returns all four. In coordinates of whole units, a touch of 1 also lets in tiles that only
  // meet the end of the stretch.
  for (int64_t from = tile.*axis.start, to = tile.*axis.end;;) {
    JOV_VektTilingSeam seam{bHorizontal,
                            CollectOnLine(tiles, axis, axis.high, line, from - touch, to + touch),
                            CollectOnLine(tiles, axis, axis.low, line, from - touch, to + touch)};
    const int64_t length = to - from;
    for (const Run* run : {&seam.vBefore, &seam.vAfter})
      for (const size_t i : *run) {
        from = std::min(from, tiles[i].rect.*axis.start);
        to = std::max(to, tiles[i].rect.*axis.end);
      }
    if (to - from == length) return seam;
  }
}

bool PutSeam(Tiles& tiles, const JOV_VektTilingSeam& seam, int64_t line) {
  const Axis axis = GetTileAxis(seam.bHorizontal);
  // Everything is checked before the first write, so a refusal leaves the tiles as they were.
  // Between tiles 0-10 and 10-20 the line may go to 1 through 19.
  if (std::ranges::any_of(seam.vBefore,
                          [&](size_t i) { return line <= tiles[i].rect.*axis.low; }) ||
      std::ranges::any_of(seam.vAfter, [&](size_t i) { return line >= tiles[i].rect.*axis.high; }))
    return false;
  for (const size_t i : seam.vBefore) tiles[i].rect.*axis.high = line;
  for (const size_t i : seam.vAfter) tiles[i].rect.*axis.low = line;
  return true;
}

std::optional<JOV_VektTilingSeam> FindSeamAt(const JOV_VektTilingData& tiling,
                                             JOV_Point<int64_t> point, bool bWholeLine,
                                             int64_t reach) {
  for (const Tile& tile : tiling.GetTiles())
    for (const bool bHorizontal : {true, false}) {
      const Axis axis = GetTileAxis(bHorizontal);
      const int64_t along = bHorizontal ? point.x : point.y;
      if (along < tile.rect.*axis.start || along > tile.rect.*axis.end) continue;
      // The first line within reach wins, not the nearest. At a tile's corner the horizontal one
      // is found first.
      for (const int64_t line : {tile.rect.*axis.low, tile.rect.*axis.high})
        if (std::abs(line - point.*axis.across) <= reach)
          return FindSeam(tiling.GetTiles(), tile.rect, bHorizontal, line, bWholeLine);
    }
  return {};
}

bool MoveSeam(JOV_VektTilingData& tiling, const JOV_VektTilingSeam& seam, JOV_Point<int64_t> to) {
  constexpr auto kCustom = JOV_VektTilingData::Type::kCustom;
  const Axis axis = GetTileAxis(seam.bHorizontal);
  const int64_t line = to.*axis.across;
  Tiles& tiles = tiling.GetTiles();
  const bool bRegular = tiling.GetColumns().type != kCustom && tiling.GetRows().type != kCustom;
  if (bRegular && (seam.vBefore.empty() || seam.vAfter.empty())) {
    Box area = tiling.GetTilesBounds();
    area.*(seam.vBefore.empty() ? axis.low : axis.high) = line;
    // An edge may be dragged past the opposite one: for an area of 0 to 100, moving the right edge
    // to -20 gives -20 to 0.
    if (area.*axis.low > area.*axis.high) std::swap(area.*axis.low, area.*axis.high);
    if (area.IsEmpty()) return false;
    // One tile over the new area replaces the old ones, so that the bounds are already right when
    // the grid is laid out.
    tiles = {{area}};
    tiling.LayoutTiles();
    return true;
  }
  if (!PutSeam(tiles, seam, line)) return false;
  tiling.MarkCustom(true, true);
  return true;
}

bool SplitTiles(JOV_VektTilingData& tiling, JOV_Point<int64_t> point, bool bHorizontal,
                bool bWholeLine) {
  const Axis axis = GetTileAxis(bHorizontal);
  const int64_t line = point.*axis.across;
  Tiles split;
  for (const Tile& tile : tiling.GetTiles()) {
    // A line that runs along a tile's edge doesn't cross it, so neither half can be empty.
    const bool bCrossed = tile.rect.*axis.low < line && line < tile.rect.*axis.high;
    if (!bCrossed || !(bWholeLine || tile.rect.Contains(point))) {
      split.push_back(tile);
      continue;
    }
    split.emplace_back(Tile{tile.rect}).rect.*axis.high = line;
    split.emplace_back(Tile{tile.rect}).rect.*axis.low = line;
  }
  // Each cut adds one tile, so an equal count means that nothing was cut.
  if (split.size() == tiling.GetTiles().size()) return false;
  tiling.GetTiles() = std::move(split);
  tiling.MarkCustom(!bHorizontal, bHorizontal);
  return true;
}

bool DeleteTile(JOV_VektTilingData& tiling, JOV_Point<int64_t> point) {
  Tiles& tiles = tiling.GetTiles();
  const auto tile =
      std::ranges::find_if(tiles, [point](const Tile& one) { return one.rect.Contains(point); });
  if (tile == tiles.end()) return false;
  const Box gone = tile->rect;
  for (const Axis axis : {GetTileAxis(true), GetTileAxis(false)})
    for (const auto& [theirs, own] : {std::pair(axis.high, axis.low), {axis.low, axis.high}}) {
      const Run heirs =
          CollectOnLine(tiles, axis, theirs, gone.*own, gone.*axis.start, gone.*axis.end);
      // The heirs are sorted along the side and overlap it, so their outer ends tell whether they
      // span it exactly. For a side of 0-20, neighbours 0-8 and 8-20 will do, but 0-8 and 8-30
      // won't, and the next side is tried.
      if (heirs.empty() || tiles[heirs.front()].rect.*axis.start != gone.*axis.start ||
          tiles[heirs.back()].rect.*axis.end != gone.*axis.end)
        continue;
      for (const size_t i : heirs) {
        tiles[i].rect.*theirs = gone.*theirs;
        tiles[i].bActive |= tile->bActive;
      }
      // Must come after the loop: erasing shifts the places that heirs holds and ends the use of
      // `tile`.
      tiles.erase(tile);
      tiling.MarkCustom(true, true);
      return true;
    }
  return false;
}
