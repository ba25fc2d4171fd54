#pragma once

#include "formats/paint/value.h"

namespace paint {

struct Decoded {
  Decoded(std::string bytes = {}, bool isBroken = false)
      : bytes(std::move(bytes)), isBroken(isBroken) {}

  std::string bytes;
  bool isBroken;  // by the encoding's own checks
};

/// Undoes an encoding, from the start of the input to the encoding's own end or the first damage;
/// what was used is taken off the input. The result is cut off at `most` bytes or a little later.
/// JPEG data is only measured, and comes back as it is. Nothing for a filter that isn't known.
std::optional<Decoded> Decode(std::string_view filter, const Value& parameters,
                              std::string_view& input, size_t most);

inline bool IsJpegFilter(std::string_view filter) {
  return filter == "DCTDecode" || filter == "DCT";
}

/// Blanks, line ends and the zero byte, which both languages pass over.
inline bool IsWhite(char c) { return c == ' ' || c == '\0' || (c >= '\t' && c <= '\r'); }

/// -1 for what is no hexadecimal digit.
inline int HexDigit(char c) {
  const char small = char(c | 0x20);
  return c >= '0' && c <= '9' ? c - '0' : small >= 'a' && small <= 'f' ? small - 'a' + 10 : -1;
}

}  // namespace paint
