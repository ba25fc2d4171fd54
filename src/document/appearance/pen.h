#pragma once

#include <cstdint>

#include "foundation/color.h"
#include "foundation/string.h"

/// A pen of the user's: what a cutter draws with in place of the blade. Objects keep copies.
struct JOV_VektPen {
  JOV_Color color = JOV_Color::kBlack;
  JOV_String name;
  JOV_String setName;  // the pen set it was added to
  int64_t id;          // one for each pen, kept by its copies
  int64_t setId = 0;

  JOV_VektPen();

  /// Same colour and names, whatever the case of their letters.
  friend bool operator==(const JOV_VektPen& a, const JOV_VektPen& b);
};
