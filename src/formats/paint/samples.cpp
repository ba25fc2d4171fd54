#include "formats/paint/samples.h"

#include <array>
#include <cstring>
#include <unordered_map>

#include "formats/paint/function.h"
#include "foundation/limits.h"
#include "imaging/codecs/jpeg_image.h"

namespace paint {
namespace {

using Pixel = std::array<uint8_t, 4>;

uint8_t ToByte(double channel) { return uint8_t(channel * 255 + 0.5); }

/// Converts each colour of a picture once, for a conversion may run a program.
class PixelMaker {
 public:
  explicit PixelMaker(const SampleFormat& format) : m_format(format) {}

  Pixel Make(std::span<const uint32_t> samples) {
    constexpr size_t kMostKnown = 1 << 18;
    if (samples.size() * m_format.bits > 64) return Convert(samples);
    uint64_t key = 0;
    for (const uint32_t sample : samples) key = key << m_format.bits | sample;
    if (m_known.empty() || key != m_lastKey) {
      if (m_known.size() > kMostKnown) m_known.clear();
      const auto [entry, isNew] = m_known.try_emplace(key);
      if (isNew) entry->second = Convert(samples);
      m_lastKey = key;
      m_last = entry->second;
    }
    return m_last;
  }

 private:
  Pixel Convert(std::span<const uint32_t> samples) {
    const ColorSpace& space = *m_format.space;
    const double most = (1 << m_format.bits) - 1;
    const Numbers& ranges = m_format.decode.empty() ? space.ranges : m_format.decode;
    bool isClear = m_format.colorKey.size() >= 2 * samples.size();
    m_color.clear();
    for (size_t i = 0; i < samples.size(); ++i) {
      const double low = NumberAt(ranges, 2 * i);
      const double high = NumberAt(ranges, 2 * i + 1, space.family == space.kIndexed ? most : 1);
      m_color.push_back(low + (high - low) * samples[i] / most);
      isClear = isClear && samples[i] >= m_format.colorKey[2 * i] &&
                samples[i] <= m_format.colorKey[2 * i + 1];
    }
    const Rgb rgb = space.ToRgb(m_color);
    return {ToByte(rgb.red), ToByte(rgb.green), ToByte(rgb.blue), uint8_t(isClear ? 0 : 255)};
  }

  const SampleFormat& m_format;
  std::unordered_map<uint64_t, Pixel> m_known;
  uint64_t m_lastKey = 0;
  Pixel m_last = {};
  Numbers m_color;
};

bool IsPlainRgb(const SampleFormat& format) {
  return format.space->family == ColorSpace::kRgb && format.bits == 8 && format.colorKey.empty() &&
         (format.decode.empty() || format.decode == Numbers{0, 1, 0, 1, 0, 1});
}

}  // namespace

SampleFormat SampleFormat::Read(const Value& dictionary, SharedColorSpace space) {
  return {dictionary.Get("Width").GetInt(), dictionary.Get("Height").GetInt(),
          dictionary.Get("BitsPerComponent").GetInt(1), std::move(space),
          dictionary.Get("Decode").GetNumbers()};
}

bool SampleFormat::IsValid() const {
  return space && space->components > 0 && bits >= 1 && bits <= 16 && width > 0 && height > 0 &&
         uint64_t(width) * height <= limits::kPixels;
}

JOV_Image DecodeSamples(const SampleFormat& format, std::span<const std::string> planes) {
  JOV_Image image;
  if (!format.IsValid()) return image;
  const size_t components = format.space->components;
  const bool isPlanar = planes.size() > 1;
  const size_t rowBytes = format.GetRowBytes(isPlanar ? 1 : components);
  // A few bytes don't get to claim a gigabyte.
  if (planes.size() < (isPlanar ? components : 1) ||
      planes[0].size() * 8 < rowBytes * format.height ||
      planes[0].size() < rowBytes * (format.height - 1) ||
      !image.Create(format.width, format.height, format.colorKey.empty() ? 24 : 32))
    return image;
  if (!isPlanar && IsPlainRgb(format) && planes[0].size() >= image.GetSize()) {
    std::memcpy(image.GetData(), planes[0].data(), image.GetSize());
    return image;
  }
  PixelMaker maker(format);
  std::vector<uint32_t> samples(components);
  const int pixelBytes = image.GetBytesPerPixel();
  uint8_t* pixel = image.GetData();
  for (long y = 0; y < format.height; ++y)
    for (long x = 0; x < format.width; ++x, pixel += pixelBytes) {
      for (size_t i = 0; i < components; ++i) {
        const size_t index = isPlanar ? x : x * components + i;
        samples[i] =
            ReadBits(planes[isPlanar ? i : 0], y * rowBytes * 8 + index * format.bits, format.bits);
      }
      std::memcpy(pixel, maker.Make(samples).data(), pixelBytes);
    }
  image.SetFlag(pixelBytes == 4);
  return image;
}

JOV_Image DecodeJpeg(const SampleFormat& format, std::string_view data) {
  constexpr size_t kGrey = 1, kInks = 4;
  JOV_ImageJpg photo;
  if (!photo.LoadMemory(data, true) || photo.GetDetails().cutOff) return {};
  const size_t given = format.space ? format.space->components : 0;
  const bool hasInks = photo.GetBytesPerPixel() == kInks;
  if (!hasInks && given != kGrey) return photo;
  // The document says what its inks look like. Grey may be the tint of one, or be meant the other
  // way round.
  std::string samples(photo.GetSize() / (hasInks ? 1 : photo.GetBytesPerPixel()), 0);
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = char(photo.GetData()[hasInks ? i : i * photo.GetBytesPerPixel()]);
  return DecodeSamples(
      {photo.GetWidth(), photo.GetHeight(), 8,
       hasInks && given != kInks ? GetDeviceColorSpace(kInks) : format.space, format.decode},
      {&samples, 1});
}

void ApplyMask(JOV_Image& picture, JOV_Image mask, bool bInverted) {
  if (picture.IsEmpty() || mask.IsEmpty()) return;
  const bool isFiner =
      mask.GetWidth() * mask.GetHeight() > picture.GetWidth() * picture.GetHeight();
  const JOV_Rect<long> size = (isFiner ? mask : picture).GetRect();
  JOV_Image masked;
  if (!masked.Create(size.right, size.bottom, 32)) return;
  for (long y = 0; y < size.bottom; ++y)
    for (long x = 0; x < size.right; ++x) {
      const auto at = [&](const JOV_Image& image) {
        return image.GetPixelPtr(x * image.GetWidth() / size.right,
                                 y * image.GetHeight() / size.bottom);
      };
      uint8_t* pixel = masked.GetPixelPtr(x, y);
      for (int i = 0; i < 3; ++i) pixel[i] = at(picture)[picture.GetBytesPerPixel() > 1 ? i : 0];
      pixel[3] = bInverted ? 255 - *at(mask) : *at(mask);
    }
  masked.SetFlag(true);
  picture = std::move(masked);
}

JOV_Image PaintThroughStencil(JOV_Image stencil, Rgb color) {
  const uint8_t pixel[] = {ToByte(color.red), ToByte(color.green), ToByte(color.blue)};
  JOV_Image picture;
  if (stencil.IsEmpty() || !picture.Create(1, 1, 24, pixel)) return {};
  ApplyMask(picture, std::move(stencil), true);
  return picture;
}

}  // namespace paint
