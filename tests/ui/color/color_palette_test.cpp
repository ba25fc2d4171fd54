/*
 * Reads palettes and custom colours from files that the tests write first, damaged and odd ones
 * among them. Palettes are loaded into local lists, but GetCustomColors() gives a reference to one
 * shared set, which saving reads and loading overwrites. A test that looks at those colours
 * therefore fills or loads them first, or depends on how they start out.
 */
#include "ui/color/color_palette.h"

#include <gmock/gmock.h>

#include "support/full_disk.h"
#include "support/source_folder.h"
#include "support/test_home.h"
#include "ui/color/custom_colors.h"

using testing::ElementsAre;

namespace {

void Write(const std::string& path, std::string_view text) {
  // A failed ASSERT leaves this helper but not the test that called it.
  ASSERT_TRUE(JOV_Path(path).WriteFile(text, true));
}

}  // namespace

TEST(ColorPalettes, AreReadFromTheFilesOfAFolder) {
  const std::string folder = MakeTestFolder() + "/";
  // The ending is matched without regard to case, so this file counts.
  Write(folder + "a.PAL", R"(<x><palette name="Standard"><c m="rgb" n="A"/></palette></x>)");
  Write(folder + "b.pal", R"(<x><palette name="Standard"><c n="B"/><d/></palette>
                                <palette><c m="rgb" n="C"/></palette><c/></x>)");
  Write(folder + "c.pal", "<x/>");
  Write(folder + "damaged.pal", "<x><palette");
  Write(folder + "standard.pal", R"(<x><palette name="standard"/></x>)");
  Write(folder + "old.pal.bak", R"(<x><palette name="Old"/></x>)");

  JOV_ColorPickerPaletteList list;
  EXPECT_EQ(list.GetDefaultPalette(), nullptr);
  list.LoadFolder(folder);
  // The four are a.PAL, b.pal, c.pal and standard.pal, in this order. The damaged file is skipped,
  // and so is the one whose ending is .bak.
  ASSERT_EQ(list.GetCount(), 4);
  EXPECT_EQ(list.GetPalette(0)->colors.size(), 1u);
  // The elements B and C are joined into one palette, while the d element and the c outside a
  // palette are left out.
  EXPECT_EQ(list.GetPalette(1)->colors.size(), 2u) << "of both elements";
  EXPECT_EQ(list.GetPalette(2)->name, "");
  // Of two palettes named "Standard" the later is taken. The one spelled "standard" is later still
  // but does not match, as case counts here.
  EXPECT_EQ(list.GetDefaultPalette(), list.GetPalette(1));
  EXPECT_EQ(list.GetPalette(-1), nullptr);
  EXPECT_EQ(list.GetPalette(4), nullptr);
}

TEST(ColorPalettes, HoldColorsOfEveryModel) {
  const std::string file = MakeTestFolder() + "/colors.pal";
  // Numbers follow the C prefixes, 0x80 being 128 and 010 being 8, and 300 is cut to 255, which
  // makes #8008ff. A gray of 51 is 0x33, and the unknown model "Gray" gives black.
  Write(file, R"(<x><palette>
      <c m="rgb" r="0x80" g="010" b="300"/> <c m="gray" g="51"/> <c m="Gray" g="51"/>
      <c m="cmyk" c="0" mg="100" y="250" k="-5"/> </palette></x>)");
  JOV_ColorPickerPalette palette;
  ASSERT_TRUE(palette.Load(file));
  std::vector<std::string> colors;
  for (const auto& [name, color] : palette.colors)
    colors.push_back(FormatColorHex(color.GetPacked()));
  JOV_Color red;
  // Inks are percentages in a palette file. 250 is cut to 100 and -5 to 0, which leaves full
  // magenta and yellow.
  red.SetCMYK(0, 1, 1, 0);
  EXPECT_THAT(colors,
              ElementsAre("#8008ff", "#333333", "#000000", FormatColorHex(red.GetPacked())));
  EXPECT_EQ(palette.colors[3].color.nColorMode, JOV_Color::kCmyk);
}

TEST(ColorPalettes, ThatAreShippedHaveNamedColors) {
  JOV_ColorPickerPaletteList list;
  list.LoadFolder(InSourceTree("resources/palettes").c_str());
  ASSERT_GT(list.GetCount(), 1);
  EXPECT_EQ(list.GetDefaultPalette(), list.GetPalette(0)) << "the first that the picker shows";
  for (long i = 0; i < list.GetCount(); ++i) {
    const auto& palette = *list.GetPalette(i);
    EXPECT_FALSE(palette.name.IsEmpty());
    EXPECT_FALSE(palette.colors.empty()) << palette.name.GetString();
    for (const auto& color : palette.colors)
      EXPECT_FALSE(color.name.IsEmpty()) << palette.name.GetString();
  }
}

TEST(CustomColors, ComeBackFromTheirFile) {
  const JOV_Path file = MakeTestFolder() + "/ColorPicker.dat";
  auto& colors = GetCustomColors();
  // There is no file yet, and the failed load must leave the colours white.
  EXPECT_FALSE(LoadCustomColors(file));
  EXPECT_EQ(colors[15], JOV_Color(JOV_Color::kWhite));

  colors[0] = JOV_Color(0.25, 0.5, 1.0);
  colors[1].SetColorMode(JOV_Color::kCmyk);
  colors[1].SetCMYK(0.1, 0.2, 0.3, 0.4);
  colors[2].SetColorMode(JOV_Color::kHsv);
  colors[2].SetHSV(200, 0.5, 0.75);
  colors[3] = JOV_Color(0.2, 0.2, 0.2);
  colors[3].SetColorMode(JOV_Color::kGrey);
  // A copy, since colors refers to the shared set that is overwritten below.
  const auto kept = colors;
  ASSERT_TRUE(SaveCustomColors(file));
  // Here inks are written as fractions from 0 to 1, unlike the percentages of palette files.
  EXPECT_THAT(file.ReadFile().value(),
              testing::HasSubstr(R"(<custom><c m="rgb" r="0.25" g="0.5" b="1"/>)"
                                 R"(<c m="cmyk" c="0.1" mg="0.2" y="0.3" k="0.4"/><c m="hsv" h=)"));
  // Without this a load that did nothing would pass.
  colors.fill(JOV_Color::kRed);
  ASSERT_TRUE(LoadCustomColors(file));
  for (size_t i = 0; i < colors.size(); ++i) {
    EXPECT_EQ(colors[i].GetPacked(), kept[i].GetPacked()) << i;
    // The models are saved but do not come back: each colour returns as RGB with the same packed
    // value.
    EXPECT_EQ(colors[i].nColorMode, JOV_Color::kRgb) << i;
  }
}

TEST(CustomColors, TakeWhatTheyCanOfADamagedFile) {
  const JOV_Path file = MakeTestFolder() + "/ColorPicker.dat";
  std::string text =
      R"(<xml><custom><c m="hsv" h="999" s="1" v="1"/><d/><c m=""/><c m="rgb" r="9"/>)";
  for (int i = 0; i < 20; ++i) text += R"(<c m="rgb"/>)";
  Write(file.GetPathText(), text + "</custom></xml>");
  ASSERT_TRUE(LoadCustomColors(file));
  std::vector<uint32_t> colors;
  // The mask leaves the three colour bytes, red being the lowest.
  for (size_t i = 0; i < 5; ++i) colors.push_back(GetCustomColors()[i].GetPacked() & 0xFFFFFF);
  EXPECT_THAT(colors, ElementsAre(0u, 0xFFFFFFu, 0xFFFFFFu, 0x0000FFu, 0u));
}

TEST(CustomColors, KeepTheOldFileWhenTheDiskIsFull) {
  const JOV_Path file = MakeTestFolder() + "/ColorPicker.dat";
  ASSERT_TRUE(SaveCustomColors(file));
  const auto before = file.ReadFile();
  {
    // The inner block ends the shortage before the file is read again.
    const FullDisk full(100);
    EXPECT_FALSE(SaveCustomColors(file));
  }
  // A save that fails halfway must not have touched the file that was there.
  EXPECT_EQ(file.ReadFile(), before);
  EXPECT_FALSE(SaveCustomColors(JOV_Path("/no/such/folder/ColorPicker.dat")));
}
