#pragma once

#include <string>
#include <string_view>

inline bool IsGzip(std::string_view bytes) { return bytes.starts_with("\x1f\x8b"); }

struct Unpacked {
  enum End { kWhole, kEarly, kDamaged };
  std::string bytes;  // not to be trusted with kDamaged
  End end = kDamaged;
};
/// At most so many bytes of what is packed.
Unpacked Gunzip(std::string_view bytes, size_t most);
/// Empty when that fails.
std::string Gzip(std::string_view bytes);
