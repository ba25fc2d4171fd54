/*
 * Reads two related formats whose stitches are pairs of signed bytes, with -128 in the first as an
 * escape for colour changes, jumps and the end. Both readers fill the palette from the thread
 * table before the first block begins, since blocks take their colours in order. An end code
 * answers true at once; without one, the answer depends on whether the data looks complete.
 */
#include "formats/other/embroidery/stitch_readers.h"
#include "foundation/binary/record_reader.h"

namespace {

/// Files count them from 1.
constexpr uint32_t kThreads[] = {
    0x000000, 0xF0F0F0, 0xFFFF17, 0xFF6600, 0x2F5933, 0x237336, 0x65C2C8, 0xAB5A96, 0xF669A0,
    0xFF0000, 0x9C6445, 0x0B2F84, 0xE4C35D, 0x481A05, 0xAC9CC7, 0xFDF5B5, 0xF999B7, 0xFAB381,
    0xD7BDA4, 0x970533, 0xA0B8CC, 0x7FC21C, 0xE5E5E5, 0x889B9B, 0x98D6BD, 0xB2E1E3, 0x98F3FE,
    0x70A9E2, 0x1D5478, 0x071650, 0xFFBBBB, 0xFF6048, 0xFF5A27, 0xE2A188, 0xB59474, 0xF5DB8B,
    0xFFCC00, 0xFFBDE3, 0xC3007E, 0xA80043, 0x540571, 0xFF0927, 0xC6EECB, 0x608541, 0x609418,
    0x06480D, 0x5BD2B5, 0x4CB58F, 0x04917B, 0x595B61, 0xFFFFDC, 0xE6651E, 0xE6965A, 0xF09C96,
    0xA76C3D, 0xB45A30, 0x6E3937, 0x5C2625, 0x6231BD, 0x14329C, 0x165FA7, 0xC4E39D, 0xFD33A3,
    0xEE71AF, 0x843154, 0xA39166, 0x0C8918, 0xF7F297, 0xCC9900, 0xC79732, 0xFF9D00, 0xFFBA5E,
    0xFCF121, 0xFF4720, 0x00B552, 0x0257B5, 0xD0BAB0, 0xE3BE81};

constexpr int kEscape = -128, kEnd = 0x10;

void AddThread(JOV_FileEmbroideryPattern& pattern, size_t number) {
  // Number 0 wraps round to the largest size_t and so fails the test, giving black like numbers
  // past the table.
  pattern.AddRgbColor(number - 1 < std::size(kThreads) ? kThreads[number - 1] : 0);
}

}  // namespace

bool ReadJef(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  constexpr size_t kCountsAt = 24, kThreadsAt = 116;
  RecordReader reader(bytes);
  const uint32_t stitchesAt = reader.Word();
  reader.Seek(kCountsAt);
  const size_t threads = reader.Count(4);
  // Widened to 64 bits, so that doubling it below can't overflow.
  const int64_t pairs = reader.SignedWord();
  reader.Seek(kThreadsAt);
  // The table has 78 threads, so the remainder is 0 to 78: 79 becomes 0, black, and 80 becomes 1.
  for (size_t i = 0; i < threads; ++i)
    AddThread(pattern, reader.Word() % (std::size(kThreads) + 1));
  reader.Seek(stitchesAt);
  if (stitchesAt < kThreadsAt || pairs < -99) return false;

  // Some files have no end code; then the count tells whether they are whole.
  const bool isWhole = int64_t(reader.GetRemaining()) >= 2 * pairs;
  while (reader.GetRemaining() >= 2) {
    int dx = reader.SignedByte(), dy = reader.SignedByte();
    if (dx == kEscape && dy == kEnd) return true;
    // These codes are followed by the real step. Odd ones also change the thread, and the step
    // then belongs to the new block as a move. With other second bytes the pair is itself a
    // stitch.
    const bool moves = dx == kEscape && (dy & 1 || dy == 2 || dy == 4 || dy == 6);
    if (moves) {
      if (dy & 1) pattern.BeginBlock();
      dx = reader.SignedByte();
      dy = reader.SignedByte();
    }
    pattern.AddStitch(dx, dy, !moves);
  }
  return reader.IsGood() && isWhole;
}

bool ReadSew(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  constexpr size_t kStitchesAt = 7544, kMostThreads = 255;
  RecordReader reader(bytes);
  const size_t threads = reader.Short();
  if (threads > kMostThreads) return false;  // there is no other sign of a foreign file
  for (size_t i = 0; i < threads; ++i) AddThread(pattern, reader.Short());
  reader.Seek(kStitchesAt);

  while (reader.GetRemaining() >= 2) {
    int dx = reader.SignedByte(), dy = reader.SignedByte();
    // Code 0 stands for an ordinary pair. An escape with a code not handled below also stays a
    // step, with dx at -128.
    const int code = dx == kEscape ? dy : 0;
    if (code == kEnd) return true;
    const bool changes = code == 1, jumps = code == 2 || code == 4;
    if (changes) pattern.BeginBlock();
    if (changes || jumps) {
      dx = reader.SignedByte();
      dy = reader.SignedByte();
    }
    // The longest step is a part of a jump.
    const bool isLongest = std::abs(dx) == 127 || std::abs(dy) == 127;
    // Steps of 127, 127 and 46 in x are thus two moves and a stitch.
    pattern.AddStitch(dx, dy, !changes && !jumps && !isLongest);
  }
  return reader.IsGood() && reader.IsAtEnd();
}
