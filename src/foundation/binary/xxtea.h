#pragma once

#include <cstdint>

/// The XXTEA cipher, in place: enciphers `count` words, or deciphers as many for a negative count.
/// Fewer than two stay as they are. Answers 1 for a count of 0, else 0.
int XxteaCrypt(uint32_t* words, int count, const uint32_t* key);
