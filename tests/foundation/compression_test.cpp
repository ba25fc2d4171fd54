/*
 * Checks that compressed data comes back whole, and that UncompressBuffer refuses both foreign
 * bytes and output beyond its limit.
 */
#include "foundation/binary/compression.h"

#include <gtest/gtest.h>

TEST(Compression, GivesTheBytesBackWithinItsLimit) {
  for (const std::string& data : {std::string(), std::string("abc"), std::string(500, 'x')})
    EXPECT_EQ(UncompressBuffer(CompressBuffer(data).value()), data);
  EXPECT_FALSE(UncompressBuffer(CompressBuffer(std::string(100'000, 'x')).value()));
  EXPECT_FALSE(UncompressBuffer("no zlib data"));
}
