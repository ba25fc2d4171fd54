#include "editing/tools/drawing/freehand_stroke.h"

#include "document/objects/shape.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_polygons.h"
#include "geometry/freehand_fitter.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using Point = JOV_Point<double>;

namespace {

constexpr double kJitter = 1;  // of a hand, in document units

}  // namespace

Polygon SimplifyPolyline(std::span<const Point> points, double tolerance) {
  if (points.size() < 3) return {points.begin(), points.end()};
  Polygon kept{points.front()};
  std::vector<size_t> ends{points.size() - 1};
  for (size_t start = 0; !ends.empty();) {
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
    kept.push_back(points[start = ends.back()]);
    ends.pop_back();
  }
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

std::unique_ptr<JOV_VektObject> JOV_VektObjectShapeFreehand::ConvertToShape(
    const StrokeTip& tip) const {
  const Polygons area = polygons::Clean(SweepTip(SimplifyPolyline(m_vPoints, kFineTolerance), tip));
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
