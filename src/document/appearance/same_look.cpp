/*
 * Compares numbers relative to their size, colours by packed value, and gradients by kind and
 * stops.
 */
#include "document/appearance/same_look.h"

#include <algorithm>
#include <cmath>

bool IsSameLook(double a, double b) {
  // 10,000 and 10,001 match, as 1 is within 1.0001; zero matches only zero.
  return std::abs(a - b) <= 1e-4 * std::max(std::abs(a), std::abs(b));
}

bool IsSameLook(const JOV_Color& a, const JOV_Color& b) { return a.GetPacked() == b.GetPacked(); }

bool IsSameLook(const Boxed<JOV_VektGradient>& a, const Boxed<JOV_VektGradient>& b) {
  const auto isSameStop = [](const auto& stop, const auto& other) {
    return stop.fOffset == other.fOffset && stop.fOpacity == other.fOpacity &&
           IsSameLook(stop.color, other.color);
  };
  // Two absent gradients match; one alone doesn't.
  if (!a || !b) return !a == !b;
  return a->GetKind() == b->GetKind() &&
         std::ranges::equal(a->GetStops(), b->GetStops(), isSameStop);
}
