#include "editing/tools/drawing/freehand_stroke.h"

#include <numeric>

#include "document/objects/shape.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_polygons.h"
#include "geometry/freehand_fitter.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using Point = JOV_Point<double>;

namespace {

constexpr double kJitter = 1;  // of a hand, in document units

/// Each point becomes the mean of those around it, so many to each side. The ends stay.
Polygon GetMeans(const Polygon& way, size_t most) {
  Polygon means;
  for (size_t i = 0; i < way.size(); ++i) {
    const size_t reach = std::min({most, i, way.size() - 1 - i});
    const auto around = std::span(way).subspan(i - reach, 2 * reach + 1);
    means.push_back(std::accumulate(around.begin(), around.end(), Point()) *
                    (1 / double(around.size())));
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

/// The way of a hand that was seen from pixel to pixel, in steps of half a pixel: a piece from each
/// sharp turn to the next. A turn is one between lines that keep within the tolerance of the way,
/// and sharp only if both are long enough.
std::vector<Polygon> SplitAtSharpTurns(const Polygon& points, double pixel, double tolerance,
                                       double shortest) {
  constexpr double kSharp = 0.4;  // the cosine of the turn
  if (points.size() < 2) return {points};
  const std::vector<size_t> turns = FindTurns(points, tolerance);
  const auto isSharp = [&](size_t turn) {
    const Point before = points[turns[turn]] - points[turns[turn - 1]];
    const Point after = points[turns[turn + 1]] - points[turns[turn]];
    return Dot(Unit(before), Unit(after)) <= kSharp &&
           std::min(Length(before), Length(after)) >= shortest;
  };
  std::vector<Polygon> pieces{{points[0]}};
  for (size_t turn = 0; turn + 1 < turns.size(); ++turn) {
    if (turn > 0 && isSharp(turn)) pieces.push_back({points[turns[turn]]});
    for (size_t i = turns[turn]; i < turns[turn + 1]; ++i) {
      const double steps = std::ceil(GetPointDistance(points[i], points[i + 1]) / pixel * 2);
      for (double step = 1; step <= steps; ++step)
        pieces.back().push_back(Interpolate(points[i], points[i + 1], step / steps));
    }
  }
  return pieces;
}

/// The curves along a piece of a hand's way; a line where the hand only shook.
CurvePath FitPiece(const Polygon& piece, double pixel, double error) {
  constexpr size_t kStep = 8;  // closer points would tell the directions of pixels
  // Means pull bends inwards. What a second round would take away once more is given back, or small
  // letters shrink.
  Polygon smooth = GetMeans(GetMeans(piece, 4), 4);
  const Polygon twice = GetMeans(GetMeans(smooth, 4), 4);
  for (size_t i = 0; i < smooth.size(); ++i) smooth[i] = smooth[i] * 2 - twice[i];
  const bool bStraight = SimplifyPolyline(smooth, std::max(kJitter, pixel)).size() < 3;
  const size_t steps = bStraight ? 1 : std::max<size_t>(1, smooth.size() / kStep);
  Polygon places;
  for (size_t i = 0; i <= steps; ++i) places.push_back(smooth[i * (smooth.size() - 1) / steps]);
  // Small letters keep their shape, and a stroke doesn't get a node for each pixel.
  const double most = double(smooth.size()) * pixel / 40, least = pixel / 2;
  return FreehandFitter::FitPoints(places, std::max(least * least, std::min(most * most, error)));
}

}  // namespace

Polygon SimplifyPolyline(std::span<const Point> points, double tolerance) {
  if (points.size() < 3) return {points.begin(), points.end()};
  Polygon kept;
  for (const size_t turn : FindTurns(points, tolerance)) kept.push_back(points[turn]);
  return kept;
}

Polygons SweepTip(std::span<const Point> points, const StrokeTip& tip) {
  const double half = tip.size * kDocumentUnitsPerInch / 2;
  if (points.empty() || !(half > 0)) return {};
  if (!tip.bSquare)
    return polygons::Offset({Polygon(points.begin(), points.end())}, half,
                            {.end = polygons::End::kRound});
  // An upright square that slides along a line covers a hexagon.
  Polygons hexagons;
  for (size_t i = points.size() > 1; i < points.size(); ++i) {
    const Point from = points[i ? i - 1 : 0], to = points[i];
    const Point ahead(std::copysign(half, to.x - from.x), std::copysign(half, to.y - from.y));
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
  CurvePath line;
  line.MoveTo(m_vPoints[0].x, m_vPoints[0].y);
  for (const Polygon& piece : SplitAtSharpTurns(m_vPoints, pixel, 2 * pixel, 15 * pixel)) {
    const CurvePath curves = FitPiece(piece, pixel, tolerance);
    for (size_t i = 1; i < curves.GetCommands().size(); ++i) line.CubicTo(curves.GetCurve(int(i)));
  }
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddCurvePath(shape->GetOwnPaths(), line);
  return shape->GetNodeCount() > 1 ? std::move(shape) : nullptr;
}

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(const StrokeTip& tip,
                                                                            double pixel) const {
  Polygon smooth;
  for (const Polygon& piece : SplitAtSharpTurns(m_vPoints, pixel, pixel, 0))
    std::ranges::copy(GetMeans(GetMeans(piece, 8), 8), std::back_inserter(smooth));
  const Polygons area = polygons::Clean(SweepTip(SimplifyPolyline(smooth, kFineTolerance), tip));
  if (area.empty()) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddPolygons(shape->GetOwnPaths(), area, kFitTolerance);
  return shape;
}

JOV_VektPath JOV_VektObjectShapeFreehand::ConvertToLoop(double pixel) const {
  JOV_VektPath loop;
  for (const Point point : SimplifyPolyline(m_vPoints, std::min(kJitter, pixel)))
    loop.LineTo(point.x, point.y);
  loop.Close();
  return loop;
}
