#include "editing/tools/drawing/freehand_stroke.h"

#include <ranges>

#include "document/objects/shape.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_polygons.h"
#include "geometry/freehand_fitter.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using Point = JOV_Point<double>;

namespace {

constexpr double kJitter = 1;  // of a hand, in document units
/// In half pixels: closer points would tell the directions of pixels.
constexpr size_t kStep = 8;
constexpr double kSharp = 0.4;  // the cosine of a turn

/// A part of a hand's way without sharp turns.
struct Piece {
  Polygon points;
  bool isLoop = false;  // its last point is its first, and no sharp turn either
};

/// Each point becomes the mean of those around it, so many to each side. The ends of a line stay.
Piece GetMeans(const Piece& way, size_t most) {
  Piece means{{}, way.isLoop};
  const size_t last = way.points.size() - 1;
  for (size_t i = 0; i <= last; ++i) {
    const size_t reach = way.isLoop ? std::min(most, last / 2) : std::min({most, i, last - i});
    Point sum;
    for (size_t at = i + last - reach; at <= i + last + reach; ++at)
      sum = sum + way.points[way.isLoop ? at % last : at - last];
    means.points.push_back(sum * (1 / double(2 * reach + 1)));
  }
  return means;
}

/// The places in the line of the points that SimplifyPolyline leaves.
std::vector<size_t> FindTurns(std::span<const Point> points, double tolerance) {
  std::vector<size_t> turns{0}, ends{points.size() - 1};
  while (!ends.empty()) {
    const size_t start = turns.back();
    size_t farthest = 0;
    double distance = tolerance;
    for (size_t i = start + 1; i < ends.back(); ++i) {
      const double own = GetPointSegmentDistance(points[i], points[start], points[ends.back()]);
      if (own > distance) distance = own, farthest = i;
    }
    if (farthest) {
      ends.push_back(farthest);
      continue;
    }
    turns.push_back(ends.back());
    ends.pop_back();
  }
  return turns;
}

/// The way that the hand meant.
Polygon Smooth(const Piece& piece) {
  // Means pull bends inwards. What a second round would take away once more is given back, or small
  // letters shrink.
  const Piece once = GetMeans(GetMeans(piece, 4), 4), twice = GetMeans(GetMeans(once, 4), 4);
  Polygon smooth;
  for (size_t i = 0; i < once.points.size(); ++i)
    smooth.push_back(once.points[i] * 2 - twice.points[i]);
  return smooth;
}

/// A ring goes on where it began; a small heart may have its tip there.
void JoinEnds(std::vector<Piece>& pieces) {
  const Polygon start = Smooth(pieces.front()), end = Smooth(pieces.back());
  const size_t reach = std::min({kStep, start.size() - 1, end.size() - 1});
  const Point before = end.back() - end[end.size() - 1 - reach], after = start[reach] - start[0];
  if (Dot(Unit(before), Unit(after)) <= kSharp) return;
  if (pieces.size() == 1) {
    pieces[0].isLoop = true;
    return;
  }
  std::ranges::copy(pieces[0].points | std::views::drop(1),
                    std::back_inserter(pieces.back().points));
  pieces.erase(pieces.begin());
}

/// The way of a hand that was seen from pixel to pixel, in steps of half a pixel: a piece from each
/// sharp turn to the next. A turn is one between lines that keep within two pixels of the way, and
/// sharp only if both are long enough.
std::vector<Piece> SplitAtSharpTurns(const Polygon& points, double pixel) {
  const std::vector<size_t> turns = FindTurns(points, 2 * pixel);
  const auto isSharp = [&](size_t lineBefore, size_t lineAfter) {
    const auto getLine = [&](size_t i) { return points[turns[i + 1]] - points[turns[i]]; };
    const Point before = getLine(lineBefore), after = getLine(lineAfter);
    return Dot(Unit(before), Unit(after)) <= kSharp &&
           std::min(Length(before), Length(after)) >= 15 * pixel;
  };
  std::vector<Piece> pieces{{{points[0]}}};
  for (size_t line = 0; line + 1 < turns.size(); ++line) {
    if (line > 0 && isSharp(line - 1, line)) pieces.push_back({{points[turns[line]]}});
    for (size_t i = turns[line]; i < turns[line + 1]; ++i) {
      const double steps = std::ceil(GetPointDistance(points[i], points[i + 1]) / pixel * 2);
      for (double step = 1; step <= steps; ++step)
        pieces.back().points.push_back(Interpolate(points[i], points[i + 1], step / steps));
    }
  }
  if (points.front() == points.back() && !isSharp(turns.size() - 2, 0)) JoinEnds(pieces);
  return pieces;
}

/// The curves along a piece of a hand's way; a line where the hand only shook.
CurvePath FitPiece(const Piece& piece, double pixel, double jitter, double error) {
  const Polygon smooth = Smooth(piece);
  const bool bStraight = SimplifyPolyline(smooth, std::max(jitter, pixel)).size() < 3;
  const size_t steps =
      bStraight ? 1 : std::max<size_t>(piece.isLoop ? 4 : 1, smooth.size() / kStep);
  Polygon places;
  for (size_t i = 0; i <= steps; ++i) places.push_back(smooth[i * (smooth.size() - 1) / steps]);
  // Small letters keep their shape, and a stroke doesn't get a node for each pixel.
  const double most = double(smooth.size()) * pixel / 40, least = pixel / 2;
  return FreehandFitter::FitPoints(places, std::max(least * least, std::min(most * most, error)),
                                   piece.isLoop);
}

/// A line along two points or more, smooth but for sharp turns. Where the hand strayed no farther
/// than the jitter it is straight.
CurvePath FitWay(Polygon points, double pixel, double jitter, double error) {
  constexpr double kMeeting = 0.5;  // a path closes then
  // A ring also where a hand has missed its start by a pixel. A dot would vanish.
  const bool isRing = SimplifyPolyline(points, 2 * pixel).size() > 3;
  const double reach = std::max(std::min(kMeeting, jitter), isRing ? 1.5 * pixel : 0);
  if (points.size() > 2 && IsNear(points.front(), points.back(), reach))
    points.back() = points.front();
  const std::vector<Piece> pieces = SplitAtSharpTurns(points, pixel);
  CurvePath line;
  for (const Piece& piece : pieces) {
    const CurvePath curves = FitPiece(piece, pixel, jitter, error);
    const CurvePathCommand& start = curves.GetCommands()[0];
    if (line.GetCommands().empty()) line.MoveTo(start.x, start.y);
    for (size_t i = 1; i < curves.GetCommands().size(); ++i) line.CubicTo(curves.GetCurve(int(i)));
  }
  return line;
}

/// What a tip covers, but for round ends. In one sweep every edge would cross all others in its
/// reach, so parts of the way are united two by two. They share an edge and end bluntly, or nodes
/// would gather where they meet.
Polygons SweepParts(std::span<const Point> way, const StrokeTip& tip) {
  constexpr size_t kMostPoints = 32;
  if (way.size() > kMostPoints) {
    const size_t half = way.size() / 2;
    return polygons::Combine(SweepParts(way.first(half + 1), tip),
                             SweepParts(way.subspan(half - 1), tip), polygons::Operation::kUnion);
  }
  const double size = tip.size * kDocumentUnitsPerInch;
  if (tip.bSquare) return polygons::Clean(SweepSquare(way, size));
  return polygons::Offset({Polygon(way.begin(), way.end())}, size / 2,
                          {.end = polygons::End::kButt});
}

/// The area that a tip covers on its way.
Polygons SweepTip(Polygon way, const StrokeTip& tip) {
  // Around gentle bends the edges are short, and on the grid of the polygons they would have no
  // direction to speak of.
  constexpr double kFiner = 16;
  way = SimplifyPolyline(way, 0.001);
  for (Point& point : way) point = point * kFiner;
  // Where it turns back it is round.
  if (way.size() > 1) {
    way.insert(way.begin(), way[1]);
    way.push_back(way[way.size() - 2]);
  }
  Polygons area = SweepParts(way, {tip.size * kFiner, tip.bSquare});
  polygons::Transform(area, Matrix3x3::Scale(1 / kFiner, 1 / kFiner));
  // Among the many short edges of an arc, lines and corners wouldn't be found again.
  for (Polygon& edge : area) {
    edge.push_back(edge[0]);
    edge = SimplifyPolyline(edge, 0.005);
    edge.pop_back();
  }
  return area;
}

}  // namespace

Polygon SimplifyPolyline(std::span<const Point> points, double tolerance) {
  if (points.size() < 3) return {points.begin(), points.end()};
  Polygon kept;
  for (const size_t turn : FindTurns(points, tolerance)) kept.push_back(points[turn]);
  return kept;
}

Polygons SweepSquare(std::span<const Point> points, double size) {
  // Along a line it covers a hexagon.
  Polygons hexagons;
  for (size_t i = points.size() > 1; i < points.size(); ++i) {
    const Point from = points[i ? i - 1 : 0], to = points[i];
    const Point ahead(std::copysign(size / 2, to.x - from.x),
                      std::copysign(size / 2, to.y - from.y));
    const Point aside(ahead.y, -ahead.x);
    hexagons.push_back(
        {from - ahead, from + aside, to + aside, to + ahead, to - aside, from - aside});
  }
  return hexagons;
}

void JOV_VektObjectShapeFreehand::AddPoint(Point point) {
  point = point * kDocumentUnitsPerInch;
  if (m_vPoints.empty() || m_vPoints.back() != point) m_vPoints.push_back(point);
}

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(double tolerance,
                                                                            double pixel) const {
  if (m_vPoints.size() < 2) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddCurvePath(shape->GetOwnPaths(), FitWay(m_vPoints, pixel, kJitter, tolerance));
  return shape->GetNodeCount() > 1 ? std::move(shape) : nullptr;
}

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(const StrokeTip& tip,
                                                                            double pixel) const {
  Polygon way = m_vPoints;
  if (way.size() > 1) {
    CurvePath line = FitWay(way, pixel, pixel, 2 * pixel * pixel);
    line.Flatten(kPolygonTolerance);
    way.clear();
    for (const FlatPoint& point : line.GetPoints()) way.push_back({point.x, point.y});
  }
  const Polygons area = SweepTip(std::move(way), tip);
  if (area.empty()) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  // What was drawn enlarged stays as it was seen, and thin strokes keep their width.
  AddPolygons(shape->GetOwnPaths(), area,
              std::min({kFitTolerance, pixel / 2, tip.size * kDocumentUnitsPerInch / 20}));
  return shape;
}

JOV_VektPath JOV_VektObjectShapeFreehand::ConvertToLoop(double pixel) const {
  JOV_VektPath loop;
  for (const Point point : SimplifyPolyline(m_vPoints, std::min(kJitter, pixel)))
    loop.LineTo(point.x, point.y);
  loop.Close();
  return loop;
}
