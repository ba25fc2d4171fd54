#pragma once

#include "formats/paint/value.h"

namespace paint {

/// Makes numbers of numbers: the colour along a gradient, or the inks for the tint of a spot
/// colour.
struct Function {
  Procedure evaluate;  // empty when it could not be read
  /// The inputs at which the pieces of a stitched function meet, rising.
  Numbers seams;

  explicit operator bool() const { return bool(evaluate); }
};

/// Sampled, exponential, stitched or a program; or an array of them, with one output each.
Function ReadFunction(const Value& value);

/// The number of this many bits (up to 32) at a bit offset; 0 beyond the end.
uint32_t ReadBits(std::string_view bytes, uint64_t offset, int bits);

}  // namespace paint
