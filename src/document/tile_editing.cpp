#include "document/tile_editing.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

#include "geometry/plane.h"

namespace {

using Box = JOV_Rect<int64_t>;
using Tile = JOV_VektTilingData::Tile;
using Tiles = std::vector<Tile>;
using Side = int64_t Box::*;
using Run = std::vector<size_t>;
using Design = JOV_VektTilingData::Design;
using Place = JOV_Rect<double>;  // of a shape
using Places = std::vector<Place>;

/// The sides of a rectangle as a line sees them: across it, and along it.
template <class T>
struct AxisOf {
  T JOV_Rect<T>::*low, JOV_Rect<T>::*high, JOV_Rect<T>::*start, JOV_Rect<T>::*end;
  T JOV_Point<T>::*across;
};
using Axis = AxisOf<int64_t>;

template <class T = int64_t>
constexpr AxisOf<T> GetAxis(bool bHorizontal) {
  using Rect = JOV_Rect<T>;
  using Point = JOV_Point<T>;
  return bHorizontal ? AxisOf<T>{&Rect::top, &Rect::bottom, &Rect::left, &Rect::right, &Point::y}
                     : AxisOf<T>{&Rect::left, &Rect::right, &Rect::top, &Rect::bottom, &Point::x};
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

/// Has the tiles on both sides of a seam meet elsewhere. False if one would be gone.
bool PutSeam(Tiles& tiles, const JOV_VektTilingSeam& seam, int64_t line) {
  const Axis axis = GetAxis(seam.bHorizontal);
  if (std::ranges::any_of(seam.vBefore,
                          [&](size_t i) { return line <= tiles[i].rect.*axis.low; }) ||
      std::ranges::any_of(seam.vAfter, [&](size_t i) { return line >= tiles[i].rect.*axis.high; }))
    return false;
  for (const size_t i : seam.vBefore) tiles[i].rect.*axis.high = line;
  for (const size_t i : seam.vAfter) tiles[i].rect.*axis.low = line;
  return true;
}

Place GetBounds(std::span<const Place> places) {
  Place all;
  for (const Place& place : places) all = Unite(all, place);
  return all;
}

Places GetAll(const Design& design) {
  Places all = design.outlines;
  all.insert(all.end(), design.hidden.begin(), design.hidden.end());
  return all;
}

/// What was cut may be moved so far.
constexpr double kNear = JOV_VektTilingData::kMargin;

bool IsSameSize(const Place& a, const Place& b) {
  return std::abs(a.Width() - b.Width()) < 0.5 && std::abs(a.Height() - b.Height()) < 0.5;
}

/// By this, one of thousands of shapes is found at once: those in a row or a column differ in it.
double GetOrder(const Place& place) { return place.left + 0.618 * place.top; }

Places Sort(Places places) {
  std::ranges::sort(places, {}, GetOrder);
  return places;
}

/// Whether there is one of this size within reach.
bool Has(const Places& sorted, const Place& place, double reach) {
  const double order = GetOrder(place);
  return std::any_of(std::ranges::lower_bound(sorted, order - 2 * reach, {}, GetOrder),
                     std::ranges::upper_bound(sorted, order + 2 * reach, {}, GetOrder),
                     [&](const Place& other) {
                       return IsNear({place.left, place.top}, {other.left, other.top}, reach) &&
                              IsSameSize(place, other);
                     });
}

/// The way of a design from one box to another, after it was turned by 90°, flipped, or neither.
struct Motion {
  bool bTurned = false;
  JOV_Point<double> factor{1, 1}, start{};
  bool bAnother = false;  // what was cut of it doesn't fit

  Motion(JOV_Point<double> way = {}) : start(way) {}
  Motion(Place from, const Place& to, bool bTurned = false, bool bFlippedX = false,
         bool bFlippedY = false)
      : bTurned(bTurned), bAnother(bTurned ^ bFlippedX ^ bFlippedY) {
    if (bTurned) from = {from.top, from.left, from.bottom, from.right};
    const auto lay = [this](double size, double now, bool bFlipped) {
      bAnother |= std::abs(size - now) > JOV_VektTilingData::kSameSize;
      return (size < 1 || now < 1 ? 1 : now / size) * (bFlipped ? -1 : 1);
    };
    factor = {lay(from.Width(), to.Width(), bFlippedX), lay(from.Height(), to.Height(), bFlippedY)};
    start = {(bFlippedX ? to.right : to.left) - from.left * factor.x,
             (bFlippedY ? to.bottom : to.top) - from.top * factor.y};
  }

  JOV_Point<double> Map(JOV_Point<double> point) const {
    if (bTurned) std::swap(point.x, point.y);
    return {point.x * factor.x + start.x, point.y * factor.y + start.y};
  }
  Place Map(const Place& place) const {
    return BoxBetween(Map(JOV_Point<double>{place.left, place.top}),
                      Map(JOV_Point<double>{place.right, place.bottom}));
  }
  Places Map(Places places) const {
    for (Place& place : places) place = Map(place);
    return places;
  }
};

/// The way that a shape went if it is the nearest one of its size.
std::optional<JOV_Point<double>> FindWay(const Place& shape, const Places& now) {
  const auto getWay = [&shape](const Place& place) {
    return JOV_Point<double>{place.left - shape.left, place.top - shape.top};
  };
  const auto getDistance = [&](const Place& place) {
    return IsSameSize(shape, place) ? Dot(getWay(place), getWay(place)) : INFINITY;
  };
  const auto nearest = std::ranges::min_element(now, {}, getDistance);
  if (nearest == now.end() || getDistance(*nearest) == INFINITY) return {};
  return getWay(*nearest);
}

/// Where most of the shapes went; nothing when they were replaced.
std::optional<Motion> FindMotion(const Places& old, const Places& now) {
  if (old.empty()) return Motion();
  std::vector<Motion> motions(1);
  for (size_t i = 0; i < old.size(); i += 1 + old.size() / 8)
    if (const auto way = FindWay(old[i], now)) motions.emplace_back(*way);
  // What is new lies on top.
  const size_t common = std::min(old.size(), now.size());
  const Place from = GetBounds(std::span(old).first(common));
  const Place to = GetBounds(std::span(now).first(common));
  for (const bool bMirrored : {false, true})
    for (const bool bTurned : {false, true})
      for (const bool bFlippedX : {false, true})
        motions.emplace_back(from, to, bTurned, bFlippedX, bMirrored ^ bTurned ^ bFlippedX);
  // Any single box could be another in a new size, unless its sides have grown alike.
  if (common < 2)
    std::erase_if(motions, [](const Motion& motion) {
      return std::abs(std::abs(motion.factor.x) - std::abs(motion.factor.y)) > 0.01;
    });
  const Places sorted = Sort(now);
  const size_t step = 1 + old.size() / 1000;  // of thousands, some tell as much
  std::optional<Motion> best;
  std::pair<size_t, size_t> most{common / step / 4, SIZE_MAX};
  for (const Motion& motion : motions) {
    // Where signs in rows are all alike, their order tells which way they were turned, if at all.
    std::pair<size_t, size_t> found{0, &motion == &motions[0] ? old.size() : 0};
    for (size_t i = 0; i < old.size(); i += step) {
      const Place place = motion.Map(old[i]);
      found.first += Has(sorted, place, 1);
      found.second += i < now.size() && AreEdgesNear(place, now[i], 1);
    }
    if (found > most) best = motion, most = found;
  }
  return best;
}

/// The way from where most of these are to where they were.
std::optional<JOV_Point<double>> FindWayBack(const Places& shapes, const Places& former) {
  std::optional<JOV_Point<double>> back;
  std::ptrdiff_t most = std::ssize(shapes) / 2;
  for (size_t i = 0; i < shapes.size(); i += 1 + shapes.size() / 8)
    if (const auto way = FindWay(shapes[i], former)) {
      const auto found = std::ranges::count_if(shapes, [&](const Place& shape) {
        return Has(former, shape.Moved(way->x, way->y), kNear);
      });
      if (found > most) back = way, most = found;
    }
  return back;
}

/// A line between tiles should go around what would fit into one, but not around weeding lines.
bool IsInTheWay(const Place& shape, bool bHorizontal, double most) {
  return (bHorizontal ? shape.Height() : shape.Width()) <= most &&
         std::min(shape.Width(), shape.Height()) >= 1;
}

/// Whether a line cuts through such a one.
bool IsCut(const Places& shapes, const Box& stretch, bool bHorizontal, int64_t line, double most) {
  const auto axis = GetAxis<double>(bHorizontal);
  Place before = stretch, after = stretch;
  before.*axis.high = after.*axis.low = double(line);
  return std::ranges::any_of(shapes, [&](const Place& shape) {
    return IsInTheWay(shape, bHorizontal, most) && GetRoomInTile(before, shape) &&
           GetRoomInTile(after, shape);
  });
}

/// The places along an axis where a line cuts through no shape that would fit into a tile.
std::vector<int64_t> FindClear(const Places& shapes, const Box& stretch, bool bHorizontal,
                               int64_t line, double most) {
  const auto axis = GetAxis<double>(bHorizontal);
  const Place area = stretch;
  std::vector<std::pair<double, double>> taken{{area.*axis.high, area.*axis.high}};
  for (const Place& shape : shapes)
    if (IsInTheWay(shape, bHorizontal, most) && GetRoomInTile(area, shape))
      taken.emplace_back(shape.*axis.low, shape.*axis.high);
  std::ranges::sort(taken);
  std::vector<int64_t> clear;
  double end = area.*axis.low;
  for (const auto& [low, high] : taken) {
    if (low - end >= 2) {
      const double room = std::min<double>(JOV_VektTilingData::kMargin, (low - end) / 2);
      clear.push_back(std::llround(std::clamp(double(line), end + room, low - room)));
    }
    end = std::max(end, high);
  }
  std::ranges::sort(clear, {}, [line](int64_t place) { return std::abs(place - line); });
  return clear;
}

/// Tiles on their way to a design that has changed.
struct Fitting {
  Tiles former;  // as most of the design has taken them along
  Places known;  // the shapes as they would lie in those if none had changed
  Places gone;   // those that don't
  std::optional<JOV_Point<double>> back;  // to them, from where most of them are now
  Places strays;                          // those of them that went another way
  Places shapes;                          // as they are
  Places seen;
  Place formerBox, box;    // around what is seen
  JOV_Point<double> most;  // of a tile

  /// Something in an area is new or comes from a tile that isn't cut yet.
  bool IsDue(const Box& area) const;
  bool Fits(const Tile& tile, const Place& design) const {
    const Place part = Intersect(Place(tile.rect), design);
    return part.Width() <= most.x + 1 && part.Height() <= most.y + 1;
  }
  /// Whether tiles may take the place of others: all still fit, or there is nothing to cut in them.
  bool MayBecome(const Tiles& tiles, const Tiles& others) const {
    return std::ranges::equal(tiles, others, [this](const Tile& old, const Tile& now) {
      return old == now ||
             (old.bActive ? Fits(now, box) || !Fits(old, formerBox) : !IsDue(now.rect));
    });
  }
  /// Covers what lies beyond the tiles. That gets others where the outer ones can't take it.
  void ReachOut(Tiles& tiles) const;
  /// Has lines that ran between the shapes and now cut through one go to the next clear place.
  /// False if some can't.
  bool AvoidShapes(Tiles& tiles) const;
};

bool Fitting::IsDue(const Box& area) const {
  Places due;
  std::ranges::copy_if(seen, std::back_inserter(due), [&area](const Place& shape) {
    return GetRoomInTile(area, shape).has_value();
  });
  const auto leaveOut = [&](const Places& old, JOV_Point<double> way) {
    Places uncut;
    for (const Tile& tile : former)
      if (const Place part = Intersect(Place(tile.rect), Place(area).Moved(way.x, way.y));
          tile.bActive && !part.IsEmpty())
        uncut.push_back(part);
    std::erase_if(due, [&](const Place& shape) {
      const Place place = shape.Moved(way.x, way.y);
      return Has(old, place, kNear) && std::ranges::none_of(uncut, [&](const Place& part) {
               return GetRoomInTile(part, place).has_value();
             });
    });
  };
  leaveOut(known, {});
  if (back) leaveOut(gone, *back);
  // Some may have been pushed a little, each by itself.
  for (int i = 0; i < 10 && !due.empty(); ++i) {
    const Place shape = due.front();
    const auto way = FindWay(shape, strays);
    if (!way || !shape.Contains(shape.Center() + *way)) break;
    leaveOut(strays, *way);
  }
  return !due.empty();
}

bool Fitting::AvoidShapes(Tiles& tiles) const {
  bool bClear = true;
  for (const bool bHorizontal : {false, true})
    for (size_t i = 0; i < tiles.size(); ++i) {
      const Axis axis = GetAxis(bHorizontal);
      const int64_t line = tiles[i].rect.*axis.high;
      const JOV_VektTilingSeam seam = FindSeam(tiles, tiles[i].rect, bHorizontal, line, false);
      if (seam.vAfter.empty() || seam.vBefore.front() != i) continue;
      Box room;
      for (const Run* run : {&seam.vBefore, &seam.vAfter})
        for (const size_t tile : *run) room = Unite(room, tiles[tile].rect);
      const double longest = most.*GetAxis<double>(bHorizontal).across;
      if (!IsCut(shapes, room, bHorizontal, line, longest) ||
          IsCut(known, room, bHorizontal, line, longest))
        continue;
      const auto goTo = [&](int64_t place) {
        Tiles moved = tiles;
        if (!PutSeam(moved, seam, place) || !MayBecome(tiles, moved)) return false;
        tiles = std::move(moved);
        return true;
      };
      bClear &= std::ranges::any_of(FindClear(shapes, room, bHorizontal, line, longest), goTo);
    }
  return bClear;
}

void Fitting::ReachOut(Tiles& tiles) const {
  for (const bool bHorizontal : {false, true})
    for (const int out : {-1, 1}) {
      const Axis axis = GetAxis(bHorizontal);
      const auto place = GetAxis<double>(bHorizontal), along = GetAxis<double>(!bHorizontal);
      const Side edge = out < 0 ? axis.low : axis.high, opposite = out < 0 ? axis.high : axis.low;
      const auto side = out < 0 ? place.low : place.high;
      Box all;
      for (const Tile& tile : tiles) all = Unite(all, tile.rect);
      // What was left out stays out.
      if (box.*side * out <= std::max(double(all.*edge) * out, formerBox.*side * out)) continue;
      Box beyond = all;
      beyond.*edge = std::llround(box.*side) + out * JOV_VektTilingData::kMargin;
      beyond.*opposite = all.*edge;
      Tiles wide = tiles;
      for (Tile& tile : wide)
        if (tile.rect.*edge == all.*edge) tile.rect.*edge = beyond.*edge;
      if (MayBecome(tiles, wide)) {
        tiles = std::move(wide);
        continue;
      }
      const Place drawn = Intersect(Place(beyond), box);
      const auto count = [&](const AxisOf<double>& way) {
        return int64_t(std::ceil((drawn.*way.high - drawn.*way.low - 1) / (most.*way.across)));
      };
      JOV_VektTilingData others;
      others.ReplaceWithSingleTile(beyond);
      (others.*(bHorizontal ? &JOV_VektTilingData::SetRows : &JOV_VektTilingData::SetColumns))(
          {.nEven = count(place)});
      if (count(along) > 1)
        for (const size_t i : CollectOnLine(tiles, axis, edge, all.*edge))
          SplitTiles(others, {tiles[i].rect.left, tiles[i].rect.top}, !bHorizontal, true);
      tiles.insert(tiles.end(), others.GetTiles().begin(), others.GetTiles().end());
    }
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
  if (!PutSeam(tiles, seam, line)) return false;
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
      for (const size_t i : heirs) {
        tiles[i].rect.*theirs = gone.*theirs;
        tiles[i].bActive |= tile->bActive;
      }
      tiles.erase(tile);
      tiling.MarkCustom(true, true);
      return true;
    }
  return false;
}

bool FitTiles(Tiles& tiles, const Design& before, Design& now, JOV_Point<double> most,
              bool bByHand) {
  Places known = GetAll(before), shapes = GetAll(now);
  const std::optional<Motion> found = FindMotion(known, shapes);
  if (!bByHand && (!found || found->bAnother)) return false;
  // A text in another font has other letters where it was.
  const Motion motion = found.value_or(Motion(GetBounds(known), GetBounds(shapes)));
  if (!found)
    std::erase_if(known, [&most](const Place& shape) {
      return shape.Width() > most.x || shape.Height() > most.y;
    });
  known = Sort(motion.Map(known));
  shapes = Sort(shapes);
  Tiles former;
  for (const Tile& tile : tiles) {
    const Place place = motion.Map(Place(tile.rect));
    const Box rect{std::llround(place.left), std::llround(place.top), std::llround(place.right),
                   std::llround(place.bottom)};
    if (!rect.IsEmpty()) former.push_back({rect, tile.bActive || !found || motion.bAnother});
  }
  Places gone = known;
  std::erase_if(gone, [&shapes](const Place& shape) { return Has(shapes, shape, kNear); });
  // The rest of a text moves on when a letter is replaced.
  Places moved = shapes;
  std::erase_if(moved, [&known](const Place& shape) { return Has(known, shape, kNear); });
  const auto back = FindWayBack(moved, gone);
  Places strays = gone;
  if (back)
    std::erase_if(strays, [&](const Place& shape) {
      return Has(shapes, shape.Moved(-back->x, -back->y), kNear);
    });
  const Fitting fitting{former,  known,  gone,         back,
                        strays,  shapes, now.outlines, motion.Map(before.box),
                        now.box, most};
  Tiles fitted = former;
  const auto tickWhatIsDue = [&] {
    for (Tile& tile : fitted) tile.bActive = tile.bActive || fitting.IsDue(tile.rect);
  };
  tickWhatIsDue();
  fitting.ReachOut(fitted);
  const bool bClear = fitting.AvoidShapes(fitted);
  const auto isEmpty = [&shapes](const Tile& tile) {
    return std::ranges::none_of(shapes, [&tile](const Place& shape) {
      return GetRoomInTile(tile.rect, shape).has_value();
    });
  };
  if (!found && (!bClear || std::ranges::any_of(fitted, isEmpty))) return false;
  tickWhatIsDue();
  // What is new and hidden is cut once it's shown.
  std::erase_if(now.hidden, [&known](const Place& shape) { return !Has(known, shape, kNear); });
  tiles = std::move(fitted);
  return true;
}
