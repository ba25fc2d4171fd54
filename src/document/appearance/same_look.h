#pragma once

#include "document/appearance/appearance.h"

/// Whether two parts of a look are seen as one: colours however they were given, and gradients
/// wherever they lie.
template <class T>
bool IsSameLook(const T& a, const T& b) {
  return a == b;
}
bool IsSameLook(const JOV_Color& a, const JOV_Color& b);
bool IsSameLook(const Boxed<JOV_VektGradient>& a, const Boxed<JOV_VektGradient>& b);
