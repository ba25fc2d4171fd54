#include "formats/other/embroidery/hus_expand.h"
#include "formats/other/embroidery/stitch_readers.h"
#include "foundation/binary/record_reader.h"

namespace {

constexpr uint32_t kThreads[] = {0x000000, 0x0000FF, 0x00FF00, 0xFF0000, 0xFF00FF, 0xFFFF00,
                                 0x7F7F7F, 0x339AFF, 0x33CC66, 0xFF7F00, 0xFFA0B4, 0x994B00,
                                 0xFFFFFF, 0x00007F, 0x007F00, 0x7F0000, 0xFF7F7F, 0x7F007F,
                                 0xFF7FFF, 0xC8C800, 0xFFFF99, 0x3C3C3C, 0xC0C0C0, 0xE83F00,
                                 0xFFA541, 0xFF667A, 0xFFCCCC, 0x732800, 0xAF5A0A};

constexpr size_t kColorCountAt = 8, kColorsAt = 42;

/// Commands, steps in x and steps in y are packed apart, one byte of each for a stitch.
bool ReadStreams(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  enum Command : uint8_t { kJump = 0x81, kColorChange = 0x84, kEnd = 0x90 };
  RecordReader reader(bytes);
  reader.Seek(4);
  const size_t count = reader.Word();
  reader.Seek(20);
  const size_t starts[] = {reader.Word(), reader.Word(), reader.Word(), bytes.size()};
  if (count > pattern.kMostStitches || starts[0] < kColorsAt || !std::ranges::is_sorted(starts))
    return false;
  std::string streams[3];
  for (int i = 0; i < 3; ++i) {
    streams[i] = HusExpand(bytes.substr(starts[i], starts[i + 1] - starts[i]), count);
    if (streams[i].size() < count) return false;
  }
  for (size_t i = 0; i < count; ++i) {
    const uint8_t command = streams[0][i];
    if (command == kColorChange) pattern.BeginBlock();
    pattern.AddStitch(int8_t(streams[1][i]), int8_t(streams[2][i]),
                      command != kJump && command != kColorChange && command != kEnd);
  }
  return true;
}

}  // namespace

bool ReadHus(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  RecordReader reader(bytes);
  reader.Seek(kColorCountAt);
  const size_t colors = reader.Count(2);
  reader.Seek(kColorsAt);
  for (size_t i = 0; i < colors; ++i) {
    const size_t index = reader.Short();
    pattern.AddRgbColor(index < std::size(kThreads) ? kThreads[index] : 0);
  }
  return reader.IsGood() && ReadStreams(bytes, pattern);
}

// The file's own colours are scrambled with a key that we don't have. So that its threads can be
// told apart all the same, each gets the next one of the table.
bool ReadVip(std::string_view bytes, JOV_FileEmbroideryPattern& pattern) {
  RecordReader reader(bytes);
  reader.Seek(kColorCountAt);
  const size_t colors = reader.Count(4);
  for (size_t i = 0; i < colors; ++i) pattern.AddRgbColor(kThreads[i % std::size(kThreads)]);
  return reader.IsGood() && ReadStreams(bytes, pattern);
}
