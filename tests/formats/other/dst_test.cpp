/*
 * Writes small embroidery files to disk and reads them back with ReadDst(), which takes a path
 * here. Write() puts a header of 512 bytes before the records of three bytes each. The tests look
 * at the decoded stitches, at the lines that a pattern sends to its Sink, and at input that is
 * damaged, cut short or far too large.
 */
#include <fstream>
#include <sstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "formats/other/embroidery/dst_reader.h"
#include "support/fuzzer.h"
#include "support/test_home.h"

namespace {

JOV_Path Write(std::string header, const std::string& records) {
  header.resize(512, ' ');
  const JOV_Path file(MakeTestFolder() + "/a.dst");
  EXPECT_TRUE(file.WriteFile(header + records, true));
  return file;
}

struct Lines : JOV_FileEmbroideryPattern::Sink {
  void BeginObject(uint32_t packedColor) override {
    text << std::hex << packedColor << std::dec << "[";
  }
  // The pattern hands over inches; times 254 they are tenths of a millimetre, the unit of the
  // records.
  void MoveTo(double x, double y) override { text << " M" << x * 254 << "," << y * 254; }
  void LineTo(double x, double y) override { text << " L" << x * 254 << "," << y * 254; }
  void EndObject() override { text << " ]"; }
  std::ostringstream text;
};

std::string LinesOf(const std::string& header, const std::string& records) {
  const auto pattern = ReadDst(Write(header, records));
  Lines lines;
  if (pattern) pattern->EmitShapes(lines);
  return lines.text.str();
}

TEST(DstFuzz, DamagedFilesAreHarmless) {
  std::string valid = "LA:name\rTC:#FF0000,Red,1\r";
  valid.resize(512, ' ');
  for (int i = 0; i < 100; ++i) valid += "\x15\x81\x03";
  const JOV_Path file(MakeTestFolder() + "/a.dst");
  Fuzzer fuzzer;
  for (int run = 0; run < 500; ++run) {
    std::ofstream(file.GetPathText(), std::ios::binary) << fuzzer.Next(valid);
    ASSERT_TRUE(ReadDst(file));
  }
}

}  // namespace

TEST(Dst, DecodesDisplacements) {
  const struct {
    int record;  // three bytes
    int64_t x, y;
    bool drawn;
  } cases[] = {{0x010003, 1, 0, true},   {0x000083, 0, 0, false}, {0x808020, 0, 85, true},
               {0x0C0C08, -81, 0, true}, {0xFFFF3C, 0, 0, true},  {0x050507, 121, 0, true},
               {0x505013, 0, -121, true}};
  // The weights are 1 and 9 in the first byte, 3 and 27 in the second and 81 in the third, each
  // with one bit for plus and one for minus. So 0x050507 gives 1 + 9 + 3 + 27 + 81 = 121, while in
  // 0xFFFF3C everything cancels out.
  for (const auto& c : cases) {
    std::string record;
    for (const int shift : {16, 8, 0}) record += static_cast<char>(c.record >> shift);
    const auto pattern = ReadDst(Write("", record));
    ASSERT_TRUE(pattern);
    ASSERT_EQ(pattern->GetBlocks().size(), 1u);
    const auto& stitch = pattern->GetBlocks()[0].stitches.at(0);
    EXPECT_EQ(stitch.to, JOV_Point<int64_t>(c.x, c.y));
    EXPECT_EQ(stitch.drawn, c.drawn);
  }
}

TEST(Dst, GivesEachColourItsLines) {
  // The lengths are given because the zero bytes would otherwise end the text early.
  const std::string right("\x01\0\x03", 3), up("\x80\0\x03", 3), jump("\x04\0\x83", 3),
      change("\0\0\xC3", 3), end("\0\0\xF3", 3);
  // Two changes in a row leave no empty object between them, and the stitch after the end mark
  // isn't read.
  EXPECT_EQ(LinesOf("LA:name\rTC:0000FF\rtc:#010203,Navy,7\rXX:",
                    jump + right + up + change + up + change + change + up + right + end + right),
            "ff[ M0,0 M9,0 L10,0 L10,1 ]30201[ M10,1 M10,1 L10,2 ]0[ M10,2 M10,2 L10,3 L11,3 ]");
  EXPECT_EQ(LinesOf("", right), "");
}

TEST(Dst, ReadsDamagedFilesAsFarAsTheyGo) {
  EXPECT_FALSE(ReadDst(JOV_Path(MakeTestFolder())));
  const JOV_Path file(MakeTestFolder() + "/a.dst");
  ASSERT_TRUE(file.WriteFile("TC:", true));
  ASSERT_TRUE(ReadDst(file));
  EXPECT_TRUE(ReadDst(file)->GetBlocks().empty());
  // Three of the five bytes make a record, and the two left over are ignored.
  EXPECT_EQ(ReadDst(Write("", "12345"))->GetBlocks()[0].stitches.size(), 1u);
  ASSERT_EQ(truncate(file.GetPathText().c_str(), 2'000'000'000), 0);  // nothing but zeros
  EXPECT_FALSE(ReadDst(file));
}
