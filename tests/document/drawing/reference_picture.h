#pragma once

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "support/source_folder.h"

/// Compares what was drawn with the picture of that name among the test data. To write the pictures
/// anew, run the test with MARLUNE_WRITE_PICTURES=1; look at them before they are kept.
inline void ExpectLooksLike(JOV_GfxContext2d& context, const std::string& name) {
  const JOV_Path path(InSourceTree(std::string("tests/document/data/") + name + ".png").c_str());
  JOV_Image drawn;
  ASSERT_TRUE(context.CopyToImage(drawn));
  if (std::getenv("MARLUNE_WRITE_PICTURES")) {
    ASSERT_TRUE(JOV_ImagePng::WritePngFile(drawn, path));
    return;
  }
  JOV_ImagePng expected;
  ASSERT_TRUE(expected.LoadFile(path, drawn.GetBitsPerPixel())) << name;
  ASSERT_EQ(expected.GetWidth(), drawn.GetWidth());
  ASSERT_EQ(expected.GetHeight(), drawn.GetHeight());
  // Versions of the drawing library round differently along edges, but hardly anywhere.
  constexpr int kRounding = 12;
  size_t different = 0;
  for (size_t i = 0; i < drawn.GetSize(); ++i)
    different += std::abs(drawn.GetData()[i] - expected.GetData()[i]) > kRounding;
  EXPECT_LE(different, drawn.GetSize() / 2000) << name;
}
