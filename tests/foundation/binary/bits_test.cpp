/*
 * Checks that JOV_BitReader reads back what JOV_BitStream writes, with ReaderOf handing the bytes
 * over in memory. Bit fields fill a byte from its top bit down, while whole values start at the
 * next byte boundary with their low byte first. Asked for more than is left, the reader gives
 * zeros or a shortened text.
 */
#include <random>

#include <gtest/gtest.h>

#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "support/test_home.h"

namespace {

JOV_BitReader ReaderOf(std::string bytes) {
  JOV_BitReader reader;
  reader.OpenMemory(std::move(bytes));
  return reader;
}

}  // namespace

TEST(BitStream, PlacesBitsAndValues) {
  JOV_BitStream stream;
  stream.WriteBits(5, 3);
  // 101 and 00011 join to 10100011, which is 0xA3.
  stream.WriteBits(3, 5);
  EXPECT_EQ(stream.GetData(), "\xA3");
  stream.WriteBits(5, 3);
  EXPECT_EQ(stream.GetBitCount(), 11u);
  // The 11 bits end inside the second byte, so its last five bits stay zero and this value starts
  // at the third.
  stream.WriteUInt16(0x1234);
  stream.WriteFloat(1);
  stream.WriteBits(0xDEADBEEF, 32);
  EXPECT_EQ(stream.GetData(), std::string("\xA3\xA0\x34\x12\x00\x00\x80\x3F\xDE\xAD\xBE\xEF", 12));
}

TEST(BitStream, CutsTextsAfterAWholeCharacter) {
  JOV_BitStream stream;
  // 254 letters and one two-byte "é" make 256, more than a length byte can hold, so the text is
  // cut to 254 rather than inside the character.
  stream.WriteString8(JOV_String(std::string(254, 'x') + "éé"));
  EXPECT_EQ(stream.GetSize(), 255u);
  stream.WriteString16(JOV_String(std::string(70'000, 'x')));
  stream.WriteString16(JOV_String("é\xff"));
  JOV_BitReader reader = ReaderOf(stream.GetData());
  EXPECT_EQ(reader.ReadString8(), std::string(254, 'x'));
  EXPECT_EQ(reader.ReadString16().size(), 65'535u);
  EXPECT_EQ(reader.ReadString16(), "é\uFFFD");
  EXPECT_EQ(reader.GetRemaining(), 0u);
}

TEST(BitStream, AppendsOtherStreamsBitByBit) {
  std::mt19937 random(1);
  for (int run = 0; run < 300; ++run) {
    JOV_BitStream parts[2], whole;
    for (JOV_BitStream& part : parts) {
      for (unsigned i = random() % 8; i > 0; --i) {
        const int count = static_cast<int>(random() % 33);
        const uint32_t value = static_cast<uint32_t>(random());
        part.WriteBits(value, count);
        whole.WriteBits(value, count);
      }
    }
    // parts[0] may end inside a byte, so the bits of parts[1] have to be shifted to match whole,
    // which took the same writes in one go.
    parts[0].AppendStream(parts[1]);
    EXPECT_EQ(parts[0].GetData(), whole.GetData());
    EXPECT_EQ(parts[0].GetBitCount(), whole.GetBitCount());
  }
}

TEST(BitReader, ReadsBackWhatWasWritten) {
  JOV_BitStream stream;
  stream.WriteBits(0b101, 3);
  stream.WriteUInt32(0xFEDCBA98);
  stream.WriteDouble(-0.1);
  stream.WriteBits(0x1FF, 9);
  stream.WriteBytes("raw");
  JOV_BitReader reader = ReaderOf(stream.GetData());
  EXPECT_EQ(reader.ReadSignedBits(3), -3);
  EXPECT_EQ(reader.PeekByte(), 0x98);
  EXPECT_EQ(reader.ReadInt32(), static_cast<int32_t>(0xFEDCBA98));
  EXPECT_EQ(reader.ReadDouble(), -0.1);
  // Eight of the nine ones are skipped. The last, read as a signed number of one bit, is -1, and
  // ReadBytes then passes over the unused rest of that byte.
  EXPECT_TRUE(reader.SkipBits(8));
  EXPECT_EQ(reader.ReadSignedBits(1), -1);
  EXPECT_EQ(reader.ReadBytes(10), "raw");
}

TEST(BitReader, GivesZeroPastTheEndAndStays) {
  // The literal is split because "\x05AB" would be read as a single hexadecimal escape. Three
  // bytes hold 24 bits, so a request for 25 fails without moving the position.
  JOV_BitReader reader = ReaderOf(
      "\x05"
      "AB");
  EXPECT_EQ(reader.ReadUInt32(), 0u);
  EXPECT_EQ(reader.ReadBits(25), 0u);
  EXPECT_FALSE(reader.SkipBits(25));
  EXPECT_FALSE(reader.Seek(4));
  EXPECT_FALSE(reader.Skip(static_cast<size_t>(-1)));
  EXPECT_EQ(reader.GetPosition(), 0u);
  // The length byte announces 5, but two bytes are left.
  EXPECT_EQ(reader.ReadString8(), "AB");
  EXPECT_EQ(reader.ReadByte(), 0);
  EXPECT_EQ(reader.ReadBytes(static_cast<size_t>(-1)), "");
  EXPECT_EQ(ReaderOf({}).ReadBits(1), 0u);
}

TEST(BitReader, LoadsAFileAsFarAsItIsRead) {
  std::string bytes;
  for (int i = 0; i < 25'000; ++i) bytes += static_cast<char>(i * 31 >> 3);
  const JOV_Path file(MakeTestFolder() + "/a.bin");
  ASSERT_TRUE(file.WriteFile(bytes, true));
  JOV_BitReader reader;
  ASSERT_TRUE(reader.OpenFile(file));
  EXPECT_EQ(reader.GetDataSize(), bytes.size());
  EXPECT_TRUE(reader.Seek(20'000));
  EXPECT_EQ(reader.ReadByte(), static_cast<uint8_t>(bytes[20'000]));
  EXPECT_FALSE(reader.Seek(30'000));
  EXPECT_TRUE(reader.Seek(0));
  for (const char byte : bytes) ASSERT_EQ(reader.ReadByte(), static_cast<uint8_t>(byte));
  EXPECT_EQ(reader.ReadByte(), 0);

  ASSERT_TRUE(reader.OpenFile(file));
  reader.Seek(24'999);
  // Appended bytes come after the file's own, so the read gives the file's last byte and then "!".
  reader.AppendData("!");
  EXPECT_EQ(reader.ReadBytes(5), bytes.substr(24'999) + "!");

  // A file that is cut off while it is read.
  ASSERT_TRUE(reader.OpenFile(file));
  ASSERT_EQ(truncate(file.GetPathText().c_str(), 100), 0);
  // Seek still accepts 24,000 though the file now ends at 100. The read then gives 0 and leaves
  // nothing remaining.
  EXPECT_TRUE(reader.Seek(24'000));
  EXPECT_EQ(reader.ReadUInt32(), 0u);
  EXPECT_EQ(reader.GetRemaining(), 0u);

  EXPECT_FALSE(reader.OpenFile(MakeTestFolder()));
  EXPECT_FALSE(reader.OpenFile("/missing"));
  // A failed open does not keep the size of the file opened before.
  EXPECT_EQ(reader.GetDataSize(), 0u);
}
