/*
 * Sums, differences and multiples are taken coordinate by coordinate in the type T; the factor has
 * that type too, so a point of whole numbers is scaled by whole numbers.
 */
#pragma once

/// A point, or a distance in two directions.
template <class T>
struct JOV_Point {
  T x{};
  T y{};

  constexpr JOV_Point() = default;
  constexpr JOV_Point(T x, T y) : x(x), y(y) {}

  friend constexpr bool operator==(const JOV_Point&, const JOV_Point&) = default;
  friend constexpr JOV_Point operator+(JOV_Point a, JOV_Point b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr JOV_Point operator-(JOV_Point a, JOV_Point b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr JOV_Point operator*(JOV_Point a, T factor) {
    return {a.x * factor, a.y * factor};
  }
};
