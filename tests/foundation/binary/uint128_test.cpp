/*
 * Pins the edges of 128-bit unsigned arithmetic: wrapping at 2^128, carries between the 64-bit
 * halves, extreme shifts, division by zero and the exact results of Sqrt.
 */
#include "foundation/binary/uint128.h"

#include <gtest/gtest.h>

namespace {

using Number = JOV_UInt128;
constexpr Number kLargest = ~Number();
// The low half is the first argument, so this is 2^64.
constexpr Number kTwoTo64(0, 1);

TEST(UInt128, WrapsCarriesAndDivides) {
  EXPECT_EQ(kLargest + 1, 0);
  EXPECT_EQ(-Number(1), kLargest);
  EXPECT_EQ(++Number(UINT64_MAX), kTwoTo64);
  EXPECT_GT(kTwoTo64, Number(UINT64_MAX));
  EXPECT_EQ(kTwoTo64 * kTwoTo64, 0);
  EXPECT_EQ(Number(1) << 128, 0);
  // A negative count leaves the number as it is, while a count of 128 clears it.
  EXPECT_EQ(kLargest >> -3, kLargest);
  Number rest;
  EXPECT_EQ(Number::DivMod(kLargest, 10, &rest) * 10 + 5, kLargest);
  EXPECT_EQ(rest, 5);
  // Dividing by zero gives 0 and hands the dividend back as the rest.
  EXPECT_EQ(Number::DivMod(7, 0, &rest), 0);
  EXPECT_EQ(rest, 7);
}

TEST(UInt128, RootsAreWhereTheStepsEnd) {
  // Sqrt neither rounds down nor to the nearest: 6 gives 3 (2.45) and 432 gives 20 (20.78). An
  // exact root would break these rows.
  const std::pair<Number, Number> roots[] = {{0, 1},
                                             {1, 1},
                                             {2, 2},
                                             {3, 2},
                                             {5, 2},
                                             {6, 3},
                                             {99, 10},
                                             {110, 11},
                                             {432, 20},
                                             {440, 21},
                                             {kTwoTo64, uint64_t{1} << 32},
                                             {kLargest, kTwoTo64}};
  for (const auto& [number, root] : roots) EXPECT_EQ(number.Sqrt(), root) << number.nLow;
}

}  // namespace
