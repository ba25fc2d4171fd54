#pragma once

#include <cstdint>

// Numbers for names and ids that should differ from run to run; not for secrets. From any thread.

/// From lo to hi, both included, whichever is the larger.
int64_t RandomBetween(int64_t hi, int64_t lo);
/// From 0 to 2147483647.
inline int64_t RandomInt() { return RandomBetween(INT32_MAX, 0); }
/// For tests: the same numbers again, on this thread.
void SeedRandom(uint64_t seed);
