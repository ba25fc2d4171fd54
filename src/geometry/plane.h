#pragma once

#include <algorithm>
#include <cmath>

#include "foundation/rect.h"

// Points, directions, distances and boxes in the plane.

inline double Dot(JOV_Point<double> a, JOV_Point<double> b) { return a.x * b.x + a.y * b.y; }

/// Positive where b turns from a towards the positive y axis seen from the positive x axis.
inline double Cross(JOV_Point<double> a, JOV_Point<double> b) { return a.x * b.y - a.y * b.x; }

inline double Length(JOV_Point<double> vector) { return std::hypot(vector.x, vector.y); }

inline double GetPointDistance(JOV_Point<double> a, JOV_Point<double> b) { return Length(b - a); }

/// Whether two points lie closer together than this both in x and in y.
inline bool IsNear(JOV_Point<double> a, JOV_Point<double> b, double distance) {
  return std::abs(a.x - b.x) < distance && std::abs(a.y - b.y) < distance;
}

/// The same for the edges of two boxes.
inline bool AreEdgesNear(const JOV_Rect<double>& a, const JOV_Rect<double>& b, double distance) {
  return IsNear({a.left, a.top}, {b.left, b.top}, distance) &&
         IsNear({a.right, a.bottom}, {b.right, b.bottom}, distance);
}

/// The box with these two opposite corners.
inline JOV_Rect<double> BoxBetween(JOV_Point<double> a, JOV_Point<double> b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

/// The box around both. Unlike Unite, this counts a box that is only a point.
inline JOV_Rect<double> Enclose(const JOV_Rect<double>& a, const JOV_Rect<double>& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
          std::max(a.bottom, b.bottom)};
}
inline JOV_Rect<double> Enclose(const JOV_Rect<double>& box, JOV_Point<double> point) {
  return Enclose(box, BoxBetween(point, point));
}

/// A box that reaches so much further to each side.
inline JOV_Rect<double> Grown(const JOV_Rect<double>& box, double by) {
  return {box.left - by, box.top - by, box.right + by, box.bottom + by};
}

/// The points are the corners of a box, one side after the other.
bool AreCornersOf(const JOV_Rect<double>& box, const auto& points, double slack) {
  unsigned last = 0, seen = 0;
  for (const JOV_Point<double> at : points) {
    const unsigned corner = (at.x > box.Center().x) + 2 * (at.y > box.Center().y);
    const JOV_Point<double> place{corner & 1 ? box.right : box.left,
                                  corner & 2 ? box.bottom : box.top};
    if (!IsNear(at, place, slack) || (seen && (corner ^ last) == 3)) return false;
    last = corner;
    seen |= 1u << corner;
  }
  return seen == 0xF;
}

/// The vector with the length 1; a vector without a direction stays as it is.
inline JOV_Point<double> Unit(JOV_Point<double> vector) {
  const double length = Length(vector);
  return length > 0 ? JOV_Point<double>{vector.x / length, vector.y / length} : vector;
}

/// The point between a (at 0) and b (at 1), both of which it meets exactly.
inline JOV_Point<double> Interpolate(JOV_Point<double> a, JOV_Point<double> b, double t) {
  return t < 0.5 ? a + (b - a) * t : b - (b - a) * (1 - t);
}

/// The distance from a point to the nearest point of the segment between a and b, which is written
/// to nearest when one is given.
inline double GetPointSegmentDistance(JOV_Point<double> point, JOV_Point<double> a,
                                      JOV_Point<double> b, JOV_Point<double>* nearest = nullptr) {
  const double squaredLength = Dot(b - a, b - a);
  const double t =
      squaredLength > 0 ? std::clamp(Dot(b - a, point - a) / squaredLength, 0.0, 1.0) : 0.0;
  const JOV_Point<double> foot = Interpolate(a, b, t);
  if (nearest) *nearest = foot;
  return GetPointDistance(point, foot);
}

/// Between two segments that don't cross.
inline double GetSegmentDistance(JOV_Point<double> a1, JOV_Point<double> a2, JOV_Point<double> b1,
                                 JOV_Point<double> b2) {
  return std::min({GetPointSegmentDistance(a1, b1, b2), GetPointSegmentDistance(a2, b1, b2),
                   GetPointSegmentDistance(b1, a1, a2), GetPointSegmentDistance(b2, a1, a2)});
}
