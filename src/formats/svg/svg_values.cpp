/*
 * Reads the values of SVG attributes: numbers, lengths, shares, transform lists, origins and view
 * boxes. The Take functions shorten the view they are given from the front, so a list is read by
 * calling them until one fails, while the Parse functions answer for a text as a whole. Lengths
 * become user units in SvgMeasure::ToUnits, which needs the resolution, viewport and font size
 * that apply at that place. Matrices compose from left to right: in A * B, A works on a point
 * first.
 */
#include "formats/svg/svg_values.h"

#include <array>
#include <numbers>

#include "foundation/limits.h"
#include "foundation/number_text.h"

namespace {

bool IsBlank(char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r' || c == '\f'; }

// Operands that were not given are zero in `v`, which makes translate(5) move by 0 downwards and
// rotate(90) turn about the origin. A known name with a wrong count matches no line and ends at
// the test for "rotate", which refuses it.
std::optional<Matrix3x3> MakeTransform(std::string_view name, const std::array<double, 6>& v,
                                       size_t count) {
  const double angle = v[0] * std::numbers::pi / 180;
  const bool oneOrTwo = count == 1 || count == 2;
  if (name == "matrix" && count == 6) return Matrix3x3::Affine(v[0], v[1], v[2], v[3], v[4], v[5]);
  if (name == "translate" && oneOrTwo) return Matrix3x3::Translation(v[0], v[1]);
  // With one operand count - 1 is 0, so scale(2) takes v[0] for both directions.
  if (name == "scale" && oneOrTwo) return Matrix3x3::Scale(v[0], v[count - 1]);
  if (name == "translateX" && count == 1) return Matrix3x3::Translation(v[0], 0);
  if (name == "translateY" && count == 1) return Matrix3x3::Translation(0, v[0]);
  if (name == "scaleX" && count == 1) return Matrix3x3::Scale(v[0], 1);
  if (name == "scaleY" && count == 1) return Matrix3x3::Scale(1, v[0]);
  if (name == "skewX" && count == 1) return Matrix3x3::Affine(1, 0, std::tan(angle), 1, 0, 0);
  if (name == "skewY" && count == 1) return Matrix3x3::Affine(1, std::tan(angle), 0, 1, 0, 0);
  if (name != "rotate" || (count != 1 && count != 3)) return std::nullopt;
  const double c = std::cos(angle), s = std::sin(angle);
  return Matrix3x3::Affine(c, s, -s, c, 0, 0).About({v[1], v[2]});
}

/// A number, a length in user units or an angle in degrees.
bool TakeOperand(std::string_view& text, const SvgMeasure& measure, SvgMeasure::Axis axis,
                 double& value) {
  constexpr std::pair<std::string_view, double> kAngles[] = {
      {"deg", 1}, {"grad", 0.9}, {"rad", 180 / std::numbers::pi}, {"turn", 360}};
  const std::optional<SvgLength> length = TakeSvgLength(text);
  if (!length) return false;
  // An angle unit is none of the length units, so "0.5turn" arrives here as 0.5 px with "turn"
  // still in the text. The loop then takes the unit and makes it 0.5 * 360 = 180 degrees.
  value = measure.ToUnits(*length, axis);
  for (const auto& [unit, degrees] : kAngles) {
    if (!text.starts_with(unit)) continue;
    text.remove_prefix(unit.size());
    value *= degrees;
  }
  return true;
}

}  // namespace

std::string_view TrimSvgText(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

void SkipSvgSeparators(std::string_view& text) {
  while (!text.empty() && (IsBlank(text.front()) || text.front() == ',')) text.remove_prefix(1);
}

// Leading separators are gone from `text` even where no number follows.
bool TakeSvgNumber(std::string_view& text, double& value) {
  limits::Check(0);
  SkipSvgSeparators(text);
  size_t length = 0;
  if (!TextToDoubleC(text, value, &length)) return false;
  text.remove_prefix(length);
  return true;
}

std::optional<SvgLength> TakeSvgLength(std::string_view& text) {
  // In the order of SvgLength::Unit, since the index is cast to it: "2in" matches at 3, which is
  // kIn. Where none matches, what follows the number stays in the text for the caller.
  constexpr std::string_view kUnits[] = {"px", "pt", "pc", "in", "cm", "mm", "em", "ex", "%"};
  SvgLength length;
  if (!TakeSvgNumber(text, length.value)) return std::nullopt;
  for (size_t unit = 0; unit < std::size(kUnits) && !text.empty(); ++unit) {
    if (!text.starts_with(kUnits[unit])) continue;
    length.unit = SvgLength::Unit(unit);
    text.remove_prefix(kUnits[unit].size());
    break;
  }
  return length;
}

std::optional<double> ParseSvgShare(std::string_view text) {
  double share = 0;
  if (!TakeSvgNumber(text, share)) return std::nullopt;
  text = TrimSvgText(text);
  // The text was trimmed after the number, so "50 %" gives 0.5 as "50%" does. A plain "1.5" is
  // clamped to 1, and "0.5x" gives nothing.
  if (text == "%") share /= 100;
  return text.empty() || text == "%" ? std::optional(std::clamp(share, 0.0, 1.0)) : std::nullopt;
}

double SvgMeasure::ToUnits(SvgLength length, Axis axis) const {
  // Percentages must leave here, because the table of factors below ends before kPercent.
  if (length.unit == SvgLength::kPercent) {
    // For lengths that belong to neither direction: in a viewport of 300 by 400 this is 500 /
    // 1.414 = 353.6, so 10% is 35.36.
    const double diagonal = std::hypot(viewport.x, viewport.y) / std::numbers::sqrt2;
    return length.value / 100 * std::array{viewport.x, viewport.y, diagonal}[axis];
  }
  const double inch = resolution;
  // In the order of SvgLength::Unit. At 96 units to the inch, 3pt is 3 * 96 / 72 = 4.
  const double factors[] = {1,           inch / 72,   inch / 6, inch,
                            inch / 2.54, inch / 25.4, fontSize, fontSize / 2};
  return length.value * factors[length.unit];
}

std::optional<Matrix3x3> ParseSvgTransform(std::string_view text, const SvgMeasure& measure) {
  Matrix3x3 matrix;
  if (text == "none") return matrix;
  for (SkipSvgSeparators(text); !text.empty(); SkipSvgSeparators(text)) {
    const size_t open = text.find('(');
    if (open == text.npos) return {};
    const std::string_view name = TrimSvgText(text.substr(0, open));
    text.remove_prefix(open + 1);
    std::array<double, 6> values = {};
    size_t count = 0;
    // A percentage in a scale is a plain factor. Against a viewport of 1 by 1, scale(50%) gives
    // 0.5, where translate(50%) in a viewport 200 wide gives 100.
    const SvgMeasure used = name.starts_with("scale") ? SvgMeasure{.viewport = {1, 1}} : measure;
    // The first operand is measured across unless the name ends in Y, later ones down.
    const auto getAxis = [&] {
      return count > 0 || name.ends_with('Y') ? used.kDown : used.kAcross;
    };
    while (count < values.size() && TakeOperand(text, used, getAxis(), values[count])) ++count;
    SkipSvgSeparators(text);
    const std::optional<Matrix3x3> item = MakeTransform(name, values, count);
    // A seventh operand, or one that can't be read, leaves the text short of the bracket, and the
    // whole list is refused.
    if (!item || !text.starts_with(')')) return {};
    text.remove_prefix(1);
    // The last item of a list works first, so it goes to the left: "translate(10) scale(2)" takes
    // x = 3 to 3 * 2 + 10 = 16.
    matrix = *item * matrix;
  }
  return matrix;
}

JOV_Point<double> ParseSvgOrigin(std::string_view text, const SvgMeasure& measure) {
  if (text.empty()) return {};
  const size_t blank = std::min(text.find_first_of(kSvgBlanks), text.size());
  std::string_view x = text.substr(0, blank), y = TrimSvgText(text.substr(blank));
  // Keywords may come in either order. A lone "top" moves to y and leaves x empty, which counts as
  // 50%.
  if (x == "top" || x == "bottom" || y == "left" || y == "right") std::swap(x, y);
  const auto get = [&](std::string_view word, SvgMeasure::Axis axis) {
    const double percent = word == "left" || word == "top"       ? 0
                           : word == "right" || word == "bottom" ? 100
                                                                 : 50;
    // A keyword holds no length, so ToUnits takes the percentage instead: "right 10px" in a
    // viewport 200 wide is (200, 10).
    return measure.ToUnits(word, axis, {percent, SvgLength::kPercent});
  };
  return {get(x, SvgMeasure::kAcross), get(y, SvgMeasure::kDown)};
}

std::optional<JOV_Rect<double>> ParseSvgViewBox(std::string_view text) {
  double v[4];
  for (double& value : v)
    if (!TakeSvgNumber(text, value)) return std::nullopt;
  // The last two numbers are a size, while the rectangle wants its far corner: "10 20 100 50"
  // reaches to (110, 70).
  const JOV_Rect<double> box{v[0], v[1], v[0] + v[2], v[1] + v[3]};
  return box.IsEmpty() ? std::nullopt : std::optional(box);
}

// The view box must have an area, since its sides are divisors. Words are searched for anywhere in
// `aspect`, so an empty text gives the smaller scale, centred.
Matrix3x3 FitSvgViewBox(const JOV_Rect<double>& viewBox, const JOV_Rect<double>& viewport,
                        std::string_view aspect) {
  const auto says = [aspect](std::string_view word) { return aspect.find(word) != aspect.npos; };
  double sx = viewport.Width() / viewBox.Width(), sy = viewport.Height() / viewBox.Height();
  // A view box of 100 by 50 in a viewport of 200 by 200 has scales 2 and 4. The smaller leaves 100
  // units of height, of which half go above; "slice" takes 4 and lets 100 units stick out on
  // either side. With "none" both sides fit exactly and nothing is left to share out.
  if (!says("none")) sx = sy = says("slice") ? std::max(sx, sy) : std::min(sx, sy);
  const double across = says("xMin") ? 0 : says("xMax") ? 1 : 0.5;
  const double down = says("YMin") ? 0 : says("YMax") ? 1 : 0.5;
  return Matrix3x3::Affine(
      sx, 0, 0, sy,
      viewport.left - viewBox.left * sx + across * (viewport.Width() - viewBox.Width() * sx),
      viewport.top - viewBox.top * sy + down * (viewport.Height() - viewBox.Height() * sy));
}
