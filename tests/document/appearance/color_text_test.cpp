/*
 * Checks ParseColorText against tables of texts, grouped by outcome: a packed color, no result, or
 * an expected opacity. Packed values hold red in the lowest byte, so the expected numbers read
 * blue, green, red from the left.
 */
#include "document/appearance/color_text.h"

#include <gtest/gtest.h>

namespace {

TEST(ColorText, ReadsEveryWayToWriteAColor) {
  struct Case {
    const char* text;
    uint32_t bgr;
  };
  // Channels out of range are clamped: rgb(300, -5, 20) becomes 255, 0, 20, packed as 0x1400FF.
  // Malformed hex such as #12 still gives a result, which is black.
  for (const Case& c : {Case{"#fa0", 0x00AAFF},
                        {"#FFF", 0xFFFFFF},
                        {"#1234", 0x332211},
                        {"#123456", 0x563412},
                        {"#12", 0},
                        {"#xyz", 0},
                        {"RED", 0x0000FF},
                        {"  Red ", 0x0000FF},
                        {"aliceblue", 0xFFF8F0},
                        {"yellowgreen", 0x32CD9A},
                        {"rgb(100%, 50%, 0%)", 0x0080FF},
                        {"rgb(300, -5, 20)", 0x1400FF},
                        {"RGB(1, 2, 3)", 0x030201},
                        {"hsl(300, 50%, 75%)", 0xDF9FDF},
                        {"hsl(-240deg 100% 50%)", 0x00FF00},
                        {"rgb ((1,, 2 ,3", 0x030201}}) {
    const auto color = ParseColorText(c.text);
    ASSERT_TRUE(color) << c.text;
    EXPECT_EQ(color->GetPacked() & 0xFFFFFF, c.bgr) << c.text;
  }
  for (const char* text :
       {"rgb(1, 2)", "rgb", "rgb(a, b, c)", "", "none", "color(display-p3 1 1 1)"})
    EXPECT_FALSE(ParseColorText(text)) << text;
  // A single hex digit 3 stands for 0x33, and 51 / 255 = 0.2, so the short and long forms agree.
  for (const char* text :
       {"#0003", "#00000033", "rgb(1, 2, 3, .2)", "rgba(1 2 3 / 20%)", "HSLA(1, 2%, 3%, 0.2)"})
    EXPECT_NEAR(ParseColorText(text)->fAlpha, 0.2, 1e-9) << text;
  EXPECT_EQ(ParseColorText("transparent")->fAlpha, 0);
}

}  // namespace
