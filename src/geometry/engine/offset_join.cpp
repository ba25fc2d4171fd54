#include "geometry/engine/offset_join.h"

#include <algorithm>
#include <cmath>

#include "foundation/limits.h"
#include "geometry/plane.h"

namespace {

using Point = Shape::Point;

/// Adds a point and the edge to it.
int ContinueTo(Shape& outline, int from, Point point) {
  const int to = outline.NewPoint(point.x, point.y);
  outline.NewEdge(from, to);
  return to;
}

/// Follows a circle around the corner, to a step of the grid; the end of the arc is left to the
/// caller.
int AddRoundArc(Shape& outline, int from, Point corner, Point start, double angle) {
  constexpr double kMostPieces = 1000;
  limits::Check(0);
  const double radius = std::max(Length(start), kGridStep);
  const double step = 2 * std::acos(1 - kGridStep / radius);
  const double pieces = std::min(std::ceil(std::abs(angle) / step), kMostPieces);
  for (int i = 1; i < pieces; ++i) {
    const double cosine = std::cos(angle * i / pieces);
    const double sine = std::sin(angle * i / pieces);
    const Point spoke{start.x * cosine - start.y * sine, start.x * sine + start.y * cosine};
    from = ContinueTo(outline, from, corner + spoke);
  }
  return from;
}

/// Goes to the tip in which the moved edges meet, or along a cut across it at the limit.
int AddMiter(Shape& outline, int from, Point corner, Point outwards, Point along, double distance,
             double cosHalfTurn, double sinHalfTurn, double limit) {
  limit = std::max(limit, distance * cosHalfTurn);
  if (limit * cosHalfTurn >= distance)
    return ContinueTo(outline, from, corner + outwards * (distance / cosHalfTurn));
  const Point side = along * ((distance - limit * cosHalfTurn) / sinHalfTurn);
  from = ContinueTo(outline, from, corner + outwards * limit - side);
  return ContinueTo(outline, from, corner + outwards * limit + side);
}

}  // namespace

OffsetJoin AddOffsetJoin(Shape& outline, JoinKind join, double distance, Point corner, Point before,
                         Point after, double miterLimit) {
  const auto move = [distance](Point direction) {
    return Point{-direction.y * distance, direction.x * distance};
  };
  const double cross = Cross(before, after);
  const double dot = Dot(before, after);
  // Edges that turn by less than 20 degrees follow a curve, which has no tips.
  constexpr double kCosOfCurves = 0.94;
  const Point start = corner + move(before);
  const int first = outline.NewPoint(start.x, start.y);
  // Two points within half a step of the grid become one anyway.
  if (dot > 0 && std::abs(cross * distance) < kGridStep / 2) return {first, first};

  int last = first;
  if (cross * distance > 0) {
    // The moved edges overlap. The way through the corner winds around what is too much so that the
    // fill rule drops it.
    last = ContinueTo(outline, last, corner);
  } else if (join == JoinKind::Round || (join == JoinKind::Tip && dot > kCosOfCurves)) {
    const double turn = std::atan2(std::abs(cross), dot);
    last = AddRoundArc(outline, last, corner, move(before), std::copysign(turn, -distance));
  } else if (join != JoinKind::Bevel) {
    const Point outwards = Unit(dot > 0 ? move(before + after) : before - after);
    const Point along = Point{outwards.y, -outwards.x} * std::copysign(1, distance);
    const double cosHalfTurn = std::sqrt(std::max(0.0, (1 + dot) / 2));
    const double sinHalfTurn = std::sqrt(std::max(0.0, (1 - dot) / 2));
    const double size = std::abs(distance);
    const bool isCutShort = join == JoinKind::Tip && miterLimit * cosHalfTurn < size;
    last = AddMiter(outline, last, corner, outwards, along, size, cosHalfTurn, sinHalfTurn,
                    isCutShort ? size : miterLimit);
  }
  return {first, ContinueTo(outline, last, corner + move(after))};
}
