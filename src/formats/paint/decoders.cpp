/*
 * Undoes the stream filters of PDF and PostScript. Decode finds a filter by its long or short name
 * in a table and calls its function, which takes the bytes it uses off the front of the input, so
 * that the caller's view is left at what follows. Encodings that can swell ask MayGrow or compare
 * with the limit while they write. LZW and Flate data pass through UndoPrediction at the end, once
 * they are unpacked as a whole.
 */
#include "formats/paint/decoders.h"

#include <bit>

#include <zlib.h>

#include "formats/paint/function.h"
#include "foundation/limits.h"

namespace paint {
namespace {

using Input = std::string_view;

// A count beyond the end, even npos from a failed search, takes all that is left; several decoders
// rely on this.
Input Take(Input& input, size_t count) {
  const Input taken = input.substr(0, count);
  input.remove_prefix(taken.size());
  return taken;
}

/// Whether a decoder may add to what it has made. A string that grows is copied, and so takes its
/// room twice.
bool MayGrow(std::string& out, size_t most) {
  constexpr size_t kLongestPiece = 1 << 20;
  limits::Check(0);
  // Past 1 MiB the string always gets at least 1 MiB of spare room here, after a check that the
  // copy fits, so that adding a piece doesn't make it grow unchecked.
  if (out.size() > kLongestPiece && out.capacity() - out.size() < kLongestPiece) {
    limits::CheckRoom(out.size());
    out.reserve(2 * out.capacity());
  }
  return out.size() <= most;
}

Decoded DecodeHex(const Value&, Input& input, size_t) {
  std::string out;
  bool isHalf = false;
  for (; !input.empty() && (IsWhite(input[0]) || HexDigit(input[0]) >= 0); Take(input, 1)) {
    if (IsWhite(input[0])) continue;
    // The first digit of a pair opens a byte and fills its upper half, so a last digit without a
    // partner counts as if 0 followed: 4 gives 0x40.
    if (!isHalf) out += '\0';
    out.back() = char(out.back() | HexDigit(input[0]) << (isHalf ? 0 : 4));
    isHalf = !isHalf;
  }
  if (input.starts_with('>')) Take(input, 1);
  return out;
}

Decoded DecodeAscii85(const Value&, Input& input, size_t most) {
  std::string out;
  uint32_t group = 0;
  int count = 0;
  const auto finishGroup = [&] {
    // A short group is filled up with the highest digit and gives one byte less than it has
    // digits: two digits make one byte. An empty group writes nothing.
    for (int i = count; i < 5; ++i) group = group * 85 + 84;
    for (int i = 0; i + 1 < count; ++i) out += char(group >> (24 - 8 * i));
    group = count = 0;
  };
  for (; !input.empty() && out.size() <= most; Take(input, 1)) {
    const char c = input[0];
    // Four zero bytes in one letter, valid only between groups; inside one it ends the data.
    if (c == 'z' && count == 0) {
      out.append(4, '\0');
    } else if (c >= '!' && c <= 'u') {
      group = group * 85 + (c - '!');
      if (++count == 5) finishGroup();
    } else if (!IsWhite(c)) {
      break;
    }
  }
  finishGroup();
  if (input.starts_with('~')) Take(input, std::min(input.find('>'), input.size()) + 1);
  return out;
}

Decoded DecodeRunLength(const Value&, Input& input, size_t most) {
  constexpr int kEnd = 128;
  std::string out;
  while (!input.empty() && MayGrow(out, most)) {
    // Up to 127, this many bytes plus one are copied; above 128, the next byte is repeated: 255
    // gives it twice, 129 gives it 128 times.
    const int length = uint8_t(Take(input, 1)[0]);
    if (length == kEnd || input.empty()) break;
    if (length < kEnd)
      out += Take(input, length + 1);
    else
      out.append(257 - length, Take(input, 1)[0]);
  }
  return out;
}

// Picks the neighbour closest to left + above - corner, with ties going to left, then above. For
// 10, 20 and 12 the target is 18, so above wins.
uint8_t Paeth(int left, int above, int corner) {
  const int a = std::abs(above - corner), b = std::abs(left - corner);
  const int c = std::abs(left + above - 2 * corner);
  return uint8_t(a <= b && a <= c ? left : b <= c ? above : corner);
}

// Rows that hold differences to their neighbours, as in TIFF (2) or PNG (from 10) files.
std::string UndoPrediction(const Value& parameters, std::string data) {
  const int predictor = parameters.Get("Predictor").GetInt(1);
  if (predictor < 2) return data;
  const size_t pixelBits = std::clamp(parameters.Get("Colors").GetInt(1), 1, 32) *
                           std::clamp(parameters.Get("BitsPerComponent").GetInt(8), 1, 16);
  const size_t step = (pixelBits + 7) / 8;
  // Rows fill whole bytes: five pixels of 12 bits are 60 bits and take 8 bytes, while the step to
  // the left pixel is 2.
  const size_t width = (std::max(parameters.Get("Columns").GetInt(1), 1) * pixelBits + 7) / 8;
  limits::CheckRoom(data.size());
  std::string out;
  out.reserve(data.size());
  for (Input rest = data; !rest.empty();) {
    limits::Check(0);
    // A PNG row starts with a byte that tells its own kind; TIFF rows have none and always use the
    // left neighbour.
    const int kind = predictor == 2 ? 1 : Take(rest, 1)[0];
    const size_t start = out.size();
    out += Take(rest, width);
    for (size_t i = start; kind != 0 && i < out.size(); ++i) {
      const bool hasLeft = i - start >= step;
      const int left = hasLeft ? uint8_t(out[i - step]) : 0;
      // Only the last row can be short, so the byte one width back is the one above. The first row
      // counts zeros there.
      const int above = start ? uint8_t(out[i - width]) : 0;
      const int corner = start && hasLeft ? uint8_t(out[i - width - step]) : 0;
      out[i] = char(out[i] + (kind == 1   ? left
                              : kind == 2 ? above
                              : kind == 3 ? (left + above) / 2
                                          : Paeth(left, above, corner)));
    }
  }
  return out;
}

Decoded DecodeLzw(const Value& parameters, Input& input, size_t most) {
  constexpr size_t kClear = 256, kEnd = 257, kFirst = 258, kCodes = 4096;
  const size_t early = parameters.Get("EarlyChange").GetInt(1) != 0;
  std::string out;
  // Each entry is a stretch of the output: what a code gave, and the byte after it.
  std::vector<std::pair<size_t, size_t>> table;
  uint64_t offset = 0;
  while (MayGrow(out, most)) {
    // Codes widen as the table fills. With the early change, 9 bits last up to 253 entries and the
    // 254th brings 10; without it, the switch comes one entry later.
    const int bits = std::min<int>(std::bit_width(kFirst - 1 + table.size() + early), 12);
    if (offset + bits > input.size() * 8) break;
    const size_t code = ReadBits(input, offset, bits), start = out.size();
    offset += bits;
    if (code == kEnd || code >= kFirst + table.size()) break;
    if (code == kClear) {
      table.clear();
      continue;
    }
    if (code < kClear) out += char(code);
    // Copied byte by byte, since the newest entry ends in the byte that is being written. After A,
    // code 258 covers two bytes from offset 0: it copies the A, then the A just added, which makes
    // AAA.
    for (size_t i = 0; code >= kFirst && i < table[code - kFirst].second; ++i)
      out += out[table[code - kFirst].first + i];
    // A full table stays as it is until a clear code.
    if (kFirst + table.size() < kCodes) table.emplace_back(start, out.size() - start + 1);
  }
  Take(input, (offset + 7) / 8);
  return UndoPrediction(parameters, std::move(out));
}

Decoded DecodeFlate(const Value& parameters, Input& input, size_t most) {
  z_stream stream = {};
  if (inflateInit(&stream) != Z_OK) return {};
  const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.data()));
  stream.avail_in = uInt(std::min<size_t>(input.size(), UINT32_MAX));
  std::string out;
  constexpr int kAfterLastBlock = 64 | 128;
  bool isComplete = input.empty();  // writers may leave out the checksum, but no wrong one counts
  int status = Z_OK;
  while (status == Z_OK && limits::Step(0)) {
    // Room is added only when the last round filled it all; otherwise the free rest is used first.
    const size_t done = stream.total_out;
    if (done == out.size() && !MayGrow(out, most)) break;
    if (done == out.size()) out.resize(done + std::clamp<size_t>(done, 4096, 1 << 20));
    stream.next_out = reinterpret_cast<Bytef*>(out.data() + done);
    stream.avail_out = uInt(out.size() - done);
    // Z_BLOCK makes inflate stop at the end of each block, where data_type tells whether that was
    // the last one. Input that runs out gives an error status, which ends the loop.
    status = inflate(&stream, Z_BLOCK);
    isComplete |= (stream.data_type & kAfterLastBlock) == kAfterLastBlock;
  }
  Take(input, stream.total_in);
  out.resize(stream.total_out);
  return {UndoPrediction(parameters, std::move(out)), !isComplete || status == Z_DATA_ERROR};
}

// From marker to marker, since a preview inside the file has an end of its own.
Decoded MeasureJpeg(const Value&, Input& input, size_t) {
  constexpr uint32_t kEnd = 0xD9;
  size_t at = 0;
  while ((at = input.find('\xFF', at)) != input.npos) {
    const uint32_t marker = ReadBits(input, 8 * (at + 1), 8);
    // Of several 0xFF in a row, the next may start the marker, so only one is passed.
    at += marker == 0xFF ? 1 : 2;
    if (marker == kEnd) break;
    // These markers are followed by a length that counts its own two bytes, so adding it leads to
    // the next marker. Those from 0xD0 to 0xD9 stand alone.
    if (marker >= 0xC0 && marker != 0xFF && (marker < 0xD0 || marker > kEnd))
      at += ReadBits(input, 8 * at, 16);
  }
  return std::string(Take(input, at));
}

Decoded DecodeSubFile(const Value& parameters, Input& input, size_t) {
  const std::string end = parameters.Get("EODString").GetBytes();
  int count = parameters.Get("EODCount").GetInt();
  if (end.empty()) return std::string(Take(input, count > 0 ? count : input.size()));
  std::string out;
  do {
    out += Take(input, input.find(end));
    const Input mark = Take(input, end.size());
    // With a count, the marks belong to the data: for mark X and count 2, aXbXc gives aXbX. With 0
    // the result is a, and the mark is dropped.
    if (count > 0) out += mark;
  } while (count-- > 1 && !input.empty());
  return out;
}

Decoded TakeAll(const Value&, Input& input, size_t) {
  return std::string(Take(input, input.size()));
}

constexpr struct {
  std::string_view name, shortName;
  Decoded (*decode)(const Value& parameters, Input& input, size_t most);
} kDecoders[] = {
    {"ASCIIHexDecode", "AHx", DecodeHex},       {"ASCII85Decode", "A85", DecodeAscii85},
    {"RunLengthDecode", "RL", DecodeRunLength}, {"LZWDecode", "LZW", DecodeLzw},
    {"FlateDecode", "Fl", DecodeFlate},         {"DCTDecode", "DCT", MeasureJpeg},
    {"SubFileDecode", "-", DecodeSubFile},      {"ReusableStreamDecode", "-", TakeAll}};

}  // namespace

std::optional<Decoded> Decode(std::string_view filter, const Value& parameters,
                              std::string_view& input, size_t most) {
  for (const auto& decoder : kDecoders)
    if (filter == decoder.name || filter == decoder.shortName)
      return decoder.decode(parameters, input, most);
  // No value at all, unlike the empty result of a known filter.
  return {};
}

}  // namespace paint
