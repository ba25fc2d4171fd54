/*
 * Reads and shows lengths with units, converting between them by way of inches. Two units are
 * kept: the one that callers count in and the one of the number last shown, which differ after
 * SetUnit without conversion until something is shown again. Typed text goes through Parse,
 * FindUnit and Convert; a number the user has not touched skips the text and keeps its full
 * precision.
 */
#include "ui/controls/measure_edit_box.h"

#include "foundation/number_text.h"

namespace {

struct UnitInfo {
  std::string_view suffix;
  double perInch;  // 0 for the one that is no length
};
// By JOV_ControlEditBoxMeasure::Unit.
constexpr UnitInfo kUnits[] = {{"", 0},    {"in", 1}, {"mm", 25.4},  {"cm", 2.54},
                               {"pt", 72}, {"%", 0},  {"m", 0.0254}, {"ft", 1 / 12.0}};

// A unit out of range gets the first entry, with no suffix.
const UnitInfo& Info(int unit) {
  return kUnits[unit >= 1 && unit < int(std::size(kUnits)) ? unit : 0];
}

// The unit at the start of what follows a number; `none` where there isn't any.
int FindUnit(JOV_String rest, int none) {
  rest.Trim();
  rest.MakeLower();
  if (rest.Std().starts_with('"')) return JOV_ControlEditBoxMeasure::kInches;
  if (rest.Std().starts_with('\'')) return JOV_ControlEditBoxMeasure::kFeet;
  // The longer ones first: "mm" is not metres.
  for (const size_t length : {2, 1})
    for (int unit = 1; unit < int(std::size(kUnits)); ++unit)
      if (kUnits[unit].suffix.size() == length && rest.Std().starts_with(kUnits[unit].suffix))
        return unit;
  return none;
}

}  // namespace

// Into the current unit; on failure `converted` keeps its value. A percentage is taken of the
// number last shown: with 10 mm shown, "50%" gives 5. Nothing converts into per cent.
bool JOV_ControlEditBoxMeasure::Convert(double value, int unit, double& converted) const {
  double result = value;
  if (unit != m_nUnit) {
    if (m_nUnit == kPercent) return false;
    const double inches = unit == kPercent ? value / 100 * GetLastNumber() / Info(m_nUnit).perInch
                                           : value / Info(unit).perInch;
    result = inches * Info(m_nUnit).perInch;
  }
  // Also catches a unit without a length, where the division by 0 gives no finite number.
  if (!std::isfinite(result)) return false;
  converted = result;
  return true;
}

bool JOV_ControlEditBoxMeasure::Parse(std::string_view text, double& value) const {
  std::string number(text);
  // "12,5" becomes 12.5. In "1,234.5" the comma stays and ends the number at 1, so that the digits
  // behind it reject the text below.
  if (number.find('.') == std::string::npos)
    std::replace(number.begin(), number.end(), ',', '.');  // a decimal comma
  double typed = 0;
  size_t length = 0;
  if (!TextToDoubleC(number, typed, &length)) return false;
  const std::string_view rest = std::string_view(number).substr(length);
  // "1 1/2 in", "1½ in" and "1,234.5" are not 1 of whatever is shown.
  if (rest.find_first_of("0123456789") != std::string_view::npos) return false;
  for (const char* fraction : {"½", "¼", "¾", "⅓", "⅔", "⅛", "⅜", "⅝", "⅞"})
    if (rest.find(fraction) != std::string_view::npos) return false;
  return Convert(typed, FindUnit(rest, m_nUnit), value);
}

void JOV_ControlEditBoxMeasure::ShowValue(double value, int decimals, int width) {
  const std::string_view suffix = Info(m_nUnit).suffix;
  ShowNumber(value, decimals, width, suffix.empty() ? "" : " " + std::string(suffix));
  // Remembered with the number, since SetUnit can change the current unit while the old text
  // stays. "10.00 mm" then still reads as 10 mm, or about 0.394 once inches are set.
  m_nShownUnit = m_nUnit;
  m_nShownDecimals = decimals;
}

void JOV_ControlEditBoxMeasure::Redisplay() {
  double value = GetLastNumber();
  if (Convert(value, m_nShownUnit, value)) ShowValue(value, m_nShownDecimals, m_nWidth);
}

void JOV_ControlEditBoxMeasure::SetUnit(int unit, bool convert) {
  if (unit == m_nUnit) return;
  double value = 0;
  // Read before the unit changes, because GetDoubleChecked answers in the current one.
  const bool has_value = convert && GetDoubleChecked(value);
  const int old = std::exchange(m_nUnit, unit);
  if (!has_value) return;
  Convert(value, old, value);
  ShowValue(value, m_nDecimals, m_nWidth);
}

void JOV_ControlEditBoxMeasure::SetText(const JOV_String& text) {
  double value = 0;
  // Leaves the 0 where the text can't be read.
  Parse(text, value);
  ShowValue(value, m_nDecimals, m_nWidth);
}

// Doesn't touch the decimals and width kept for later texts, unlike SetDouble.
void JOV_ControlEditBoxMeasure::SetInt(long value) { ShowValue(double(value), 0, 0); }

void JOV_ControlEditBoxMeasure::SetDouble(double value, int decimals, int width) {
  m_nDecimals = decimals;
  m_nWidth = width;
  ShowValue(value, decimals, width);
}

bool JOV_ControlEditBoxMeasure::GetDoubleChecked(double& value) const {
  double shown = 0;
  return GetShownNumber(shown) ? Convert(shown, m_nShownUnit, value) : Parse(GetText(), value);
}
