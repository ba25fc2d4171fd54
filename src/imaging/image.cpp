/*
 * Owns the pixels of a picture and changes their size, place and colour. New buffers come in
 * through Create, which empties the picture first, so whatever must outlive it, such as the
 * palette or the premultiplied flag, is set again afterwards. Flips to the side and rotations
 * share TakePixels, which asks for each new pixel where it comes from. Alpha may be multiplied
 * into the colours or not; m_bPremultiplied tells which, and the resizing and blending code
 * depends on it.
 */
#include "imaging/image.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "foundation/limits.h"
#include "imaging/pixels.h"
#include "imaging/resample.h"

namespace {

// Dividing the limit, rather than multiplying the sides, can't overflow.
bool IsPossible(long width, long height, int bitsPerPixel) {
  return width > 0 && height > 0 && uint64_t(width) <= limits::kPixels / uint64_t(height) &&
         (bitsPerPixel == 8 || bitsPerPixel == 24 || bitsPerPixel == 32);
}

/// A length times a ratio, at least 1.
long Scaled(long length, long numerator, long denominator) {
  // Doubles keep the product from overflowing, and the clamp comes before the way back to long for
  // the same reason.
  const double scaled = std::floor(double(length) * double(numerator) / double(denominator));
  return long(std::clamp(scaled, 1.0, double(limits::kPixels)));
}

using Pixel = JOV_Point<long>;

/// A memcpy of so few bytes is only fast when their number is known beforehand.
void CopyPixel(uint8_t* to, const uint8_t* from, int bytes) {
  if (bytes == 4)
    std::memcpy(to, from, 4);
  else if (bytes == 3)
    std::memcpy(to, from, 3);
  else
    *to = *from;
}

}  // namespace

JOV_Image::JOV_Image(const JOV_Image& other) { *this = other; }

JOV_Image& JOV_Image::operator=(const JOV_Image& other) {
  if (this == &other) return *this;
  Create(other.m_nWidth, other.m_nHeight, other.m_nBitsPerPixel, other.GetData());
  // Destroy leaves the size as it was, so an empty picture may still have one. Create would then
  // have made a buffer of unset bytes.
  if (other.IsEmpty()) Destroy();
  m_palette = other.m_palette;
  m_nResolutionX = other.m_nResolutionX;
  m_nResolutionY = other.m_nResolutionY;
  m_bFlag = other.m_bFlag;
  m_bPremultiplied = other.m_bPremultiplied;
  return *this;
}

bool JOV_Image::Create(long width, long height, int bitsPerPixel, const uint8_t* pixels) {
  std::unique_ptr<uint8_t[]> copy;
  // May wrap round for an impossible size, but it is used only after IsPossible has agreed.
  const size_t size = size_t(width) * size_t(height) * size_t(bitsPerPixel / 8);
  if (double(width) * double(height) > double(limits::kPixels)) limits::Refuse();
  if (IsPossible(width, height, bitsPerPixel) && limits::HasRoom(size)) {
    // The copy is made before the old buffer goes, so `pixels` may point into this very picture.
    // Without `pixels` the bytes stay unset.
    copy = std::make_unique_for_overwrite<uint8_t[]>(size);
    if (pixels) std::memcpy(copy.get(), pixels, size);
  }
  // After a failure `copy` is null, and the picture ends up empty.
  return Create(width, height, bitsPerPixel, std::move(copy));
}

// Takes over the buffer, which must hold width * height * bitsPerPixel / 8 bytes. The old picture
// is gone even when this returns false.
bool JOV_Image::Create(long width, long height, int bitsPerPixel,
                       std::unique_ptr<uint8_t[]> pixels) {
  Destroy();
  if (!pixels || !IsPossible(width, height, bitsPerPixel)) return false;
  m_pData = std::move(pixels);
  m_nWidth = width;
  m_nHeight = height;
  m_nBitsPerPixel = bitsPerPixel;
  m_bPremultiplied = false;
  return true;
}

// Only 24 bits are widened, with an alpha of 255; for any other depth the source is read as 32
// bits.
bool JOV_Image::Create32(long width, long height, int sourceBitsPerPixel, const uint8_t* pixels) {
  if (sourceBitsPerPixel != 24) return Create(width, height, 32, pixels);
  JOV_Image made;
  if (!made.Create(width, height, 32)) return Create(0, 0, 0);
  uint8_t* output = made.GetData();
  for (const uint8_t* end = output + made.GetSize(); output < end; output += 4, pixels += 3) {
    std::memcpy(output, pixels, 3);
    output[3] = 255;
  }
  return Create(width, height, 32, made.DetachData());
}

// Width, height, depth and resolution keep their old values.
void JOV_Image::Destroy() {
  m_pData.reset();
  m_palette.clear();
}

bool JOV_Image::GetPixel(long x, long y, uint32_t& packed) const {
  if (IsEmpty() || m_nBitsPerPixel == 8) return false;
  if (x < 0 || y < 0 || x >= m_nWidth || y >= m_nHeight) return false;
  uint8_t pixel[4];
  CopyPixel(pixel, GetPixelPtr(x, y), GetBytesPerPixel());
  // Works on the copy, so the picture itself stays premultiplied.
  if (m_bPremultiplied) pixels::Unpremultiply(pixel, 1);
  // The top byte is 255 whatever the alpha of the pixel. On failure `packed` is left alone.
  packed = 0xFF000000u | uint32_t(pixel[2]) << 16 | uint32_t(pixel[1]) << 8 | pixel[0];
  return true;
}

void JOV_Image::SetResolution(long x, long y) {
  m_nResolutionX = x;
  m_nResolutionY = y;
}

void JOV_Image::Premultiply() {
  // The flag keeps the colours from being multiplied by alpha twice.
  if (m_nBitsPerPixel != 32 || m_bPremultiplied) return;
  pixels::Premultiply(GetData(), GetSize() / 4);
  m_bPremultiplied = true;
}

void JOV_Image::Unpremultiply() {
  if (m_nBitsPerPixel != 32 || !m_bPremultiplied) return;
  pixels::Unpremultiply(GetData(), GetSize() / 4);
  m_bPremultiplied = false;
}

void JOV_Image::Fill(uint32_t packed) {
  if (IsEmpty() || m_nBitsPerPixel == 8) return;
  // The lowest byte comes first: 0x112233 is stored as 33, 22, 11. A picture of 24 bits takes the
  // first three bytes.
  const uint8_t color[] = {uint8_t(packed), uint8_t(packed >> 8), uint8_t(packed >> 16), 255};
  uint8_t* const end = GetData() + GetSize();
  for (uint8_t* pixel = GetData(); pixel < end; pixel += GetBytesPerPixel())
    CopyPixel(pixel, color, GetBytesPerPixel());
}

void JOV_Image::SetAlpha(double opacity) {
  if (m_nBitsPerPixel != 32) return;
  const bool premultiplied = m_bPremultiplied;
  // Premultiplied colours carry the old alpha. They have to be freed of it before the new one is
  // written, and take that on afterwards.
  Unpremultiply();
  const uint8_t alpha = uint8_t(std::clamp(opacity, 0.0, 1.0) * 255);
  for (size_t i = 3; i < GetSize(); i += 4) m_pData[i] = alpha;
  if (premultiplied) Premultiply();
}

// Tries the full width of the box first. 400 x 300 in a box of 100 x 50 would be 75 high, which is
// too much, so the height rules and gives 66 x 50.
JOV_Point<long> JOV_Image::FitSize(long width, long height, long boxWidth, long boxHeight) {
  if (width <= 0 || height <= 0) return {1, 1};
  const long fitted = Scaled(boxWidth, height, width);
  if (fitted <= boxHeight) return {std::max(boxWidth, 1L), fitted};
  return {Scaled(boxHeight, width, height), std::max(boxHeight, 1L)};
}

bool JOV_Image::Resize(long width, long height, bool bKeepAspect) {
  return ResizeInto(*this, width, height, bKeepAspect);
}

// The check for an empty picture comes first, since its width may be 0 and Scaled divides by it.
bool JOV_Image::ResizeToWidth(long width, bool bKeepAspect) {
  return !IsEmpty() &&
         Resize(width, bKeepAspect ? Scaled(m_nHeight, width, m_nWidth) : m_nHeight, false);
}

bool JOV_Image::ResizeToHeight(long height, bool bKeepAspect) {
  return !IsEmpty() &&
         Resize(bKeepAspect ? Scaled(m_nWidth, height, m_nHeight) : m_nWidth, height, false);
}

bool JOV_Image::ResizeInto(JOV_Image& destination, long width, long height,
                           bool bKeepAspect) const {
  if (IsEmpty() || width <= 0 || height <= 0) return false;
  if (bKeepAspect) {
    const JOV_Point<long> fitted = FitSize(m_nWidth, m_nHeight, width, height);
    width = fitted.x;
    height = fitted.y;
  }
  // No resampling is needed, and a picture that is its own destination comes through the
  // assignment unchanged.
  if (width == m_nWidth && height == m_nHeight) {
    destination = *this;
    return true;
  }
  if (!IsPossible(width, height, m_nBitsPerPixel)) return false;
  // The colours of transparent pixels must not run into their neighbours.
  if (m_nBitsPerPixel == 32 && !m_bPremultiplied &&
      pixels::HasTransparency(GetData(), GetSize() / 4)) {
    JOV_Image premultiplied = *this;
    premultiplied.Premultiply();
    // Goes past this branch the second time, as the copy is marked premultiplied. The destination
    // gets the same mark, without which the next call would do nothing.
    const bool done = premultiplied.ResizeInto(destination, width, height, false);
    destination.Unpremultiply();
    return done;
  }
  const bool premultiplied = m_bPremultiplied;  // the destination may be this picture
  // The new pixels are finished before Create is entered and frees the old ones, so the
  // destination may be this picture.
  destination.Create(
      width, height, m_nBitsPerPixel,
      ResampleImage(GetData(), m_nWidth, m_nHeight, GetBytesPerPixel(), width, height));
  destination.m_bPremultiplied = premultiplied;
  return true;
}

void JOV_Image::FlipVertical() {
  if (IsEmpty()) return;
  const size_t row = GetRowBytes();
  // Works from the outside in; with an odd number of rows the middle one stays.
  for (long top = 0, bottom = m_nHeight - 1; top < bottom; ++top, --bottom)
    std::swap_ranges(GetPixelPtr(0, top), GetPixelPtr(0, top) + row, GetPixelPtr(0, bottom));
}

template <class F>
void JOV_Image::TakePixels(long width, long height, F sourceOf) {
  if (IsEmpty()) return;
  const int bytes = GetBytesPerPixel();
  // Zeroed, so pixels whose source lies outside the picture come out as 0. The size is the old
  // one: width * height must not exceed the present number of pixels.
  auto taken = std::make_unique<uint8_t[]>(GetSize());
  uint8_t* output = taken.get();
  for (long y = 0; y < height; ++y) {
    for (long x = 0; x < width; ++x, output += bytes) {
      const Pixel from = sourceOf(x, y);
      if (GetRect().Contains(from)) CopyPixel(output, GetPixelPtr(from.x, from.y), bytes);
    }
  }
  // Buffer and size change only now, because sourceOf and GetPixelPtr needed the old ones up to
  // here.
  m_pData = std::move(taken);
  m_nWidth = width;
  m_nHeight = height;
}

void JOV_Image::FlipHorizontal() {
  TakePixels(m_nWidth, m_nHeight, [this](long x, long y) { return Pixel{m_nWidth - 1 - x, y}; });
}

void JOV_Image::Rotate90(int angle) {
  // Positive angles turn clockwise: at 90 the new top left pixel comes from the old bottom left.
  // An angle of 0, like any that isn't listed, changes nothing.
  const long right = m_nWidth - 1, bottom = m_nHeight - 1;
  switch (angle) {
    case 90:
    case -270:
      return TakePixels(m_nHeight, m_nWidth, [=](long x, long y) { return Pixel{y, bottom - x}; });
    case 270:
    case -90:
      return TakePixels(m_nHeight, m_nWidth, [=](long x, long y) { return Pixel{right - y, x}; });
    case 180:
    case -180:
      return TakePixels(m_nWidth, m_nHeight, [=](long x, long y) {
        return Pixel{right - x, bottom - y};
      });
    default:
      return;
  }
}

void JOV_Image::Rotate(double angle) {
  if (!std::isfinite(angle)) return;
  // The remainder keeps its sign, -450 becoming -90, which is why Rotate90 knows negative angles
  // too. Quarter turns are exact and may swap the sides; other angles keep the size and lose the
  // corners.
  angle = std::fmod(angle, 360);
  if (std::fmod(angle, 90) == 0) return Rotate90(int(angle));
  const double radians = angle * std::numbers::pi / 180;
  const double sine = std::sin(radians), cosine = std::cos(radians);
  const double centerX = double(m_nWidth) / 2, centerY = double(m_nHeight) / 2;
  TakePixels(m_nWidth, m_nHeight, [=](long x, long y) {
    // Turns each new pixel's centre back to its place in the old picture, so no holes are left
    // between pixels.
    const double dx = double(x) + 0.5 - centerX, dy = double(y) + 0.5 - centerY;
    // Floor and not a plain cast: -0.3 must become -1, which is outside, and not the first column.
    return Pixel{long(std::floor(centerX + dx * cosine + dy * sine)),
                 long(std::floor(centerY + dy * cosine - dx * sine))};
  });
}

// Copies colours without blending and leaves the destination's alpha as it is.
void JOV_Image::Blit(JOV_Image& destination, long x, long y) const {
  if (IsEmpty() || destination.IsEmpty()) return;
  if (m_nBitsPerPixel == 8 || destination.m_nBitsPerPixel == 8) return;
  // Clips to the destination. With x = -10 the area starts at column 0 and the source at column
  // 10.
  const JOV_Rect<long> area =
      Intersect({0, 0, destination.m_nWidth, destination.m_nHeight}, GetRect().Moved(x, y));
  for (long row = area.top; row < area.bottom; ++row) {
    const uint8_t* source = GetPixelPtr(area.left - x, row - y);
    uint8_t* target = destination.GetPixelPtr(area.left, row);
    for (long column = area.left; column < area.right; ++column) {
      std::memcpy(target, source, 3);
      source += GetBytesPerPixel();
      target += destination.GetBytesPerPixel();
    }
  }
}

void JOV_Image::DrawBlended(const JOV_Image& source, const JOV_Rect<long>& rect, double opacity) {
  if (IsEmpty() || source.IsEmpty() || rect.IsEmpty()) return;
  if (m_nBitsPerPixel == 8 || source.m_nBitsPerPixel == 8) return;
  if (source.m_nWidth != rect.Width() || source.m_nHeight != rect.Height()) {
    JOV_Image stretched;
    // The stretched copy has the size of the rectangle, so the second call goes straight to the
    // blending.
    if (source.ResizeInto(stretched, rect.Width(), rect.Height(), false))
      DrawBlended(stretched, rect, opacity);
    return;
  }
  opacity = std::clamp(opacity, 0.0, 1.0);
  const int opaque = int(255 * opacity);
  const bool hasAlpha = source.m_nBitsPerPixel == 32;
  const JOV_Rect<long> area = Intersect(GetRect(), rect);
  for (long row = area.top; row < area.bottom; ++row) {
    const uint8_t* from = source.GetPixelPtr(area.left - rect.left, row - rect.top);
    uint8_t* to = GetPixelPtr(area.left, row);
    for (long column = area.left; column < area.right; ++column) {
      const int weight = hasAlpha ? int(from[3] * opacity) : opaque;
      // Premultiplied colours contain their alpha already, so only the opacity is left to apply.
      // Otherwise, 200 over 100 with an alpha of 128 and an opacity of 0.5 has a weight of 64 and
      // gives 31900 / 255 = 125.
      const int colorWeight = source.m_bPremultiplied ? opaque : weight;
      for (int c = 0; c < 3; ++c)
        to[c] = uint8_t((to[c] * (255 - weight) + from[c] * colorWeight) / 255);
      from += source.GetBytesPerPixel();
      to += GetBytesPerPixel();
    }
  }
}

void JOV_Image::MakeAlphaMask(int bitsPerPixel, JOV_Image& destination, const JOV_Rect<long>* rect,
                              int threshold) const {
  const JOV_Rect<long> area = rect ? Intersect(GetRect(), *rect) : GetRect();
  // Built apart, so the destination may be this picture. If nothing can be made, as when the areas
  // don't meet, the destination ends up empty.
  JOV_Image mask;
  if (!IsEmpty() && mask.Create(area.Width(), area.Height(), bitsPerPixel)) {
    uint8_t* output = mask.GetData();
    const size_t bytes = size_t(mask.GetBytesPerPixel());
    for (long y = area.top; y < area.bottom; ++y) {
      for (long x = area.left; x < area.right; ++x, output += bytes) {
        // Alpha upside down: 0 is opaque and 255 clear. With a threshold of 127 an alpha of 55
        // gives 200 and so 255, while an alpha of 200 gives 55 and stays 55.
        const int clear = m_nBitsPerPixel == 32 ? 255 - GetPixelPtr(x, y)[3] : 0;
        std::memset(output, clear > threshold ? 255 : clear, bytes);
      }
    }
  }
  destination = std::move(mask);
}
