#pragma once

#include <string>

/// The font of a control's or a drawing's text, by name.
struct JOV_FontDescription {
  std::string sFaceName;  // empty for the desktop's own
  double dSize = 12;      // in points: one is a logical pixel
  bool bBold = false;
  bool bItalic = false;

  friend bool operator==(const JOV_FontDescription&, const JOV_FontDescription&) = default;
};
