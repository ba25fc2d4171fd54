/*
 * Records a path as commands, turns them into a polyline and fits curves back to such a polyline.
 * m_subpathStart holds the index of the open subpath's MoveTo, or -1, and decides whether a
 * drawing command continues a subpath or starts one. The Flatten variants differ in the longest
 * piece and the back data they pass to one shared loop, which refills m_points through
 * PolylineWriter. Simplify flattens evenly, empties the commands and rebuilds them from the points
 * with the same calls a caller would use.
 */
#include "geometry/engine/curve_path.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/limits.h"
#include "geometry/cubic_fit.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

constexpr double kUnlimited = std::numeric_limits<double>::infinity();

/// How often a curve is halved: into 256 pieces at most.
constexpr int kMostHalvings = 8;

/// A chord too short to tell the direction of its curve.
constexpr double kShortChord = 0.01;

/// Straight lines are cut into so many even pieces in all; longer pieces take their place in an
/// outline that would need more.
constexpr double kMostLinePieces = 1'000'000;

/// Adds the points of one command to a polyline.
class PolylineWriter {
 public:
  PolylineWriter(std::vector<FlatPoint>& points, double tolerance, double longestPiece,
                 bool backData)
      : m_points(points),
        m_tolerance(tolerance),
        m_longestPiece(longestPiece),
        m_backData(backData) {}

  void StartCommand(int command) { m_command = command; }

  void Move(Point to) { Add(FlatPoint::Kind::Move, to, 0); }

  // Cuts lie a whole number of longest pieces from the start, and the last piece takes the rest:
  // length 10 with pieces of 4 gives t = 0.4, 0.8 and 1. Subtracting kSamePoint avoids a cut right
  // at the end when the length is a multiple. An infinite longest piece gives no cuts, nor does a
  // length of zero, so the division by length is not reached then.
  void Line(Point from, Point to) {
    const double length = GetPointDistance(from, to);
    const double cuts = (length - kSamePoint) / m_longestPiece;
    for (int cut = 1; cut <= cuts && cut <= kMostLinePieces; ++cut) {
      const double t = cut * m_longestPiece / length;
      Add(FlatPoint::Kind::Line, Interpolate(from, to, t), t);
    }
    Add(FlatPoint::Kind::Line, to, 1);
  }

  // The start is not added, since the previous command has already put it there.
  void Curve(const JOV_BezierCurve& curve) {
    AddInnerPoints(curve, 0, 1, kMostHalvings);
    Add(FlatPoint::Kind::Line, curve.end, 1);
  }

 private:
  // A line point that repeats the last one exactly is dropped, and the earlier point keeps its own
  // command and t. Looking at the last point requires that a Move came first, which LineTo and
  // CubicTo ensure by turning into MoveTo when no subpath is open.
  void Add(FlatPoint::Kind kind, Point point, double t) {
    if (kind == FlatPoint::Kind::Line && m_points.back().x == point.x &&
        m_points.back().y == point.y)
      return;
    m_points.push_back({kind, point.x, point.y, m_backData ? m_command : -1, m_backData ? t : 0});
  }

  // Adds points in order along the curve, without its two ends. The range t0 to t1 is this part's
  // share of the whole command, so the half from 0.5 to 1 is split at t = 0.75.
  void AddInnerPoints(const JOV_BezierCurve& curve, double t0, double t1, int halvings) {
    if (halvings == 0 || IsFlat(curve)) return;
    const auto [before, after] = curve.Split(0.5);
    const double t = (t0 + t1) / 2;
    AddInnerPoints(before, t0, t, halvings - 1);
    Add(FlatPoint::Kind::Line, before.end, t);
    AddInnerPoints(after, t, t1, halvings - 1);
  }

  /// Whether the chord stands for the curve, which leaves it by at most three quarters of the
  /// handles.
  bool IsFlat(const JOV_BezierCurve& curve) const {
    const Point startTangent = (curve.control1 - curve.start) * 3;
    const Point endTangent = (curve.end - curve.control2) * 3;
    const double length = GetPointDistance(curve.start, curve.end);
    if (length < kShortChord) {
      // Without a usable chord the tangents themselves must be short, which also keeps a closed
      // loop from passing as flat. With tolerance 0.05 the squared limit is 0.04, so each tangent
      // must be shorter than 0.2.
      const double limit = std::min(m_tolerance, 16 * m_tolerance * m_tolerance);
      return Dot(startTangent, startTangent) < limit && Dot(endTangent, endTangent) < limit;
    }
    if (length > m_longestPiece) return false;
    const Point along = (curve.end - curve.start) * (1 / length);
    const auto staysBeside = [&](Point tangent) {
      // Handles that reach back behind an end or past the other one take the curve out there too.
      const double reach = Dot(along, tangent) / 3;
      // The cross product is three times the handle's distance from the chord. Below the
      // tolerance, the handle is off by less than a third of it and the curve by less than a
      // quarter.
      return std::abs(Cross(along, tangent)) < m_tolerance && reach > -m_tolerance &&
             reach < length + m_tolerance;
    };
    return staysBeside(startTangent) && staysBeside(endTangent);
  }

  std::vector<FlatPoint>& m_points;
  double m_tolerance;
  double m_longestPiece;
  bool m_backData;
  int m_command = 0;
};

/// The curve that takes the place of a run of three points or more, if one stays within the
/// tolerance of the run all along.
std::optional<JOV_BezierCurve> FitRun(std::span<const Point> run, double tolerance,
                                      std::vector<double>& parameters) {
  if (SetChordLengthParameters(run, parameters) < kSamePoint) return std::nullopt;
  if (run.size() > 3) return FitWithinTolerance(run, parameters, tolerance);
  const JOV_BezierCurve curve = FitThreePoints(run);
  // Written as a negated comparison so that a sum that is not a number also rejects the curve.
  if (!(SumSquaredDistances(curve, run, parameters) < tolerance * tolerance) ||
      !KeepsToLines(curve, run, parameters, tolerance))
    return std::nullopt;
  return curve;
}

}  // namespace

// Leaves m_points alone; Simplify depends on this, as it reads them after the reset.
void CurvePath::Reset() {
  m_commands.clear();
  m_subpathStart = -1;
}

int CurvePath::Add(const CurvePathCommand& command) {
  for (double value :
       {command.x, command.y, command.startDx, command.startDy, command.endDx, command.endDy})
    if (!std::isfinite(value)) return -1;
  m_commands.push_back(command);
  return static_cast<int>(m_commands.size()) - 1;
}

// The length counts the MoveTo itself: one at index 3 with six commands in all gets 3. Without an
// open subpath nothing happens, so repeated calls do no harm.
void CurvePath::FinishSubpath() {
  if (m_subpathStart < 0) return;
  m_commands[m_subpathStart].subpathLength = static_cast<int>(m_commands.size()) - m_subpathStart;
  m_subpathStart = -1;
}

// If Add refuses the point, the -1 it returns also leaves no subpath open, and the next drawing
// command becomes a MoveTo.
int CurvePath::MoveTo(double x, double y) {
  FinishSubpath();
  m_subpathStart = Add({.kind = CurvePathCommand::Kind::MoveTo, .x = x, .y = y});
  return m_subpathStart;
}

int CurvePath::LineTo(double x, double y) {
  if (m_subpathStart < 0) return MoveTo(x, y);
  return Add({.kind = CurvePathCommand::Kind::LineTo, .x = x, .y = y});
}

int CurvePath::CubicTo(double x, double y, double startDx, double startDy, double endDx,
                       double endDy) {
  if (m_subpathStart < 0) return MoveTo(x, y);
  return Add({.kind = CurvePathCommand::Kind::CubicTo,
              .x = x,
              .y = y,
              .startDx = startDx,
              .startDy = startDy,
              .endDx = endDx,
              .endDy = endDy});
}

int CurvePath::CubicTo(const JOV_BezierCurve& curve) {
  const Point startTangent = (curve.control1 - curve.start) * 3;
  const Point endTangent = (curve.end - curve.control2) * 3;
  return CubicTo(curve.end.x, curve.end.y, startTangent.x, startTangent.y, endTangent.x,
                 endTangent.y);
}

// The start comes from the command before, so index 0 is out of range. Tangents are three times
// the handles, the reverse of what CubicTo does with a curve.
JOV_BezierCurve CurvePath::GetCurve(int command) const {
  const CurvePathCommand& previous = m_commands.at(command - 1);
  const CurvePathCommand& cubic = m_commands.at(command);
  const Point start{previous.x, previous.y}, end{cubic.x, cubic.y};
  return {start, start + Point{cubic.startDx, cubic.startDy} * (1.0 / 3),
          end - Point{cubic.endDx, cubic.endDy} * (1.0 / 3), end};
}

// The command carries the subpath's starting point, so Flatten can draw it like a LineTo. It is
// added before FinishSubpath so that the length includes it.
int CurvePath::Close() {
  if (m_subpathStart < 0) return -1;
  const CurvePathCommand& start = m_commands[m_subpathStart];
  const int index = Add({.kind = CurvePathCommand::Kind::Close, .x = start.x, .y = start.y});
  FinishSubpath();
  return index;
}

// Points made in the other mode are discarded, as their command and t fields would not fit the new
// setting.
void CurvePath::EnableBackData(bool enable) {
  if (m_backData == enable) return;
  m_backData = enable;
  m_points.clear();
}

void CurvePath::Flatten(double tolerance) { Flatten(tolerance, kUnlimited, false); }

void CurvePath::FlattenWithBackData(double tolerance) { Flatten(tolerance, kUnlimited, true); }

// Lines share about a million pieces, but none is made shorter than four tolerances on purpose. A
// total of 2,000,000 with tolerance 0.25 gives pieces of 2, while a total of 1,000 gives 1. Curves
// are left out of the sum because their halvings are limited already.
void CurvePath::FlattenEven(double tolerance) {
  double lineLength = 0;
  for (std::size_t i = 1; i < m_commands.size(); ++i)
    if (m_commands[i].kind == CurvePathCommand::Kind::LineTo ||
        m_commands[i].kind == CurvePathCommand::Kind::Close)
      lineLength +=
          std::hypot(m_commands[i].x - m_commands[i - 1].x, m_commands[i].y - m_commands[i - 1].y);
  Flatten(tolerance, std::max(lineLength / kMostLinePieces, 4 * tolerance), false);
}

void CurvePath::Flatten(double tolerance, double longestPiece, bool backData) {
  FinishSubpath();
  m_backData = backData;
  m_points.clear();
  m_points.reserve(m_commands.size());
  PolylineWriter writer(m_points, tolerance, longestPiece, backData);
  Point current;
  for (std::size_t i = 0; i < m_commands.size(); ++i) {
    CurvePathCommand& command = m_commands[i];
    const Point end{command.x, command.y};
    limits::Check(0);
    writer.StartCommand(static_cast<int>(i));
    switch (command.kind) {
      case CurvePathCommand::Kind::MoveTo:
        writer.Move(end);
        break;
      case CurvePathCommand::Kind::LineTo:
      case CurvePathCommand::Kind::Close:
        writer.Line(current, end);
        break;
      case CurvePathCommand::Kind::CubicTo:
        writer.Curve(GetCurve(static_cast<int>(i)));
        break;
    }
    // The last point of the command, or the earlier point it coincided with, so neighbouring
    // commands can share a link.
    command.link = static_cast<int>(m_points.size()) - 1;
    current = end;
  }
}

void CurvePath::Simplify(double tolerance) {
  // Fitting takes points that are evenly close: between far ones a curve could go astray.
  FlattenEven(tolerance);
  // With fewer than two points the commands stay as they are.
  if (m_points.size() < 2) return;
  Reset();
  std::vector<Point> subpath;
  std::vector<double> parameters;
  for (auto point = m_points.begin(); point != m_points.end();) {
    subpath.clear();
    // The first point is a Move and is taken unchecked; the next Move ends the subpath.
    do {
      subpath.push_back({point->x, point->y});
      ++point;
    } while (point != m_points.end() && point->kind != FlatPoint::Kind::Move);
    if (subpath.size() < 2) continue;

    MoveTo(subpath.front().x, subpath.front().y);
    for (std::span<const Point> rest = subpath; rest.size() > 1;) {
      std::optional<JOV_BezierCurve> curve;
      const std::size_t used = FindLongestWindow(2, rest.size(), 1, [&](std::size_t count) {
        const auto longer = FitRun(rest.first(count), tolerance, parameters);
        // A failed longer try must not wipe out the curve found for a shorter run.
        if (longer) curve = longer;
        return longer.has_value();
      });
      // The last point used stays as the first of the rest, so that the pieces join: 10 points
      // less a window of 4 leave 7. The LineTo below needs this step done first, as it goes to the
      // new front.
      rest = rest.subspan(used - 1);
      if (curve)
        CubicTo(*curve);
      else
        LineTo(rest.front().x, rest.front().y);
    }
    // The points do not tell whether a Close was there, so a subpath that ends where it began is
    // closed.
    if (IsNear(subpath.back(), subpath.front(), kSamePoint)) Close();
  }
}
