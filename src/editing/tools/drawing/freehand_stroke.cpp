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

/// Each point becomes the mean of those around it. The ends stay.
Polygon GetMeans(const Polygon& way) {
  constexpr size_t kReach = 8;
  Polygon means;
  for (size_t i = 0; i < way.size(); ++i) {
    const size_t reach = std::min({kReach, i, way.size() - 1 - i});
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

/// The way of a hand that was seen from pixel to pixel, without those steps. Sharp turns stay.
Polygon SmoothSteps(const Polygon& points, double pixel) {
  constexpr double kSharp = 0.4;  // the cosine of the turn
  if (points.size() < 2) return points;
  const std::vector<size_t> turns = FindTurns(points, pixel);
  const auto getEdge = [&](size_t turn) {
    return Unit(points[turns[turn + 1]] - points[turns[turn]]);
  };
  Polygon smooth, way{points[0]};
  for (size_t turn = 0; turn + 1 < turns.size(); ++turn) {
    for (size_t i = turns[turn]; i < turns[turn + 1]; ++i) {
      const double pieces = std::ceil(GetPointDistance(points[i], points[i + 1]) / pixel * 2);
      for (double piece = 1; piece <= pieces; ++piece)
        way.push_back(Interpolate(points[i], points[i + 1], piece / pieces));
    }
    if (turn + 2 < turns.size() && Dot(getEdge(turn), getEdge(turn + 1)) > kSharp) continue;
    std::ranges::copy(GetMeans(GetMeans(way)), std::back_inserter(smooth));
    way = {way.back()};
  }
  return smooth;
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

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(
    double tolerance) const {
  if (m_vPoints.size() < 2) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddCurvePath(shape->GetOwnPaths(), FreehandFitter::FitPoints(SimplifyPolyline(m_vPoints, kJitter),
                                                               std::max(0.0, tolerance)));
  return shape->GetNodeCount() > 1 ? std::move(shape) : nullptr;
}

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(const StrokeTip& tip,
                                                                            double pixel) const {
  const Polygon way = SimplifyPolyline(SmoothSteps(m_vPoints, pixel), kFineTolerance);
  const Polygons area = polygons::Clean(SweepTip(way, tip));
  if (area.empty()) return nullptr;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddPolygons(shape->GetOwnPaths(), area, kFitTolerance);
  return shape;
}

JOV_VektPath JOV_VektObjectShapeFreehand::ConvertToLoop() const {
  JOV_VektPath loop;
  for (const Point point : SimplifyPolyline(m_vPoints, kJitter)) loop.LineTo(point.x, point.y);
  loop.Close();
  return loop;
}
