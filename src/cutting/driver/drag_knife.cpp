/*
 * Turns the way of a blade's tip into that of its holder, by two methods. DragKnife::Follow first
 * adds laps, overcut and lead-in to the outline, then shifts the points ahead by the offset and
 * puts an arc at each sharp turn; KnifeTrack::TurnFrom can replace the opening arc later, once the
 * blade's real heading is known. PiecewiseKnife::Follow makes separate strokes instead. Both carry
 * the heading from one outline to the next, so outlines have to be followed in the order of
 * cutting.
 */
#include "cutting/driver/drag_knife.h"

#include <algorithm>

#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

constexpr double kCornerStep = 22 * kDegree, kSwivelStep = 20 * kDegree;
constexpr double kAlwaysACorner = 25 * kDegree;
constexpr double kAligned = 5 * kDegree;

// Millions of these are taken, and coordinates are far from overflowing.
Point GetDirection(Point from, Point to) {
  const double length = std::sqrt(Dot(to - from, to - from));
  return length > 0 ? (to - from) * (1 / length) : Point{};
}

double GetTurn(Point from, Point to) { return std::atan2(Cross(from, to), Dot(from, to)); }

/// The holder's way round the standing tip, the shorter way, without its first point.
void AppendSwivel(Polyline& track, Point tip, double radius, Point from, Point to, double step) {
  const double turn = GetTurn(from, to);
  const Point side = turn > 0 ? Point{-from.y, from.x} : Point{from.y, -from.x};
  // A turn of 90 degrees in steps of 22 gives points at 22, 44, 66 and 88, then the end. The 1e-9
  // keeps a step that falls on the end, as with 40 in steps of 20, from giving that point twice.
  for (double angle = step; angle < std::abs(turn) - 1e-9; angle += step)
    track.push_back(tip + (from * std::cos(angle) + side * std::sin(angle)) * radius);
  track.push_back(tip + to * radius);
}

void StartAlong(Polyline& outline, Point heading) {
  size_t best = 0;
  double bestCosine = -2;
  for (size_t i = 0; i + 1 < outline.size() && bestCosine <= std::cos(kAligned); ++i) {
    const double cosine = Dot(heading, GetDirection(outline[i], outline[i + 1]));
    if (cosine <= bestCosine + 1e-9) continue;
    best = i;
    bestCosine = cosine;
  }
  // The last point repeats the first, so it stays out of the rotation and is set anew afterwards.
  std::rotate(outline.begin(), outline.begin() + best, outline.end() - 1);
  outline.back() = outline.front();
}

void Append(Polyline& points, const Polyline& more) {
  points.insert(points.end(), more.begin(), more.end());
}

}  // namespace

Polyline GetStartOfPolyline(const Polyline& points, double length) {
  Polyline start;
  for (size_t i = 1; i < points.size() && length > 0; ++i) {
    const double step = GetPointDistance(points[i - 1], points[i]);
    start.push_back(step <= length ? points[i]
                                   : Interpolate(points[i - 1], points[i], length / step));
    length -= step;
  }
  return start;
}

void KnifeTrack::TurnFrom(Point from) {
  Polyline swivel;
  if (start.dOffset > 0 && Dot(from, start.heading) < start.dCorner) {
    swivel.push_back(start.tip + from * start.dOffset);
    AppendSwivel(swivel, start.tip, start.dOffset, from, start.heading, kSwivelStep);
    swivel.pop_back();  // the outline begins there
  }
  vPoints.erase(vPoints.begin(), vPoints.begin() + nSwivelPoints);
  vPoints.insert(vPoints.begin(), swivel.begin(), swivel.end());
  // Unsigned wrap-round comes out right here: going from 4 swivel points to 1 moves a start from
  // 20 to 17.
  for (size_t& pass : vPassStarts) pass += swivel.size() - nSwivelPoints;
  nSwivelPoints = swivel.size();
}

KnifeTrack DragKnife::Follow(Polyline outline, bool bClosed, int nPasses,
                             const Settings& settings) {
  if (outline.size() < 2) return {std::move(outline)};
  const double offset = settings.dOffset;
  size_t lap = outline.size() - 1;
  // A blade that points anywhere finds the line only after a while. That bit is cut again: of a
  // closed outline in the end, of an open one on the way to its start.
  if (bClosed) {
    if (settings.bChooseStart) StartAlong(outline, m_Heading.value_or(Point{0, 1}));
    // With an offset of 10 and an overcut of 5 that isn't spent on extended ends, the first
    // outline is overlapped by 20 and later ones by 5.
    const Polyline overcut = GetStartOfPolyline(
        outline,
        std::max(settings.bExtendEnds ? 0 : settings.dOvercut, m_Heading ? 0 : 2 * offset));
    for (size_t i = 1; i <= lap * (nPasses - 1); ++i) outline.push_back(Point(outline[i]));
    Append(outline, overcut);
  }
  if (settings.bExtendEnds) {
    const Point onwards = GetDirection(outline[outline.size() - 2], outline.back());
    if (!settings.bStartJoined)
      outline.front() = outline.front() + GetDirection(outline[1], outline[0]) * settings.dOvercut;
    if (!settings.bEndJoined) outline.back() = outline.back() + onwards * settings.dOvercut;
  }
  // For a line from 0 to 100 and an offset of 10, the tip goes to 20, 0 and 100, so the blade has
  // found its direction before it cuts the beginning again.
  if (!bClosed && !m_Heading) {
    const Polyline again = GetStartOfPolyline(outline, 2 * offset);
    outline.insert(outline.begin(), again.rbegin(), again.rend());
  }

  KnifeTrack track;
  track.vPoints.reserve(outline.size());
  // A tolerance of 2 with an offset of 10 allows a turn of about 11.5 degrees without a swivel;
  // with an offset of 4 it would be 30, which is capped at 25.
  const double corner =
      std::cos(std::min(kAlwaysACorner, std::asin(std::min(settings.dTolerance / offset, 1.0))));
  Point heading = GetDirection(outline[0], outline[1]);
  track.start = {outline[0], heading, offset, corner};
  track.vPoints.push_back(outline[0] + heading * offset);
  for (size_t i = 1; i < outline.size(); ++i) {
    if (track.vPoints.size() > limits::kPlottedPoints) throw limits::Exceeded();
    // A repeated point has no direction; taken along, it would make the heading zero.
    if (outline[i] == outline[i - 1]) continue;
    // With 4 edges and 2 passes, i = 5 opens the second pass and notes the last holder point of
    // the first. The size test keeps the overcut from counting as a third.
    if (i > 1 && (i - 1) % lap == 0 && std::ssize(track.vPassStarts) + 1 < nPasses)
      track.vPassStarts.push_back(track.vPoints.size() - 1);
    const Point next = GetDirection(outline[i - 1], outline[i]);
    if (offset > 0 && Dot(heading, next) < corner)
      AppendSwivel(track.vPoints, outline[i - 1], offset, heading, next, kCornerStep);
    track.vPoints.push_back(outline[i] + next * offset);
    heading = next;
  }
  m_Heading = heading;
  if (offset > 0) track.heading = heading;
  return track;
}

std::vector<Polyline> PiecewiseKnife::Follow(std::vector<Polyline> pieces, bool bOvercut,
                                             std::optional<Point>& heading) const {
  std::erase_if(pieces, [](const Polyline& piece) { return piece.size() < 2; });
  if (pieces.empty()) return {};
  double left = bOvercut ? dOvercut : 0;
  // count is fixed beforehand, so that repeats aren't repeated in turn. With pieces 30 and 50 long
  // and an overcut of 64, the first is cut again whole and the second for 34.
  for (size_t i = 0, count = pieces.size(); i < count && left > 0; ++i) {
    Polyline again{pieces[i].front()};
    Append(again, GetStartOfPolyline(pieces[i], left));
    for (size_t k = 1; k < pieces[i].size(); ++k)
      left -= GetPointDistance(pieces[i][k - 1], pieces[i][k]);
    pieces.push_back(std::move(again));
  }

  Point direction = GetDirection(pieces[0][0], pieces[0][1]);
  const Point start = pieces[0][0] + direction * (bStartAhead ? dOffset : 0);
  const double turn = heading ? std::abs(GetTurn(*heading, direction)) / kDegree : 180;
  const bool bSwivel = bLeadInByAngle && turn < 90;
  std::vector<Polyline> strokes(!bLeadInByAngle ? 1
                                : bSwivel       ? 0
                                                : 2,
                                {start, start + direction * dLeadIn});
  // cut refers into strokes, which must not grow from here on.
  Polyline& cut = strokes.emplace_back(1, bSwivel ? pieces[0][0] + *heading * dOffset : start);
  if (bSwivel) AppendSwivel(cut, pieces[0][0], dOffset, *heading, direction, kSwivelStep);

  for (const Polyline& piece : pieces) {
    const Point next = GetDirection(piece[0], piece[1]);
    if (std::abs(GetTurn(direction, next)) > dCorner * kDegree) {
      cut.push_back(piece[0] + direction * dOffset);
      AppendSwivel(cut, piece[0], dOffset, direction, next, kSwivelStep);
    }
    cut.insert(cut.end(), piece.begin() + 1, piece.end());
    direction = GetDirection(piece[piece.size() - 2], piece.back());
  }
  // Without an overcut the holder runs on by the offset, or the tip would stop short of the end.
  if (!bOvercut) cut.back() = cut.back() + direction * dOffset;
  heading = direction;
  return strokes;
}
