#include "document/paths/engine_path.h"

#include <algorithm>
#include <cmath>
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
    else if (command.kind == CurvePathCommand::Kind::LineTo)
      path.LineTo(command.x, command.y);
  }
}

/// Whether the outline turns sharply at a point of a contour whose last point is its first. The
/// directions are taken a little way off, for the tiniest edges point wherever rounding made them.
bool IsCorner(const std::vector<Point>& points, size_t at) {
  constexpr double kReach = 0.05;
  constexpr double kCosine = 0.82;  // of 35 degrees, more than the steps of a flattened curve
  const size_t count = points.size() - 1;
  const auto direction = [&](size_t step) {
    size_t other = (at + step) % count;
    while (other != at && GetPointDistance(points[at], points[other]) < kReach)
      other = (other + step) % count;
    return points[other] - points[at];
  };
  const Point ahead = direction(1), back = direction(count - 1);
  return -Dot(ahead, back) < kCosine * std::sqrt(Dot(ahead, ahead) * Dot(back, back));
}

/// Adds a contour whose last point is its first. Corners stay, and long edges stay as they are:
/// they are no pieces of a curve, and fitting takes time for every bit of their length.
void AddSmoothContour(CurvePath& path, std::vector<Point>& points, double tolerance) {
  constexpr double kLongEdge = 32;
  const size_t count = points.size() - 1;
  const auto isLong = [&](size_t edge) {
    return GetPointDistance(points[edge], points[edge + 1]) > kLongEdge;
  };
  const auto endsRun = [&](size_t at) {
    return isLong(at) || isLong((at + count - 1) % count) || IsCorner(points, at);
  };
  size_t first = 0;
  while (first < count && !endsRun(first)) ++first;
  points.pop_back();
  std::ranges::rotate(points, points.begin() + first);
  points.push_back(points.front());

  path.MoveTo(points[0].x, points[0].y);
  for (size_t start = 0, end; start < count; start = end) {
    for (end = start + 1; end < count && !endsRun(end);) ++end;
    if (end == start + 1)
      path.LineTo(points[end].x, points[end].y);
    else
      AddSmoothRun(path, std::span(points).subspan(start, end - start + 1), tolerance);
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
