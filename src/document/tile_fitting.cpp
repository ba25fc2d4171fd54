#include "document/tile_fitting.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "document/tile_editing.h"
#include "geometry/line_grid.h"
#include "geometry/plane.h"

namespace {

using Box = JOV_Rect<int64_t>;
using Tile = JOV_VektTilingData::Tile;
using Tiles = std::vector<Tile>;
using Design = JOV_VektTilingData::Design;
using Outline = JOV_VektTilingData::Outline;
using Line = JOV_VektTilingData::Line;
using Place = JOV_Rect<double>;  // of an outline
using Places = std::vector<Place>;

// Which outline is which. Boxes alone can't tell: words have the same letters again, and an n is as
// large as a u.

struct Shape {
  const Outline* outline;
  int64_t nObject;  // or what counts as one
  bool bHidden;
  bool bFound = false;  // the same is there both before and now
  Place place = outline->box;
  /// By this, one of thousands is found at once: those in a row or a column differ in it.
  double order = place.left + 0.618 * place.top;
};
using Shapes = std::span<Shape>;

std::pair<int64_t, double> GetKey(const Shape& shape) { return {shape.nObject, shape.order}; }

std::vector<Shape> ListShapes(const Design& design) {
  std::vector<Shape> shapes;
  for (const auto* outlines : {&design.outlines, &design.hidden})
    for (const Outline& outline : *outlines)
      shapes.push_back({&outline, outline.nObjectId, outlines == &design.hidden});
  return shapes;
}

Shapes GetObject(Shapes sorted, int64_t id) {
  const auto object = std::ranges::equal_range(sorted, id, {}, &Shape::nObject);
  return {object.begin(), object.end()};
}

template <class Visit>
void VisitObjects(Shapes sorted, Visit&& visit) {
  while (!sorted.empty()) {
    const Shapes object = GetObject(sorted, sorted.front().nObject);
    visit(object);
    sorted = sorted.subspan(object.size());
  }
}

Place GetBounds(Shapes shapes) {
  Place all;
  for (const Shape& shape : shapes) all = Unite(all, shape.place);
  return all;
}

/// Lengths are cut no more exactly.
bool IsSameLength(double a, double b) { return std::abs(a - b) < 0.5 + a / 500; }

/// The way from one box to another, after a turn by 90°, a flip, or neither.
struct Motion {
  bool bTurned = false, bMirrored = false;
  JOV_Point<double> factor{1, 1}, start{};

  Motion(JOV_Point<double> way = {}) : start(way) {}
  Motion(Place from, const Place& to, bool bTurned = false, bool bFlippedX = false,
         bool bFlippedY = false)
      : bTurned(bTurned), bMirrored(bTurned ^ bFlippedX ^ bFlippedY) {
    if (bTurned) from = {from.top, from.left, from.bottom, from.right};
    const auto scale = [](double size, double now, bool bFlipped) {
      return (size < 1 || now < 1 ? 1 : now / size) * (bFlipped ? -1 : 1);
    };
    factor = {scale(from.Width(), to.Width(), bFlippedX),
              scale(from.Height(), to.Height(), bFlippedY)};
    start = {(bFlippedX ? to.right : to.left) - from.left * factor.x,
             (bFlippedY ? to.bottom : to.top) - from.top * factor.y};
  }

  JOV_Point<double> Map(JOV_Point<double> point) const {
    if (bTurned) std::swap(point.x, point.y);
    return {point.x * factor.x + start.x, point.y * factor.y + start.y};
  }
  /// Where it was that is here now.
  JOV_Point<double> Unmap(JOV_Point<double> point) const {
    point = {(point.x - start.x) / factor.x, (point.y - start.y) / factor.y};
    if (bTurned) std::swap(point.x, point.y);
    return point;
  }
  Place Map(const Place& place) const {
    return BoxBetween(Map(JOV_Point<double>{place.left, place.top}),
                      Map(JOV_Point<double>{place.right, place.bottom}));
  }
  bool operator==(const Motion&) const = default;
  /// What was cut of a shape that is here now still serves.
  bool Keeps(const Place& now) const {
    return !bMirrored && IsSameLength(now.Width(), now.Width() / std::abs(factor.x)) &&
           IsSameLength(now.Height(), now.Height() / std::abs(factor.y));
  }
};

constexpr double kNear = 0.2;  // the hole of a b lies hardly elsewhere than that of a d

JOV_Point<double> GetPoint(const Line& line, size_t i) { return {line[i].x, line[i].y}; }

/// Whether some points of a line that went this way lie on another. The same may begin elsewhere.
bool IsAlike(const Outline& old, const Outline& now, const Motion& way) {
  if (!old.line || !now.line || old.line->empty()) return true;
  constexpr size_t kSome = 5;
  for (size_t i = 0; i < kSome; ++i) {
    const size_t at = (old.line->size() - 1) * i / kSome;
    const JOV_Point<double> point = way.Map(GetPoint(*old.line, at));
    if (at < now.line->size() && IsNear(point, GetPoint(*now.line, at), kNear)) continue;
    bool bMet = false;
    for (size_t k = 1; k < now.line->size() && !bMet; ++k)
      bMet = GetPointSegmentDistance(point, GetPoint(*now.line, k - 1), GetPoint(*now.line, k)) <=
             kNear;
    if (!bMet) return false;
  }
  return true;
}

/// Where a shape went this way; null if it isn't there or was found already.
Shape* Find(Shapes sorted, const Shape& shape, const Motion& way) {
  const Place place = way.Map(shape.place);
  const double order = place.left + 0.618 * place.top;
  const std::pair last(shape.nObject, order + 2 * kNear);
  for (auto i = std::ranges::lower_bound(sorted, std::pair(shape.nObject, order - 2 * kNear), {},
                                         GetKey);
       i != sorted.end() && GetKey(*i) <= last; ++i)
    if (!i->bFound && AreEdgesNear(i->place, place, kNear) &&
        IsAlike(*shape.outline, *i->outline, way))
      return &*i;
  return nullptr;
}

size_t CountFits(const Motion& motion, Shapes old, Shapes now, size_t step = 1) {
  size_t fits = 0;
  for (size_t i = 0; i < old.size(); i += step) fits += Find(now, old[i], motion) != nullptr;
  return fits;
}

void AddCutLines(const Outline& shape, LineGrid& lines) {
  if (shape.cut)
    for (const Line& line : *shape.cut) lines.Add(line);
  else if (shape.line)
    lines.Add(*shape.line);
}

/// The lines of all that wasn't found. To a knife, one is the same that was only simplified.
LineGrid CollectLines(Shapes shapes) {
  LineGrid lines(2 * kNear);
  for (const Shape& shape : shapes)
    if (!shape.bFound) AddCutLines(*shape.outline, lines);
  return lines;
}

/// The way of one shape of an object, by its place among those of its size. Some may have gone.
std::optional<Motion> FindWay(const Shape& shape, Shapes old, Shapes now) {
  const auto isAlike = [&shape](const Shape& other) {
    return IsSameLength(other.place.Width(), shape.place.Width()) &&
           IsSameLength(other.place.Height(), shape.place.Height());
  };
  auto before = std::ranges::count_if(now.first(&shape - now.data()), isAlike);
  for (const Shape& other : old)
    if (isAlike(other) && before-- == 0)
      return JOV_Point<double>(shape.place.left - other.place.left,
                               shape.place.top - other.place.top);
  return {};
}

/// As Motion takes them. A line of capitals looks alike in several: the likeliest come first.
constexpr bool kTurns[][3]{{false, false, false}, {false, true, false}, {false, false, true},
                           {false, true, true},   {true, true, false},  {true, false, true},
                           {true, false, false},  {true, true, true}};

/// How long the lines of shapes are together, or those pieces that `count` takes.
template <class Count>
double Measure(Shapes shapes, Count&& count) {
  constexpr size_t kSome = 16;  // of the pieces of a line
  double all = 0;
  for (const Shape& shape : shapes)
    for (size_t i = 1; shape.outline->line && i < shape.outline->line->size();
         i += 1 + shape.outline->line->size() / kSome) {
      const auto start = GetPoint(*shape.outline->line, i - 1);
      const auto end = GetPoint(*shape.outline->line, i);
      if (count((start + end) * 0.5)) all += GetPointDistance(start, end);
    }
  return all;
}

/// Calls `attempt` with the ways that shapes may have gone.
template <class Attempt>
void TryMotions(Shapes old, Shapes now, Attempt&& attempt) {
  attempt(Motion());
  int64_t last = INT64_MIN;
  for (size_t i = 0; i < now.size(); i += 1 + now.size() / 8) {
    const int64_t id = now[i].nObject;
    const Shapes from = GetObject(old, id), to = GetObject(now, id);
    if (from.empty()) continue;
    if (const auto way = FindWay(now[i], from, to)) attempt(*way);
    if (std::exchange(last, id) == id) continue;
    const Place before = GetBounds(from), after = GetBounds(to);
    for (const auto& [bTurned, bFlippedX, bFlippedY] : kTurns)
      attempt(Motion(before, after, bTurned, bFlippedX, bFlippedY));
  }
}

/// Where most of the shapes went; nothing if no way fits more than so many.
std::optional<Motion> FindMotion(Shapes old, Shapes now, size_t least) {
  const size_t step = 1 + old.size() / 1000;  // of thousands, some tell as much
  std::optional<Motion> best;
  size_t most = least / step;
  TryMotions(old, now, [&](const Motion& motion) {
    if (most * step >= old.size()) return;
    if (const size_t fits = CountFits(motion, old, now, step); fits > most)
      best = motion, most = fits;
  });
  return best;
}

/// The same where none or few are as they were, as a single one that got a gap: by their lines. Of
/// many, some are always the same.
std::optional<Motion> FindMotionOfChanged(Shapes old, Shapes now, size_t least) {
  constexpr size_t kFew = 100;
  std::optional<Motion> best = FindMotion(old, now, least);
  if (best || old.empty() || std::max(old.size(), now.size()) > kFew) return best;
  const LineGrid lines = CollectLines(old);
  const auto any = [](JOV_Point<double>) { return true; };
  double known = std::max(Measure(old, any), Measure(now, any)) / 2;
  const auto attempt = [&](const Motion& motion) {
    const double length =
        Measure(now, [&](JOV_Point<double> point) { return lines.RunBy(motion.Unmap(point)); });
    if (length > known) best = motion, known = length;
  };
  TryMotions(old, now, attempt);
  // All may be one new object.
  const Place before = GetBounds(old), after = GetBounds(now);
  attempt(JOV_Point<double>(after.left - before.left, after.top - before.top));
  return best;
}

/// Sorts the shapes by their objects. All that is new counts as one in the place of all that has
/// gone, if most of it is the same: as when lettering was converted, pasted or broken apart.
void SortByObjects(std::vector<Shape>& old, std::vector<Shape>& now) {
  constexpr int64_t kGone = -2, kNew = -1;
  std::unordered_set<int64_t> before, after;
  for (const Shape& shape : old) before.insert(shape.nObject);
  for (const Shape& shape : now) after.insert(shape.nObject);
  for (Shape& shape : old)
    if (!after.contains(shape.nObject)) shape.nObject = kNew;
  for (Shape& shape : now)
    if (!before.contains(shape.nObject)) shape.nObject = kNew;
  for (auto* shapes : {&old, &now}) std::ranges::sort(*shapes, {}, GetKey);
  const Shapes gone = GetObject(old, kNew), added = GetObject(now, kNew);
  // One letter may be as large as another, and a few may be in many words.
  const auto getLeast = [](size_t size) { return std::max<size_t>(size / 2, 1); };
  if (CountFits({}, gone, added) <= getLeast(std::min(gone.size(), added.size())) &&
      !FindMotion(gone, added, getLeast(std::max(gone.size(), added.size()))))
    for (Shape& shape : gone) shape.nObject = kGone;
}

/// Whether most of an object went this way.
bool HasGone(const Motion& way, Shapes old, Shapes now) {
  return CountFits(way, old, now) > std::min(old.size(), now.size()) / 2;
}

/// The ways that the shapes went together: first the one of most of them, then those of the rest.
std::vector<Motion> FindWays(std::vector<Shape> old, std::vector<Shape> now) {
  std::vector<Motion> ways;
  for (size_t before = SIZE_MAX; now.size() <= before / 4 * 3;) {
    const auto way = FindMotionOfChanged(old, now, std::min(old.size(), now.size()) / 4);
    if (!way) break;
    ways.push_back(*way);
    std::vector<Shape> rest;
    VisitObjects(now, [&](Shapes object) {
      if (!HasGone(*way, GetObject(old, object.front().nObject), object))
        rest.insert(rest.end(), object.begin(), object.end());
    });
    before = std::exchange(now, std::move(rest)).size();
    std::erase_if(old,
                  [&now](const Shape& shape) { return GetObject(now, shape.nObject).empty(); });
  }
  return ways;
}

/// The way of the seams between the shapes. They go with a part that was made larger, flipped or
/// turned only if nothing much has kept its size.
std::vector<Motion>::const_iterator FindWayOfSeams(const std::vector<Motion>& ways, Shapes old,
                                                   Shapes now) {
  const auto moved = std::ranges::find_if(ways, [&](const Motion& way) {
    return !way.bTurned && way.factor == JOV_Point<double>(1, 1) &&
           CountFits(way, old, now) > std::min(old.size(), now.size()) / 4;
  });
  return moved == ways.end() ? ways.begin() : moved;
}

/// What is seen of a shape and not cut yet, and in which area of it.
using Part = std::pair<Place, Place>;

/// Whether a shape has only gone this way, and what was cut of it still serves.
bool IsSame(const Outline& old, const Outline& now, const Motion& way) {
  if (old.cut || !way.Keeps(now.box)) return false;
  if (!old.line || !now.line) return true;
  return std::ranges::equal(*old.line, *now.line, [&way](auto a, auto b) {
    return IsNear(way.Map(JOV_Point<double>(a.x, a.y)), {b.x, b.y}, kNear);
  });
}

/// The tiles that a shape is in, gone the same way: those that are ticked, or the finished ones.
Places GetAreas(const Outline& shape, const Motion& way, const Tiles& tiles, bool bActive = true) {
  Places areas;
  for (const Tile& tile : tiles)
    if (const Place area = way.Map(Place(tile.rect));
        tile.bActive == bActive && GetRoomInTile(area, shape.box))
      areas.push_back(area);
  return areas;
}

/// Calls `visit` with the ends of short pieces of a line.
template <class Visit>
void VisitPieces(const Line& line, Visit&& visit) {
  constexpr double kPiece = 2, kMost = 2e4;
  for (size_t i = 1; i < line.size(); ++i) {
    const JOV_Point<double> start = GetPoint(line, i - 1), end = GetPoint(line, i);
    const double pieces = std::clamp(std::ceil(GetPointDistance(start, end) / kPiece), 1., kMost);
    for (double k = 0; k < pieces; ++k)
      visit(Interpolate(start, end, k / pieces), Interpolate(start, end, (k + 1) / pieces));
  }
}

/// Of a shape that has changed, only that is new which runs where no line ran before, on its own
/// way or on that of the seams. Answers whether there is nothing new.
bool FollowLine(const Outline& shape, const std::optional<Motion>& own, const Motion& seams,
                const LineGrid& lines, const Tiles& tiles, std::vector<Part>& uncut) {
  constexpr double kMost = 16;
  if (!shape.line) {
    uncut.emplace_back(shape.box, Grown(shape.box, 1));
    return false;
  }
  const size_t first = uncut.size();
  const auto add = [&](const Place& area) {
    const Place both = uncut.size() > first ? Unite(uncut.back().second, area) : area;
    if (uncut.size() > first && std::max(both.Width(), both.Height()) <= kMost)
      uncut.back().second = both;
    else
      uncut.emplace_back(shape.box, area);
  };
  std::vector<std::pair<Motion, Places>> ways;
  const auto addWay = [&](const Motion& way) {
    if (way.Keeps(shape.box)) ways.emplace_back(way, GetAreas(shape, way, tiles));
  };
  if (own && *own != seams) addWay(*own);
  addWay(seams);
  bool isNew = true, isKnown = true;
  VisitPieces(*shape.line, [&](JOV_Point<double> from, JOV_Point<double> to) {
    const Place piece = Grown(BoxBetween(from, to), 1.25);
    const auto way = std::ranges::find_if(
        ways, [&](const auto& way) { return lines.RunBy(way.first.Unmap(piece.Center())); });
    if (way == ways.end()) {
      add(piece);
      isKnown = false;
      return;
    }
    isNew = false;
    for (const Place& area : way->second)
      if (const Place part = Intersect(area, piece); !part.IsEmpty()) add(part);
  });
  // A frame that comes around finished tiles isn't cut in strips beside them.
  if (isNew) {
    uncut.resize(first);
    uncut.emplace_back(shape.box, Grown(shape.box, 1));
  }
  return isKnown;
}

/// Follows each object with what was cut of it, and finds the shapes that are the same.
std::vector<Part> FindUncut(Shapes old, Shapes shapes, const std::vector<Motion>& ways,
                            const Motion& seams, const Tiles& tiles) {
  std::vector<Part> uncut;
  std::vector<std::pair<Shapes, std::optional<Motion>>> objects;
  VisitObjects(shapes, [&](Shapes object) {
    const Shapes former = GetObject(old, object.front().nObject);
    const auto shared =
        std::ranges::find_if(ways, [&](const Motion& way) { return HasGone(way, former, object); });
    const auto way =
        shared == ways.end()
            ? FindMotionOfChanged(former, object, std::min(former.size(), object.size()) / 2)
            : *shared;
    objects.emplace_back(object, way);
    if (!way) return;
    for (Shape& shape : former) {
      Shape* there = Find(object, shape, *way);
      if (!there || (there->bHidden && *way != seams)) continue;
      const bool bStaysHidden = there->bHidden && shape.bHidden;
      if (!bStaysHidden && !IsSame(*shape.outline, *there->outline, *way)) continue;
      there->bFound = shape.bFound = true;
      if (there->bHidden) continue;
      for (const Place& area : GetAreas(*there->outline, *way, tiles))
        uncut.emplace_back(there->place, area);
    }
  });
  const LineGrid lines = CollectLines(old);
  for (const auto& [object, way] : objects)
    for (Shape& shape : object) {
      if (shape.bFound) continue;
      const size_t count = uncut.size();
      shape.bFound = FollowLine(*shape.outline, shape.bHidden ? std::nullopt : way, seams, lines,
                                tiles, uncut);
      if (shape.bHidden) uncut.resize(count);
    }
  return uncut;
}

constexpr double kAcross = 2;  // a piece on a seam is new in neither tile

/// A hidden shape, and what is cut of it.
template <class IsCut>
Outline FindCutLines(Outline shape, IsCut&& isCut) {
  std::vector<Line> cut;
  bool bAll = true, bOn = false;
  if (shape.line)
    VisitPieces(*shape.line, [&](JOV_Point<double> from, JOV_Point<double> to) {
      const bool bFormer = std::exchange(bOn, isCut((from + to) * 0.5));
      bAll &= bOn;
      if (!bOn) return;
      if (!bFormer) cut.push_back({{float(from.x), float(from.y)}});
      cut.back().emplace_back(float(to.x), float(to.y));
    });
  if (!bAll) shape.cut = std::make_shared<const std::vector<Line>>(std::move(cut));
  return shape;
}

bool IsIn(const Places& areas, JOV_Point<double> place) {
  return std::ranges::any_of(
      areas, [&](const Place& area) { return Grown(area, kAcross).Contains(place); });
}

// Where lines may run.

/// A line between tiles should go around what would fit into one, but not around weeding lines.
bool IsInTheWay(const Place& shape, bool bHorizontal, double most) {
  return (bHorizontal ? shape.Height() : shape.Width()) <= most &&
         std::min(shape.Width(), shape.Height()) >= 1;
}

/// Whether a line cuts through such a one.
bool IsCut(const Places& shapes, const Box& stretch, bool bHorizontal, int64_t line, double most) {
  const auto axis = GetTileAxis<double>(bHorizontal);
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
  const auto axis = GetTileAxis<double>(bHorizontal);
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
  std::vector<Part> uncut;
  Places known;            // where its shapes would be if all had gone with the tiles
  Places shapes;           // where they are
  Places seen, hidden;     // the same of what is cut, and of the others
  Place formerBox, box;    // around what is seen
  JOV_Point<double> most;  // of a tile

  bool IsDue(const Box& tile) const {
    return std::ranges::any_of(uncut, [&tile](const auto& part) {
      const Place common = Intersect(Place(tile), part.second);
      return std::min(common.Width(), common.Height()) >= 1 && GetRoomInTile(common, part.first);
    });
  }
  /// Whether a tile is no larger than one may be, or than a former one.
  bool Fits(const Tile& tile, const Place& design, const Tile& former = {}) const {
    const Place part = Intersect(Place(tile.rect), design),
                least = Intersect(Place(former.rect), design);
    return part.Width() <= std::max(most.x, least.Width()) + 1 &&
           part.Height() <= std::max(most.y, least.Height()) + 1;
  }
  /// Whether a finished tile gets nothing to cut, now or later, and leaves nothing that was cut to
  /// one that is still to be cut.
  bool StaysFinished(const Tile& tile, const Tile& now, bool bBesideActive) const {
    const auto getPart = [](const Tile& tile, const Place& shape) {
      return GetRoomInTile(tile.rect, shape) ? Intersect(Place(tile.rect), shape) : Place();
    };
    const auto isGained = [&](const Place& shape) {
      return getPart(tile, shape).IsEmpty() && !getPart(now, shape).IsEmpty();
    };
    const auto isLost = [&](const Place& shape) {
      const Place before = getPart(tile, shape), after = getPart(now, shape);
      return before.Width() - after.Width() >= 1 || before.Height() - after.Height() >= 1;
    };
    return !IsDue(now.rect) && std::ranges::none_of(hidden, isGained) &&
           !(bBesideActive && std::ranges::any_of(seen, isLost));
  }
  /// Whether tiles may take the place of others: none becomes too large, or is to be cut again.
  bool MayBecome(const Tiles& tiles, const Tiles& others) const {
    bool bBesideActive = false;
    for (size_t i = 0; i < tiles.size(); ++i)
      bBesideActive |= tiles[i].bActive && !(tiles[i] == others[i]);
    return std::ranges::equal(tiles, others, [&](const Tile& old, const Tile& now) {
      return old == now || ((Fits(now, box, old) || !Fits(old, formerBox)) &&
                            (old.bActive || StaysFinished(old, now, bBesideActive)));
    });
  }
  void TickWhatIsDue(Tiles& tiles) const {
    for (Tile& tile : tiles) tile.bActive = tile.bActive || IsDue(tile.rect);
  }
  /// Covers what lies beyond the tiles. That gets others where the outer ones can't take it.
  void ReachOut(Tiles& tiles) const;
  /// Has lines that ran between the shapes and now cut through one go to the next clear place.
  /// False if some can't.
  bool AvoidShapes(Tiles& tiles) const;
};

bool Fitting::AvoidShapes(Tiles& tiles) const {
  bool bClear = true;
  for (const bool bHorizontal : {false, true})
    for (size_t i = 0; i < tiles.size(); ++i) {
      const int64_t line = tiles[i].rect.*GetTileAxis(bHorizontal).high;
      const JOV_VektTilingSeam seam = FindSeam(tiles, tiles[i].rect, bHorizontal, line, false);
      if (seam.vAfter.empty() || seam.vBefore.front() != i) continue;
      Box room;
      for (const auto* run : {&seam.vBefore, &seam.vAfter})
        for (const size_t tile : *run) room = Unite(room, tiles[tile].rect);
      const double longest = most.*GetTileAxis<double>(bHorizontal).across;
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
      const auto axis = GetTileAxis(bHorizontal);
      const auto place = GetTileAxis<double>(bHorizontal),
                 along = GetTileAxis<double>(!bHorizontal);
      const auto edge = out < 0 ? axis.low : axis.high, opposite = out < 0 ? axis.high : axis.low;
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
      const auto count = [&](const TileAxis<double>& way) {
        return int64_t(std::ceil((drawn.*way.high - drawn.*way.low - 1) / (most.*way.across)));
      };
      JOV_VektTilingData others;
      others.ReplaceWithSingleTile(beyond);
      (others.*(bHorizontal ? &JOV_VektTilingData::SetRows : &JOV_VektTilingData::SetColumns))(
          {.nEven = count(place)});
      if (count(along) > 1)
        for (const Tile& tile : tiles)
          if (tile.rect.*edge == all.*edge)
            SplitTiles(others, {tile.rect.left, tile.rect.top}, !bHorizontal, true);
      tiles.insert(tiles.end(), others.GetTiles().begin(), others.GetTiles().end());
    }
}

}  // namespace

bool FitTiles(Tiles& tiles, const Design& before, Design& now, JOV_Point<double> most,
              bool bByHand) {
  std::vector<Shape> old = ListShapes(before), shapes = ListShapes(now);
  SortByObjects(old, shapes);
  const std::vector<Motion> ways = old.empty() ? std::vector<Motion>(1) : FindWays(old, shapes);
  const bool found = !ways.empty();
  const Motion motion =
      found ? *FindWayOfSeams(ways, old, shapes) : Motion(GetBounds(old), GetBounds(shapes));
  if (!bByHand && !(found && motion.Keeps(now.box))) return false;
  Fitting fitting{.uncut = FindUncut(old, shapes, ways, motion, tiles),
                  .formerBox = motion.Map(before.box),
                  .box = now.box,
                  .most = most};
  // A text in another font has other letters where it was.
  for (const Shape& shape : old)
    if (found || (shape.place.Width() <= most.x && shape.place.Height() <= most.y))
      fitting.known.push_back(motion.Map(shape.place));
  for (const Shape& shape : shapes) {
    fitting.shapes.push_back(shape.place);
    (shape.bHidden ? fitting.hidden : fitting.seen).push_back(shape.place);
  }

  // What is new and hidden is cut once it's shown.
  std::vector<Outline> hidden;
  std::optional<LineGrid> lines;  // photos need none
  for (Shape& shape : old) shape.bFound = false;
  for (const Shape& shape : shapes) {
    if (!shape.bHidden) continue;
    Outline& kept = hidden.emplace_back(*shape.outline);
    if (!shape.bFound) kept.cut = std::make_shared<const std::vector<Line>>();
    if (!shape.bFound || !kept.line) continue;
    if (!lines) lines = CollectLines(old);
    const Places finished = GetAreas(kept, motion, tiles, false);
    kept = FindCutLines(kept, [&](JOV_Point<double> place) {
      return IsIn(finished, place) && lines->RunBy(motion.Unmap(place));
    });
  }
  now.hidden = std::move(hidden);

  Tiles fitted;
  for (const Tile& tile : tiles) {
    const Place place = motion.Map(Place(tile.rect));
    const Box rect{std::llround(place.left), std::llround(place.top), std::llround(place.right),
                   std::llround(place.bottom)};
    if (!rect.IsEmpty()) fitted.push_back({rect, tile.bActive});
  }
  fitting.TickWhatIsDue(fitted);
  fitting.ReachOut(fitted);
  const bool bClear = fitting.AvoidShapes(fitted);
  const auto isEmpty = [&fitting](const Tile& tile) {
    return std::ranges::none_of(fitting.shapes, [&tile](const Place& shape) {
      return GetRoomInTile(tile.rect, shape).has_value();
    });
  };
  if (!found && (!bClear || std::ranges::any_of(fitted, isEmpty))) return false;
  fitting.TickWhatIsDue(fitted);
  tiles = std::move(fitted);
  return true;
}

std::vector<Outline> FindUncutHidden(const JOV_VektTilingData& tiling,
                                     const std::vector<Outline>& hidden) {
  std::unordered_map<int64_t, Places> found;
  for (const Outline& shape : hidden) found[shape.nObjectId];
  LineGrid cut(kNear);
  for (const auto* outlines : {&tiling.GetDesign().outlines, &tiling.GetDesign().hidden})
    for (const Outline& outline : *outlines)
      if (found.contains(outline.nObjectId)) AddCutLines(outline, cut);
  std::vector<Outline> uncut;
  for (const Outline& shape : hidden)
    for (const Place& area : GetAreas(shape, {}, tiling.GetTiles(), false)) {
      Places& known = found[shape.nObjectId];
      if (std::ranges::find(known, area) != known.end()) continue;
      bool bCut = true;
      if (shape.line)
        VisitPieces(*shape.line, [&](JOV_Point<double> from, JOV_Point<double> to) {
          const JOV_Point<double> middle = (from + to) * 0.5;
          bCut = bCut && (!Grown(area, -kAcross).Contains(middle) || cut.RunBy(middle));
        });
      if (bCut) continue;
      known.push_back(area);
      uncut.push_back({area, shape.nObjectId});
    }
  return uncut;
}

std::vector<Outline> KeepCutLines(const Tiles& tiles, const std::vector<Outline>& hidden,
                                  const std::vector<Outline>& uncut) {
  std::unordered_map<int64_t, Places> uncutAreas;
  for (const Outline& shape : uncut) uncutAreas[shape.nObjectId].push_back(shape.box);
  std::vector<Outline> cut;
  for (const Outline& shape : hidden) {
    Places finished = GetAreas(shape, {}, tiles, false);
    if (const auto areas = uncutAreas.find(shape.nObjectId); areas != uncutAreas.end())
      std::erase_if(finished, [&](const Place& area) {
        return std::ranges::find(areas->second, area) != areas->second.end();
      });
    cut.push_back(
        FindCutLines(shape, [&](JOV_Point<double> place) { return IsIn(finished, place); }));
  }
  return cut;
}
