#include "foundation/number_text.h"

#include <charconv>
#include <cmath>

std::string NumberToText(double value) {
  if (!std::isfinite(value) || value == 0) return "0";
  char text[32];
  const auto [end, error] = std::to_chars(text, text + sizeof text, value);
  return std::string(text, end);
}

std::string NumberToText(long value) { return std::to_string(value); }

bool TextToNumber(std::string_view text, double& value, size_t* length) {
  const char* begin = text.data();
  const char* end = begin + text.size();
  while (begin != end && (*begin == ' ' || (*begin >= '\t' && *begin <= '\r'))) ++begin;
  if (begin != end && *begin == '+' && begin + 1 != end && begin[1] != '-') ++begin;
  double number = 0;
  const auto [rest, error] = std::from_chars(begin, end, number);
  if (error != std::errc() || !std::isfinite(number)) return false;
  value = number;
  if (length) *length = static_cast<size_t>(rest - text.data());
  return true;
}

double TextToDouble(const char* text) {
  double value = 0;
  if (text) TextToNumber(text, value);
  return value;
}

float TextToFloat(const char* text) { return static_cast<float>(TextToDouble(text)); }
