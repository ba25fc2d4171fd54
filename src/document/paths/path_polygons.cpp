/*
 * Turns paths into polygons for work on areas, and polygons or fitted segments back into paths. On
 * the way out, PathToPolyline walks a path's segments and lets AppendCurve replace each curve by
 * points, and GetEnclosedArea gathers the closed paths and has them cleaned by the object's fill
 * rule. On the way back, AddPolygon either draws the lines as they are or goes through FitOutline
 * and AddSegments; a path is completed first and then handed to the list, which owns it from there
 * on.
 */
#include "document/paths/path_polygons.h"

#include "document/objects/object.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using Point = JOV_Point<double>;

void AppendCurve(Polygon& points, const JOV_BezierCurve& curve, double tolerance) {
  constexpr double kMostPieces = 4096;
  limits::Check(0);
  const auto& [p0, p1, p2, p3] = curve;
  // Even steps stray from a cubic by no more than its second differences allow.
  const double bend = std::max(Length(p0 - p1 * 2 + p2), Length(p1 - p2 * 2 + p3));
  // With n pieces the lines stray by at most 0.75 * bend / n², which is solved for n here: a bend
  // of 30 and a tolerance of 0.1 give sqrt(225) = 15 pieces. A bend of 0 gives no pieces, so that
  // only the end point is added. At the cap the number of points takes precedence over the
  // tolerance.
  const double pieces = std::min(std::ceil(std::sqrt(0.75 * bend / tolerance)), kMostPieces);
  const Point a = (p1 - p0) * 3, b = (p0 - p1 * 2 + p2) * 3, c = p3 - p0 + (p1 - p2) * 3;
  for (double piece = 1; piece < pieces; ++piece) {
    const double t = piece / pieces;
    points.emplace_back(p0.x + t * (a.x + t * (b.x + t * c.x)),
                        p0.y + t * (a.y + t * (b.y + t * c.y)));
  }
  // The end is taken as stored instead of being computed at t = 1, so that the next segment starts
  // on exactly the same point.
  points.push_back(p3);
}

double GetRefitTolerance(const JOV_Rect<double>& box) {
  // From 100 units on, the longer side gives the full 0.1; a smaller box gets a thousandth of it,
  // down to twice the polygon tolerance. That lower limit must not exceed kRefitTolerance, or
  // std::clamp is undefined.
  return std::clamp(std::max(box.Width(), box.Height()) / 1000, 2 * kPolygonTolerance,
                    kRefitTolerance);
}

Polygon PathToPolyline(const JOV_VektPath& path, double tolerance) {
  Polygon points;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (points.empty()) points.push_back(segment.start->Position());
    if (segment.IsCurve())
      AppendCurve(points, segment.GetCurve(), tolerance);
    else
      points.push_back(segment.end->Position());
  });
  // A path of a single node has no segment to visit, but still yields its one point.
  if (points.empty() && !path.IsEmpty()) points.push_back(path.GetNodes()[0].Position());
  return points;
}

Polygon RectToPolygon(const JOV_Rect<double>& rect) {
  return {{rect.left, rect.top},
          {rect.right, rect.top},
          {rect.right, rect.bottom},
          {rect.left, rect.bottom}};
}

Polygons GetEnclosedArea(const JOV_VektObject& object,
                         const std::vector<const JOV_VektPath*>& paths) {
  Polygons outlines;
  for (const JOV_VektPath* path : paths)
    if (path->IsClosed()) outlines.push_back(PathToPolyline(*path));
  ObjectFillRule rule = ObjectFillRule::kEvenOdd;
  object.GetFillRule(rule);
  return polygons::Clean(outlines, rule == ObjectFillRule::kEvenOdd);
}

Polygons GetShownArea(const JOV_VektObject& object) {
  std::vector<const JOV_VektPath*> paths;
  object.VisitShownPaths([&](const JOV_VektPath& path) { paths.push_back(&path); });
  return GetEnclosedArea(object, paths);
}

void AddPolygon(JOV_VektPathList& paths, const Polygon& polygon, bool bClosed, double tolerance) {
  if (tolerance > 0) return AddSegments(paths, FitOutline(polygon, bClosed, tolerance), bClosed);
  if (polygon.size() < 2) return;
  auto path = std::make_unique<JOV_VektPath>();
  for (const Point point : polygon) path->LineTo(point.x, point.y);
  if (bClosed) path->Close();
  paths.AddPath(std::move(path));
}

double GetPerimeter(const Polygons& outlines) {
  double length = 0;
  // The modulo adds the way from the last point back to the first. Where an outline already
  // repeats its first point, that way has length 0 and does no harm.
  for (const Polygon& outline : outlines)
    for (size_t i = 0; i < outline.size(); ++i)
      length += GetPointDistance(outline[i], outline[(i + 1) % outline.size()]);
  return length;
}

bool IsSliver(const Polygon& polygon) {
  constexpr double kThinnest = 0.015;
  // For a long strip, half the perimeter is about its length, so this compares its width with
  // 0.015. A strip of 100 x 0.01 has an area of 1 against a limit of about 1.5 and is a sliver; at
  // 100 x 0.02 the area is 2 and it is not.
  return std::abs(polygons::GetArea({polygon})) <= kThinnest * GetPerimeter({polygon}) / 2;
}

void AddCopy(JOV_VektPathList& paths, const JOV_VektPath& path) {
  paths.AddPath(std::make_unique<JOV_VektPath>(path));
}

void AddSegments(JOV_VektPathList& paths, const std::vector<OutlineSegment>& segments,
                 bool bClosed) {
  auto path = std::make_unique<JOV_VektPath>();
  for (const OutlineSegment& segment : segments) AppendSegment(*path, segment);
  if (bClosed) path->Close();
  if (!path->IsEmpty()) paths.AddPath(std::move(path));
}

void AppendSegment(JOV_VektPath& path, const OutlineSegment& segment) {
  const auto& [start, control1, control2, end] = segment.curve;
  // A segment's start is used only for an empty path. Later segments must begin where the one
  // before ended, since a different start is ignored.
  if (path.IsEmpty()) path.MoveTo(start.x, start.y);
  if (segment.bStraight)
    path.LineTo(end.x, end.y);
  else
    path.CurveTo(control1.x, control1.y, control2.x, control2.y, end.x, end.y);
}

Matrix3x3 GetTurnMatrix(double angleX, double angleY) {
  // Whole turns change nothing.
  const double a = std::remainder(angleX, 360) * kDegree;
  const double b = std::remainder(angleY, 360) * kDegree;
  return Matrix3x3::Affine(std::cos(a), -std::sin(b), std::sin(a), std::cos(b), 0, 0);
}

Matrix3x3 MapBox(const JOV_Rect<double>& from, const JOV_Rect<double>& to) {
  const auto getScale = [](double before, double after) {
    // A side of almost no length in either box keeps the scale 1, which avoids dividing by zero
    // and flattening the shape.
    return std::min(before, after) > kSamePoint ? after / before : 1;
  };
  const double sx = getScale(from.Width(), to.Width()), sy = getScale(from.Height(), to.Height());
  // The shift makes up for the scaling about the origin: from left 10, width 20 to left 100, width
  // 40 the scale is 2 and the shift 80, so 10 lands on 100 and 30 on 140.
  return Matrix3x3::Affine(sx, 0, 0, sy, to.left - from.left * sx, to.top - from.top * sy);
}
