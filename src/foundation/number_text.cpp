/*
 * Conversions rest on to_chars and from_chars, which ignore the locale, and the code around them
 * settles blanks, signs and values that are not finite.
 */
#include "foundation/number_text.h"

#include <charconv>
#include <cmath>
#include <iterator>

namespace {

template <class T>
void Append(std::string& text, T value) {
  // The "0" stays for zero, minus zero, infinities and NaN. Otherwise the type of the value
  // decides the length: 0.1f becomes "0.1", not the longer digits of the same value as a double.
  char digits[32] = "0";
  char* end = digits + 1;
  if (std::isfinite(value) && value != 0) end = std::to_chars(digits, std::end(digits), value).ptr;
  text.append(digits, end);
}

}  // namespace

void AppendNumber(std::string& text, double value) { Append(text, value); }
void AppendNumber(std::string& text, float value) { Append(text, value); }

std::string NumberToText(double value) {
  std::string text;
  Append(text, value);
  return text;
}

std::string NumberToText(long value) { return std::to_string(value); }

bool TextToDoubleC(std::string_view text, double& value, size_t* length) {
  const char* begin = text.data();
  const char* end = begin + text.size();
  while (begin != end && (*begin == ' ' || (*begin >= '\t' && *begin <= '\r'))) ++begin;
  // from_chars takes no plus sign. One before a minus is left in place, so "+-5" is refused.
  if (begin != end && *begin == '+' && begin + 1 != end && begin[1] != '-') ++begin;
  double number = 0;
  const auto [rest, error] = std::from_chars(begin, end, number);
  if (error != std::errc() || !std::isfinite(number)) return false;
  value = number;
  // Counts from the start of the text, blanks and sign included: " +2.5mm" gives 5.
  if (length) *length = static_cast<size_t>(rest - text.data());
  return true;
}

double TextToDouble(const char* text) {
  double value = 0;
  if (text) TextToDoubleC(text, value);
  return value;
}

float TextToFloat(const char* text) { return static_cast<float>(TextToDouble(text)); }
