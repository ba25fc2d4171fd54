#pragma once

#include <string>
#include <string_view>

inline bool IsGzip(std::string_view bytes) { return bytes.starts_with("\x1f\x8b"); }

/// The beginning of what is packed, as far as it is undamaged and at most so many bytes.
std::string Gunzip(std::string_view bytes, size_t most);
/// Empty when that fails.
std::string Gzip(std::string_view bytes);
