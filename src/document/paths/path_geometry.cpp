/*
 * Turns a path into a polyline, replaces it by one or by fitted curves, measures it, tests it
 * against points and other paths, and hands it to a drawing context. The polyline of
 * BuildFlattenedNodes is the base of Flatten, of Smooth and of the crossing test in
 * IntersectsPath. Flatten and Smooth finish their result before they call BeforeEdit, replace the
 * nodes and call OnChanged, so a refusal leaves the path untouched.
 */
#include <algorithm>
#include <cmath>

#include "document/paths/path.h"
#include "document/paths/path_interior.h"
#include "document/paths/row_index.h"
#include "geometry/curve_fitter.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;
using Segment = JOV_VektPath::Segment;

/// The polyline of one path has so many points at most, apart from the ends of its segments.
constexpr double kMostPoints = 4'000'000;

/// Only damaged numbers make an outline longer than this.
constexpr double kLongestWay = 1e12;

/// Where crossings are in question.
constexpr double kTestStep = 1;

/// Of the polyline to which smooth curves are fitted.
constexpr double kSmoothStep = 0.2;

/// At least the length of the segment. A curve's piece from t to t + d is at most d times as long.
double GetLongestWay(const Segment& segment) {
  const Point start = segment.start->Position(), end = segment.end->Position();
  if (!segment.IsCurve()) return GetPointDistance(start, end);
  const Point control1 = segment.control1->Position(), control2 = segment.control2->Position();
  // The speed of a cubic curve is at most three times the longest leg between its four points.
  // Legs of 10, 20 and 10 give 60, so 60 equal steps in t are each at most 1 long.
  return 3 * std::max({GetPointDistance(start, control1), GetPointDistance(control1, control2),
                       GetPointDistance(control2, end)});
}

/// How far a point is at least from everything inside a box.
double GetDistance(Point p, const Rect& box) {
  return std::hypot(std::max({box.left - p.x, 0.0, p.x - box.right}),
                    std::max({box.top - p.y, 0.0, p.y - box.bottom}));
}

/// Half as wide as the cross that shows a hole to pierce: small enough that each of a row is seen.
double GetPierceArm(const std::vector<JOV_VektPoint>& holes) {
  constexpr double kShare = 1 / 6.0, kLeast = 0.5, kMost = 4;
  double step = 0;  // the longest, since the way around a corner is longer than the way across
  for (size_t i = 1; i < holes.size(); ++i)
    step = std::max(step, GetPointDistance(holes[i - 1].Position(), holes[i].Position()));
  // Holes 12 apart get an arm of 2, while 1.5 apart would give 0.25 and is raised to 0.5. A single
  // hole, or holes all in one place, leave the step at 0 and get the largest arm.
  return step > 0 ? std::clamp(step * kShare, kLeast, kMost) : kMost;
}

struct Line {
  Point a;
  Point b;
  Rect GetBox() const { return BoxBetween(a, b); }
};

bool Meet(const Line& one, const Line& other) {
  // Needed for more than speed: for two pieces of one straight line all the products below are 0,
  // and only their boxes tell whether they are apart.
  if (!one.GetBox().Touches(other.GetBox())) return false;
  const auto separates = [](const Line& line, const Line& ends) {
    const Point along = line.b - line.a;
    const double a = Cross(along, ends.a - line.a), b = Cross(along, ends.b - line.a);
    // Strict signs, so an end that lies on the other line doesn't count as separated, and lines
    // that just touch do meet.
    return (a > 0 && b > 0) || (a < 0 && b < 0);
  };
  return !separates(one, other) && !separates(other, one);
}

/// The lines of a path that reach into a box.
std::vector<Line> CollectLines(const JOV_VektPath& path, const Rect& box) {
  std::vector<Line> lines;
  const std::vector<Point> points = path.BuildFlattenedNodes(kTestStep);
  for (size_t i = 1; i < points.size(); ++i) {
    const Line line{points[i - 1], points[i]};
    if (line.GetBox().Touches(box)) lines.push_back(line);
  }
  return lines;
}

}  // namespace

Rect JOV_VektPath::Segment::GetBox() const {
  const Rect box = BoxBetween(start->Position(), end->Position());
  if (!IsCurve()) return box;
  return Enclose(box, BoxBetween(control1->Position(), control2->Position()));
}

std::vector<Point> JOV_VektPath::BuildFlattenedNodes(double step, bool bSubdivideLines) const {
  std::vector<Point> points;
  const auto first = std::ranges::find(m_vNodes, false, &JOV_VektPoint::IsControlPoint);
  // Written as a negation so that NaN is refused like zero and negative steps. Without a node that
  // isn't a control point there is nowhere to start.
  if (!(step > 0) || first == m_vNodes.end()) return points;

  double way = 0;
  VisitSegments([&](const Segment& segment) {
    if (segment.IsCurve() || bSubdivideLines) way += GetLongestWay(segment);
  });
  // NaN fails this comparison too, so the cast to size_t and the loops below get finite numbers.
  if (!(way <= kLongestWay)) return points;
  // A long path gets a coarser step instead of more points: a way of 8,000,000 at step 1 is walked
  // at step 2.
  step = std::max(step, way / kMostPoints);

  points.reserve(m_vNodes.size() + static_cast<size_t>(way / step));
  points.push_back(first->Position());
  VisitSegments([&](const Segment& segment) {
    const Point end = segment.end->Position();
    if (segment.IsCurve()) {
      const JOV_BezierCurve curve = segment.GetCurve();
      const double pieces = std::ceil(GetLongestWay(segment) / step);
      for (double piece = 1; piece < pieces; ++piece)
        points.push_back(curve.GetPointAtTFrom(piece / pieces));
    } else if (bSubdivideLines) {
      const Point start = segment.start->Position();
      const double length = GetPointDistance(start, end);
      // Points lie at whole steps from the start and the last piece takes the rest: length 10 at
      // step 3 gives points at 3, 6 and 9, then the end. At length 0 the loop doesn't run, so
      // nothing is divided by it.
      const double pieces = std::ceil(length / step);
      for (double piece = 1; piece < pieces; ++piece)
        points.push_back(Interpolate(start, end, piece * step / length));
    }
    points.push_back(end);
  });
  return points;
}

bool JOV_VektPath::Flatten(double step, bool bSubdivideLines) {
  const std::vector<Point> points = BuildFlattenedNodes(step, bSubdivideLines);
  if (points.empty()) return false;
  BeforeEdit();
  m_vNodes.clear();
  m_vNodes.reserve(points.size());
  for (Point p : points) m_vNodes.emplace_back(p.x, p.y);
  OnChanged();
  return true;
}

bool JOV_VektPath::Smooth() {
  const CurvePath fitted =
      CurveFitter::FitPoints(BuildFlattenedNodes(kSmoothStep, true), kFitTolerance);
  if (fitted.GetCommands().size() < 2) return false;
  JOV_VektPath smooth;
  for (size_t i = 0; i < fitted.GetCommands().size(); ++i) {
    const CurvePathCommand& command = fitted.GetCommands()[i];
    if (command.kind == CurvePathCommand::Kind::CubicTo) {
      const JOV_BezierCurve curve = fitted.GetCurve(static_cast<int>(i));
      smooth.CurveTo(curve.control1.x, curve.control1.y, curve.control2.x, curve.control2.y,
                     curve.end.x, curve.end.y);
    } else {
      smooth.LineTo(command.x, command.y);
    }
  }
  BeforeEdit();
  // Only the nodes move over; whether the path is closed and which list it belongs to stay as they
  // were.
  m_vNodes = std::move(smooth.m_vNodes);
  OnChanged();
  return true;
}

double JOV_VektPath::GetLength() const {
  double length = 0;
  VisitSegments([&](const Segment& segment) {
    length += segment.IsCurve()
                  ? segment.GetCurve().ComputeLength()
                  : GetPointDistance(segment.start->Position(), segment.end->Position());
  });
  return length;
}

bool JOV_VektPath::ContainsPoint(Point point) const {
  bool inside = false;
  Segment closing;
  VisitSegments([&](const Segment& segment) {
    inside ^= IsCrossedRightOf(point, segment);
    // The closing line runs from the last end back to the first start, so an open path is tested
    // as if it were closed. Without segments its end stays null and the answer is false.
    if (!closing.end) closing.end = segment.start;
    closing.start = segment.end;
  });
  return closing.end && inside != IsCrossedRightOf(point, closing);
}

bool JOV_VektPath::ContainsPath(const JOV_VektPath& other) const {
  return m_bClosed && GetCurveBounds().Contains(other.GetCurveBounds()) &&
         PathInterior(*this).Contains(other);
}

bool JOV_VektPath::IntersectsPath(const JOV_VektPath& other) const {
  const Rect &box = GetCurveBounds(), &otherBox = other.GetCurveBounds();
  if (!box.Touches(otherBox)) return false;
  // A crossing lies in both boxes, so lines outside the other's box can't take part. A path that
  // lies wholly inside the other without touching it doesn't intersect it.
  const std::vector<Line> lines = CollectLines(*this, otherBox);
  std::vector<RowIndex::Range> heights;
  heights.reserve(lines.size());
  for (const Line& line : lines) heights.push_back({line.GetBox().top, line.GetBox().bottom});
  const RowIndex rows(heights);
  return std::ranges::any_of(CollectLines(other, box), [&](const Line& line) {
    return rows.AnyIn({line.GetBox().top, line.GetBox().bottom},
                      [&](uint32_t i) { return Meet(line, lines[i]); });
  });
}

std::optional<JOV_VektPathSegment> JOV_VektPath::FindNearestSegment(Point point, double within,
                                                                    bool bSkipLast) {
  std::optional<JOV_VektPathSegment> nearest;
  // No segment can be nearer than the box around all of them, so a far path is dismissed at once.
  if (!(GetDistance(point, GetCurveBounds()) < within)) return nearest;
  VisitSegments([&](const Segment& segment) {
    if (bSkipLast && segment.endIndex + 1 == m_vNodes.size()) return;
    const Point start = segment.start->Position(), end = segment.end->Position();
    if (!(GetDistance(point, segment.GetBox()) < within)) return;
    Point hit;
    if (segment.IsCurve())
      hit = segment.GetCurve().GetNearestPoint(point).point;
    else
      GetPointSegmentDistance(point, start, end, &hit);
    const double distance = GetPointDistance(point, hit);
    if (!(distance < within)) return;
    nearest = {this, segment.startIndex, segment.endIndex, hit, distance};
    // The limit shrinks with each hit, so later segments must be strictly nearer, and of equally
    // near ones the first is kept.
    within = distance;
  });
  return nearest;
}

void JOV_VektPath::AddTo(JOV_GfxContext2d& context) const {
  const Rect reach = context.GetReach();
  const auto getPoint = [&reach](const JOV_VektPoint& node) -> Point {
    return {std::clamp(node.m_dX, reach.left, reach.right),
            std::clamp(node.m_dY, reach.top, reach.bottom)};
  };
  if (m_bPierce) {
    const double arm = GetPierceArm(m_vNodes);
    for (const JOV_VektPoint& node : m_vNodes) {
      const auto [x, y] = getPoint(node);
      for (const double dx : {-arm, arm}) {
        context.MoveTo(x + dx, y - arm);
        context.LineTo(x - dx, y + arm);
      }
    }
    return;
  }
  bool started = false;
  // The move is made once, since each segment starts where the one before ended. A path without
  // segments adds nothing, not even a close.
  VisitSegments([&](const Segment& segment) {
    const Point end = getPoint(*segment.end);
    if (!started) {
      const Point start = getPoint(*segment.start);
      context.MoveTo(start.x, start.y);
    }
    started = true;
    if (!segment.IsCurve()) return context.LineTo(end.x, end.y);
    const Point control1 = getPoint(*segment.control1), control2 = getPoint(*segment.control2);
    context.CurveTo(control1.x, control1.y, control2.x, control2.y, end.x, end.y);
  });
  if (started && m_bClosed) context.ClosePath();
}
