#pragma once

#include <cstdint>
#include <span>

#include "foundation/string.h"

/// One notch of a simplified slider.
struct SimpleLevel {
  int64_t step;  // what choosing it sets
  int64_t upTo;  // the highest step that is shown as it
};

/// The steps in which a machine takes its speed or its force, and what they mean to the user.
struct ValueScale {
  int64_t min = 1;
  int64_t max = 10;
  const char* unit = "";                         // follows the value in its text
  int64_t (*toValue)(int64_t step) = nullptr;    // never falls; without it the step is the value
  JOV_String (*toText)(int64_t step) = nullptr;  // where the text is not value and unit
  bool roundsUp = false;                         // a value between two steps takes the higher one
  std::span<const SimpleLevel> levels;           // of machines with a simple mode
  std::span<const SimpleLevel> drawLevels;       // where pens have others

  bool Contains(int64_t step) const { return step >= min && step <= max; }
  int64_t ToValue(int64_t step) const { return toValue ? toValue(step) : step; }
  /// Always a step of the scale.
  int64_t FromValue(int64_t value) const;
  JOV_String Format(int64_t step) const;
};
