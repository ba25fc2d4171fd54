/*
 * Mixes each word with its neighbours in a ring and with the key; deciphering undoes the same
 * steps in reverse order.
 */
#include "foundation/binary/xxtea.h"

#include <cstdlib>

int XxteaCrypt(uint32_t* words, int count, const uint32_t* key) {
  constexpr uint32_t kDelta = 0x9e3779b9;
  const int n = std::abs(count);
  if (n < 2) return count == 0;
  const uint32_t k[] = {key[0], key[1], key[2], key[3]};  // it may lie within the block
  const auto mix = [&](int p, uint32_t sum) {
    const uint32_t z = words[(p + n - 1) % n], y = words[(p + 1) % n];
    return ((z >> 5 ^ y << 2) + (y >> 3 ^ z << 4)) ^ ((sum ^ y) + (k[(p ^ sum >> 2) & 3] ^ z));
  };
  // Short blocks get more cycles: 2 words take 32, and 53 or more take 6.
  const uint32_t cycles = 6 + 52 / n;
  for (uint32_t cycle = 1; count > 0 && cycle <= cycles; ++cycle)
    for (int p = 0; p < n; ++p) words[p] += mix(p, cycle * kDelta);
  for (uint32_t cycle = cycles; count < 0 && cycle > 0; --cycle)
    for (int p = n - 1; p >= 0; --p) words[p] -= mix(p, cycle * kDelta);
  return 0;
}
