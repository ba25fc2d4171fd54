/*
 * Keeps a 128-bit number as two 64-bit halves and calculates by joining them into the compiler's
 * native 128-bit type and splitting the result again. The compound operators go through the plain
 * ones, and division and the root build on the same conversions, with rules of their own for zero.
 */
#pragma once

#include <compare>
#include <cstdint>

/// A whole number of 128 bits without a sign. Every result is taken modulo 2^128.
struct JOV_UInt128 {
  uint64_t nLow = 0;
  uint64_t nHigh = 0;

  // Implicit, so that plain integers can stand beside this type. Only the low half is filled: an
  // int of -1 becomes 2^64 - 1.
  constexpr JOV_UInt128(uint64_t low = 0, uint64_t high = 0) : nLow(low), nHigh(high) {}

  using Self = JOV_UInt128;
  friend constexpr bool operator==(Self, Self) = default;
  // Compares the joined value, because a defaulted comparison would look at nLow before nHigh.
  friend constexpr auto operator<=>(Self a, Self b) { return a.Wide() <=> b.Wide(); }
  friend constexpr Self operator+(Self a, Self b) { return Of(a.Wide() + b.Wide()); }
  friend constexpr Self operator-(Self a, Self b) { return Of(a.Wide() - b.Wide()); }
  friend constexpr Self operator*(Self a, Self b) { return Of(a.Wide() * b.Wide()); }
  friend constexpr Self operator&(Self a, Self b) { return Of(a.Wide() & b.Wide()); }
  friend constexpr Self operator|(Self a, Self b) { return Of(a.Wide() | b.Wide()); }
  friend constexpr Self operator^(Self a, Self b) { return Of(a.Wide() ^ b.Wide()); }
  constexpr Self operator~() const { return Of(~Wide()); }
  constexpr Self operator-() const { return Of(-Wide()); }
  /// A count below 1 changes nothing.
  constexpr Self operator<<(int count) const {
    // The language leaves a native shift by 128 or more undefined, hence the explicit 0.
    return count <= 0 ? *this : count < 128 ? Of(Wide() << count) : 0;
  }
  constexpr Self operator>>(int count) const {
    return count <= 0 ? *this : count < 128 ? Of(Wide() >> count) : 0;
  }

  constexpr Self& operator+=(Self other) { return *this = *this + other; }
  constexpr Self& operator-=(Self other) { return *this = *this - other; }
  constexpr Self& operator&=(Self other) { return *this = *this & other; }
  constexpr Self& operator|=(Self other) { return *this = *this | other; }
  constexpr Self& operator^=(Self other) { return *this = *this ^ other; }
  constexpr Self& operator<<=(int count) { return *this = *this << count; }
  constexpr Self& operator>>=(int count) { return *this = *this >> count; }
  constexpr Self& operator++() { return *this += 1; }
  constexpr Self& operator--() { return *this -= 1; }

  /// 0 by 0 is 1; anything else by 0 is 0 and remains whole.
  static constexpr Self DivMod(Self dividend, Self divisor, Self* remainder = nullptr) {
    const Self quotient = divisor != 0 ? Of(dividend.Wide() / divisor.Wide()) : dividend == 0;
    // For a divisor of 0 the product is 0, so the whole dividend remains: 7 by 0 gives 0,
    // remainder 7.
    if (remainder) *remainder = dividend - quotient * divisor;
    return quotient;
  }

  /// The root rounded down, or one more: where Newton's steps come to rest.
  constexpr Self Sqrt() const {
    int bits = 0;
    while (*this >> bits != 0) ++bits;
    // Starts near the root by dropping half of the significant bits: 99 has 7 of them, so it
    // starts at 99 >> 3 = 12.
    Self root = *this >> bits / 2, step;
    do {
      step = DivMod(*this >> 1, root) - (root >> 1);
      root += step;
    } while (step > 1);
    return root;
  }

 private:
  __extension__ using Native = unsigned __int128;
  // Widened before the shift, as shifting 64 bits by 64 is undefined.
  constexpr Native Wide() const { return Native{nHigh} << 64 | nLow; }
  static constexpr Self Of(Native value) { return {uint64_t(value), uint64_t(value >> 64)}; }
};
