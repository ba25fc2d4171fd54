/*
 * Checks how PNG pictures are read and written, with input files built directly through libpng and
 * not by the program's own writer. MakeFile assembles one-row files in memory, and the small
 * setters add palette, gamma or transparency chunks to them. The tests compare raw pixel bytes,
 * alpha and resolution after a load, then feed cut or altered files to an image that has to keep
 * its old picture. Pictures finally go through the program's own writers, in memory and on disk.
 */
#include "imaging/png_image.h"

#include <functional>

#include <gtest/gtest.h>
#include <png.h>

#include "support/test_home.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes All(const JOV_Image& image) { return {image.GetData(), image.GetData() + image.GetSize()}; }

/// A file as other programs write them: of one row, with what `addChunks` sets.
std::string MakeFile(int width, int bitDepth, int colorType, Bytes row,
                     const std::function<void(png_structp, png_infop)>& addChunks = {}) {
  std::string file;
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  const auto append = [](png_structp writer, png_bytep bytes, size_t size) {
    static_cast<std::string*>(png_get_io_ptr(writer))->append((const char*)bytes, size);
  };
  png_set_write_fn(png, &file, append, nullptr);
  png_set_IHDR(png, info, png_uint_32(width), 1, bitDepth, colorType, PNG_INTERLACE_NONE, 0, 0);
  // The chunks have to be set before png_write_info, which writes them out ahead of the row.
  if (addChunks) addChunks(png, info);
  png_write_info(png, info);
  png_write_row(png, row.data());
  png_write_end(png, info);
  png_destroy_write_struct(&png, &info);
  return file;
}

void SetPalette(png_structp png, png_infop info) {
  const png_color colors[] = {{200, 100, 50}, {1, 2, 3}};
  png_set_PLTE(png, info, colors, 2);
}

void SetLinear(png_structp png, png_infop info) { png_set_gAMA(png, info, 1); }

void SetTransparentPalette(png_structp png, png_infop info) {
  SetPalette(png, info);
  // One alpha for two colours: palette entries beyond the list count as opaque, so the second
  // pixel is expected with 255.
  const png_byte alphas[] = {128};
  png_set_tRNS(png, info, alphas, 1, nullptr);
}

TEST(ImagePng, ReadsEveryKindAsRedGreenBlue) {
  // Colours with alpha are expected premultiplied: 200, 100, 50 at alpha 128 become 200 * 128 /
  // 255 = 100, then 50 and 25. The bits of 0x40 start with 0 and 1, hence one black and one white
  // pixel.
  const struct {
    const char* name;
    std::string file;
    Bytes pixels;
  } cases[] = {
      {"rgba", MakeFile(1, 8, PNG_COLOR_TYPE_RGBA, {200, 100, 50, 128}), {100, 50, 25, 128}},
      {"deep grey", MakeFile(1, 16, PNG_COLOR_TYPE_GRAY, {77, 200}), {77, 77, 77}},
      {"one bit", MakeFile(2, 1, PNG_COLOR_TYPE_GRAY, {0x40}), {0, 0, 0, 255, 255, 255}},
      {"grey and alpha", MakeFile(1, 8, PNG_COLOR_TYPE_GA, {9, 255}), {9, 9, 9, 255}},
      {"palette", MakeFile(1, 8, PNG_COLOR_TYPE_PALETTE, {1}, SetPalette), {1, 2, 3}},
      {"linear light", MakeFile(1, 8, PNG_COLOR_TYPE_GRAY, {55}, SetLinear), {127, 127, 127}},
      {"transparent palette",
       MakeFile(2, 8, PNG_COLOR_TYPE_PALETTE, {0, 1}, SetTransparentPalette),
       {100, 50, 25, 128, 1, 2, 3, 255}}};
  for (const auto& [name, file, pixels] : cases) {
    JOV_ImagePng image;
    ASSERT_TRUE(image.LoadMemory(file)) << name;
    EXPECT_EQ(All(image), pixels) << name;
    EXPECT_EQ(image.GetFlag(), image.GetBitsPerPixel() == 32) << name;
  }
  JOV_ImagePng image;
  ASSERT_TRUE(image.LoadMemory(cases[4].file, 32));
  EXPECT_EQ(All(image), (Bytes{1, 2, 3, 255}));
  EXPECT_EQ(image.GetAlphaAt(0, 0), 0);
  ASSERT_TRUE(image.LoadMemory(cases[0].file));
  EXPECT_EQ(image.GetAlphaAt(0, 0), 128);
  EXPECT_EQ(image.GetAlphaAt(1, 0), 0);
}

TEST(ImagePng, TakesTheResolutionInMetresOnly) {
  // Pixels per metre turn into dots per inch by 0.0254: 11811 * 0.0254 = 299.9994, rounded to 300.
  // A zero or a density without a unit falls back to 72.
  const struct {
    png_uint_32 x;
    int unit;
    long dotsPerInch;
  } cases[] = {{11811, PNG_RESOLUTION_METER, 300},
               {0, PNG_RESOLUTION_METER, 72},
               {1, PNG_RESOLUTION_UNKNOWN, 72}};
  for (const auto& [x, unit, dotsPerInch] : cases) {
    const std::string file =
        MakeFile(1, 8, PNG_COLOR_TYPE_GRAY, {0},
                 [=](png_structp png, png_infop info) { png_set_pHYs(png, info, x, x, unit); });
    JOV_ImagePng image;
    ASSERT_TRUE(image.LoadMemory(file));
    EXPECT_EQ(image.GetResolutionX(), dotsPerInch);
  }
}

TEST(ImagePng, LeavesThePictureWhenTheFileIsDamaged) {
  JOV_ImagePng image;
  image.Create(1, 1, 24);
  image.Fill(0x030201);
  const std::string file = MakeFile(2, 8, PNG_COLOR_TYPE_RGBA, {1, 2, 3, 4, 5, 6, 7, 8});
  for (size_t size = 0; size < file.size(); ++size)
    EXPECT_FALSE(image.LoadMemory(file.substr(0, size))) << size;
  std::string huge = file;
  // After the 8-byte signature, 4 bytes of length and 4 of type, the width starts at 16 and the
  // height at 20, high byte first, so both grow past two thousand million.
  huge[16] = huge[20] = 0x7F;  // width and height
  EXPECT_FALSE(image.LoadMemory(huge));
  EXPECT_FALSE(image.LoadMemory("GIF89a, not what it says"));
  EXPECT_FALSE(image.LoadFile(JOV_Path("/nowhere/a.png")));
  EXPECT_EQ(All(image), (Bytes{1, 2, 3}));
}

TEST(ImagePng, WritesWhatItReads) {
  JOV_ImagePng image;
  ASSERT_TRUE(image.LoadMemory(MakeFile(1, 8, PNG_COLOR_TYPE_RGBA, {200, 100, 50, 128})));
  image.SetResolution(300, 72);
  // PNG keeps colours undivided by alpha, so each round converts them there and back; repeating it
  // would expose a rounding loss that adds up.
  for (int round = 0; round < 3; ++round)
    ASSERT_TRUE(image.LoadMemory(JOV_ImagePng::WritePngMemory(image)));
  EXPECT_NEAR(image.GetData()[0], 100, 1) << "translucent pixels don't darken";
  EXPECT_EQ(image.GetResolutionX(), 300);
  EXPECT_EQ(image.GetResolutionY(), 72);

  JOV_Path path;
  ASSERT_TRUE(path.SetTempFilePath("picture.png", false));
  JOV_Image grey;
  const uint8_t levels[] = {0, 1, 1};
  ASSERT_TRUE(grey.Create(3, 1, 8, levels));
  grey.SetResolution(300, 300);
  ASSERT_TRUE(JOV_ImagePng::WritePngFile(grey, path));
  ASSERT_TRUE(image.LoadFile(path));
  EXPECT_EQ(All(image), (Bytes{0, 0, 0, 1, 1, 1, 1, 1, 1}));
  EXPECT_EQ(image.GetResolutionX(), 72);
  grey.SetPalette({{9, 8, 7}, {1, 2, 3}});
  ASSERT_TRUE(JOV_ImagePng::WritePngFile(grey, path));
  ASSERT_TRUE(image.LoadFile(path));
  EXPECT_EQ(All(image), (Bytes{9, 8, 7, 1, 2, 3, 1, 2, 3}));

  EXPECT_EQ(JOV_ImagePng::WritePngMemory(JOV_Image()), "");
  EXPECT_FALSE(image.SaveFile(JOV_Path("/nowhere/a.png")));
}

}  // namespace

TEST(ImagePng, DumpsItsColoursWithoutAlpha) {
  JOV_ImagePng image;
  // Two pixels of four bytes. The bytes after c and z are alpha and get dropped; xyz stays as it
  // is, without a division by its alpha of 0x80.
  image.Create(1, 2, 32, reinterpret_cast<const uint8_t*>("abc\xFFxyz\x80"));
  const JOV_Path file(MakeTestFolder() + "/dump.rgb");
  ASSERT_TRUE(image.WriteRawRgb(file));
  EXPECT_EQ(file.ReadFile(), "abcxyz");
}
