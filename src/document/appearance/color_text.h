#pragma once

#include <optional>
#include <string_view>

#include "foundation/color.h"

/// Reads a colour in the style of an SVG drawing: "#f80", "#ff8800", "rgb(255, 50%, 0)", "hsl(30,
/// 100%, 50%)", each with alpha or without, or a name. Nothing
/// for an unknown name, and when a component is no number.
std::optional<JOV_Color> ParseColorText(std::string_view text);
