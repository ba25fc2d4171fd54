/*
 * Turns a flattened outline back into lines and curves. FitOutline drops tiny edges, has
 * FindFeatures mark corners and straight edges, and cuts the outline there into lines and runs. A
 * RunFitter covers each run with curves: it samples a window of points, then alternates between
 * fitting the handle lengths and moving the samples' parameters until the curve is close enough or
 * the attempt is given up. The tangents are settled beforehand, so that neighbouring curves agree
 * on them.
 */
#include "geometry/outline_fitter.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "geometry/cubic_fit.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Points = std::span<const Point>;

/// Shorter edges have no direction to speak of on the grid of the polygons.
constexpr double kShortestEdge = 0.05;
/// Turns, in radians: always a corner, a corner among much gentler ones, and no kink at all.
constexpr double kSharpTurn = 0.55, kSuddenTurn = 0.14, kNoTurn = 0.06;
/// An edge is a line where a curve through its ends would bulge farther than this.
constexpr double kLargestBulge = 4 * kPolygonTolerance;
/// How far from a point its neighbours are asked for its direction.
constexpr double kTangentReach = 0.8;
/// Bounds the work for one curve, and so keeps the whole linear.
constexpr size_t kLongestWindow = 1024;

double GetTurn(Point from, Point to) {
  return std::abs(std::atan2(Cross(from, to), Dot(from, to)));
}

std::vector<Point> DropTinyEdges(Points points, bool bClosed) {
  std::vector<Point> kept;
  for (const Point point : points)
    if (kept.empty() || !IsNear(kept.back(), point, kShortestEdge)) kept.push_back(point);
  if (bClosed) {
    while (kept.size() > 1 && IsNear(kept.back(), kept.front(), kShortestEdge)) kept.pop_back();
  } else if (kept.size() > 1) {
    // An open outline keeps its exact end: a last point that was dropped lies within the shortest
    // edge of the one it replaces here.
    kept.back() = points.back();
  }
  return kept;
}

/// Fits curves to a run of points without corners.
class RunFitter {
 public:
  RunFitter(Points run, double tolerance) : m_run(run), m_tolerance(tolerance) {}

  /// The direction at a point, as a circle through it and two neighbours has it.
  Point GetTangent(size_t at) const {
    const size_t last = m_run.size() - 1;
    if (at > 0 && at < last)
      return GetMiddleTangent(m_run[Reach(at, -1)], m_run[at], m_run[Reach(at, 1)]);
    const int inwards = at == 0 ? 1 : -1;
    const size_t next = Reach(at, inwards);
    const Point chord = Unit(m_run[next] - m_run[at]) * inwards;
    if (next == 0 || next == last) return chord;
    const Point there = GetTangent(next);
    // A circle's tangents at both ends of a chord mirror each other in it. With the chord (1, 0)
    // and (0.8, -0.6) there, this gives (0.8, 0.6) here.
    return chord * (2 * Dot(chord, there)) - there;
  }

  // Each direction is weighted with the other's length, so the nearer neighbour counts for more:
  // at distances of 1 and 3 the near one weighs 3 and the far one 1.
  static Point GetMiddleTangent(Point before, Point at, Point after) {
    return Unit(Unit(at - before) * Length(after - at) + Unit(after - at) * Length(at - before));
  }

  void Fit(Point startTangent, Point endTangent, std::vector<OutlineSegment>& segments) {
    for (size_t start = 0; start + 1 < m_run.size();) {
      const auto getTangent = [&](size_t at) {
        // Both curves that meet at a point ask for the same tangent there, which keeps the joint
        // free of a kink.
        return at == 0 ? startTangent : at + 1 == m_run.size() ? endTangent : GetTangent(at);
      };
      std::optional<JOV_BezierCurve> best;
      const auto fits = [&](size_t count) {
        const auto curve =
            FitCurve(m_run.subspan(start, count), getTangent(start), getTangent(start + count - 1));
        if (curve) best = curve;
        return curve.has_value();
      };
      const size_t count =
          FindLongestWindow(2, std::min(m_run.size() - start, kLongestWindow), 16, fits);
      // Without any fit the next two points are tried alone. If that fails too, a straight segment
      // joins the ends of the window.
      if (!best) fits(2);
      const Point from = m_run[start], to = m_run[start += count - 1];
      segments.push_back(
          {best.value_or(JOV_BezierCurve{from, from, to, to}), !best || best->IsFlat(kStraight)});
    }
  }

 private:
  // Goes at least one step, so a step of -1 must not start at the first point, nor a step of 1 at
  // the last.
  size_t Reach(size_t from, int step) const {
    size_t at = from + step;
    while (at > 0 && at + 1 < m_run.size() && IsNear(m_run[at], m_run[from], kTangentReach))
      at += step;
    return at;
  }

  /// The points, and enough between them that no curve swings out unseen.
  void Sample(Points points) {
    const double spacing = SetChordLengthParameters(points, m_parameters) / 10;
    m_samples.assign(1, points[0]);
    for (size_t i = 1; i < points.size(); ++i) {
      const double pieces = std::ceil(GetPointDistance(points[i - 1], points[i]) / spacing);
      for (double piece = 1; piece < pieces; ++piece)
        m_samples.push_back(Interpolate(points[i - 1], points[i], piece / pieces));
      m_samples.push_back(points[i]);
    }
    // Measured again, since the fitting needs a parameter for each sample rather than for each
    // point.
    m_length = SetChordLengthParameters(m_samples, m_parameters);
  }

  /// The lengths of the handles that bring the curve closest to the samples.
  JOV_BezierCurve FitHandleLengths(Point startTangent, Point endTangent) const {
    const Point start = m_samples.front(), end = m_samples.back();
    const double cosine = Dot(startTangent, endTangent);
    double c11 = 0, c12 = 0, c22 = 0, x1 = 0, x2 = 0;
    for (size_t i = 1; i + 1 < m_samples.size(); ++i) {
      const double u = m_parameters[i], v = 1 - u, b1 = 3 * u * v * v, b2 = 3 * u * u * v;
      // What the handles have to make up for: the sample less the curve whose handles have no
      // length. That leaves two unknown lengths and a linear system of two equations.
      const Point rest = (m_samples[i] - start) - (end - start) * (b2 + u * u * u);
      c11 += b1 * b1;
      c12 -= b1 * b2 * cosine;
      c22 += b2 * b2;
      x1 += b1 * Dot(rest, startTangent);
      x2 -= b2 * Dot(rest, endTangent);
    }
    const double determinant = c11 * c22 - c12 * c12;
    double first = (x1 * c22 - x2 * c12) / determinant, last = (x2 * c11 - x1 * c12) / determinant;
    // Written as a negation so that NaN from a determinant of 0 ends up here as well. One unusable
    // length replaces both, as they were solved together.
    if (!(first > 0 && last > 0 && first < m_length && last < m_length))
      first = last = m_length / 3;
    return {start, start + startTangent * first, end - endTangent * last, end};
  }

  std::optional<JOV_BezierCurve> FitCurve(Points points, Point startTangent, Point endTangent) {
    constexpr int kRounds = 12;
    Sample(points);
    double before = HUGE_VAL;
    for (int round = 0; round < kRounds; ++round) {
      const JOV_BezierCurve curve = FitHandleLengths(startTangent, endTangent);
      double worst = 0;
      for (size_t i = 1; i + 1 < m_samples.size(); ++i) {
        double& t = m_parameters[i];
        // The lower bound is the sample before, already moved, so the parameters stay in order.
        t = std::clamp(curve.NewtonRefine(m_samples[i], t), m_parameters[i - 1], 1.0);
        const Point miss = curve.GetPointAtTFrom(t) - m_samples[i];
        worst = std::max(worst, Dot(miss, miss));
      }
      // Counted in tolerances. A fall from 8 to 4 in round 1 leaves ten rounds, and 4 * 0.5^10 is
      // far below 1, so the search goes on; in the last round the factor is 1 and a miss ends it.
      const double error = std::sqrt(worst) / m_tolerance;
      if (error <= 1) return curve;
      // At this pace it won't get there.
      if (error * std::pow(error / before, kRounds - 1 - round) > 1) break;
      before = error;
    }
    return std::nullopt;
  }

  Points m_run;
  double m_tolerance;
  double m_length = 0;
  std::vector<Point> m_samples;
  std::vector<double> m_parameters;
};

/// What each point of an outline is, and the edge that starts there.
struct Features {
  std::vector<bool> corner;
  std::vector<bool> line;
};

Features FindFeatures(Points points, bool bClosed) {
  const size_t count = points.size();
  const auto previous = [&](size_t i) { return (i + count - 1) % count; };
  const auto next = [&](size_t i) { return (i + 1) % count; };
  std::vector<double> turns(count), lengths(count);
  for (size_t i = 0; i < count; ++i) {
    const Point edge = points[next(i)] - points[i];
    lengths[i] = Length(edge);
    const bool isEnd = !bClosed && (i == 0 || i + 1 == count);
    turns[i] = isEnd ? HUGE_VAL : GetTurn(points[i] - points[previous(i)], edge);
  }
  Features features{std::vector<bool>(count), std::vector<bool>(count)};
  for (size_t i = 0; i < count; ++i) {
    // Ends that are off by the tolerance can tilt a short edge this much: at a length of 0.5 it is
    // 0.02 / 0.5 = 0.04, and a sudden turn has to exceed 0.18.
    const double noise = 2 * kPolygonTolerance / std::min(lengths[previous(i)], lengths[i]);
    const double around = std::max(turns[previous(i)], turns[next(i)]);
    // Next to the ends of an open outline, around is infinite, so only kSharpTurn makes a corner
    // there.
    features.corner[i] =
        turns[i] > kSharpTurn || (turns[i] > kSuddenTurn + noise && turns[i] > 3 * around);
  }
  // A pass of its own, as an edge needs the corners at both its ends. An arc bulges by about its
  // length times its turn / 8: a length of 20 and a turn of 0.02 give 0.05, above the 0.04
  // allowed, hence a line.
  for (size_t i = 0; i < count; ++i) {
    const auto getBend = [&](size_t at) { return features.corner[at] ? 0 : turns[at]; };
    features.line[i] = (features.corner[i] && features.corner[next(i)]) ||
                       lengths[i] * std::max(getBend(i), getBend(next(i))) / 8 > kLargestBulge;
  }
  return features;
}

}  // namespace

std::vector<OutlineSegment> FitOutline(Points given, bool bClosed, double tolerance) {
  std::vector<OutlineSegment> segments;
  const std::vector<Point> points = DropTinyEdges(given, bClosed);
  const size_t count = points.size();
  if (count < (bClosed ? 3 : 2)) return segments;
  const auto [corner, line] = FindFeatures(points, bClosed);
  const auto isBreak = [&, &corner = corner, &line = line](size_t i) {
    return corner[i % count] || line[i % count] || line[(i + count - 1) % count];
  };
  const auto getPoint = [&](size_t i) { return points[i % count]; };

  size_t first = 0;
  while (first < count && !isBreak(first)) ++first;
  // Without a break the outline is a smooth ring: first is then count, which stands for point 0
  // again, and the single run has that point at both ends.
  const bool isLoop = first == count;
  const size_t last = bClosed ? first + count : count - 1;
  std::vector<Point> run;
  for (size_t start = first, end; start < last; start = end) {
    end = start + 1;
    if (line[start % count]) {
      segments.push_back({{getPoint(start), getPoint(start), getPoint(end), getPoint(end)}, true});
      continue;
    }
    while (end < last && !isBreak(end)) ++end;
    run.clear();
    for (size_t i = start; i <= end; ++i) run.push_back(getPoint(i));

    RunFitter fitter(run, std::max(tolerance, 2 * kPolygonTolerance));
    Point startTangent = fitter.GetTangent(0), endTangent = fitter.GetTangent(run.size() - 1);
    // A curve leaves a line in the line's direction.
    const auto follow = [](Point& tangent, Point along) {
      if (GetTurn(tangent, along) < kNoTurn) tangent = Unit(along);
    };
    // Both are tangents at the same point, so their mean closes the ring without a kink.
    if (isLoop) startTangent = endTangent = Unit(startTangent + endTangent);
    if (!isLoop && !corner[start % count])
      follow(startTangent, getPoint(start) - getPoint(start + count - 1));
    if (!isLoop && !corner[end % count]) follow(endTangent, getPoint(end + 1) - getPoint(end));
    // Outlines that share an edge pass it in opposite directions, and get the same curves.
    const auto getKey = [](Point point) { return std::pair(point.x, point.y); };
    if (!std::ranges::lexicographical_compare(run | std::views::reverse, run, {}, getKey, getKey)) {
      fitter.Fit(startTangent, endTangent, segments);
      continue;
    }
    // The fitter sees the reversed points through its span, so run must not be reallocated here.
    // The tangents are swapped and negated to match, and afterwards the order of the new segments
    // and each curve are turned back.
    std::ranges::reverse(run);
    const size_t before = segments.size();
    fitter.Fit(endTangent * -1, startTangent * -1, segments);
    const auto fitted = std::span(segments).subspan(before);
    std::ranges::reverse(fitted);
    for (OutlineSegment& segment : fitted) segment.curve = segment.curve.Reversed();
  }
  return segments;
}
