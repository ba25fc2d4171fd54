#pragma once

#include <optional>
#include <string>
#include <string_view>

// Bytes into zlib's format and back, all at once.

std::optional<std::string> CompressBuffer(std::string_view data);
/// Nothing for damaged data, and for data that would grow to more than 64 times their size.
std::optional<std::string> UncompressBuffer(std::string_view data);
