#include "imaging/codecs/gif_decoder.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "foundation/binary/record_reader.h"
#include "foundation/files/path.h"
#include "imaging/image.h"

namespace {

using Error = JOV_GifDecoder::Error;
/// Pixels as a picture holds them. An index beyond the file's table is black.
using Palette = std::array<uint32_t, 256>;

constexpr uint32_t kOpaque = 0xFF000000u;
constexpr size_t kCodes = 4096;

struct Input : RecordReader {
  using RecordReader::RecordReader;

  /// A chain of sub-blocks, joined.
  std::string Blocks() {
    std::string joined;
    while (const unsigned length = Byte()) joined += Bytes(length);
    return joined;
  }
  /// The table that the flags of a screen or a frame announce.
  bool ReadPalette(unsigned flags, Palette& palette) {
    if (!(flags & 0x80)) return false;
    palette.fill(kOpaque);
    const std::string_view colors = Bytes(3 * (size_t{2} << (flags & 7)));
    for (size_t i = 0; i < colors.size() / 3; ++i) std::memcpy(&palette[i], &colors[3 * i], 3);
    return true;
  }
};

/// Undoes the LZW coding. Every code stands for a run that is in the output already, so the table
/// only notes where. Answers how many pixels there are: some writers forget the last one.
std::optional<size_t> Expand(std::string_view data, unsigned smallest, std::span<uint8_t> output) {
  if (smallest > 11) return {};
  struct Run {
    size_t start = 0, length = 0;
  };
  std::vector<Run> table(kCodes);
  const size_t clear = size_t{1} << smallest;
  size_t next = clear + 2, at = 0, written = 0;
  unsigned width = smallest + 1, held = 0;
  uint32_t bits = 0;
  Run last;
  while (written < output.size()) {
    for (; held < width; held += 8) {
      if (at == data.size()) return {};
      bits |= uint32_t(uint8_t(data[at++])) << held;
    }
    const size_t code = bits & ((1u << width) - 1);
    bits >>= width;
    held -= width;
    if (code == clear) {
      next = clear + 2;
      width = smallest + 1;
      last = {};
      continue;
    }
    if (last.length > 0 && next < kCodes) table[next++] = {last.start, last.length + 1};
    if (next >= size_t{1} << width && width < 12) ++width;
    if (code == clear + 1 && written + 1 == output.size()) break;
    if (code == clear + 1 || code >= next) return {};
    if (code < clear) {
      last = {written, 1};
      output[written++] = uint8_t(code);
      continue;
    }
    const Run run = table[code];
    last = {written, std::min(run.length, output.size() - written)};
    for (size_t i = 0; i < last.length; ++i) output[written++] = output[run.start + i];  // overlaps
  }
  return written;
}

/// The rows of a frame in the order in which they are stored.
std::vector<long> GetRowOrder(long height, bool interlaced) {
  std::vector<long> rows;
  const auto add = [&](long first, long step) {
    for (long y = first; y < height; y += step) rows.push_back(y);
  };
  if (interlaced) {
    add(0, 8), add(4, 8), add(2, 4), add(1, 2);
  } else {
    add(0, 1);
  }
  return rows;
}

struct Screen {
  long width = 0, height = 0;
  unsigned background = 0;
  bool hasPalette = false;
  Palette palette{};
  int transparent = -1;   // in the next frame
  bool isMoving = false;  // so that the first frame is the picture, and not all together
  JOV_Image canvas;       // made with the first frame
};

Error ReadFrame(Input& input, Screen& screen) {
  const long left = input.Short(), top = input.Short(), width = input.Short(),
             height = input.Short();
  const unsigned flags = input.Byte();
  Palette palette = screen.palette;
  const bool hasPalette = input.ReadPalette(flags, palette) || screen.hasPalette;
  const unsigned smallest = input.Byte();
  const std::string data = input.Blocks();
  if (!input.IsGood()) return Error::kCutOff;
  if (!hasPalette || left + width > screen.width || top + height > screen.height ||
      size_t(width * height) > data.size() * kCodes)
    return Error::kMalformed;
  std::vector<uint8_t> indices(size_t(width * height));
  const std::optional<size_t> count = Expand(data, smallest, indices);
  if (!count) return Error::kMalformed;

  if (screen.transparent >= 0) palette[size_t(screen.transparent)] &= ~kOpaque;
  const bool first = screen.canvas.IsEmpty();
  if (first) {
    if (!screen.canvas.Create(screen.width, screen.height, 32)) return Error::kTooLarge;
    screen.canvas.Fill((screen.hasPalette ? screen.palette : palette)[screen.background]);
    if (screen.transparent >= 0) screen.canvas.SetAlpha(0);
  }
  const uint8_t *index = indices.data(), *const end = index + *count;
  for (const long y : GetRowOrder(width > 0 ? height : 0, flags & 0x40)) {
    uint8_t* pixel = screen.canvas.GetPixelPtr(left, top + y);
    for (long x = 0; x < width && index < end; ++x, ++index, pixel += 4)
      if (first || *index != screen.transparent) std::memcpy(pixel, &palette[*index], 4);
  }
  screen.transparent = -1;
  return Error::kNone;
}

Error Decode(std::string_view data, JOV_Image& image) {
  if (data.empty()) return Error::kNoData;
  if (!data.starts_with("GIF")) return Error::kMalformed;
  Input input(data);
  input.Skip(6);
  Screen screen{input.Short(), input.Short()};
  const unsigned flags = input.Byte();
  screen.background = input.Byte();
  input.Byte();  // the shape of a pixel
  screen.hasPalette = input.ReadPalette(flags, screen.palette);
  // Frames may be smaller than the screen, but a few bytes don't get a gigabyte.
  if (size_t(screen.width * screen.height) > (data.size() + kCodes) * kCodes)
    return Error::kTooLarge;

  for (unsigned record; (record = input.Byte()) != ';';) {
    if (!input.IsGood()) return Error::kCutOff;
    if (record == ',') {
      if (const Error error = ReadFrame(input, screen)) return error;
      if (screen.isMoving) break;
    } else if (record == '!') {
      constexpr unsigned kGraphicControl = 249, kApplication = 255;
      const unsigned kind = input.Byte();
      const std::string content = input.Blocks();
      screen.isMoving |= kind == kApplication && content.starts_with("NETSCAPE");  // is repeated
      if (kind != kGraphicControl || content.size() < 4) continue;
      screen.transparent = content[0] & 1 ? uint8_t(content[3]) : -1;
      screen.isMoving |= content[1] || content[2];  // how long the frame stays
    } else {
      return Error::kMalformed;
    }
  }
  if (screen.canvas.IsEmpty()) return Error::kMalformed;
  image = std::move(screen.canvas);
  return Error::kNone;
}

}  // namespace

bool JOV_GifDecoder::Probe(std::string_view data) {
  return data.size() >= 13 && data.starts_with("GIF");
}

bool JOV_GifDecoder::DecodeFile(const JOV_Path& path, JOV_Image& image) {
  return DecodeMemory(path.ReadFile().value_or(""), image);
}

bool JOV_GifDecoder::DecodeMemory(std::string_view data, JOV_Image& image) {
  m_nError = Decode(data, image);
  return m_nError == kNone;
}
