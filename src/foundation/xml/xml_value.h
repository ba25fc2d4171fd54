#pragma once

#include <algorithm>
#include <concepts>
#include <limits>
#include <string>
#include <string_view>

class JOV_Color;
class JOV_String;

/// What the text of an XML attribute says, as the XML writers put it down. False, leaving the value
/// as it was, when it says nothing: an empty text is no number and no colour.
///
/// Text that is no number reads as 0, and numbers stop at their type's bounds. Whole ones may begin
/// with 0x (hexadecimal) or 0 (octal). Only the word "true" is true, in any case of its letters.
bool ReadXmlValue(std::string_view text, std::string& value);
bool ReadXmlValue(std::string_view text, JOV_String& value);
bool ReadXmlValue(std::string_view text, double& value);
bool ReadXmlValue(std::string_view text, float& value);
bool ReadXmlValue(std::string_view text, bool& value);
bool ReadXmlValue(std::string_view text, long& value);
bool ReadXmlValue(std::string_view text, unsigned long& value);
bool ReadXmlValue(std::string_view text, JOV_Color& value);

template <std::integral T>
requires(sizeof(T) < sizeof(long)) bool ReadXmlValue(std::string_view text, T& value) {
  long number = 0;
  if (!ReadXmlValue(text, number)) return false;
  using Limits = std::numeric_limits<T>;
  value = static_cast<T>(std::clamp<long>(number, Limits::min(), Limits::max()));
  return true;
}

/// Binary data in Base64; false when there is none.
bool ReadXmlBase64(std::string_view text, std::string& bytes);
