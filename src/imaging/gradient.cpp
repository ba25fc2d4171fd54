/*
 * Keeps a gradient's colour stops in order and its points in two sets. m_placed holds the points
 * as they were set, and m_points holds them as drawn, worked out afresh from m_placed by
 * SetTransform. The methods that place a gradient end in SetPoints, which makes both sets equal
 * and drops the transform. Stops enter through AddStop, which relies on their order, or are
 * replaced as a pair by SetTwoStops.
 */
#include "imaging/gradient.h"

#include <algorithm>
#include <cmath>

#include "geometry/plane.h"

namespace {

bool Before(const JOV_VektGradient::GRADIENT_RECORD& a,
            const JOV_VektGradient::GRADIENT_RECORD& b) {
  return a.fOffset < b.fOffset;
}

/// From a centre to the point on its circle, of the end if that isn't a point itself.
JOV_Point<double> GetAxis(const JOV_VektGradient::Points& points) {
  // The result is a zero vector if both circles are points.
  const JOV_Point<double> ofEnd = points.endRadius - points.end;
  return Length(ofEnd) > 0 ? ofEnd : points.startRadius - points.start;
}

/// Half of a length in whole units.
double Half(double length) { return std::floor(std::trunc(length) / 2); }

/// The colour at the part t of the way from one colour to another, by their bytes.
JOV_Color Between(const JOV_Color& from, const JOV_Color& to, float t) {
  // Fractions are cut off towards the first colour: halfway from 0 to 255 is 127, and halfway from
  // 255 to 0 is 128. The top byte of the result is 0.
  const uint32_t a = from.GetPacked(), b = to.GetPacked();
  uint32_t mixed = 0;
  for (const int shift : {0, 8, 16}) {
    const int first = a >> shift & 0xFF, last = b >> shift & 0xFF;
    mixed |= uint32_t(first + int(float(last - first) * t)) << shift;
  }
  return JOV_Color(mixed);
}

}  // namespace

JOV_VektGradient::JOV_VektGradient() { SetTwoStops(JOV_Color::kBlack, JOV_Color::kWhite); }

// Looks at the points as placed, so two gradients that differ in their transform alone are equal.
bool JOV_VektGradient::operator==(const JOV_VektGradient& other) const {
  if (m_kind != other.m_kind || m_stops != other.m_stops) return false;
  if (m_kind == kRadial) return m_placed == other.m_placed;
  return m_placed.start == other.m_placed.start && m_placed.end == other.m_placed.end;
}

size_t JOV_VektGradient::SetStop(const JOV_Color& color, float fOffset, float fOpacity) {
  // NaN equals no offset and has no place in an order.
  if (std::isnan(fOffset)) fOffset = 0;
  const GRADIENT_RECORD stop{fOffset, color, fOpacity};  // the colour may be that of a stop here
  // Where two stops share the offset, the first of them is replaced.
  const auto same = std::find_if(m_stops.begin(), m_stops.end(),
                                 [&](const auto& other) { return other.fOffset == fOffset; });
  if (same == m_stops.end()) return AddStop(stop);
  *same = stop;
  return size_t(same - m_stops.begin());
}

void JOV_VektGradient::SetTwoStops(const JOV_Color& first, const JOV_Color& second,
                                   float fFirstOpacity, float fSecondOpacity) {
  m_stops = {{0, first, fFirstOpacity}, {1, second, fSecondOpacity}};
}

size_t JOV_VektGradient::AddStopAt(float fOffset) {
  if (std::isnan(fOffset)) fOffset = 0;
  if (m_stops.empty()) return AddStop({fOffset, JOV_Color::kBlack, 1});
  // The stable sort keeps two stops at one offset in their order, or a sharp edge would swap its
  // sides.
  std::stable_sort(m_stops.begin(), m_stops.end(),
                   Before);  // a dragged stop may have left its place
  const auto right = std::find_if(m_stops.begin(), m_stops.end(),
                                  [&](const auto& stop) { return stop.fOffset >= fOffset; });
  if (right == m_stops.begin()) return AddStop({fOffset, m_stops.front().color, 1});
  if (right == m_stops.end()) return AddStop({fOffset, m_stops.back().color, 1});
  const auto left = right - 1;
  // The left offset is smaller than fOffset and the right one is not, so the divisor is above 0.
  // With stops at 0 and 0.5, an offset of 0.125 gives t = 0.25, and a byte going from 0 to 255
  // becomes 63.
  const float t = (fOffset - left->fOffset) / (right->fOffset - left->fOffset);
  return AddStop({fOffset, Between(left->color, right->color, t), 1});
}

size_t JOV_VektGradient::RemoveStop(size_t index) {
  // A refusal returns 0 as well, so the result doesn't tell whether a stop went.
  if (m_stops.size() <= 2 || index >= m_stops.size()) return 0;
  m_stops.erase(m_stops.begin() + ptrdiff_t(index));
  return index > 0 ? index - 1 : 0;
}

// Turning the list round as well keeps the offsets rising: 0, 0.3, 1 becomes 0, 0.7, 1.
void JOV_VektGradient::Reverse() {
  std::reverse(m_stops.begin(), m_stops.end());
  for (auto& stop : m_stops) stop.fOffset = 1 - stop.fOffset;
}

void JOV_VektGradient::SetPoints(const Points& points) {
  m_placed = m_points = points;
  m_transform = {};
}

void JOV_VektGradient::SetLinearPoints(double x1, double y1, double x2, double y2) {
  // The radius points stay as they are drawn now, and the aspect goes back to 1.
  SetPoints({{x1, y1}, {x2, y2}, m_points.startRadius, m_points.endRadius});
}

void JOV_VektGradient::SetRadialPoints(double cx1, double cy1, double r1, double cx2, double cy2,
                                       double r2) {
  SetPoints({{cx1, cy1}, {cx2, cy2}, {cx1 + r1, cy1}, {cx2 + r2, cy2}});
}

Matrix3x3 JOV_VektGradient::GetAspectMatrix() const {
  const auto [x, y] = Unit(GetAxis(m_points));
  if (m_kind != kRadial || m_points.aspect == 1) return {};
  const double more = m_points.aspect - 1;
  // Stretches across the axis and leaves lengths along it alone. For an axis of (1, 0) and an
  // aspect of 2 the factors are 1 for x and 2 for y.
  return Matrix3x3::Affine(1 + more * y * y, -more * x * y, -more * x * y, 1 + more * x * x, 0, 0)
      .About(m_points.end);
}

void JOV_VektGradient::SetDragPoints(JOV_Point<double> start, JOV_Point<double> end) {
  if (m_kind == kLinear) return SetLinearPoints(start.x, start.y, end.x, end.y);
  // Both centres lie at the start and the inner circle has no radius.
  SetPoints({start, start, start, end});
}

void JOV_VektGradient::ResetPoints(const JOV_Rect<double>& box) {
  const double midY = box.top + Half(box.Height());
  if (m_kind == kLinear) return SetLinearPoints(box.left, midY, box.right, midY);
  const double midX = box.left + Half(box.Width());
  // The centre is rounded down to whole units from the left edge, but the radius still reaches the
  // right edge: a box from 0 to 25 has its centre at 12 and a radius of 13.
  SetRadialPoints(midX, midY, 0, midX, midY, box.right - midX);
}

// Starts from m_placed each time and not from the last result, so rounding errors don't add up
// over many changes.
void JOV_VektGradient::SetTransform(const Matrix3x3& transform) {
  m_transform = transform;
  m_points = {transform.Map(m_placed.start), transform.Map(m_placed.end),
              transform.Map(m_placed.startRadius), transform.Map(m_placed.endRadius),
              m_placed.aspect};
  const bool isLinear = m_kind == kLinear;
  const JOV_Point<double> axis = isLinear ? m_placed.end - m_placed.start : GetAxis(m_placed);
  // Directions must not be shifted, so the translation is left out.
  const Matrix3x3 inPlace =
      Matrix3x3::Affine(transform.m11, transform.m12, transform.m21, transform.m22, 0, 0);
  const JOV_Point<double> along = inPlace.Map(axis);
  const JOV_Point<double> across =
      inPlace.Map(JOV_Point(-axis.y, axis.x) * (isLinear ? 1 : m_placed.aspect));
  const double lean = Dot(along, across), squaredWidth = Dot(across, across);
  if (isLinear) {
    // Takes from the end its part along the mapped colour bands, so that the line is square to
    // them again. If (10, 0) stays and (0, 10) leans over to (10, 10), the line becomes (5, -5).
    // With no width there is nothing to divide by, and the end stays.
    if (squaredWidth > 0) m_points.end = m_points.end - across * (lean / squaredWidth);
    return;
  }
  // Of the axes of the ellipse that the transform makes, the one nearest to the radius points.
  const double more = Dot(along, along) - squaredWidth;
  // Also leaves here when both circles are points, before anything is divided by the length of the
  // axis.
  if (!(std::hypot(lean, more) > 1e-9 * squaredWidth)) return;  // a circle stays one
  // Half an arctangent stays within 45 degrees either way, which picks the axis nearer to `along`.
  // If `more` is 0, the quotient is infinite and the angle is 45 degrees.
  const double angle = std::atan(2 * lean / more) / 2;
  const JOV_Point<double> way = along * std::cos(angle) + across * std::sin(angle);
  const auto getRadius = [&](JOV_Point<double> centre, JOV_Point<double> onCircle) {
    return way * (GetPointDistance(centre, onCircle) / Length(axis));
  };
  m_points.startRadius = m_points.start + getRadius(m_placed.start, m_placed.startRadius);
  m_points.endRadius = m_points.end + getRadius(m_placed.end, m_placed.endRadius);
  // The cross product is the product of both half axes, whatever the lean. A circle stretched to
  // twice its height, with its radius point to the right, gives 2 / 1 = 2.
  m_points.aspect = std::abs(Cross(along, across)) / Dot(way, way);
}

double JOV_VektGradient::GetStartRadius() const {
  return GetPointDistance(m_points.start, m_points.startRadius);
}

double JOV_VektGradient::GetEndRadius() const {
  return GetPointDistance(m_points.end, m_points.endRadius);
}

size_t JOV_VektGradient::AddStop(const GRADIENT_RECORD& stop) {
  // Searches by halves, so the stops must be in order; after a drag, AddStopAt sorts them first.
  const auto place = std::upper_bound(m_stops.begin(), m_stops.end(), stop, Before);
  // Taken before the insertion, which may move the stops and make `place` invalid.
  const size_t index = size_t(place - m_stops.begin());
  m_stops.insert(place, stop);
  return index;
}
