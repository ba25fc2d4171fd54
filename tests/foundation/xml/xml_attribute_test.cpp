/*
 * Checks that equality ignores the owner, which a clone lacks, and that an attribute without a
 * value cannot be cloned.
 */
#include "foundation/xml/xml_attribute.h"

#include <gtest/gtest.h>

TEST(XmlAttribute, ACloneIsEqualButHasNoOwnerAndAbsentIsNotEmpty) {
  const int element = 0;
  const XmlAttribute held{"id", "", &element}, incomplete{"id", {}};
  EXPECT_EQ(held.Clone(), held);
  EXPECT_EQ(held.Clone()->owner, nullptr);
  EXPECT_NE(held, incomplete);
  EXPECT_FALSE(incomplete.Clone());
}
