/*
 * Lays out one small design as the bytes of several formats and checks that the readers make the
 * same threads of it. Bits() and Packed() build the compressed streams that Viking() needs, Pec()
 * makes the block shared by two formats, and kDesigns holds the finished files. The tests read
 * these whole, damaged and cut off at many lengths, and compare outlines in tenths of a
 * millimetre. The last ones go deeper, to single records and to HusExpand() itself.
 */
#include "formats/other/embroidery/hus_expand.h"
#include "formats/other/embroidery/stitch_readers.h"
#include "formats/other/hand_laid.h"

namespace {

/// From a text of ones and zeros, the highest bit first.
std::string Bits(std::string_view digits) {
  std::string bytes;
  size_t count = 0;
  for (const char digit : digits) {
    if (digit == ' ') continue;
    if (count % 8 == 0) bytes += '\0';
    // The count moves on only here, so spaces take no place, and bits missing from the last byte
    // stay zero.
    bytes.back() |= char((digit - '0') << (7 - count++ % 8));
  }
  return bytes;
}

/// One block in which every byte is its own code: all 256 have the length 8.
std::string Packed(const Laid& bytes) {
  // The block announces 256 symbols however few follow, so the reader must stop at the number of
  // bytes it is asked for. A length is stored plus 2, thus 01010, which is ten, for 8.
  std::string digits = "0000000100000000 00000 01010 100000000 00000 00000";
  for (const char byte : bytes)
    for (int bit = 7; bit >= 0; --bit) digits += char('0' + (byte >> bit & 1));
  return Bits(digits);
}

Laid Viking(const Laid& colors) {
  const std::string streams[] = {
      Packed(Laid().Bytes({0x80, 0x80, 0x81, 0x80, 0x80, 0x84, 0x80, 0x80, 0x90})),
      Packed(Laid().Bytes({9, 0, 9, 9, 0, 0, -27, 9, 0})),
      Packed(Laid().Bytes({0, 9, 2, 0, 9, 0, -9, 0, 0}))};
  // The fields before the colours take 42 bytes. Each stream holds nine bytes behind the same
  // table, so all three are equally long and one size gives every offset.
  const int first = 42 + colors.size(), size = streams[0].size();
  return Laid()
      .Unused(4)
      .Words({9, 2})
      .Unused(8)
      .Words({first, first + size, first + 2 * size})
      .Unused(10)
      .Raw(colors)
      .Raw(streams[0] + streams[1] + streams[2]);
}

Laid Pec() {
  Laid pec = Laid().Raw("LA:").FillTo(48).Bytes({1, 5, 20}).FillTo(532);
  // Here y goes down, so 9 up is 0x77, or 119 - 128 = -9. Values with the top bit set have 12 bits
  // in two bytes: 0xAF, 0xFE is -2 with 0x20 as the mark of a jump, and 0x8F, 0xE5 is -27.
  pec.Bytes({9, 0, 0, 0x77, 0xA0, 9, 0xAF, 0xFE, 9, 0, 0, 0x77});
  return pec.Bytes({0xFE, 0xB0, 2, 0x90, 0, 0, 0x8F, 0xE5, 9, 9, 0, 0xFF, 0});
}

Laid Dst(std::string_view header, const Laid& records) {
  return Laid().Raw(header).Raw(std::string(512 - header.size(), ' ')).Raw(records);
}

// A red thread is stitched 9 right and 9 up and, after a jump of 9 right and 2 up, so again; from
// there a black one 27 left and 9 down, and 9 right.
struct Design {
  const char* extension;
  Laid bytes;
  uint32_t first = 0x0000FF, second = 0;
};
// In "dst" the jump's 2 up is written as 3 - 1, and in "sew" its 9 right as 127 - 118. Both have
// bytes after their end mark that must not become stitches. The first "xxx" gives the offset where
// its stitches end, 256 + 25 = 281.
const Design kDesigns[] = {
    {"pec", Laid().Raw("#PEC0001").Raw(Pec()), 0x1F17ED},
    {"pes", Laid().Raw("#PES0001").Words({40}).Unused(28).Raw(Pec()), 0x1F17ED},
    {"hus", Viking(Laid().Shorts({3, 0}))},
    {"vip", Viking(Laid().Unused(12)), 0, 0xFF0000},
    {"jef", Laid().Words({124}).Unused(20).Words({2, 10}).Unused(84).Words({10, 80}).Bytes(
                {9, 0, 0, 9, 0x80, 2, 9, 2, 9, 0, 0, 9, 0x80, 1, 0, 0, -27, -9, 9, 0})},
    {"sew", Laid()
                .Shorts({2, 10, 1})
                .FillTo(7544)
                .Bytes({9, 0, 0, 9, 127, 0, 0x80, 2, -118, 2, 9, 0, 0, 9})
                .Bytes({0x80, 1, 0, 0, -27, -9, 9, 0, 0x80, 0x10, 5, 5})},
    {"dst", Dst("LA:name\rST:      9\rTC:#FF0000,Red,1\rtc:000000\rXX:",
                Laid()
                    .Bytes({4, 0, 3, 0x20, 0, 3, 0x44, 0x80, 0x83, 4, 0, 3, 0x20, 0, 3})
                    .Bytes({0, 0, 0xC3, 0x10, 8, 3, 4, 0, 3, 0, 0, 0xF3, 4, 0, 3}))},
    {"exp", Laid().Bytes({9, 0, 0, 9, 0x80, 4, 9, 2, 9, 0, 0, 9, 0x80, 1, 0, 0, -27, -9, 9, 0}), 0},
    {"xxx", Laid()
                .FillTo(39)
                .Shorts({2})
                .FillTo(252)
                .Words({281})
                .Bytes({9, 0, 0, 9, 0x7F, 1, 8, 2, 0x7E, 1, 0, 0, 0, 9, 0, 0, 9})
                .Bytes({0x7F, 8, 0, 0, -27, -9, 9, 0})
                .Unused(6)
                .Bytes({0, 255, 0, 0, 0, 0, 0, 0})},
    {"xxx", Laid()
                .FillTo(39)
                .Shorts({2})
                .FillTo(256)
                .Bytes({9, 0, 0, 9, 0x7F, 3, 9, 2, 9, 0, 0, 9, 0x7F, 10, 0, 0, -27, -9, 9, 0})
                .Bytes({0x7F, 0x7F, 2, 20, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0})},
};

uint32_t GetStroke(const JOV_VektObject* shape) {
  return shape->GetAppearance().strokeColor.GetPacked() & 0xFFFFFF;
}

TEST(Embroidery, OneDesignIsTheSameInEveryFormat) {
  for (const Design& design : kDesigns) {
    SCOPED_TRACE(design.extension);
    const ImportResult result = ReadAs(design.extension, design.bytes);
    const auto threads = GetLeaves(result);
    // Two formats begin a new shape at a jump.
    const bool isParted =
        design.extension == std::string("exp") || design.extension == std::string("xxx");
    ASSERT_EQ(threads.size(), isParted ? 3 : 2);
    // A thread starts where its first stitch lands, at (9, 0) and not at the origin, and y is
    // turned over. After the jump it goes on from (27, -11) in the same way.
    const auto describe = [&](size_t index) { return Describe(threads[index], kMillimeter / 10); };
    EXPECT_EQ(isParted ? describe(0) + " | " + describe(1) : describe(0),
              "9,0 9,-9 | 27,-11 27,-20");
    EXPECT_EQ(describe(threads.size() - 1), "0,-11 9,-11");
    for (const JOV_VektObject* thread : threads)
      EXPECT_EQ(GetStroke(thread), thread == threads.back() ? design.second : design.first);
    EXPECT_FALSE(threads[0]->HasFill());
    EXPECT_NEAR(threads[0]->GetAppearance().strokeWidth, 0.8, 1e-9);
  }
}

std::string DescribeAll(const ImportResult& result) {
  std::string text;
  for (const JOV_VektObject* thread : GetLeaves(result))
    text += Describe(thread, kMillimeter / 10) + " | ";
  return text.substr(0, text.rfind(" | "));
}

TEST(Embroidery, ForeignFilesGiveNothing) {
  std::string letter;
  while (letter.size() < 1000) letter += "Dear customer, your design is on its way.\n";
  for (const Design& design : kDesigns) {
    EXPECT_FALSE(ReadAs(design.extension, letter).object) << design.extension;
    ExpectToSurviveDamage(design.extension, design.bytes);
  }
}

TEST(Embroidery, ACutOffFileGivesWhatWasStitchedBefore) {
  std::set<std::string> partial;
  for (const auto& [extension, bytes, first, second] : kDesigns) {
    const std::string whole = DescribeAll(ReadAs(extension, bytes));
    // The long header of "sew", whose stitches start at 7544, is passed in steps of 2 from 500 to
    // 7500.
    for (size_t size = 0; size < bytes.size(); size += size < 500 || size >= 7500 ? 1 : 2) {
      const ImportResult result = ReadAs(extension, bytes.substr(0, size));
      // A part that gives no shapes yields an empty text, with which every text starts, so it
      // passes too.
      ASSERT_TRUE(whole.starts_with(DescribeAll(result))) << extension << size;
      if (result.object && !result.IsWhole()) partial.insert(extension);
    }
  }
  EXPECT_THAT(partial, testing::ElementsAre("dst", "jef", "pec", "pes", "sew"));
  // The others can't tell when they end between two stitches.
  for (const int index : {0, 1, 2, 3, 4, 8})
    ExpectNoPartToPass(kDesigns[index].extension, kDesigns[index].bytes);
}

TEST(Embroidery, AnExpFileMayEndWithABareEscape) {
  const ImportResult result = ReadAs("exp", Laid().Bytes({9, 0, 0, 9, 0x80, 0x80}));
  EXPECT_TRUE(result.IsWhole());
  EXPECT_EQ(DescribeAll(result), "9,0 9,-9");
}

TEST(Embroidery, DstRecordsAreTernary) {
  const struct {
    int a, b, c;
    int64_t x, y;
    bool drawn;
  } cases[] = {{1, 0, 3, 1, 0, true},
               {0, 0, 0x83, 0, 0, false},
               {0x80, 0x80, 0x23, 0, 85, true},
               {0x0C, 0x0C, 0x0B, -81, 0, true},
               {0xFF, 0xFF, 0x3F, 0, 0, true},
               {5, 5, 7, 121, 0, true},
               {0x50, 0x50, 0x13, 0, -121, true}};
  for (const auto& c : cases) {
    JOV_FileEmbroideryPattern pattern;
    ASSERT_TRUE(ReadDst(Dst("", Laid().Bytes({c.a, c.b, c.c})), pattern));
    const auto& stitch = pattern.GetBlocks().at(0).stitches.at(0);
    EXPECT_EQ(stitch.to, JOV_Point<int64_t>(c.x, c.y));
    EXPECT_EQ(stitch.drawn, c.drawn);
  }
}

TEST(Embroidery, PackedStreamsRepeatWhatCameBefore) {
  // Lengths are coded as 0 (a run of unused ones) and 1 (the length 2); 'a', 'b', a repeat of three
  // and the end then have 00, 01, 10 and 11. The only position is two back.
  const std::string codes =
      "00101 000 000 001 01 001"
      "111111111 0 001001101 1 1 0 010001001 1 0 011101001 1"
      "00000 00001";
  // A run is stored less 20: 001001101 is 77, so 97 unused symbols come before 'a'. Then 137 + 20
  // = 157 lead from 99 to 256, a repeat of three, and 233 + 20 = 253 from 257 to 510, the end. The
  // five symbols behind the tables give a, b, aba, bab and the end.
  const std::string stream = Bits("0000000000000101" + codes + "00 01 10 10 11");
  EXPECT_EQ(HusExpand(stream, 100), "abababab");
  // The limit may fall inside a repeat, which is then cut short.
  EXPECT_EQ(HusExpand(stream, 3), "aba");
  // A block with one character takes no bits for it.
  EXPECT_EQ(HusExpand(Bits("0000000000000011 00000 00000 000000000 001111000 00000 00000"), 9),
            "xxx");
  // The first table has a single code of the length 1, which leaves the other half of the codes
  // without a meaning, and nothing may come out.
  EXPECT_EQ(HusExpand(Bits("0000000000000011 00001 001 0000000 00000000 00000000"), 9), "");
}

}  // namespace
