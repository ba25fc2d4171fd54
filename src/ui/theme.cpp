#include "ui/theme.h"

#include <QApplication>
#include <QFontInfo>
#include <algorithm>

#include "foundation/color.h"
#include "platform/system.h"

ThemeColors GetThemeColors() {
  using platform::GetSystemColor;
  using enum platform::SystemColor;
  const uint32_t window = GetSystemColor(kWindowBackground);
  const bool dark = platform::IsDarkMode();
  return {.window = window,
          .text = GetSystemColor(kText),
          .hint = GetSystemColor(kHint),
          .field = GetSystemColor(kTextBackground),
          .accent = GetSystemColor(kSelectedTextBackground),
          .divider = AdjustPackedBrightness(window, dark ? 22 : -28),
          .desk = AdjustPackedBrightness(window, dark ? 30 : -14)};
}

double GetLetterSize(double usual, double most) {
  return std::clamp(double(QFontInfo(QApplication::font()).pixelSize()), usual, most);
}
