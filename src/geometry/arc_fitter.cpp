#include "geometry/arc_fitter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using ArcFitter::Precision;

/// Below this chord a piece is short: it is soon as good as a line.
constexpr double kShortChord = 10;
/// Pieces that stray further from the curve are tried again on its halves...
constexpr double kWantedDeviation = 1;
/// ...and after the last halving nothing beyond this is taken.
constexpr double kMostDeviation = 2;
constexpr int kMostHalvings = 7;
/// Directions that differ by less, in radians, are parallel.
constexpr double kParallel = 0.001;
/// Circles that no cutter can draw: smaller than this, or with a centre further out.
constexpr double kSmallestRadius = 0.01;
constexpr double kFarthestCenter = 1'000'000;

/// The arc that leaves its start in this direction, or a line where that makes no circle.
ArcFitPiece ArcFromDirection(Point start, Point direction, Point end) {
  ArcFitPiece piece{.start = start, .end = end};
  const Point chord = end - start;
  const double across = Cross(direction, chord);
  const double radius = Dot(chord, chord) / (2 * across);
  const Point center = start + Point{-direction.y, direction.x} * radius;
  if (!(std::abs(radius) >= kSmallestRadius && std::abs(center.x) <= kFarthestCenter &&
        std::abs(center.y) <= kFarthestCenter))
    return piece;
  piece.kind = ArcFitPiece::Kind::Arc;
  piece.center = center;
  piece.sweep = 2 * std::atan2(across, Dot(direction, chord));
  return piece;
}

double DistanceToPiece(Point point, const ArcFitPiece& piece) {
  if (piece.kind == ArcFitPiece::Kind::Line)
    return GetPointSegmentDistance(point, piece.start, piece.end);
  const Point fromCenter = point - piece.center, toStart = piece.start - piece.center;
  double angle = std::atan2(Cross(toStart, fromCenter), Dot(toStart, fromCenter));
  if (piece.sweep < 0) angle = -angle;
  if (angle < 0) angle += 2 * std::numbers::pi;
  if (angle <= std::abs(piece.sweep)) return std::abs(Length(fromCenter) - Length(toStart));
  return std::min(GetPointDistance(point, piece.start), GetPointDistance(point, piece.end));
}

Point PointOnPiece(const ArcFitPiece& piece, double t) {
  if (piece.kind == ArcFitPiece::Kind::Line) return Interpolate(piece.start, piece.end, t);
  const Point toStart = piece.start - piece.center;
  const double cosine = std::cos(piece.sweep * t), sine = std::sin(piece.sweep * t);
  return piece.center +
         Point{toStart.x * cosine - toStart.y * sine, toStart.x * sine + toStart.y * cosine};
}

/// How far the curve and the pieces that stand for it are apart at most.
double MaxDeviation(const JOV_BezierCurve& curve, const std::vector<ArcFitPiece>& pieces) {
  constexpr int kSamples = 40;
  double deviation = 0;
  for (int i = 1; i < kSamples; ++i) {
    const Point point = curve.GetPointAtTFrom(static_cast<double>(i) / kSamples);
    double distance = DistanceToPiece(point, pieces.front());
    for (const ArcFitPiece& piece : pieces)
      distance = std::min(distance, DistanceToPiece(point, piece));
    deviation = std::max(deviation, distance);
  }
  if (deviation > kMostDeviation) return deviation;
  // A piece that turns away from the curve is not noticed from the curve.
  for (const ArcFitPiece& piece : pieces)
    for (double t : {0.25, 0.5, 0.75}) {
      const Point point = PointOnPiece(piece, t);
      deviation = std::max(deviation, GetPointDistance(point, curve.GetNearestPoint(point).point));
    }
  return deviation;
}

/// Two arcs with a common direction where they meet, which leave and reach the curve's ends in its
/// directions; a line where these run along the chord. Empty when there are none.
std::vector<ArcFitPiece> FitTwoArcs(const JOV_BezierCurve& curve, double shortestHandle) {
  const double chord = GetPointDistance(curve.start, curve.end);
  const double startHandle = GetPointDistance(curve.start, curve.control1);
  const double endHandle = GetPointDistance(curve.control2, curve.end);

  // A missing handle leaves the direction to the other control point. The ratio tells how the way
  // is shared between the arcs.
  Point startDirection = Unit(curve.control1 - curve.start);
  Point endDirection = Unit(curve.end - curve.control2);
  double ratio = startHandle / endHandle;
  if (endHandle < shortestHandle) {
    endDirection = Unit(curve.end - curve.control1);
    ratio = 2 * startHandle / chord;
  } else if (startHandle < shortestHandle) {
    startDirection = Unit(curve.control2 - curve.start);
    ratio = chord / (2 * endHandle);
  }

  const Point back = curve.start - curve.end;
  const Point alongChord = Unit(back);
  if (std::abs(Cross(startDirection, endDirection)) < kParallel &&
      1 - std::abs(Dot(alongChord, startDirection)) < kParallel)
    return {{.start = curve.start, .end = curve.end}};

  // The length of the second arc's tangents: the positive solution of a d^2 + b d + c = 0.
  const double a = 2 * ratio * (Dot(startDirection, endDirection) - 1);
  const double b = 2 * Dot(back, startDirection * ratio + endDirection);
  const double c = Dot(back, back);
  const double root = std::sqrt(std::max(0.0, b * b - 4 * a * c));
  const double length = b < 0 ? 2 * c / (root - b) : (root + b) / (-2 * a);
  if (!(length > 0) || !std::isfinite(length)) return {};

  const Point corner1 = curve.start + startDirection * (ratio * length);
  const Point corner2 = curve.end - endDirection * length;
  const Point joint = Interpolate(corner1, corner2, ratio / (1 + ratio));
  return {ArcFromDirection(curve.start, startDirection, joint),
          ArcFromDirection(joint, Unit(corner2 - corner1), curve.end)};
}

bool AddPieces(const JOV_BezierCurve& curve, Precision precision, int halvings,
               std::vector<ArcFitPiece>& pieces) {
  const double chord = GetPointDistance(curve.start, curve.end);
  const double longestHandle = std::max(GetPointDistance(curve.start, curve.control1),
                                        GetPointDistance(curve.control2, curve.end));
  const double shortestHandle = precision == Precision::Fine ? 0.001 : 0.1;
  if ((chord < kShortChord && longestHandle < chord / 4) || longestHandle < shortestHandle) {
    pieces.push_back({.start = curve.start, .end = curve.end});
    return true;
  }

  std::vector<ArcFitPiece> found = FitTwoArcs(curve, shortestHandle);
  if (precision == Precision::Normal)
    for (ArcFitPiece& piece : found)
      if (GetPointDistance(piece.start, piece.end) < kShortChord)
        piece = {.start = piece.start, .end = piece.end};

  const double deviation = found.empty() ? HUGE_VAL : MaxDeviation(curve, found);
  if (deviation <= (halvings > 0 ? kWantedDeviation : kMostDeviation)) {
    pieces.insert(pieces.end(), found.begin(), found.end());
    return true;
  }
  if (halvings == 0) return false;
  const auto [first, second] = curve.Split(0.5);
  return AddPieces(first, precision, halvings - 1, pieces) &&
         AddPieces(second, precision, halvings - 1, pieces);
}

}  // namespace

std::optional<std::vector<ArcFitPiece>> ArcFitter::FitPoints(const JOV_BezierCurve& curve,
                                                             Precision precision) {
  std::vector<ArcFitPiece> pieces;
  if (!std::isfinite(curve.ComputeLength()) || !AddPieces(curve, precision, kMostHalvings, pieces))
    return std::nullopt;
  return pieces;
}
