#pragma once

#include <cstdint>

#include "cutting/settings/profile.h"
#include "foundation/point.h"

class JOV_VektCutter;

/// How the offset of a machine's pointer or sensor from its blade is found and kept, with the marks
/// that are chosen now.
struct Calibration {
  using enum Measuring;

  Measuring measuring = kNotMeasured;
  /// The page of help for typing the offset; null where it isn't typed.
  const char* typingHelp = nullptr;
  int64_t limit = 4000;        // machine units, either way
  bool axesSwapped = false;    // the field for x holds the machine's y
  bool firstIsAcross = false;  // that field runs along the carriage, and not along the feed
  bool sentToMachine = false;  // which keeps it itself
  int settleMs = 0;            // after the head's way to the first mark
  bool keepsLineAlive = true;  // while the user aims at marks
  JOV_Point<int64_t> signs = {1, 1};

  static Calibration Of(const JOV_VektCutter& cutter);
  bool IsOffered() const { return measuring != kNotMeasured || typingHelp; }
  /// The offset to store for the head's way.
  JOV_Point<int64_t> ToOffset(JOV_Point<int64_t> way) const;
};

/// The head's way from where the blade is over a point to where the pointer is.
JOV_Point<int64_t> GetPointerWay(const JOV_VektCutter& cutter);
