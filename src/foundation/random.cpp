/*
 * Each thread draws from its own generator, so no lock is needed and seeding affects one thread
 * only.
 */
#include "foundation/random.h"

#include <algorithm>
#include <random>

namespace {
thread_local std::mt19937_64 t_generator{std::random_device{}()};
}

int64_t RandomBetween(int64_t hi, int64_t lo) {
  return std::uniform_int_distribution(std::min(lo, hi), std::max(lo, hi))(t_generator);
}

void SeedRandom(uint64_t seed) { t_generator.seed(seed); }
