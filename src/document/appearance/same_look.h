#pragma once

#include "document/appearance/appearance.h"

/// Whether two parts of a look are seen as one: colours however they were given, gradients wherever
/// they lie, and numbers that differ by a ten-thousandth of themselves, as the stroke widths of
/// parts that another program has turned.
template <class T>
bool IsSameLook(const T& a, const T& b) {
  return a == b;
}
bool IsSameLook(double a, double b);
bool IsSameLook(const JOV_Color& a, const JOV_Color& b);
bool IsSameLook(const Boxed<JOV_VektGradient>& a, const Boxed<JOV_VektGradient>& b);
