#pragma once

#include <map>
#include <random>

#include "effects/nest/no_fit.h"

/// Lays parts on a sheet one after the other, each where and how the box around all grows least.
/// What it has worked out of a pair of shapes serves all their copies, and all further orders.
class JOV_VektNestPlacer {
 public:
  struct Position {
    int angle = 0;  // degrees, about the origin of the shape
    JOV_Point<double> place;
  };
  using Positions = std::vector<std::optional<Position>>;
  struct Arrangement {
    Positions positions;  // as the parts were given
    /// The less the better: parts that found no room, then the size of the box that they take of
    /// the sheet, from the edge that goes in first.
    std::pair<size_t, double> fitness;
  };

  JOV_VektNestPlacer(Polygon sheet, bool bFeedsDown, bool bFromEnd, int64_t rotations,
                     uint32_t seed);

  /// The number by which it is placed: that of an equal one, if there is one.
  size_t AddShape(NestOutline shape);
  double GetArea(size_t shape) const { return polygons::GetArea({m_vShapes[shape].outline}); }

  /// The first of all angles at which it looks as at this one: copies then lie alike.
  int GetFirstAngle(size_t shape, int angle) const;

  /// A bare sheet has it at one of the angles.
  bool HasRoomFor(const NestOutline& shape) const;

  /// Keeps the parts clear of a shape that stays where it is.
  void Occupy(size_t shape, JOV_Point<double> place) { m_vFixed.push_back({shape, {0, place}}); }

  /// How each part is turned: as the box grows least, or so that it lies across the feed or along
  /// it wherever there is room for that. Equal parts then lie in rows.
  enum Turn : int { kBest = 0, kAcross = 1, kAlong = -1 };
  Arrangement PlaceParts(const std::vector<size_t>& shapes, Turn turn, const Cancel& cancel) {
    return Place(shapes, Positions(shapes.size()), turn, cancel);
  }
  /// Those with boxes of the commonest size come first, in rows of boxes, and all others where that
  /// leaves room. Nothing where there can be no rows.
  std::optional<Arrangement> PlaceInRows(const std::vector<size_t>& shapes, bool bMayTurn,
                                         const Cancel& cancel);

 private:
  struct Placed {
    size_t shape;
    Position position;
  };
  /// Where a shape can still go at an angle.
  struct Room {
    Polygons places;
    JOV_Rect<double> box;  // of the turned shape
    size_t known = 0;      // so many of the placed parts are taken out of it
  };

  /// Places those that have no position yet.
  Arrangement Place(const std::vector<size_t>& shapes, Positions positions, Turn turn,
                    const Cancel& cancel);
  /// Along the feed, from the edge that goes in first.
  JOV_Rect<double> GetBox(size_t shape, const Position& position) const;
  std::vector<int> DrawAngles();
  Room MakeRoom(size_t shape, int angle) const;
  void UpdateRoom(Room& room, size_t shape, int angle, const std::vector<Placed>& placed,
                  const Cancel& cancel);

  Polygon m_Sheet;
  bool m_bFeedsDown, m_bFromEnd;
  std::vector<int> m_vAngles;
  std::mt19937 m_Random;
  std::vector<NestOutline> m_vShapes;
  std::vector<Placed> m_vFixed;
  /// By the fixed shape, the moving one and the angle by which that is turned farther.
  std::map<std::tuple<size_t, size_t, int>, Polygons> m_mapNfpCache;
};
