#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

/// The zeros of a polynomial between 0 and 1, in rising order.
template <std::size_t N>
class UnitRoots {
 public:
  void Add(double root) {
    if (m_count < N && root >= 0 && root <= 1) m_roots[m_count++] = root;
  }
  const double* begin() const { return m_roots.data(); }
  const double* end() const { return m_roots.data() + m_count; }

 private:
  std::array<double, N> m_roots{};
  std::size_t m_count = 0;
};

/// Finds the zeros between 0 and 1 of a polynomial given by its Bernstein coefficients: those of a
/// Bézier curve's coordinate are the coordinates of its control points.
///
/// Between two zeros of its derivative a polynomial rises or falls all the way, so that one look at
/// the signs tells whether it crosses zero there. A zero that it only touches is found as well.
template <std::size_t Size>
UnitRoots<Size - 1> FindUnitRoots(const std::array<double, Size>& coefficients) {
  static_assert(Size >= 3);
  UnitRoots<Size - 1> roots;

  double scale = 0;
  for (double coefficient : coefficients) scale = std::max(scale, std::abs(coefficient));
  if (!(scale > 0) || !std::isfinite(scale)) return roots;

  if constexpr (Size == 3) {
    const double a =
        coefficients[0] / scale - 2 * (coefficients[1] / scale) + coefficients[2] / scale;
    const double halfB = coefficients[1] / scale - coefficients[0] / scale;
    const double c = coefficients[0] / scale;
    const double discriminant = halfB * halfB - a * c;
    if (discriminant < 0) return roots;
    // The sum of two numbers of the same sign loses no digits, however small a is.
    const double q = -(halfB + std::copysign(std::sqrt(discriminant), halfB));
    double first = q / a;
    double second = q != 0 ? c / q : first;
    if (first > second) std::swap(first, second);
    roots.Add(first);
    if (second != first) roots.Add(second);
  } else {
    struct Value {
      double value;
      double slope;
    };
    const auto evaluate = [&](double t) {
      std::array<double, Size> points = coefficients;
      for (std::size_t count = Size - 1; count > 1; --count)
        for (std::size_t i = 0; i < count; ++i) points[i] += (points[i + 1] - points[i]) * t;
      const double slope = points[1] - points[0];
      return Value{points[0] + slope * t, slope * (Size - 1)};
    };
    const auto solve = [&](double low, double high, bool rising) {
      double t = (low + high) / 2;
      for (int step = 0; step < 60; ++step) {
        const Value at = evaluate(t);
        if (at.value == 0) break;
        ((at.value < 0) == rising ? low : high) = t;
        double next = t - at.value / at.slope;
        if (!(next > low && next < high)) next = (low + high) / 2;
        if (std::abs(next - t) < 1e-16) break;
        t = next;
      }
      return t;
    };

    std::array<double, Size - 1> derivative;
    for (std::size_t i = 0; i + 1 < Size; ++i)
      derivative[i] = coefficients[i + 1] - coefficients[i];

    const double zero = scale * 1e-15;
    double low = 0;
    double atLow = coefficients.front();
    if (std::abs(atLow) <= zero) roots.Add(low);
    const auto goOnTo = [&](double high) {
      const double atHigh = evaluate(high).value;
      if (std::abs(atHigh) <= zero)
        roots.Add(high);
      else if (std::abs(atLow) > zero && (atLow < 0) != (atHigh < 0))
        roots.Add(solve(low, high, atLow < 0));
      low = high;
      atLow = atHigh;
    };
    for (double turn : FindUnitRoots(derivative))
      if (turn > low) goOnTo(turn);
    if (low < 1) goOnTo(1);
  }
  return roots;
}
