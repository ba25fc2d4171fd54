#pragma once

#include <cstdint>
#include <span>

#include "foundation/color.h"

class JOV_VektObject;

/// What pictures of artwork lie on in windows and lists: white, or a light grey where all of the
/// artwork is nearly white. `drawFlags` is what it is drawn with.
uint32_t GetGround(std::span<const JOV_VektObject* const> artwork, unsigned drawFlags = 0);

/// What artwork is drawn with on that ground, and `kLineOnGrey` as the colour for strokes. Shapes
/// without one get a thin grey line, in which small white ones would be lost on grey.
unsigned GetArtworkFlags(uint32_t ground);
inline const JOV_Color kLineOnGrey(0x555555u);
