#pragma once

#include <string_view>

class ObjectBuilder;
struct SvgElement;
struct SvgMeasure;

/// Draws the "d" of a path, up to a letter that is no command. Mistakes are noted as gaps.
void DrawSvgPathData(std::string_view data, ObjectBuilder& builder);

/// Draws the outline of a path or basic shape into the builder.
using SvgOutline = void (*)(const SvgElement& element, const SvgMeasure& measure,
                            ObjectBuilder& builder);
/// Null for an element of another kind.
SvgOutline FindSvgOutline(std::string_view name);
