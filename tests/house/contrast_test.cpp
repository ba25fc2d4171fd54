/*
 * Measures the contrast between text colours and the grounds they stand on, in light and in dark
 * mode. The mode is state of the platform layer, so it is set before the colours are fetched and
 * goes back to light at the end.
 */
#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

#include "platform/system.h"
#include "ui/theme.h"

namespace {

// How bright a packed colour looks, as the web's guidelines for accessibility count it.
double Luminance(uint32_t color) {
  const auto part = [color](int shift) {
    const double value = double(color >> shift & 255) / 255;
    return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
  };
  // Red lies in the lowest byte: 0x0000FF gives 0.2126.
  return 0.2126 * part(0) + 0.7152 * part(8) + 0.0722 * part(16);
}

double Contrast(uint32_t a, uint32_t b) {
  const auto [darker, lighter] = std::minmax({Luminance(a), Luminance(b)});
  // Black on white gives 1.05 / 0.05 = 21, in either order of the arguments.
  return (lighter + 0.05) / (darker + 0.05);
}

TEST(Palettes, HaveTextThatCanBeReadOnEveryGround) {
  constexpr double kLeast = 4.5;
  for (const bool dark : {false, true}) {
    SCOPED_TRACE(dark ? "dark" : "light");
    platform::SetDarkMode(dark);
    const ThemeColors theme = GetThemeColors();
    const uint32_t selected = platform::GetSystemColor(platform::SystemColor::kSelectedText);
    for (const uint32_t ground : {theme.window, theme.field}) {
      EXPECT_GE(Contrast(theme.text, ground), kLeast);
      EXPECT_GE(Contrast(theme.hint, ground), kLeast);
    }
    EXPECT_GE(Contrast(selected, theme.accent), kLeast);
  }
  platform::SetDarkMode(false);
}

}  // namespace
