#pragma once

#include <cstdint>

/// The packed colours with which controls that draw themselves match the windows around them, light
/// or dark. Ask anew for every drawing.
struct ThemeColors {
  uint32_t window;
  uint32_t text;
  uint32_t hint;     // text in place of what isn't there yet
  uint32_t field;    // behind text that can be edited, and behind lists
  uint32_t accent;   // what is selected
  uint32_t divider;  // thin lines between bars
  uint32_t desk;     // the quiet grey that mats and previews lie on
};
ThemeColors GetThemeColors();

/// How large the desktop writes, for lists and bars that draw themselves: never smaller than they
/// usually do, nor larger than their rows have room for.
double GetLetterSize(double usual, double most);
