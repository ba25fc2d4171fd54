#pragma once

#include <optional>
#include <string_view>

#include "foundation/color.h"

/// What the style of an SVG drawing says about a colour.
struct JOV_ColorText {
  JOV_Color color;
  bool isCurrentColor = false;  // the one that the element inherits
};

/// Reads "#f80", "#ff8800", "rgb(255, 50%, 0)", a colour's name or "currentColor". Unknown names
/// are black. Nothing when a component of rgb is no number.
std::optional<JOV_ColorText> ParseColorText(std::string_view text);
