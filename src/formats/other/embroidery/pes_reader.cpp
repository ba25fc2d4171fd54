/*
 * Reads the stitches of a PEC section, whether it stands alone or inside a PES file. ReadPes finds
 * the section, checks its mark, fills the palette and then takes steps of varying size until the
 * end code or the end of the data. In the latter case it answers false, but the stitches so far
 * stay in the pattern.
 */
#include "formats/other/embroidery/stitch_readers.h"
#include "foundation/binary/record_reader.h"

namespace {

constexpr uint32_t kPecThreadColors[] = {
    0x000000, 0x0E1F7C, 0x0A55A3, 0x308777, 0x4B6BAF, 0xED171F, 0xD15C00, 0x913697, 0xE49ACB,
    0x915FAC, 0x9DD67D, 0xE8A900, 0xFEBA35, 0xFFFF00, 0x70BC1F, 0xBA9800, 0xA8A8A8, 0x7B6F00,
    0xFFFFB3, 0x4F5556, 0x000000, 0x0B3D91, 0x770176, 0x293133, 0x2A1301, 0xF64A8A, 0xB27624,
    0xFCBBC4, 0xFE370F, 0xF0F0F0, 0x6A1C8A, 0xA8DDC4, 0x2584BB, 0xFEB343, 0xFFF08D, 0xD0A660,
    0xD15400, 0x66BA49, 0x134A46, 0x878787, 0xD8CAC6, 0x435607, 0xFEE3C5, 0xF993BC, 0x003822,
    0xB2AFD4, 0x686AB0, 0xEFE3B9, 0xF73866, 0xB54C64, 0x132B1A, 0xC70155, 0xFE9E32, 0xA8DEEB,
    0x00671A, 0x4E2990, 0x2F7E20, 0xFDD9DE, 0xFFD911, 0x095BA6, 0xF0F970, 0xE3F35B, 0xFFC864,
    0xFFC896, 0xFFC8C8};

constexpr size_t kColorsAt = 48, kStitchesAt = 532;

/// Seven bits in one byte, or twelve in two, which can tell of a jump or a trim.
int ReadStep(RecordReader& reader, int first, bool& isSewn) {
  // Bit 6 is the sign: 0x3F is 63, and 0x7F is 127 - 128 = -1.
  if (!(first & 0x80)) return first - (first & 0x40) * 2;
  // The flag is only ever cleared, so a mark on either dx or dy makes the whole step a move.
  if (first & 0x30) isSewn = false;
  const int step = (first & 0x0F) << 8 | reader.Byte();
  return step - (step & 0x800) * 2;
}

}  // namespace

bool IsPes(std::string_view bytes) {
  return bytes.starts_with("#PES") || bytes.starts_with("#PEC");
}

// What a PES file says before its PEC section is for editing; the stitches are all in there.
bool ReadPes(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  if (!IsPes(bytes)) return false;
  RecordReader reader(bytes);
  reader.Seek(8);
  const uint64_t section = bytes[3] == 'S' ? reader.Word() : 8;
  reader.Seek(section);
  if (reader.Bytes(3) != "LA:") return false;
  reader.Seek(section + kColorsAt);
  // One thread more than there are changes: 0 still brings one colour.
  const int changes = reader.Byte();
  for (const uint8_t index : reader.Bytes(changes + 1))
    pattern.AddRgbColor(index < std::size(kPecThreadColors) ? kPecThreadColors[index] : 0);

  reader.Seek(section + kStitchesAt);
  // A new block waits for its first step, so a change right before the end leaves no empty block.
  for (bool isNewThread = false;;) {
    // Peeks with a copy, as the pair may turn out to be a step that ReadStep must read from its
    // first byte.
    RecordReader ahead = reader;
    const int first = ahead.Byte(), second = ahead.Byte();
    if (first == 0xFF && second == 0) return ahead.IsGood();
    if (first == 0xFE && second == 0xB0) {
      reader.Skip(3);
      isNewThread = true;
      continue;
    }
    if (std::exchange(isNewThread, false)) pattern.BeginBlock();
    bool isSewn = true;
    const int dx = ReadStep(reader, reader.Byte(), isSewn);
    const int dy = ReadStep(reader, reader.Byte(), isSewn);
    if (!reader.IsGood()) return false;
    pattern.AddStitch(dx, dy, isSewn);
  }
}
