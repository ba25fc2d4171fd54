#include "formats/other/embroidery/dst_reader.h"

#include <string>

#include "foundation/binary/bit_reader.h"
#include "foundation/string.h"

namespace {

constexpr size_t kHeaderSize = 512;
constexpr size_t kMostBytes = kHeaderSize + 3 * 10'000'000;  // machines count seven digits

// "#rrggbb" as newer programs write it, or a packed colour in hexadecimal digits.
uint32_t ReadColor(const std::string& text) {
  if (text[0] != '#') return static_cast<uint32_t>(HexTextToULong(text.c_str())) & 0xFFFFFF;
  const auto rgb = static_cast<uint32_t>(HexTextToULong(text.c_str() + 1));
  return (rgb & 0xFF) << 16 | (rgb & 0xFF00) | (rgb >> 16 & 0xFF);
}

// The header holds fields of two letters, a colon and a text up to a carriage return. Of interest
// are only the thread colours.
void ReadHeader(const std::string& header, JOV_FileEmbroideryPattern& pattern) {
  for (size_t colon = 2; (colon = header.find(':', colon)) != std::string::npos;) {
    const size_t end = header.find('\r', colon);
    if (end == std::string::npos) return;
    if (JOV_String(header.substr(colon - 2, 2)).EqualsText("TC", false))
      pattern.AddColor(ReadColor(header.substr(colon + 1, end - colon - 1)));
    colon = end + 1;
  }
}

// A pair of bits: the first adds, the second takes away.
int Digit(int byte, int plus, int minus, int weight) {
  return ((byte >> plus & 1) - (byte >> minus & 1)) * weight;
}

}  // namespace

std::optional<JOV_FileEmbroideryPattern> ReadDst(const JOV_Path& file) {
  JOV_BitReader reader;
  if (!reader.OpenFile(file) || reader.GetDataSize() > kMostBytes) return {};
  JOV_FileEmbroideryPattern pattern;
  ReadHeader(reader.ReadBytes(kHeaderSize), pattern);
  while (reader.GetRemaining() >= 3) {
    const int a = reader.ReadByte(), b = reader.ReadByte(), c = reader.ReadByte();
    if (c == 0xF3) break;
    const bool changesColor = c & 0x40, jumps = c & 0x80;
    if (changesColor) pattern.BeginBlock();
    pattern.AddStitch(Digit(a, 0, 1, 1) + Digit(a, 2, 3, 9) + Digit(b, 0, 1, 3) +
                          Digit(b, 2, 3, 27) + Digit(c, 2, 3, 81),
                      Digit(a, 7, 6, 1) + Digit(a, 5, 4, 9) + Digit(b, 7, 6, 3) +
                          Digit(b, 5, 4, 27) + Digit(c, 5, 4, 81),
                      !changesColor && !jumps);
  }
  return pattern;
}
