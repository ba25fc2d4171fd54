#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The CRC-32 of a text or of any other bytes, as in ZIP and PNG files.
uint32_t Crc32Text(std::string_view bytes);

/// The 32 bytes of the SHA-256 digest, and the same as 64 upper-case hexadecimal digits.
std::string Sha256Digest(std::string_view bytes);
std::string Sha256Hex(std::string_view bytes);
