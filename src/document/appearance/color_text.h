#pragma once

#include <optional>
#include <string_view>

#include "foundation/color.h"

/// What the style of an SVG drawing says about a colour.
struct JOV_ColorText {
  JOV_Color color;
  bool isCurrentColor = false;  // the one that the element inherits
};

/// Reads "#f80", "#ff8800", "rgb(255, 50%, 0)", "hsl(30, 100%, 50%)", each with alpha or without, a
/// colour's name or "currentColor". Unknown names are black. Nothing when a component is no number.
std::optional<JOV_ColorText> ParseColorText(std::string_view text);
