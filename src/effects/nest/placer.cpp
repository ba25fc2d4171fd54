/*
 * Places parts on a sheet one after the other and rates the result. AddShape gives equal outlines
 * one number, so that the cached no-fit areas and the rooms serve all copies. For a part without a
 * position, Place gets the room in the bare sheet from MakeRoom, has UpdateRoom cut away what the
 * placed parts take, and tries the corners of what is left. PlaceInRows first gives positions to
 * boxes of the commonest size and hands the rest to Place. Boxes are compared with x along the
 * feed, while positions stay in the directions of the sheet.
 */
#include "effects/nest/placer.h"

#include <algorithm>

#include "document/paths/path_polygons.h"
#include "effects/nest/rows.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

NestOutline Turned(NestOutline shape, int angle) {
  const Matrix3x3 turn = GetTurnMatrix(angle);
  for (Point& point : shape.outline) point = turn.Map(point);
  polygons::Transform(shape.pieces, turn);
  return shape;
}

/// With x along the feed, from the edge that goes in first.
Rect AlongFeed(Rect box, bool bFeedsDown, bool bFromEnd) {
  // Swapping comes before mirroring, and PlaceInRows undoes them in reverse. Mirrored, a box from
  // 2 to 5 runs from -5 to -2, so that the edge that goes in first is on the left here too.
  if (bFeedsDown) box = {box.top, box.left, box.bottom, box.right};
  return bFromEnd ? Rect{-box.right, box.top, -box.left, box.bottom} : box;
}

/// Material is used up by the length; the breadth only decides between equals.
double GetScore(const Rect& box) { return box.Width() + box.Height() / 100; }

}  // namespace

JOV_VektNestPlacer::JOV_VektNestPlacer(Polygon sheet, bool bFeedsDown, bool bFromEnd,
                                       int64_t rotations, uint32_t seed)
    : m_Sheet(std::move(sheet)),
      m_bFeedsDown(bFeedsDown),
      m_bFromEnd(bFromEnd),
      m_vAngles{0},
      m_Random(seed) {
  // Four rotations give 0, 90, 180 and 270; seven give 51, 102, 154 and so on after the 0, cut to
  // whole degrees.
  for (int64_t i = 1; i < rotations; ++i) m_vAngles.push_back(int(i * 360 / rotations));
}

size_t JOV_VektNestPlacer::AddShape(NestOutline shape) {
  // Corners are compared in order, so the same outline begun at another corner counts as a new
  // shape.
  const auto isEqual = [&shape](const NestOutline& other) {
    return std::ranges::equal(shape.outline, other.outline,
                              [](Point a, Point b) { return IsNear(a, b, 0.015); });
  };
  const auto index = size_t(std::ranges::find_if(m_vShapes, isEqual) - m_vShapes.begin());
  if (index == m_vShapes.size()) m_vShapes.push_back(std::move(shape));
  return index;
}

int JOV_VektNestPlacer::GetFirstAngle(size_t shape, int angle) const {
  int first = angle;
  // DrawAngles leaves the list shuffled, so the search can't stop at the first match. A shape that
  // looks the same after half a turn goes from 270 to 90.
  for (const int other : m_vAngles)
    if (other < first && LooksTheSame(m_vShapes[shape].seen, angle - other)) first = other;
  return first;
}

bool JOV_VektNestPlacer::HasRoomFor(const NestOutline& shape) const {
  return std::ranges::any_of(
      m_vAngles, [&](int angle) { return !InnerNfp(m_Sheet, Turned(shape, angle)).empty(); });
}

// In random order, but for the part as it lies: that wins when turning gains nothing.
std::vector<int> JOV_VektNestPlacer::DrawAngles() {
  std::shuffle(m_vAngles.begin() + 1, m_vAngles.end(), m_Random);
  return m_vAngles;
}

auto JOV_VektNestPlacer::MakeRoom(size_t shape, int angle) const -> Room {
  const NestOutline turned = Turned(m_vShapes[shape], angle);
  return {InnerNfp(m_Sheet, turned), polygons::GetBounds({turned.outline})};
}

void JOV_VektNestPlacer::UpdateRoom(Room& room, size_t shape, int angle,
                                    const std::vector<Placed>& placed, const Cancel& cancel) {
  // A few at a time: the clipper's work grows with the square of what overlaps.
  constexpr size_t kBatch = 12;
  // During one call of Place the list of parts just grows and the places just shrink. So `known`
  // marks where to go on, and once no place is left, later parts needn't be looked at.
  while (room.known < placed.size() && !room.places.empty() && !cancel.IsCancelled()) {
    Polygons taken;
    for (const size_t end = std::min(room.known + kBatch, placed.size()); room.known < end;
         ++room.known) {
      const auto& [fixed, position] = placed[room.known];
      // The cache holds areas around an unturned fixed shape, so pairs turned alike share an
      // entry. A moving part at 90 beside a fixed one at 270 gives (90 - 270 + 360) % 360 = 180.
      const int farther = (angle - position.angle + 360) % 360;
      const auto [entry, isNew] = m_mapNfpCache.try_emplace({fixed, shape, farther});
      if (isNew)
        entry->second =
            MinkowskiNfp(m_vShapes[fixed].pieces, Turned(m_vShapes[shape], farther).pieces);
      Polygons area = entry->second;
      polygons::Transform(area, GetTurnMatrix(position.angle) *
                                    Matrix3x3::Translation(position.place.x, position.place.y));
      polygons::Append(taken, std::move(area));
    }
    room.places = polygons::Combine(room.places, taken, polygons::Operation::kDifference);
  }
}

Rect JOV_VektNestPlacer::GetBox(size_t shape, const Position& position) const {
  const Rect box = polygons::GetBounds({Turned(m_vShapes[shape], position.angle).outline});
  return AlongFeed(box.Moved(position.place.x, position.place.y), m_bFeedsDown, m_bFromEnd);
}

auto JOV_VektNestPlacer::PlaceInRows(const std::vector<size_t>& shapes, bool bMayTurn,
                                     const Cancel& cancel) -> std::optional<Arrangement> {
  if (!IsRectangle(m_Sheet)) return std::nullopt;
  bMayTurn &= std::ranges::count(m_vAngles, 90) > 0;
  const auto isAlike = [](Point a, Point b) { return IsNear(a, b, 0.03); };
  const auto getSize = [](const Rect& box) { return Point(box.Width(), box.Height()); };
  std::vector<Point> sizes;
  for (const size_t shape : shapes) sizes.push_back(getSize(GetBox(shape, {})));
  const auto belongs = [&](Point size, Point row) {
    return isAlike(size, row) || (bMayTurn && isAlike({size.y, size.x}, row));
  };
  // Among many, a few hardly gain anything, and placing all the others once more takes long.
  size_t most = shapes.size() > 100 ? shapes.size() / 4 : size_t(1);
  // `most` starts as the number to beat: 1 for up to 100 parts, 50 for 200, where 51 have to
  // match.
  Point row;
  for (size_t i = 0; i < shapes.size(); ++i) {
    if (i > 0 && shapes[i] == shapes[i - 1]) continue;
    const auto count =
        size_t(std::ranges::count_if(sizes, [&](Point size) { return belongs(size, sizes[i]); }));
    if (count <= most) continue;
    most = count;
    row = sizes[i];
  }
  if (row == Point()) return std::nullopt;

  const Rect sheet = AlongFeed(polygons::GetBounds({m_Sheet}), m_bFeedsDown, m_bFromEnd);
  Rect fixed;
  for (const auto& [shape, position] : m_vFixed)
    fixed = Unite(fixed, Intersect(sheet, GetBox(shape, position)));
  const std::vector<Rect> boxes = LayInRows(GetLargestBeside(sheet, fixed), row, bMayTurn, most);
  if (boxes.empty()) return std::nullopt;
  Positions positions(shapes.size());
  // Boxes go to matching parts in the order given. Parts that get none keep an empty position,
  // which Place then fills if it can.
  for (size_t i = 0, next = 0; i < shapes.size() && next < boxes.size(); ++i) {
    if (!belongs(sizes[i], row)) continue;
    Position& position = positions[i].emplace();
    if (!isAlike(getSize(boxes[next]), sizes[i])) position.angle = 90;
    Point way = boxes[next++].Center() - GetBox(shapes[i], position).Center();
    // Takes back what AlongFeed did: with both flags, a way of (3, 1) becomes (-3, 1) and then (1,
    // -3).
    if (m_bFromEnd) way.x = -way.x;
    position.place = m_bFeedsDown ? Point(way.y, way.x) : way;
  }
  return Place(shapes, std::move(positions), kBest, cancel);
}

auto JOV_VektNestPlacer::Place(const std::vector<size_t>& shapes, Positions positions, Turn turn,
                               const Cancel& cancel) -> Arrangement {
  constexpr int kMostAnglesThatFit = 8;
  constexpr size_t kMostCachedPairs = 100'000;
  std::vector<Placed> placed = m_vFixed;
  std::map<size_t, std::map<int, Room>> rooms;
  Rect used;
  // Given positions have to be in the list before the first free part looks for room, or it could
  // take a place that is already given away.
  for (size_t i = 0; i < shapes.size(); ++i) {
    if (!positions[i]) continue;
    placed.push_back({shapes[i], *positions[i]});
    used = Unite(used, GetBox(shapes[i], *positions[i]));
  }
  for (size_t i = 0; i < shapes.size(); ++i) {
    const size_t shape = shapes[i];
    std::optional<Position>& best = positions[i];
    if (best) continue;
    if (m_mapNfpCache.size() > kMostCachedPairs) m_mapNfpCache.clear();
    std::array<double, 4> bestRank;
    Rect bestBox;
    int fitting = 0;
    for (const int angle : DrawAngles()) {
      if (cancel.IsCancelled()) return {};
      const auto [entry, isNew] = rooms[shape].try_emplace(angle);
      Room& room = entry->second;
      if (isNew) room = MakeRoom(shape, angle);
      UpdateRoom(room, shape, angle, placed, cancel);
      // With the factor of `turn` this leads the rank: 1 prefers the shortest, -1 the longest, and
      // 0 leaves the choice to the box.
      const double length = AlongFeed(room.box, m_bFeedsDown, m_bFromEnd).Width();
      for (const Polygon& edge : room.places)
        for (const Point place : edge) {
          const Rect box = AlongFeed(room.box.Moved(place.x, place.y), m_bFeedsDown, m_bFromEnd);
          // In steps, so that rounding decides nothing.
          std::array rank{int(turn) * length, GetScore(Unite(used, box)), box.right, box.bottom};
          // Scores of 50.2 and 50.3 both become 201, and then the right edge and the bottom
          // decide.
          for (double& value : rank) value = std::round(value * 4);
          if (best && !(rank < bestRank)) continue;
          best = {angle, place};
          bestRank = rank;
          bestBox = box;
        }
      if (!room.places.empty() && ++fitting == kMostAnglesThatFit) break;
    }
    if (!best) continue;
    placed.push_back({shape, *best});
    used = Unite(used, bestBox);
  }
  // While parts are placed, the box begins at the first of them. For the fitness it begins at the
  // edge of the sheet, so that a gap before the parts counts as used.
  used.left = AlongFeed(polygons::GetBounds({m_Sheet}), m_bFeedsDown, m_bFromEnd).left;
  return {std::move(positions), {shapes.size() + m_vFixed.size() - placed.size(), GetScore(used)}};
}
