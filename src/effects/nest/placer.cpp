#include "effects/nest/placer.h"

#include <algorithm>

#include "document/paths/path_polygons.h"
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
  for (int64_t i = 1; i < rotations; ++i) m_vAngles.push_back(int(i * 360 / rotations));
}

size_t JOV_VektNestPlacer::AddShape(NestOutline shape) {
  const auto isEqual = [&shape](const NestOutline& other) {
    return std::ranges::equal(shape.outline, other.outline,
                              [](Point a, Point b) { return IsNear(a, b, 0.015); });
  };
  const auto index = size_t(std::ranges::find_if(m_vShapes, isEqual) - m_vShapes.begin());
  if (index == m_vShapes.size()) m_vShapes.push_back(std::move(shape));
  return index;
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
  while (room.known < placed.size() && !room.places.empty() && !cancel.IsCancelled()) {
    Polygons taken;
    for (const size_t end = std::min(room.known + kBatch, placed.size()); room.known < end;
         ++room.known) {
      const auto& [fixed, position] = placed[room.known];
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

auto JOV_VektNestPlacer::PlaceParts(const std::vector<size_t>& shapes, Turn turn,
                                    const Cancel& cancel) -> Arrangement {
  constexpr int kMostAnglesThatFit = 8;
  constexpr size_t kMostCachedPairs = 100'000;
  Arrangement arrangement;
  std::vector<Placed> placed = m_vFixed;
  std::map<size_t, std::map<int, Room>> rooms;
  Rect used;
  for (const size_t shape : shapes) {
    if (m_mapNfpCache.size() > kMostCachedPairs) m_mapNfpCache.clear();
    std::optional<Position>& best = arrangement.positions.emplace_back();
    std::array<double, 4> bestRank;
    Rect bestBox;
    int fitting = 0;
    for (const int angle : DrawAngles()) {
      if (cancel.IsCancelled()) return {};
      const auto [entry, isNew] = rooms[shape].try_emplace(angle);
      Room& room = entry->second;
      if (isNew) room = MakeRoom(shape, angle);
      UpdateRoom(room, shape, angle, placed, cancel);
      const double length = AlongFeed(room.box, m_bFeedsDown, m_bFromEnd).Width();
      for (const Polygon& edge : room.places)
        for (const Point place : edge) {
          const Rect box = AlongFeed(room.box.Moved(place.x, place.y), m_bFeedsDown, m_bFromEnd);
          // In steps, so that rounding decides nothing.
          std::array rank{turn * length, GetScore(Unite(used, box)), box.right, box.bottom};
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
  used.left = AlongFeed(polygons::GetBounds({m_Sheet}), m_bFeedsDown, m_bFromEnd).left;
  arrangement.fitness = {shapes.size() + m_vFixed.size() - placed.size(), GetScore(used)};
  return arrangement;
}
