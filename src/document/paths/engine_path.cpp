#include "document/paths/engine_path.h"

#include <algorithm>
#include <span>
#include <vector>

#include "document/paths/path_list.h"
#include "geometry/engine/shape.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// Adds curves for a run of points, from the last point of the path on.
void AddSmoothRun(CurvePath& path, std::span<const Point> points, double tolerance) {
  CurvePath run;
  for (const Point& point : points) run.LineTo(point.x, point.y);
  run.Simplify(tolerance);
  for (const CurvePathCommand& command : run.GetCommands()) {
    if (command.kind == CurvePathCommand::Kind::CubicTo)
      path.CubicTo(command.x, command.y, command.startDx, command.startDy, command.endDx,
                   command.endDy);
    else if (command.kind != CurvePathCommand::Kind::MoveTo)
      path.LineTo(command.x, command.y);
  }
}

/// Adds a contour whose last point is its first. Long edges stay as they are: they are no pieces of
/// a curve, and fitting takes time for every bit of their length.
void AddSmoothContour(CurvePath& path, std::vector<Point>& points, double tolerance) {
  constexpr double kLongEdge = 32;
  const auto isLong = [](Point a, Point b) { return GetPointDistance(a, b) > kLongEdge; };
  const auto firstLong = std::ranges::adjacent_find(points, isLong);
  if (firstLong != points.end()) {
    points.pop_back();
    std::ranges::rotate(points, firstLong);
    points.push_back(points.front());
  }
  path.MoveTo(points[0].x, points[0].y);
  for (size_t start = 0; start + 1 < points.size();) {
    size_t end = start + 1;
    if (isLong(points[start], points[end])) {
      path.LineTo(points[end].x, points[end].y);
    } else {
      while (end + 1 < points.size() && !isLong(points[end], points[end + 1])) ++end;
      AddSmoothRun(path, std::span(points).subspan(start, end - start + 1), tolerance);
    }
    start = end;
  }
  path.Close();
}

}  // namespace

CurvePath GetSmoothOutline(const Shape& region, double tolerance) {
  CurvePath edges, smooth;
  region.ToPath(edges);
  std::vector<Point> points;
  for (const CurvePathCommand& command : edges.GetCommands()) {
    if (command.kind == CurvePathCommand::Kind::MoveTo) points.clear();
    points.emplace_back(command.x, command.y);
    if (command.kind == CurvePathCommand::Kind::Close) AddSmoothContour(smooth, points, tolerance);
  }
  return smooth;
}

void AddToCurvePath(CurvePath& target, const JOV_VektPath& path) {
  bool started = false;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (!started) target.MoveTo(segment.start->m_dX, segment.start->m_dY);
    started = true;
    if (segment.IsCurve())
      target.CubicTo(segment.GetCurve());
    else
      target.LineTo(segment.end->m_dX, segment.end->m_dY);
  });
  if (started && path.IsClosed()) target.Close();
}

void AddCurvePath(JOV_VektPathList& target, const CurvePath& source) {
  const auto& commands = source.GetCommands();
  for (size_t i = 0; i < commands.size(); ++i) {
    const CurvePathCommand& command = commands[i];
    switch (command.kind) {
      case CurvePathCommand::Kind::MoveTo:
        target.MoveTo(command.x, command.y);
        break;
      case CurvePathCommand::Kind::LineTo:
        target.LineTo(command.x, command.y);
        break;
      case CurvePathCommand::Kind::CubicTo: {
        const JOV_BezierCurve curve = source.GetCurve(int(i));
        if (curve.IsFlat(kStraight))
          target.LineTo(command.x, command.y);
        else
          target.CurveTo(curve.control1.x, curve.control1.y, curve.control2.x, curve.control2.y,
                         command.x, command.y);
        break;
      }
      case CurvePathCommand::Kind::Close:
        target.EndPath(JOV_VektPathList::kClosed);
        break;
    }
  }
  target.EndPath(JOV_VektPathList::kClosedIfEndsMeet);
}
