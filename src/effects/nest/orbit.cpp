#include "effects/nest/orbit.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "geometry/lines.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

constexpr double kTouch = 1e-6;  // in document units
constexpr double kParallel = 1e-9;

/// The places at which a corner of one outline lies on an edge of the other. On its positive side
/// the two overlap.
struct Slide {
  Point from, to;

  Point GetDirection() const { return Unit(to - from); }
};
using Slides = std::vector<Slide>;

/// Those of the corners that can touch an edge without cutting into it.
void AddSlides(const Polygon& edges, const Polygon& corners, bool bEdgesMove, Slides& slides) {
  const size_t count = corners.size();
  for (size_t i = 0; i < count; ++i) {
    const Point corner = corners[i];
    const Point in = Unit(corner - corners[(i + count - 1) % count]);
    const Point out = Unit(corners[(i + 1) % count] - corner);
    if (Cross(in, out) < -kParallel) continue;
    for (size_t j = 0; j < edges.size(); ++j) {
      const Point from = edges[j], to = edges[(j + 1) % edges.size()], along = Unit(to - from);
      if (Cross(along, out) > kParallel || Cross(along, in) < -kParallel ||
          (Dot(in, out) > 1 - kParallel && Dot(along, in) > 0))
        continue;
      slides.push_back(bEdgesMove ? Slide{corner - from, corner - to}
                                  : Slide{from - corner, to - corner});
    }
  }
}

/// How far the outline can go from a place until it touches something else, or the slide ends.
double SlideDistance(const Slides& slides, Point place, const Slide& taken) {
  const Point along = taken.GetDirection();
  double distance = Dot(taken.to - place, along);
  for (const Slide& other : slides) {
    const Point across = other.GetDirection();
    const double turn = Cross(along, across);
    if (std::abs(turn) <= kParallel) continue;
    const double way = Cross(other.from - place, across) / turn;
    if (way > kTouch && way < distance &&
        GetPointSegmentDistance(place + along * way, other.from, other.to) < kTouch)
      distance = way;
  }
  return distance;
}

/// Of the slides that lead on from a place, the one that turns most towards the free side; all
/// others lead into an overlap. The way back is none.
const Slide* ChooseSlide(const Slides& slides, Point place, Point heading) {
  const Slide* best = nullptr;
  double leastTurn = std::numbers::pi;
  for (const Slide& slide : slides) {
    if (GetPointSegmentDistance(place, slide.from, slide.to) > kTouch ||
        GetPointDistance(place, slide.to) <= kTouch)
      continue;
    const Point along = slide.GetDirection();
    const double turn = std::atan2(Cross(heading, along), Dot(heading, along));
    if (std::abs(turn) > std::numbers::pi - kTouch || turn >= leastTurn) continue;
    best = &slide;
    leastTurn = turn;
  }
  return best;
}

bool Intersects(const Polygon& fixed, const Polygon& moving, Point place) {
  Point crossing;
  for (size_t i = 0; i < fixed.size(); ++i)
    for (size_t j = 0; j < moving.size(); ++j)
      if (IntersectSegments(crossing, fixed[i], fixed[(i + 1) % fixed.size()], moving[j] + place,
                            moving[(j + 1) % moving.size()] + place) == SegmentMeeting::kCrossing)
        return true;
  return false;
}

struct Start {
  Point place, heading;
};

/// Tries every stretch between two contacts, just beside it.
std::optional<Start> SearchStartPoint(const Polygon& fixed, const Polygon& moving,
                                      const Slides& slides) {
  const PolygonRegion inside({fixed});
  for (const Slide& slide : slides) {
    const Point along = slide.GetDirection(), aside = Point(along.y, -along.x) * (100 * kTouch);
    for (Point place = slide.from; Dot(slide.to - place, along) > kTouch;) {
      const Point way = along * SlideDistance(slides, place, slide), middle = place + way * 0.5;
      const auto isInside = [&](Point corner) { return inside.Contains(corner + middle + aside); };
      if (std::ranges::all_of(moving, isInside) && !Intersects(fixed, moving, middle + aside))
        return Start{middle, along};
      place = place + way;
    }
  }
  return std::nullopt;
}

/// The lowest corner of the moving outline on the highest of the fixed one.
Start GetOuterStart(const Polygon& fixed, const Polygon& moving) {
  const auto getHeight = [](Point p) { return std::pair(p.y, p.x); };
  return {std::ranges::min(fixed, {}, getHeight) - std::ranges::max(moving, {}, getHeight), {1, 0}};
}

void Prepare(Polygon& outline, bool bPositive) {
  outline.erase(std::unique(outline.begin(), outline.end()), outline.end());
  if (outline.size() > 1 && outline.front() == outline.back()) outline.pop_back();
  if ((polygons::GetArea({outline}) > 0) != bPositive) std::ranges::reverse(outline);
}

}  // namespace

Polygon OrbitNfp(Polygon fixed, Polygon moving, bool bInside) {
  // What must not be entered lies on the positive side of every edge.
  Prepare(fixed, !bInside);
  Prepare(moving, true);
  if (fixed.size() < 3 || moving.size() < 3) return {};
  Slides slides;
  AddSlides(fixed, moving, false, slides);
  AddSlides(moving, fixed, true, slides);
  const std::optional<Start> start =
      bInside ? SearchStartPoint(fixed, moving, slides) : GetOuterStart(fixed, moving);
  if (!start) return {};

  Polygon orbit;
  auto [place, heading] = *start;
  for (size_t step = 0; step < 10 * (fixed.size() + moving.size()); ++step) {
    const Slide* slide = ChooseSlide(slides, place, heading);
    if (!slide) break;
    const Point along = slide->GetDirection();
    if (step == 0 ? !bInside : std::abs(Cross(heading, along)) > kParallel) orbit.push_back(place);
    const Point next = place + along * SlideDistance(slides, place, *slide);
    if (step > 0 && GetPointSegmentDistance(start->place, place, next) < kTouch) return orbit;
    place = next;
    heading = along;
  }
  return {};
}
