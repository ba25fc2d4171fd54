#include "imaging/pixels.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "imaging/image.h"

// One word for each pixel, so that the compiler works on several at once.
static_assert(std::endian::native == std::endian::little);

namespace pixels {
namespace {

constexpr uint32_t kOpaque = 0xFF000000u;

uint32_t Load(const uint8_t* bytes) {
  uint32_t word;
  std::memcpy(&word, bytes, 4);
  return word;
}

void Store(uint8_t* bytes, uint32_t word) { std::memcpy(bytes, &word, 4); }

uint32_t Swapped(uint32_t word) {
  return (word & 0xFF00FF00u) | (word >> 16 & 0xFF) | (word & 0xFF) << 16;
}

/// The products of two colour bytes, 16 bits apart, and an alpha byte over 255, to the nearest
/// whole numbers.
uint32_t ScaledPair(uint32_t colors, uint32_t alpha) {
  constexpr uint32_t kBytes = 0x00FF00FFu;
  const uint32_t products = colors * alpha + 0x00800080u;
  return (products + (products >> 8 & kBytes)) >> 8 & kBytes;
}

uint32_t Premultiplied(uint32_t word) {
  const uint32_t alpha = word >> 24;
  return (word & kOpaque) | ScaledPair(word & 0x00FF00FFu, alpha) |
         ScaledPair(word >> 8 & 0xFF, alpha) << 8;
}

/// What to multiply by instead of dividing by an alpha byte, with 32 binary places.
constexpr auto kReciprocals = [] {
  std::array<uint64_t, 256> table{};
  for (uint64_t alpha = 1; alpha < 256; ++alpha) table[alpha] = (uint64_t{1} << 32) / alpha + 1;
  return table;
}();

}  // namespace

void ToSurface(const uint8_t* source, int bitsPerPixel, void* target, size_t count) {
  auto* words = static_cast<uint8_t*>(target);
  switch (bitsPerPixel) {
    case 8:
      for (size_t i = 0; i < count; ++i) Store(words + 4 * i, kOpaque | source[i] * 0x010101u);
      break;
    case 24:
      for (size_t i = 0; i < count; ++i, source += 3)
        Store(words + 4 * i,
              kOpaque | uint32_t(source[0]) << 16 | uint32_t(source[1]) << 8 | source[2]);
      break;
    case 32:
      for (size_t i = 0; i < count; ++i)
        Store(words + 4 * i, Swapped(Premultiplied(Load(source + 4 * i))));
      break;
    default:
      break;
  }
}

void SwapRedAndBlue(const void* source, void* target, size_t count) {
  const auto* from = static_cast<const uint8_t*>(source);
  auto* to = static_cast<uint8_t*>(target);
  for (size_t i = 0; i < count; ++i) Store(to + 4 * i, Swapped(Load(from + 4 * i)));
}

void Premultiply(uint8_t* pixels, size_t count) {
  for (size_t i = 0; i < count; ++i) Store(pixels + 4 * i, Premultiplied(Load(pixels + 4 * i)));
}

void Unpremultiply(uint8_t* pixels, size_t count) {
  if (!HasTransparency(pixels, count)) return;
  for (size_t i = 0; i < count; ++i, pixels += 4) {
    const uint32_t alpha = pixels[3];
    if (alpha == 255) continue;
    // To the nearest too, which is why colours stay when they go back and forth.
    for (int c = 0; c < 3; ++c) {
      const uint64_t color = std::min<uint32_t>(pixels[c], alpha);
      pixels[c] = uint8_t((color * 255 + (alpha - 1) / 2) * kReciprocals[alpha] >> 32);
    }
  }
}

bool HasTransparency(const uint8_t* pixels, size_t count) {
  constexpr size_t kRun = 4096;  // looked at as a whole, which is faster than stopping at once
  for (size_t begin = 0; begin < count; begin += kRun) {
    const size_t end = std::min(count, begin + kRun);
    uint32_t common = kOpaque;
    for (size_t i = begin; i < end; ++i) common &= Load(pixels + 4 * i);
    if (common != kOpaque) return true;
  }
  return false;
}

void ReadColors(const JOV_Image& image, long y, uint8_t* target) {
  const uint8_t* source = image.GetPixelPtr(0, y);
  const int bytes = image.GetBytesPerPixel();
  if (bytes == 3) {
    std::memcpy(target, source, image.GetRowBytes());
    return;
  }
  const JOV_ImagePalette& palette = image.GetPalette();
  for (long x = 0; x < image.GetWidth(); ++x, source += bytes, target += 3) {
    uint8_t pixel[4];
    if (bytes == 4)
      Store(pixel, Load(source));
    else
      Store(pixel, *source < palette.size() ? palette[*source].GetPacked() : *source * 0x010101u);
    if (image.IsPremultiplied()) Unpremultiply(pixel, 1);
    std::memcpy(target, pixel, 3);
  }
}

}  // namespace pixels
