#include "geometry/curved_offset.h"

#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

/// As far as an edge may stray from the curve that it was cut from, on the grid of the polygons.
constexpr double kStray = 0.03;

/// Where an outline turns.
struct Turn {
  Turn(const Polygon& outline, size_t at)
      : before(outline[at] - outline[(at + outline.size() - 1) % outline.size()]),
        after(outline[(at + 1) % outline.size()] - outline[at]),
        angle(std::atan2(Cross(before, after), Dot(before, after))) {}

  Point before, after;  // its edges
  double angle;
};

/// A curve was cut into edges that turn evenly and keep close to it. From a corner two long sides
/// go on.
bool IsCorner(const Polygon& outline, size_t corner, const Turn& turn) {
  const double bend = std::abs(turn.angle) / 4, shortest = 2 * kStray / std::tan(bend);
  const auto isLong = [&](double length, size_t step) {
    double turned = 0;
    for (size_t at = (corner + step) % outline.size(); length < shortest && at != corner;
         at = (at + step) % outline.size()) {
      const Turn next(outline, at);
      if ((turned += std::abs(next.angle)) > bend) return false;
      length += Length(step == 1 ? next.after : next.before);
    }
    return length >= shortest;
  };
  return isLong(Length(turn.before), outline.size() - 1) && isLong(Length(turn.after), 1);
}

/// A hole of which nothing is left. A fine drawing has thousands, and takes long with them.
bool IsFilled(const Polygon& outline, double distance) {
  const JOV_Rect<double> box = polygons::GetBounds({outline});
  return std::min(box.Width(), box.Height()) < 2 * distance && polygons::GetArea({outline}) < 0;
}

/// The outline with its tight curves as smooth as the distance asks for, and whether it has any.
bool SmoothTightCurves(Polygon& outline, double distance) {
  // How far a mitre may reach beyond the curve, and the turns that keep it within that.
  constexpr double kSeen = 0.025, kWidestStep = 0.12;
  const double step = std::min(std::sqrt(8 * kSeen / std::abs(distance)), kWidestStep);
  Polygon smooth;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Point at = outline[i];
    const Turn turn(outline, i);
    const double angle = std::copysign(turn.angle, turn.angle * distance);
    if (angle <= 0 || std::abs(distance) * (1 / std::cos(angle / 2) - 1) < kSeen ||
        IsCorner(outline, i, turn)) {
      smooth.push_back(at);
      continue;
    }
    const double arm = std::min(Length(turn.before), Length(turn.after)) / 2;
    const Point from = at - Unit(turn.before) * arm, to = at + Unit(turn.after) * arm;
    const double steps = std::ceil(angle / step);
    for (double k = 0; k <= steps; ++k)
      smooth.push_back(
          Interpolate(Interpolate(from, at, k / steps), Interpolate(at, to, k / steps), k / steps));
  }
  const bool found = smooth.size() > outline.size();
  outline = std::move(smooth);
  return found;
}

}  // namespace

Polygons OffsetCurved(const Polygons& area, double distance, const polygons::OffsetStyle& style) {
  constexpr double kFiner = 256;
  Polygons smooth;
  bool found = false;
  if (style.join != polygons::Join::kRound)
    for (Polygon& outline : polygons::DropStrays(area))
      if (!IsFilled(outline, distance))
        found |= SmoothTightCurves(smooth.emplace_back(std::move(outline)), distance);
  if (!found) return polygons::Offset(area, distance, style);
  polygons::Transform(smooth, Matrix3x3::Scale(kFiner, kFiner));
  smooth = polygons::Offset(smooth, distance * kFiner, style);
  polygons::Transform(smooth, Matrix3x3::Scale(1 / kFiner, 1 / kFiner));
  return smooth;
}
