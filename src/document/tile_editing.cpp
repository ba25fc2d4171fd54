#include "document/tile_editing.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <span>

namespace {

using Box = JOV_Rect<int64_t>;
using Tile = JOV_VektTilingData::Tile;
using Tiles = std::vector<Tile>;
using Side = int64_t Box::*;
using Run = std::vector<size_t>;
using Design = JOV_VektTilingData::Design;
using Place = JOV_Rect<double>;  // of a shape
using Places = std::vector<Place>;

/// The sides of a tile as a line sees them: across it, and along it.
struct Axis {
  Side low, high, start, end;
  int64_t JOV_Point<int64_t>::*across;
};

constexpr Axis GetAxis(bool bHorizontal) {
  return bHorizontal
             ? Axis{&Box::top, &Box::bottom, &Box::left, &Box::right, &JOV_Point<int64_t>::y}
             : Axis{&Box::left, &Box::right, &Box::top, &Box::bottom, &JOV_Point<int64_t>::x};
}

/// Those that have this side on a line and overlap a stretch of it, in their order along it.
Run CollectOnLine(const Tiles& tiles, const Axis& axis, Side side, int64_t line,
                  int64_t from = INT64_MIN, int64_t to = INT64_MAX) {
  Run run;
  for (size_t i = 0; i < tiles.size(); ++i) {
    const Box& box = tiles[i].rect;
    if (box.*side == line && box.*axis.start < to && from < box.*axis.end) run.push_back(i);
  }
  std::ranges::sort(run, {}, [&](size_t i) { return tiles[i].rect.*axis.start; });
  return run;
}

JOV_VektTilingSeam FindSeam(const Tiles& tiles, const Box& tile, bool bHorizontal, int64_t line,
                            bool bWholeLine) {
  const Axis axis = GetAxis(bHorizontal);
  const Run before = CollectOnLine(tiles, axis, axis.high, line);
  const Run after = CollectOnLine(tiles, axis, axis.low, line);
  if (before.empty() || after.empty()) return {bHorizontal, before, after};

  // It grows until the tiles on both sides end together; a whole line goes on where they touch.
  const int64_t touch = bWholeLine ? 1 : 0;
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

constexpr struct {
  Side edge, opposite;
  double Place::*place;
  int out;  // the way out of the tiles
  unsigned axis;
} kSides[] = {{&Box::left, &Box::right, &Place::left, -1, 1},
              {&Box::right, &Box::left, &Place::right, 1, 1},
              {&Box::top, &Box::bottom, &Place::top, -1, 2},
              {&Box::bottom, &Box::top, &Place::bottom, 1, 2}};

Place GetBounds(std::span<const Place> places) {
  Place all;
  for (const Place& place : places) all = Unite(all, place);
  return all;
}

/// Where something lies once the design has been scaled from one box to another.
Place Follow(const Place& place, const Place& from, const Place& to) {
  const auto getFactor = [](double old, double now) { return old < 1 || now < 1 ? 1 : now / old; };
  const double x = getFactor(from.Width(), to.Width()), y = getFactor(from.Height(), to.Height());
  return {to.left + (place.left - from.left) * x, to.top + (place.top - from.top) * y,
          to.left + (place.right - from.left) * x, to.top + (place.bottom - from.top) * y};
}

/// What was cut in another size has to be cut anew.
Tiles Follow(const Tiles& tiles, const Place& from, const Place& to) {
  const bool bScaled =
      std::abs(to.Width() - from.Width()) >= 1 || std::abs(to.Height() - from.Height()) >= 1;
  Tiles followed;
  for (const Tile& tile : tiles) {
    const Place place = Follow(tile.rect, from, to);
    const Box rect{std::llround(place.left), std::llround(place.top), std::llround(place.right),
                   std::llround(place.bottom)};
    if (!rect.IsEmpty()) followed.push_back({rect, tile.bActive || bScaled});
  }
  return followed;
}

/// The shapes with a line across a side that would fit the mat. A frame around the design is cut
/// wherever there are lines, unless it fits whole.
Places FindCut(const Tiles& tiles, const Places& outlines, const Place& design,
               JOV_Point<double> mat) {
  Places cut;
  std::ranges::copy_if(outlines, std::back_inserter(cut), [&](const Place& outline) {
    const bool fitsX = outline.Width() <= mat.x, fitsY = outline.Height() <= mat.y;
    if (!(fitsX && fitsY) && outline.Contains(design)) return false;
    return std::ranges::any_of(tiles, [&](const Tile& tile) {
      const std::optional<Place> room = GetRoomInTile(tile.rect, outline);
      return room && ((fitsX && (room->left > outline.left || room->right < outline.right)) ||
                      (fitsY && (room->top > outline.top || room->bottom < outline.bottom)));
    });
  });
  return cut;
}

/// Those that weren't there, but for what was moved within the margin. What was is sorted by its
/// left sides.
Places FindNew(const Places& outlines, const Places& known) {
  constexpr double kNear = JOV_VektTilingData::kMargin;
  const auto isNew = [&](const Place& outline) {
    const auto isSame = [&outline](const Place& old) {
      return std::abs(old.Width() - outline.Width()) < 0.5 &&
             std::abs(old.Height() - outline.Height()) < 0.5 &&
             std::abs(old.left - outline.left) < kNear && std::abs(old.top - outline.top) < kNear;
    };
    const double left = outline.left;
    return std::none_of(std::ranges::lower_bound(known, left - kNear, {}, &Place::left),
                        std::ranges::upper_bound(known, left + kNear, {}, &Place::left), isSame);
  };
  Places found;
  std::ranges::copy_if(outlines, std::back_inserter(found), isNew);
  return found;
}

/// The ways to cover an area: along neither, one or both axes, the outer tiles get others beside
/// them instead of growing. An edge that was moved inwards over the design stays there.
std::vector<Tiles> Cover(const Tiles& tiles, const Place& before, const Places& known,
                         const Design& now, const Box& area) {
  Box old;
  for (const Tile& tile : tiles) old = Unite(old, tile.rect);
  std::vector<Tiles> ways(4, tiles);
  for (const auto& [edge, opposite, place, out, axis] : kSides) {
    const int64_t beyond = (area.*edge - old.*edge) * out;
    const bool bInwards = (before.*place - double(old.*edge)) * out >= 1;
    if (beyond <= 0 || (bInwards && (now.box.*place - before.*place) * out < 1)) continue;
    for (unsigned beside = 0; beside < ways.size(); ++beside) {
      Tiles& way = ways[beside];
      const bool bNew = (beside & axis) && beyond >= 2 * JOV_VektTilingData::kMargin;
      for (size_t i = 0, count = way.size(); i < count; ++i) {
        if (way[i].rect.*edge != old.*edge) continue;
        if (bNew) way.emplace_back(Tile{way[i].rect}).rect.*opposite = old.*edge;
        (bNew ? way.back() : way[i]).rect.*edge = area.*edge;
      }
    }
  }
  const Places added = FindNew(now.outlines, known);
  for (Tiles& way : ways)
    for (Tile& tile : way)
      tile.bActive |= std::ranges::any_of(added, [&tile](const Place& outline) {
        return GetRoomInTile(tile.rect, outline).has_value();
      });
  // Those come first that leave the most of what was cut already.
  std::ranges::stable_sort(ways, std::greater(), [](const Tiles& way) {
    return std::ranges::count(way, false, &Tile::bActive);
  });
  return ways;
}

/// Makes one tile of those in which a shape lies, and of what has to go with them.
void JoinTiles(Tiles& tiles, const Place& shape) {
  Box all;
  for (const Tile& tile : tiles)
    if (GetRoomInTile(tile.rect, shape)) all = Unite(all, tile.rect);
  const auto isIn = [&all](const Tile& tile) { return !Intersect(tile.rect, all).IsEmpty(); };
  for (Box former; std::exchange(former, all) != all;)
    for (const Tile& tile : tiles)
      if (isIn(tile)) all = Unite(all, tile.rect);
  const auto first = std::ranges::find_if(tiles, isIn);
  *first = {all};
  tiles.erase(std::remove_if(first + 1, tiles.end(), isIn), tiles.end());
}

}  // namespace

std::optional<JOV_VektTilingSeam> FindSeamAt(const JOV_VektTilingData& tiling,
                                             JOV_Point<int64_t> point, bool bWholeLine,
                                             int64_t reach) {
  for (const Tile& tile : tiling.GetTiles())
    for (const bool bHorizontal : {true, false}) {
      const Axis axis = GetAxis(bHorizontal);
      const int64_t along = bHorizontal ? point.x : point.y;
      if (along < tile.rect.*axis.start || along > tile.rect.*axis.end) continue;
      for (const int64_t line : {tile.rect.*axis.low, tile.rect.*axis.high})
        if (std::abs(line - point.*axis.across) <= reach)
          return FindSeam(tiling.GetTiles(), tile.rect, bHorizontal, line, bWholeLine);
    }
  return {};
}

bool MoveSeam(JOV_VektTilingData& tiling, const JOV_VektTilingSeam& seam, JOV_Point<int64_t> to) {
  constexpr auto kCustom = JOV_VektTilingData::Type::kCustom;
  const Axis axis = GetAxis(seam.bHorizontal);
  const int64_t line = to.*axis.across;
  Tiles& tiles = tiling.GetTiles();
  const bool bRegular = tiling.GetColumns().type != kCustom && tiling.GetRows().type != kCustom;
  if (bRegular && (seam.vBefore.empty() || seam.vAfter.empty())) {
    Box area = tiling.GetTilesBounds();
    area.*(seam.vBefore.empty() ? axis.low : axis.high) = line;
    if (area.*axis.low > area.*axis.high) std::swap(area.*axis.low, area.*axis.high);
    if (area.IsEmpty()) return false;
    tiles = {{area}};
    tiling.LayoutTiles();
    return true;
  }
  if (std::ranges::any_of(seam.vBefore,
                          [&](size_t i) { return line <= tiles[i].rect.*axis.low; }) ||
      std::ranges::any_of(seam.vAfter, [&](size_t i) { return line >= tiles[i].rect.*axis.high; }))
    return false;
  for (const size_t i : seam.vBefore) tiles[i].rect.*axis.high = line;
  for (const size_t i : seam.vAfter) tiles[i].rect.*axis.low = line;
  tiling.MarkCustom(true, true);
  return true;
}

bool SplitTiles(JOV_VektTilingData& tiling, JOV_Point<int64_t> point, bool bHorizontal,
                bool bWholeLine) {
  const Axis axis = GetAxis(bHorizontal);
  const int64_t line = point.*axis.across;
  Tiles split;
  for (const Tile& tile : tiling.GetTiles()) {
    const bool bCrossed = tile.rect.*axis.low < line && line < tile.rect.*axis.high;
    if (!bCrossed || !(bWholeLine || tile.rect.Contains(point))) {
      split.push_back(tile);
      continue;
    }
    split.emplace_back(Tile{tile.rect}).rect.*axis.high = line;
    split.emplace_back(Tile{tile.rect}).rect.*axis.low = line;
  }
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
  for (const Axis axis : {GetAxis(true), GetAxis(false)})
    for (const auto& [theirs, own] : {std::pair(axis.high, axis.low), {axis.low, axis.high}}) {
      const Run heirs =
          CollectOnLine(tiles, axis, theirs, gone.*own, gone.*axis.start, gone.*axis.end);
      if (heirs.empty() || tiles[heirs.front()].rect.*axis.start != gone.*axis.start ||
          tiles[heirs.back()].rect.*axis.end != gone.*axis.end)
        continue;
      for (const size_t i : heirs) tiles[i].rect.*theirs = gone.*theirs;
      tiles.erase(tile);
      tiling.MarkCustom(true, true);
      return true;
    }
  return false;
}

bool IsScaled(const Design& before, const Design& now) {
  // A project that was opened may tell only the box.
  const bool bTold = !before.outlines.empty();
  const Place from = bTold ? GetBounds(before.outlines) : before.box;
  const Place to = bTold ? GetBounds(now.outlines) : now.box;
  // Any single box could be another in a new size, unless its sides have grown alike.
  const double least = std::min({from.Width(), from.Height(), to.Width(), to.Height()});
  if (before.outlines.size() < 2 &&
      std::abs(from.Width() * to.Height() - from.Height() * to.Width()) > 1.5 * least)
    return false;
  return !bTold ||
         std::ranges::equal(before.outlines, now.outlines, [&](const Place& old, const Place& is) {
           const Place scaled = Follow(old, from, to);
           const Place moved = old.Moved(to.left - from.left, to.top - from.top);
           return std::ranges::all_of(kSides, [&](const auto& side) {
             // Strokes may keep their width.
             const double most = 1 + 0.02 * std::abs(scaled.*side.place - moved.*side.place);
             return std::abs(is.*side.place - scaled.*side.place) <= most;
           });
         });
}

Tiles FitTiles(const Tiles& tiles, const Design& before, const Design& now, const Box& area,
               JOV_Point<double> mat) {
  // What is new lies on top, and so comes after what was there.
  const size_t common = std::min(before.outlines.size(), now.outlines.size());
  const Place from = common ? GetBounds(std::span(before.outlines).first(common)) : before.box;
  const Place to = common ? GetBounds(std::span(now.outlines).first(common)) : now.box;
  const Place lay = Unite(before.box, GetBounds(before.all));
  const Tiles scaled = Follow(tiles, from, to);
  Places followed;
  for (const Place& place : before.all) followed.push_back(Follow(place, from, to));
  const std::vector<Tiles> stretched = Cover(scaled, Follow(lay, from, to), followed, now, area);
  if (IsScaled(before, now)) return stretched[0];

  const auto findCut = [&](const Tiles& way, const Places& outlines) {
    return FindCut(way, outlines, before.box, mat);
  };
  const auto countTooLarge = [&](const Tiles& way) {
    return std::ranges::count_if(way, [&](const Tile& tile) {
      const Place part = Intersect(Place(tile.rect), now.box);
      return part.Width() > mat.x + 1 || part.Height() > mat.y + 1;
    });
  };
  Places known = findCut(tiles, before.all);
  if (!common) known = std::ranges::min({known, findCut(scaled, now.outlines)}, {}, &Places::size);
  std::vector<Tiles> all;
  for (std::vector<Tiles> ways : {Cover(tiles, lay, before.all, now, area), stretched}) {
    all.insert(all.end(), ways.begin(), ways.end());
    // One more is none where hundreds are.
    std::erase_if(ways, [&](const Tiles& way) {
      return findCut(way, now.outlines).size() > known.size() + known.size() / 8;
    });
    if (!ways.empty()) return *std::ranges::min_element(ways, {}, countTooLarge);
  }
  for (Tiles& way : all)
    for (const Place& shape : findCut(way, now.outlines))
      if (std::ranges::find(known, shape) == known.end()) JoinTiles(way, shape);
  return *std::ranges::max_element(
      all, {}, [&](const Tiles& way) { return std::ssize(way) - countTooLarge(way); });
}
