#pragma once

#include <algorithm>
#include <type_traits>

#include "foundation/point.h"

/// A rectangle by its four edges; y grows downwards and right and bottom lie just outside. A
/// default-made one is all zeros, which stands for "nothing".
template <class T>
struct JOV_Rect {
  T left{};
  T top{};
  T right{};
  T bottom{};

  constexpr JOV_Rect() = default;
  constexpr JOV_Rect(T left, T top, T right, T bottom)
      : left(left), top(top), right(right), bottom(bottom) {}
  /// A rectangle of whole numbers serves wherever one of real numbers is asked for.
  template <class U>
  requires(std::is_floating_point_v<T>&& std::is_integral_v<U>) constexpr JOV_Rect(
      const JOV_Rect<U>& other)
      : left(T(other.left)), top(T(other.top)), right(T(other.right)), bottom(T(other.bottom)) {}

  constexpr T Width() const { return right - left; }
  constexpr T Height() const { return bottom - top; }
  /// No area: one of the sides is zero or turned round.
  constexpr bool IsEmpty() const { return !(right > left && bottom > top); }
  constexpr JOV_Point<T> Center() const { return {(left + right) / 2, (top + bottom) / 2}; }
  constexpr bool Contains(JOV_Point<T> p) const {
    return p.x >= left && p.x < right && p.y >= top && p.y < bottom;
  }
  /// Edges may touch.
  constexpr bool Contains(const JOV_Rect& other) const {
    return other.left >= left && other.top >= top && other.right <= right && other.bottom <= bottom;
  }
  constexpr bool Touches(const JOV_Rect& other) const {
    return other.left <= right && left <= other.right && other.top <= bottom && top <= other.bottom;
  }
  constexpr JOV_Rect Moved(T dx, T dy) const {
    return {left + dx, top + dy, right + dx, bottom + dy};
  }

  friend constexpr bool operator==(const JOV_Rect&, const JOV_Rect&) = default;
  friend constexpr JOV_Rect operator*(const JOV_Rect& rect, T factor) {
    return {rect.left * factor, rect.top * factor, rect.right * factor, rect.bottom * factor};
  }
  friend constexpr JOV_Rect operator/(const JOV_Rect& rect, T divisor) {
    return {rect.left / divisor, rect.top / divisor, rect.right / divisor, rect.bottom / divisor};
  }
};

/// The common part of two rectangles; an empty rectangle where they don't meet.
template <class T>
constexpr JOV_Rect<T> Intersect(const JOV_Rect<T>& a, const JOV_Rect<T>& b) {
  const JOV_Rect<T> common{std::max(a.left, b.left), std::max(a.top, b.top),
                           std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
  return common.IsEmpty() ? JOV_Rect<T>{} : common;
}

/// The smallest rectangle around both. Unlike IsEmpty, a line counts here: only the all-zero
/// rectangle is left out.
template <class T>
constexpr JOV_Rect<T> Unite(const JOV_Rect<T>& a, const JOV_Rect<T>& b) {
  if (a == JOV_Rect<T>{}) return b;
  if (b == JOV_Rect<T>{}) return a;
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
          std::max(a.bottom, b.bottom)};
}
