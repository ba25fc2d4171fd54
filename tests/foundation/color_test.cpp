/*
 * Checks how JOV_Color converts between packed, RGB, CMYK and HSV values, and what it does with
 * values out of range.
 */
#include "foundation/color.h"

#include <gtest/gtest.h>

TEST(Color, PacksAndRounds) {
  // Blue sits above green and red in the packed number, and GetPacked fills the top byte with FF.
  const JOV_Color color(0x00FF8000u);
  EXPECT_EQ(color.fRed, 0);
  EXPECT_EQ(color.fBlue, 1);
  EXPECT_EQ(color.GetPacked(), 0xFFFF8000u);
  // 0.998 * 255 is 254.49 and rounds to FE, 0.999 rounds up to FF, and -3 is held at 0.
  EXPECT_EQ(JOV_Color(0.998, 0.999, -3.0).GetPacked(), 0xFF00FFFEu);
  EXPECT_EQ(FormatColorHex(0x00030201), "#010203");
  EXPECT_EQ(AdjustPackedBrightness(0x000010FF, 100), 0xFF7F8FFFu);
}

TEST(Color, KeepsInksAndRgbInStep) {
  JOV_Color color;
  color.SetColorMode(JOV_Color::kCmyk);
  color.SetCMYK(0, 0, 0, 1);
  // Black ink alone gives a dark grey; full black takes all four inks.
  EXPECT_DOUBLE_EQ(color.fRed, 0.1373);
  color.SetCMYK(1, 1, 1, 1);
  EXPECT_EQ(color.GetPacked(), 0xFF000000u);
  color.SetRGB(1.5, -0.2, 0.5);
  EXPECT_EQ(color.fRed, 1);
  // Green is held at 0, which means full magenta.
  EXPECT_EQ(color.fMagenta, 1);
}

TEST(Color, ConvertsHueThereAndBack) {
  for (const double hue : {0.0, 60.0, 125.0, 240.0, 359.0}) {
    JOV_Color color;
    color.SetHSV(hue, 0.5, 0.75);
    double h = 0, s = 0, v = 0;
    ASSERT_TRUE(color.GetHSV(h, s, v));
    EXPECT_NEAR(h, hue, 1e-9);
    EXPECT_NEAR(s, 0.5, 1e-9);
    EXPECT_NEAR(v, 0.75, 1e-9);
  }
  JOV_Color color;
  // A hue of 400 is refused and leaves the colour unchanged.
  color.SetHSV(400, 0.5, 0.5);
  EXPECT_EQ(color, JOV_Color());
}

TEST(Color, EqualsOnlyTheSameColour) {
  // Pure red and pure green share saturation and value, so the hue alone tells them apart.
  JOV_Color a(1.0, 0.0, 0.0), b(0.0, 1.0, 0.0);
  a.SetColorMode(JOV_Color::kHsv);
  b.SetColorMode(JOV_Color::kHsv);
  EXPECT_FALSE(a == b);
  b = a;
  EXPECT_EQ(a, b);
}
