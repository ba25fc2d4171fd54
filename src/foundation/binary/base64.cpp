/*
 * Converts between bytes and Base64 text with two tables worked out at compile time. Encoding
 * takes three bytes at a time and looks up two characters for each half of their 24 bits. Decoding
 * takes four characters at once while they are all of the alphabet, and otherwise gathers them one
 * by one until a group is full.
 */
#include "foundation/binary/base64.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace {

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr uint8_t kOther = 0xFF;

constexpr auto kValues = [] {
  std::array<uint8_t, 256> values{};
  values.fill(kOther);
  for (uint8_t i = 0; i < 64; ++i) values[static_cast<uint8_t>(kAlphabet[i])] = i;
  return values;
}();

// The two characters of each twelve bits.
constexpr auto kPairs = [] {
  std::array<std::array<char, 2>, 4096> pairs{};
  for (size_t i = 0; i < pairs.size(); ++i) pairs[i] = {kAlphabet[i >> 6], kAlphabet[i & 63]};
  return pairs;
}();

}  // namespace

std::string Base64Encode(std::string_view bytes) {
  // Filled with '=' beforehand, so the padding is whatever the code below doesn't write over.
  std::string text((bytes.size() + 2) / 3 * 4, '=');
  const auto* in = reinterpret_cast<const uint8_t*>(bytes.data());
  char* out = text.data();
  size_t left = bytes.size();
  for (; left >= 3; left -= 3, in += 3) {
    const uint32_t group = uint32_t{in[0]} << 16 | uint32_t{in[1]} << 8 | in[2];
    out = std::ranges::copy(kPairs[group >> 12], out).out;
    out = std::ranges::copy(kPairs[group & 0xFFF], out).out;
  }
  if (left > 0) {
    // The missing bytes count as zero bits: the single byte 0x4D gives the pairs' entry 0x4D0,
    // "TQ", and the text "TQ==".
    const uint32_t group = uint32_t{in[0]} << 16 | (left == 2 ? uint32_t{in[1]} << 8 : 0);
    out = std::ranges::copy(kPairs[group >> 12], out).out;
    if (left == 2) *out = kAlphabet[group >> 6 & 63];
  }
  return text;
}

std::string Base64Decode(std::string_view text) {
  // Room for all full groups and for the one or two bytes of an unfinished one; the end cuts it to
  // size.
  std::string bytes(text.size() / 4 * 3 + 3, '\0');
  const auto* in = reinterpret_cast<const uint8_t*>(text.data());
  const uint8_t* const end = in + text.size();
  char* out = bytes.data();
  uint32_t group = 0;
  int characters = 0;
  while (in != end) {
    if (characters == 0 && end - in >= 4) {
      const uint8_t a = kValues[in[0]], b = kValues[in[1]], c = kValues[in[2]], d = kValues[in[3]];
      // Values of the alphabet stay below 64 even when combined, while a single kOther lifts the
      // result to 255.
      if ((a | b | c | d) < 64) {
        *out++ = static_cast<char>(a << 2 | b >> 4);
        *out++ = static_cast<char>(b << 4 | c >> 2);
        *out++ = static_cast<char>(c << 6 | d);
        in += 4;
        continue;
      }
    }
    // Has to come before the lookup, which would pass over '=' like a line break.
    if (*in == '=') break;
    const uint8_t value = kValues[*in++];
    if (value == kOther) continue;
    // Bits of earlier groups may remain on top; the casts to char cut them off.
    group = group << 6 | value;
    if (++characters < 4) continue;
    *out++ = static_cast<char>(group >> 16);
    *out++ = static_cast<char>(group >> 8);
    *out++ = static_cast<char>(group);
    characters = 0;
  }
  // Two characters hold 12 bits, of which the last 4 are dropped, and three hold 18, of which the
  // last 2 are. "TQ" gives 19 * 64 + 16 = 1232, and 1232 >> 4 is 0x4D. A single character is too
  // little for a byte and gives none.
  if (characters >= 2) *out++ = static_cast<char>(group >> (characters == 2 ? 4 : 10));
  if (characters == 3) *out++ = static_cast<char>(group >> 2);
  bytes.resize(static_cast<size_t>(out - bytes.data()));
  return bytes;
}
