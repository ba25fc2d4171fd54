// The stitch files that need no table of threads: DST, EXP and XXX.

#include "formats/other/embroidery/stitch_readers.h"
#include "foundation/binary/record_reader.h"
#include "foundation/string.h"

namespace {

// The header holds fields of two letters, a colon and a text up to a carriage return. Of interest
// are the thread colours, "#rrggbb" as newer programs write them or packed in hexadecimal digits,
// and the number of stitches, which is the answer.
size_t ReadDstHeader(std::string_view header, JOV_FileEmbroideryPattern& pattern) {
  size_t stitches = 0;
  for (size_t colon = 2; (colon = header.find(':', colon)) != header.npos;) {
    const size_t end = header.find('\r', colon);
    if (end == header.npos) break;
    const JOV_String label(header.substr(colon - 2, 2));
    const std::string value(header.substr(colon + 1, end - colon - 1));
    if (label.EqualsText("ST", false)) stitches = std::strtoul(value.c_str(), nullptr, 10);
    if (label.EqualsText("TC", false) && value[0] == '#')
      pattern.AddRgbColor(uint32_t(HexTextToULong(value.c_str() + 1)));
    else if (label.EqualsText("TC", false))
      pattern.AddColor(uint32_t(HexTextToULong(value.c_str())) & 0xFFFFFF);
    colon = end + 1;
  }
  return stitches;
}

// A pair of bits: the first adds, the second takes away.
int Digit(int byte, int plus, int minus, int weight) {
  return ((byte >> plus & 1) - (byte >> minus & 1)) * weight;
}

bool IsPlainText(std::string_view bytes) {
  constexpr size_t kEnough = 16;
  return bytes.size() >= kEnough && std::ranges::all_of(bytes, [](uint8_t c) {
           return (c >= ' ' && c < 0x7F) || c == '\n' || c == '\r' || c == '\t';
         });
}

/// Answers where they end.
size_t ReadXxxStitches(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  constexpr int kCommand = 0x7F, kJump = 1, kTrim = 3, kFirstChange = 8, kEnd = 0x7F;
  RecordReader reader(bytes);
  while (reader.GetRemaining() >= 2) {
    const int first = reader.SignedByte();
    if (first == 0x7D || first == 0x7E) {
      const int dx = int16_t(reader.Short()), dy = int16_t(reader.Short());
      pattern.AddStitch(dx, dy, false);
      continue;
    }
    if (first != kCommand) {
      pattern.AddStitch(first, reader.SignedByte(), true);
      continue;
    }
    const int code = reader.Byte();
    if (code == kEnd) return bytes.size() - reader.GetRemaining() - 2;
    const int dx = reader.SignedByte(), dy = reader.SignedByte();
    if (code == kJump || code == kTrim) {
      pattern.SplitBlock();
      pattern.AddStitch(dx, dy, false);
    } else if (code >= kFirstChange && code != 0x17 && code != 0x46) {
      pattern.BeginBlock();
    }
  }
  return bytes.size();
}

}  // namespace

bool ReadDst(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  RecordReader reader(bytes);
  const size_t announced = ReadDstHeader(reader.Bytes(512), pattern);
  // There is no signature, but the two lowest bits of a record's last byte are always set.
  size_t records = 0, plausible = 0;
  bool hasEnd = false;
  for (; reader.GetRemaining() >= 3; ++records) {
    const int a = reader.Byte(), b = reader.Byte(), c = reader.Byte();
    if ((hasEnd = c == 0xF3)) break;
    plausible += (c & 3) == 3;
    const bool changesColor = c & 0x40, jumps = c & 0x80;
    if (changesColor) pattern.BeginBlock();
    pattern.AddStitch(Digit(a, 0, 1, 1) + Digit(a, 2, 3, 9) + Digit(b, 0, 1, 3) +
                          Digit(b, 2, 3, 27) + Digit(c, 2, 3, 81),
                      Digit(a, 7, 6, 1) + Digit(a, 5, 4, 9) + Digit(b, 7, 6, 3) +
                          Digit(b, 5, 4, 27) + Digit(c, 5, 4, 81),
                      !changesColor && !jumps);
  }
  if (2 * plausible < records) return pattern = {}, false;
  return reader.IsGood() && (hasEnd || records >= announced);
}

bool ReadExp(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  // Any bytes are stitches, and programmers' tools write texts under this extension.
  if (IsPlainText(bytes)) return false;
  constexpr int kEscape = -128;
  RecordReader reader(bytes);
  while (reader.GetRemaining() >= 2) {
    const int first = reader.SignedByte(), second = reader.SignedByte();
    if (first == kEscape && second == kEscape) {
      reader.Skip(2);
      pattern.SplitBlock();
      pattern.AddStitch(0, 0, false);
    } else if (first == kEscape && (second & 1 || second == 2 || second == 4 || second == 6)) {
      second & 1 ? pattern.BeginBlock() : pattern.SplitBlock();
      const int dx = reader.SignedByte(), dy = reader.SignedByte();
      pattern.AddStitch(dx, dy, false);
    } else {
      pattern.AddStitch(first, second, true);
    }
  }
  return true;  // the last escape may lack its two bytes
}

bool ReadXxx(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  constexpr size_t kColorCountAt = 39, kStitchesAt = 256;
  RecordReader file(bytes);
  file.Seek(kColorCountAt);
  const size_t colors = file.Short();
  file.Seek(kStitchesAt - 4);
  const uint64_t pointer = file.Word();
  // The colours follow the stitches. Some programs don't say where, and leave it to the end code.
  size_t end = pointer;
  if (pointer == 0) {
    JOV_FileEmbroideryPattern unused;
    end = kStitchesAt + ReadXxxStitches(bytes.substr(std::min(kStitchesAt, bytes.size())), unused);
  }
  file.Seek(end + 6);
  for (size_t i = 0; i < colors; ++i) pattern.AddColor(file.Word() >> 8);
  if (!file.IsGood() || end < kStitchesAt) return false;
  ReadXxxStitches(bytes.substr(kStitchesAt, end - kStitchesAt), pattern);
  return true;
}
