#include "foundation/random.h"

#include <algorithm>
#include <random>

int64_t RandomBetween(int64_t hi, int64_t lo) {
  thread_local std::mt19937_64 generator{std::random_device{}()};
  return std::uniform_int_distribution(std::min(lo, hi), std::max(lo, hi))(generator);
}
