#pragma once

#include "foundation/color.h"

/// The colour in 256 levels for each channel, as project files keep it: what looks alike is then
/// one colour, however it was chosen. Inks stay as they are.
inline JOV_Color RoundToLevels(const JOV_Color& color) {
  if (color.nColorMode == JOV_Color::kCmyk) return color;
  JOV_Color rounded(color.GetPacked());
  rounded.fAlpha = color.fAlpha;
  return rounded;
}
