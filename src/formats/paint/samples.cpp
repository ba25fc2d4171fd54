/*
 * Unpacks the samples of pictures into images and joins pictures with masks. Rows carries an image
 * that may end early, along with the full height, so that later steps still place its rows
 * rightly. DecodeSamples converts through a PixelMaker, unless the bytes can be copied as they
 * are. DecodeJpeg passes four-channel and grey data on to DecodeSamples, and PaintThroughStencil
 * leaves its work to ApplyMask.
 */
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

// The half rounds to the nearest: 0.5 gives 128. The channel has to be within 0 to 1.
uint8_t ToByte(double channel) { return uint8_t(channel * 255 + 0.5); }

/// Converts each colour of a picture once, for a conversion may run a program.
class PixelMaker {
 public:
  // Keeps a reference, so the format must outlive the maker.
  explicit PixelMaker(const SampleFormat& format) : m_format(format) {}

  Pixel Make(std::span<const uint32_t> samples) {
    constexpr size_t kMostKnown = 1 << 18;
    // Samples that don't fit the key are converted every time, such as five of 16 bits, which need
    // 80.
    if (samples.size() * m_format.bits > 64) return Convert(samples);
    uint64_t key = 0;
    // Lays the samples side by side: 1, 2, 3 with 8 bits each give 0x010203.
    for (const uint32_t sample : samples) key = key << m_format.bits | sample;
    // Runs of one colour skip the lookup. The test for empty is for the first pixel, whose key may
    // be 0 like the initial m_lastKey.
    if (m_known.empty() || key != m_lastKey) {
      // Bounds the memory that a picture with very many colours takes; the colours are then
      // converted again as they turn up.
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
    // A pixel is clear when each of its samples lies within its pair of limits. A key with too few
    // pairs makes none clear.
    bool isClear = m_format.colorKey.size() >= 2 * samples.size();
    m_color.clear();
    for (size_t i = 0; i < samples.size(); ++i) {
      const double low = NumberAt(ranges, 2 * i);
      // For an indexed space the greatest sample stands for itself, so that sample 7 of 4 bits
      // gives index 7 and not 7/15.
      const double high = NumberAt(ranges, 2 * i + 1, space.family == space.kIndexed ? most : 1);
      // Limits may run downwards: with 1 and 0, sample 51 of 8 bits gives 1 - 51/255 = 0.8.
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
  // Under these conditions Convert would give back the very bytes it got.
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
  // The sizes are known to be positive by here, and the product is taken in 64 bits, so that a
  // large picture doesn't wrap round to a small one.
  return space && space->components > 0 && bits >= 1 && bits <= 16 && width > 0 && height > 0 &&
         uint64_t(width) * height <= limits::kPixels;
}

Rows DecodeSamples(const SampleFormat& format, std::span<const std::string> planes) {
  if (!format.IsValid()) return {};
  const size_t components = format.space->components;
  const bool isPlanar = planes.size() > 1;
  const size_t rowBytes = format.GetRowBytes(isPlanar ? 1 : components);
  if (planes.size() < (isPlanar ? components : 1)) return {};
  // With planes of different lengths, the shortest decides how many rows there are.
  const size_t size = std::ranges::min_element(planes, {}, &std::string::size)->size();
  // Writers may miss the last bytes, up to a row. But where more are missing, those of the last are
  // anything.
  const bool isWhole = size >= rowBytes * (format.height - 1);
  // With 10 rows of 100 bytes, 900 bytes are enough for all 10, while 899 give the 8 that are
  // complete.
  const long count = isWhole ? format.height : long(size / rowBytes);
  Rows rows{.height = format.height, .isWhole = isWhole};
  JOV_Image& image = rows.image;
  // A few bytes don't get to claim a gigabyte.
  if (size * 8 < rowBytes || !image.Create(format.width, count, format.colorKey.empty() ? 24 : 32))
    return {};
  if (!isPlanar && IsPlainRgb(format) && size >= image.GetSize()) {
    std::memcpy(image.GetData(), planes[0].data(), image.GetSize());
    return rows;
  }
  PixelMaker maker(format);
  std::vector<uint32_t> samples(components);
  const int pixelBytes = image.GetBytesPerPixel();
  uint8_t* pixel = image.GetData();
  for (long y = 0; y < count; ++y)
    for (long x = 0; x < format.width; ++x, pixel += pixelBytes) {
      for (size_t i = 0; i < components; ++i) {
        const size_t index = isPlanar ? x : x * components + i;
        // Counted in bits, as rows begin at a byte but samples within them need not.
        size_t offset = y * rowBytes * 8 + index * format.bits;
        // What they miss is as in the row above.
        if (y > 0 && offset + format.bits > size * 8) offset -= rowBytes * 8;
        samples[i] = ReadBits(planes[isPlanar ? i : 0], offset, format.bits);
      }
      // Without a colour key the image has three bytes to the pixel, and the fourth, the opacity,
      // is left off.
      std::memcpy(pixel, maker.Make(samples).data(), pixelBytes);
    }
  image.SetFlag(pixelBytes == 4);
  return rows;
}

Rows DecodeJpeg(const SampleFormat& format, std::string_view data) {
  constexpr size_t kGrey = 1, kInks = 4;
  JOV_ImageJpg photo;
  if (!photo.LoadMemory(data, true)) return {};
  const JOV_ImageJpg::Details& details = photo.GetDetails();
  // The height is that of the whole photo, while the image below gets just the rows that were
  // decoded.
  Rows rows{.height = photo.GetHeight(), .isWhole = !details.cutOff};
  JOV_Image& image = rows.image;
  if (!image.Create(photo.GetWidth(), details.rows, photo.GetBitsPerPixel(), photo.DetachData()))
    return {};
  const size_t given = format.space ? format.space->components : 0;
  const bool hasInks = image.GetBytesPerPixel() == kInks;
  // Three channels are taken as the finished colours, whatever the format's space is.
  if (!hasInks && given != kGrey) return rows;
  // The document says what its inks look like. Grey may be the tint of one, or be meant the other
  // way round.
  std::string samples(image.GetSize() / (hasInks ? 1 : image.GetBytesPerPixel()), 0);
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = char(image.GetData()[hasInks ? i : i * image.GetBytesPerPixel()]);
  image = DecodeSamples({image.GetWidth(), image.GetHeight(), 8,
                         hasInks && given != kInks ? GetDeviceColorSpace(kInks) : format.space,
                         format.decode},
                        {&samples, 1})
              .image;
  return rows;
}

void ApplyMask(Rows& picture, const Rows& mask, bool bInverted) {
  if (picture.image.IsEmpty() || mask.image.IsEmpty()) return;
  const auto countPixels = [](const Rows& rows) { return rows.image.GetWidth() * rows.height; };
  // Compared by full height, missing rows included. At a tie the picture's size stays.
  const Rows& finer = countPixels(mask) > countPixels(picture) ? mask : picture;
  const long width = finer.image.GetWidth(), height = finer.height;
  const auto countRows = [height](const Rows& rows) {
    // The rows at hand, on the finer scale: 50 of 100 rows reach down to 100 of 200. The result
    // ends where the shorter of the two does, so the lookups below stay within both images.
    return rows.image.GetHeight() * height / rows.height;
  };
  JOV_Image masked;
  masked.Create(width, std::min(countRows(picture), countRows(mask)), 32);
  for (long y = 0; !masked.IsEmpty() && y < masked.GetHeight(); ++y)
    for (long x = 0; x < width; ++x) {
      const auto at = [&](const Rows& rows) {
        // Takes the nearest pixel without blending: x = 150 of 200 reads column 75 of 100.
        return rows.image.GetPixelPtr(x * rows.image.GetWidth() / width, y * rows.height / height);
      };
      uint8_t* pixel = masked.GetPixelPtr(x, y);
      for (int i = 0; i < 3; ++i)
        pixel[i] = at(picture)[picture.image.GetBytesPerPixel() > 1 ? i : 0];
      pixel[3] = bInverted ? 255 - *at(mask) : *at(mask);
    }
  masked.SetFlag(true);
  // Last, because `finer` may refer to the picture itself.
  picture = {std::move(masked), height, picture.isWhole && mask.isWhole};
}

Rows PaintThroughStencil(const Rows& stencil, Rgb color) {
  const uint8_t pixel[] = {ToByte(color.red), ToByte(color.green), ToByte(color.blue)};
  Rows picture{.height = 1};
  // A single pixel will do, as ApplyMask spreads it over the stencil's size. Inverted, a black
  // stencil pixel of 0 becomes an opacity of 255.
  if (stencil.image.IsEmpty() || !picture.image.Create(1, 1, 24, pixel)) return {};
  ApplyMask(picture, stencil, true);
  return picture;
}

}  // namespace paint
