/*
 * Reads and writes Windows bitmaps. Loading parses the header, checks that the data can back up
 * the stated size before memory is taken for it, and then unpacks plain rows or runs into a local
 * picture. The object takes that picture over as the last step, so a failure leaves it as it was.
 * The parsed header views the caller's data, which must stay in place meanwhile. Saving goes
 * through one encoder, which is handed a function that packs a pixel into 24 bits or into one.
 */
#include "imaging/codecs/bmp_image.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <vector>

#include "foundation/binary/bit_stream.h"
#include "foundation/files/path.h"
#include "imaging/pixels.h"

namespace {

constexpr size_t kFileHeader = 14, kOldInfoHeader = 12, kInfoHeader = 40;
constexpr double kInchesPerMeter = 39.3701;

enum Compression : uint32_t { kNone = 0, kRuns8 = 1, kRuns4 = 2, kMasks = 3, kAlphaMasks = 6 };

/// 0 for what lies beyond the end.
uint32_t Number(std::string_view data, size_t at, size_t bytes) {
  // The bytes land at the front of the value, which gives the right number on little-endian
  // machines, as the file has that order too.
  uint32_t value = 0;
  if (at + bytes <= data.size()) std::memcpy(&value, data.data() + at, bytes);
  return value;
}

// Rows are padded to whole groups of 32 bits: 5 pixels of 24 bits make 120 bits, (120 + 31) / 32
// is 4 groups, and so 16 bytes.
size_t RowBytes(long width, int bits) { return (size_t(width) * size_t(bits) + 31) / 32 * 4; }

struct Header {
  long width = 0;
  long height = 0;
  bool topFirst = false;
  int bits = 0;
  uint32_t compression = kNone;
  // An alpha mask other than 0 is what makes the loaded picture 32 bits deep instead of 24.
  std::array<uint32_t, 4> masks{};  // red, green, blue, alpha
  std::array<std::array<uint8_t, 3>, 256> palette{};
  std::string_view pixels;

  bool HasRuns() const { return compression == kRuns8 || compression == kRuns4; }
  bool HasMasks() const { return compression == kMasks || compression == kAlphaMasks; }
  /// Where a row of the file belongs in the picture.
  uint8_t* GetRow(JOV_Image& image, long row) const {
    // In a picture 10 rows high that is stored from the bottom up, row 0 of the file belongs in
    // row 9.
    return image.GetPixelPtr(0, topFirst ? row : height - 1 - row);
  }
};

bool IsKnownKind(const Header& header) {
  const int bits = header.bits;
  if (header.HasRuns()) return bits == (header.compression == kRuns8 ? 8 : 4);
  if (header.HasMasks()) return bits == 16 || bits == 32;
  // Lets 1, 2, 4, 8, 16, 24 and 32 bits through. ReadRows relies on this for its shifts and for
  // the step from pixel to pixel.
  return header.compression == kNone &&
         (bits == 24 || (bits <= 32 && std::has_single_bit(unsigned(bits))));
}

bool ReadHeader(std::string_view data, Header& header) {
  const size_t size = Number(data, 14, 4);
  const bool old = size == kOldInfoHeader;
  // The old header has exactly 12 bytes. Longer ones than 40 begin with the same fields, so they
  // are read alike.
  if (!data.starts_with("BM") || (!old && size < kInfoHeader) || kFileHeader + size > data.size())
    return false;
  header.width = old ? long(Number(data, 18, 2)) : int32_t(Number(data, 18, 4));
  const long height = old ? long(Number(data, 20, 2)) : int32_t(Number(data, 22, 4));
  // A negative height is how the format says that the top row comes first.
  header.topFirst = height < 0;
  header.height = std::abs(height);
  header.bits = int(Number(data, old ? 24 : 28, 2));
  header.compression = old ? kNone : Number(data, 30, 4);
  if (header.width <= 0 || header.height == 0 || !IsKnownKind(header)) return false;

  size_t end = kFileHeader + size;
  // Five bits for each colour and no alpha, which is how 16-bit pixels are laid out when the file
  // names no masks.
  header.masks = {0x7C00, 0x03E0, 0x001F, 0};
  if (header.HasMasks()) {
    // The masks start at byte 54, whether a long header contains them or they follow one of 40
    // bytes. In the latter case three masks move the end of the headers from 54 to 66.
    const size_t count = size >= 56 || header.compression == kAlphaMasks ? 4 : 3;
    for (size_t i = 0; i < count; ++i) header.masks[i] = Number(data, 54 + 4 * i, 4);
    end = std::max(end, 54 + 4 * count);
  }

  // Writers leave out either the number of colours or where the pixels begin.
  const size_t entry = old ? 3 : 4, stated = old ? 0 : Number(data, 46, 4);
  size_t offset = Number(data, 10, 4);
  // Pixels can't begin inside the headers, so they are then taken to follow the stated colours: 16
  // of them after a plain header put the pixels at 54 + 4 * 16 = 118.
  if (offset < end) offset = end + entry * stated;
  if (offset > data.size()) return false;
  // The palette can't reach into the pixels. With pixels at 118, headers up to 54 and no stated
  // number, (118 - 54) / 4 gives 16 colours. As the offset lies within the data, so do the entries
  // read below.
  const size_t colors = std::min({(offset - end) / entry, stated ? stated : 256, size_t{256}});
  for (size_t i = 0; i < colors; ++i) {
    const char* color = &data[end + entry * i];
    header.palette[i] = {uint8_t(color[2]), uint8_t(color[1]), uint8_t(color[0])};
  }
  // Without a palette the indices become an even scale of greys: 2 bits give 0, 85, 170 and 255.
  if (colors == 0 && header.bits <= 8)
    for (int i = 0, last = (1 << header.bits) - 1; i <= last; ++i)
      header.palette[size_t(i)].fill(uint8_t(i * 255 / last));
  header.pixels = data.substr(offset);
  return true;
}

/// The last row may lack its padding. Runs can skip, but no real file is mostly skipped.
bool HasAllRows(const Header& header) {
  const auto width = size_t(header.width), height = size_t(header.height);
  // Allows 1024 pixels for each byte, with 1024 bytes on top for small files, so that a few bytes
  // can't ask for a huge picture.
  if (header.HasRuns()) return width * height <= (header.pixels.size() + 1024) * 1024;
  const size_t last = (width * size_t(header.bits) + 7) / 8;
  // The first test must stay in front, or the subtraction could wrap around. Dividing the bytes
  // that are left avoids a product that might overflow.
  return last <= header.pixels.size() &&
         height - 1 <= (header.pixels.size() - last) / RowBytes(header.width, header.bits);
}

uint8_t ReadChannel(uint32_t pixel, uint32_t mask) {
  // A mask of 0 has no lowest bit, and the shift by 32 that would follow is undefined.
  if (mask == 0) return 0;
  const int shift = std::countr_zero(mask);
  const uint64_t value = (pixel & mask) >> shift, most = mask >> shift;
  // Stretches the value to 0 to 255, rounded: 16 out of 31 becomes (16 * 255 + 15) / 31 = 132. The
  // 64 bits leave room for the product when a mask is wide.
  return uint8_t(most == 255 ? value : (value * 255 + most / 2) / most);
}

void ReadRows(const Header& header, JOV_Image& image) {
  const auto width = size_t(header.width), bits = size_t(header.bits), step = bits / 8;
  const auto channels = size_t(image.GetBytesPerPixel());
  for (long row = 0; row < header.height; ++row) {
    const auto* from = reinterpret_cast<const uint8_t*>(header.pixels.data()) +
                       size_t(row) * RowBytes(header.width, header.bits);
    uint8_t* to = header.GetRow(image, row);
    if (bits <= 8) {
      for (size_t bit = 0; bit < width * bits; bit += bits, to += 3) {
        // The leftmost pixel sits in the highest bits. With 4 bits each, the first is shifted down
        // by 4 and the second by 8 - 4 - 4 = 0.
        const unsigned index = from[bit / 8] >> (8 - bits - bit % 8) & ((1u << bits) - 1);
        std::memcpy(to, header.palette[index].data(), 3);
      }
    } else if (bits == 16 || header.HasMasks()) {
      for (size_t x = 0; x < width; ++x, from += step) {
        uint32_t pixel = 0;
        std::memcpy(&pixel, from, step);
        // The masks are in the picture's channel order, and the fourth is used only when there is
        // an alpha channel to fill.
        for (size_t c = 0; c < channels; ++c) *to++ = ReadChannel(pixel, header.masks[c]);
      }
    } else {
      // Takes 24 bits and also 32 without masks, where the step of 4 passes over the unused last
      // byte.
      for (size_t x = 0; x < width; ++x, from += step, to += 3)
        to[0] = from[2], to[1] = from[1], to[2] = from[0];
    }
  }
}

/// Some writers name an alpha channel and then leave it empty.
bool IsAllClear(const JOV_Image& image) {
  for (size_t i = 3; i < image.GetSize(); i += 4)
    if (image.GetData()[i] != 0) return false;
  return true;
}

bool ReadRuns(const Header& header, JOV_Image& image) {
  const auto& [red, green, blue] = header.palette[0];
  // Pixels that a jump or an early end leaves out keep the first colour of the palette.
  image.Fill(uint32_t(blue << 16 | green << 8 | red));
  const std::string_view data = header.pixels;
  const bool halves = header.compression == kRuns4;
  long x = 0, row = 0;
  const auto put = [&](uint32_t byte, size_t number) {
    // With 4 bits a byte holds two indices, the upper half first, and a run alternates between
    // them: three pixels of 0x12 are 1, 2, 1.
    const uint32_t index = !halves ? byte : number % 2 ? byte & 15 : byte >> 4;
    // What runs past the right edge is dropped, so that it can't spill into another row.
    if (x < header.width)
      std::memcpy(header.GetRow(image, row) + 3 * x++, header.palette[index].data(), 3);
  };
  for (size_t at = 0; row < header.height;) {
    // Data that stops without an end mark still counts as complete if the last row has been
    // filled.
    if (at + 2 > data.size()) return row == header.height - 1 && x >= header.width;
    const uint32_t count = Number(data, at, 1), value = Number(data, at + 1, 1);
    at += 2;
    if (count > 0) {
      for (size_t i = 0; i < count; ++i) put(value, i);
    } else if (value == 0) {  // the end of a row
      x = 0;
      ++row;
    } else if (value == 1) {  // and of the picture
      break;
    } else if (value == 2) {  // a jump
      x += Number(data, at, 1);
      // This may lead below the last row. The loop's condition then ends the reading before
      // anything is written there.
      row += Number(data, at + 1, 1);
      at += 2;
    } else {  // pixels one by one
      const size_t bytes = halves ? (value + 1) / 2 : value;
      if (at + bytes > data.size()) return false;
      for (size_t i = 0; i < value; ++i) put(Number(data, at + (halves ? i / 2 : i), 1), i);
      // Single pixels are padded to an even number of bytes: five of 4 bits take 3 bytes and one
      // more to skip.
      at += bytes + bytes % 2;
    }
  }
  return true;
}

/// `pack` turns a row of red, green and blue into the file's, which is all zeros at first.
template <class Pack>
std::string Encode(const JOV_Image& image, int bits, const JOV_ImagePalette& palette, Pack pack) {
  if (image.IsEmpty()) return {};
  const auto width = size_t(image.GetWidth()), height = size_t(image.GetHeight());
  const size_t rowBytes = RowBytes(image.GetWidth(), bits);
  const size_t offset = kFileHeader + kInfoHeader + 4 * palette.size();
  JOV_BitStream file;
  file.WriteBytes("BM");
  for (const size_t field :
       {offset + rowBytes * height, size_t{0}, offset, kInfoHeader, width, height})
    file.WriteUInt32(uint32_t(field));
  // The format demands one colour plane.
  file.WriteUInt16(1);
  file.WriteUInt16(uint16_t(bits));
  // Those in cutters' files have two colours and no resolution.
  const bool isMonochrome = bits == 1;
  const auto toPixelsPerMeter = [isMonochrome](long resolution) {
    // From dots per inch to dots per meter: 300 becomes 11811.
    return isMonochrome ? 0u : uint32_t(std::lround(double(resolution) * kInchesPerMeter));
  };
  const uint32_t colors = isMonochrome ? 2 : 0;
  // The two zeros say that the rows are not compressed and leave the size of the pixels unstated,
  // which the format permits for such rows.
  for (const uint32_t field : {0u, 0u, toPixelsPerMeter(image.GetResolutionX()),
                               toPixelsPerMeter(image.GetResolutionY()), colors, colors})
    file.WriteUInt32(field);
  for (const QV_PALETTE_ENTRY& color : palette)
    for (const uint8_t byte : {color.cBlue, color.cGreen, color.cRed, color.cAlpha})
      file.WriteUInt8(byte);

  std::vector<uint8_t> source(3 * width);
  // The height is written as a positive number, which means that the bottom row comes first.
  for (long y = image.GetHeight(); y-- > 0;) {
    // Made anew for each row, because packing single bits only sets them and would keep those of
    // the row before.
    std::string row(rowBytes, '\0');
    pixels::ReadColors(image, y, source.data());
    for (size_t x = 0; x < width; ++x) pack(&source[3 * x], x, row);
    file.WriteBytes(row);
  }
  return file.GetData();
}

}  // namespace

bool JOV_ImageBmp::LoadFile(const JOV_Path& path) {
  const std::optional<std::string> data = path.ReadFile();
  return data && LoadMemory(*data);
}

bool JOV_ImageBmp::LoadMemory(std::string_view data) {
  Header header;
  JOV_Image image;
  if (!ReadHeader(data, header) || !HasAllRows(header) ||
      !image.Create(header.width, header.height, header.masks[3] ? 32 : 24))
    return false;
  if (!header.HasRuns())
    ReadRows(header, image);
  else if (!ReadRuns(header, image))
    return false;
  if (header.masks[3] && IsAllClear(image)) image.SetAlpha(1);
  const auto resolution = [&](size_t at) {
    const bool given = Number(data, 14, 4) >= kInfoHeader;
    // A negative number counts as none, and the half rounds: 3780 dots per meter are 96 per inch.
    // The old header has no such fields, and other data lies at these places.
    return given ? long(std::max(int32_t(Number(data, at, 4)), 0) / kInchesPerMeter + 0.5) : 0;
  };
  image.SetResolution(resolution(38), resolution(42));
  JOV_Image::operator=(std::move(image));
  return true;
}

bool JOV_ImageBmp::SaveFile(const JOV_Image& image, const JOV_Path& path) {
  // Without the test an empty picture would leave an empty file behind.
  return !image.IsEmpty() && path.WriteFile(WriteBmpMemory(image), true);
}

std::string JOV_ImageBmp::WriteBmpMemory(const JOV_Image& image, const JOV_ImagePalette& palette) {
  return Encode(image, 24, palette, [](const uint8_t* color, size_t x, std::string& row) {
    std::reverse_copy(color, color + 3, &row[3 * x]);
  });
}

std::string JOV_ImageBmp::WriteMonochromeMemory(const JOV_Image& image) {
  const auto pack = [](const uint8_t* color, size_t x, std::string& row) {
    constexpr uint8_t kLight = 180;
    // The leftmost pixel has the highest bit: x = 10 sets 0x80 >> 2 = 0x20 in byte 1. Set bits
    // pick the second palette entry, which is white.
    if (*std::max_element(color, color + 3) >= kLight) row[x / 8] |= char(0x80 >> x % 8);
  };
  return image.IsEmpty() ? "" : Encode(image, 1, {{0, 0, 0, 0}, {255, 255, 255, 255}}, pack);
}

bool JOV_ImageBmp::SaveMonochrome(const JOV_Image& image, const JOV_Path& path) {
  return !image.IsEmpty() && path.WriteFile(WriteMonochromeMemory(image), true);
}
