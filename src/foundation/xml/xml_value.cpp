/*
 * Turns the text of an attribute into a value, one overload for each type. The result is built
 * apart or after the checks, so that a refused text leaves the caller's value alone. Float goes
 * through the double overload, and the template for small integers through the long one.
 */
#include "foundation/xml/xml_value.h"

#include <span>

#include "foundation/binary/base64.h"
#include "foundation/color.h"
#include "foundation/number_text.h"
#include "foundation/string.h"

bool ReadXmlValue(std::string_view text, std::string& value) {
  value = text;
  return true;
}

bool ReadXmlValue(std::string_view text, JOV_String& value) {
  value = text;
  return true;
}

bool ReadXmlValue(std::string_view text, double& value) {
  if (text.empty()) return false;
  // Text without a number then reads as 0, whatever the caller had there.
  value = 0;
  TextToDoubleC(text, value);
  return true;
}

bool ReadXmlValue(std::string_view text, float& value) {
  double number = 0;
  if (!ReadXmlValue(text, number)) return false;
  constexpr double kMost = std::numeric_limits<float>::max();
  // Converting a double beyond the float range is undefined, so 1e300 becomes the largest float
  // first.
  value = static_cast<float>(std::clamp(number, -kMost, kMost));
  return true;
}

bool ReadXmlValue(std::string_view text, bool& value) {
  value = JOV_String(text).EqualsText("true", false);
  return true;
}

bool ReadXmlValue(std::string_view text, long& value) {
  if (text.empty()) return false;
  value = JOV_String(text).ToLong();
  return true;
}

bool ReadXmlValue(std::string_view text, unsigned long& value) {
  if (text.empty()) return false;
  value = JOV_String(text).ToULong();
  return true;
}

bool ReadXmlValue(std::string_view text, JOV_Color& value) {
  const std::string_view form = text.substr(0, text.find(';'));
  const bool inks = form == "cmyk";
  if (!inks && form != "rgb") return false;
  text.remove_prefix(form.size());
  double channels[4] = {};
  for (double& channel : std::span(channels, inks ? 4 : 3)) {
    if (text.empty()) return false;
    text.remove_prefix(1);
    TextToDoubleC(text, channel);
    // For "rgb;1;0.5;0" the rest is ";0.5;0", then ";0", then empty. Without another semicolon
    // find gives npos, which min turns into the whole rest. "rgb;1;0" runs out before the third
    // channel and is refused.
    text.remove_prefix(std::min(text.find(';'), text.size()));
  }
  if (inks) {
    value.SetColorMode(JOV_Color::kCmyk);
    value.SetCMYK(channels[0], channels[1], channels[2], channels[3]);
  } else {
    value.SetColorMode(JOV_Color::kRgb);
    value.SetRGB(channels[0], channels[1], channels[2]);
  }
  return true;
}

bool ReadXmlBase64(std::string_view text, std::string& bytes) {
  std::string decoded = Base64Decode(text);
  if (decoded.empty()) return false;
  bytes = std::move(decoded);
  return true;
}
