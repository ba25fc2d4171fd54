#pragma once

#include <optional>
#include <string_view>

#include "foundation/rect.h"
#include "geometry/matrix.h"

// The small languages of SVG's attributes.

inline constexpr std::string_view kSvgNamespace = "http://www.w3.org/2000/svg";
inline constexpr std::string_view kSvgBlanks = " \t\n\r\f";

std::string_view TrimSvgText(std::string_view text);
/// Passes over white space and commas.
void SkipSvgSeparators(std::string_view& text);
/// Takes a number from the front of a list. False where none comes next.
bool TakeSvgNumber(std::string_view& text, double& value);

struct SvgLength {
  enum Unit { kPx, kPt, kPc, kIn, kCm, kMm, kEm, kEx, kPercent };
  double value = 0;
  Unit unit = kPx;
};
/// Takes a length from the front of a list; a unit that nobody knows is px.
std::optional<SvgLength> TakeSvgLength(std::string_view& text);
inline std::optional<SvgLength> ParseSvgLength(std::string_view text) {
  return TakeSvgLength(text);
}

/// A number or percentage as a part of 1; nothing for any other text.
std::optional<double> ParseSvgShare(std::string_view text);

/// What lengths are measured by.
struct SvgMeasure {
  enum Axis { kAcross, kDown, kOther };
  double resolution = 72;  // user units to the inch
  JOV_Point<double> viewport;
  double fontSize = 12;

  double ToUnits(SvgLength length, Axis axis = kOther) const;
  /// An attribute's text, or the fallback where it holds no length.
  double ToUnits(std::string_view text, Axis axis, SvgLength fallback = {}) const {
    return ToUnits(ParseSvgLength(text).value_or(fallback), axis);
  }
};

/// As attributes and as styles write it. Nothing for a list with a mistake in it.
std::optional<Matrix3x3> ParseSvgTransform(std::string_view text, const SvgMeasure& measure = {});
/// A "transform-origin" within the viewport.
JOV_Point<double> ParseSvgOrigin(std::string_view text, const SvgMeasure& measure);

/// Nothing unless it is four numbers and has an area.
std::optional<JOV_Rect<double>> ParseSvgViewBox(std::string_view text);
/// Lays a view box into a viewport as "preserveAspectRatio" says.
Matrix3x3 FitSvgViewBox(const JOV_Rect<double>& viewBox, const JOV_Rect<double>& viewport,
                        std::string_view aspect);
