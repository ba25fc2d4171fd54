/*
 * Pins Base64Encode and Base64Decode to fixed texts and a round trip, and the CRC-32 and SHA-256
 * helpers to known results.
 */
#include "foundation/binary/base64.h"

#include <gtest/gtest.h>

#include "foundation/binary/checksum.h"

TEST(Base64, CodesBothWays) {
  const struct {
    const char* bytes;
    const char* text;
  } cases[] = {
      {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"\xff\xfe~?", "//5+Pw=="}};
  for (const auto& c : cases) {
    EXPECT_EQ(Base64Encode(c.bytes), c.text);
    EXPECT_EQ(Base64Decode(c.text), c.bytes);
  }
  std::string all;
  // 7 shares no factor with 256, so the steps pass through each byte value, zero included. 1000
  // bytes are 333 groups of three plus one, so padding is needed too.
  for (int i = 0; i < 1000; ++i) all += static_cast<char>(i * 7);
  EXPECT_EQ(Base64Decode(Base64Encode(all)), all);
}

TEST(Base64, ReadsBrokenLinesAndMissingPadding) {
  // Decoding skips characters outside the alphabet and ends at "=", so "YQ==YWJj" gives just "a".
  // A lone "Y" holds 6 bits, too few for a byte.
  const struct {
    const char* text;
    const char* bytes;
  } cases[] = {{"YW\r\nJj", "abc"}, {"YWI", "ab"},         {"YWJj\n", "abc"}, {"YQ==YWJj", "a"},
               {"YW Jj", "abc"},    {"====", ""},          {"Y", ""},         {"YWJjY", "abc"},
               {"\xc3\xa9YQ", "a"}, {"YWJjY W I", "abcab"}};
  for (const auto& c : cases) EXPECT_EQ(Base64Decode(c.text), c.bytes) << c.text;
}

TEST(Checksum, MatchesPublishedValues) {
  EXPECT_EQ(Crc32Text("123456789"), 0xCBF43926u);
  EXPECT_EQ(Crc32Text({}), 0u);
  EXPECT_EQ(Sha256Hex("abc"), "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD");
  EXPECT_EQ(Sha256Digest({}).size(), 32u);
}
