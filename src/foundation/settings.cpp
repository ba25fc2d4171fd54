/*
 * Typed getters and setters pass through to the platform's preferences of one domain, without a
 * copy of the values in the object. Construction synchronizes the domain, setters note that
 * something has changed, and Close, which the destructor calls too, synchronizes again if so.
 * Colours are stored as text: a letter for the mode, then the channels and the opacity.
 */
#include "foundation/settings.h"

#include <charconv>

#include <utf8.h>

#include "foundation/color.h"
#include "foundation/number_text.h"

namespace {

// Picks the value only if it was stored as exactly the type T; a missing one or one of another
// type leaves the output alone.
template <class T, class Out>
bool Take(const std::optional<platform::PreferenceValue>& stored, Out& value) {
  const T* found = stored ? std::get_if<T>(&*stored) : nullptr;
  if (found) value = *found;
  return found != nullptr;
}

/// Six decimals and a semicolon.
std::string ColorNumber(double value) {
  // Enough for any finite double: the largest has 309 digits before the point.
  char text[400];
  const auto end = std::to_chars(text, std::end(text), value, std::chars_format::fixed, 6).ptr;
  return std::string(text, end) + ";";
}

}  // namespace

JOV_Settings::JOV_Settings(std::string domain) : m_sDomain(std::move(domain)) {
  platform::Preferences::Synchronize(m_sDomain);
}

bool JOV_Settings::Close() {
  // The mark is cleared before the attempt, so closing twice writes once.
  return std::exchange(m_bChanged, false) && platform::Preferences::Synchronize(m_sDomain);
}

bool JOV_Settings::Exists(const char* key) const {
  return platform::Preferences::Get(m_sDomain, key).has_value();
}

void JOV_Settings::Remove(const char* key) {
  platform::Preferences::Remove(m_sDomain, key);
  m_bChanged = true;
}

void JOV_Settings::Set(const char* key, platform::PreferenceValue value) {
  platform::Preferences::Set(m_sDomain, key, std::move(value));
  m_bChanged = true;
}

bool JOV_Settings::GetBool(const char* key, bool& value) const {
  return Take<bool>(platform::Preferences::Get(m_sDomain, key), value);
}

bool JOV_Settings::GetLong(const char* key, long& value) const {
  return Take<int64_t>(platform::Preferences::Get(m_sDomain, key), value);
}

bool JOV_Settings::GetInt(const char* key, int& value) const {
  long number = 0;
  // Casting to int and comparing finds numbers that don't fit: 4294967301 would become 5 and is
  // refused.
  if (!GetLong(key, number) || number != static_cast<int>(number)) return false;
  value = static_cast<int>(number);
  return true;
}

bool JOV_Settings::GetDouble(const char* key, double& value) const {
  const auto stored = platform::Preferences::Get(m_sDomain, key);
  // A whole number serves as well, so 2 stored as an integer reads as 2.0.
  return Take<double>(stored, value) || Take<int64_t>(stored, value);
}

bool JOV_Settings::GetString(const char* key, JOV_String& value) const {
  return Take<std::string>(platform::Preferences::Get(m_sDomain, key), value);
}

bool JOV_Settings::SetString(const char* key, const JOV_String& value) {
  const std::string& text = value.Std();
  if (!utf8::is_valid(text.begin(), text.end())) return false;
  Set(key, text);
  return true;
}

bool JOV_Settings::GetData(const char* key, platform::Bytes& value) const {
  return Take<platform::Bytes>(platform::Preferences::Get(m_sDomain, key), value);
}

// A grey of 0.5 with full opacity becomes "g;0.500000;1.000000;". GetColor depends on this order
// and on the semicolon after each part.
void JOV_Settings::SetColor(const char* key, const JOV_Color& value) {
  std::string text;
  const auto write = [&](char mode, std::initializer_list<double> channels) {
    text = {mode, ';'};
    for (const double channel : channels) text += ColorNumber(channel);
  };
  double hue = 0, saturation = 0, brightness = 0;
  switch (value.nColorMode) {
    case JOV_Color::kCmyk:
      write('c', {value.fCyan, value.fMagenta, value.fYellow, value.fBlack});
      break;
    case JOV_Color::kHsv:
      value.GetHSV(hue, saturation, brightness);
      write('h', {hue, saturation, brightness});
      break;
    case JOV_Color::kGrey:
      write('g', {value.fRed});
      break;
    default:
      write('r', {value.fRed, value.fGreen, value.fBlue});
  }
  Set(key, text + ColorNumber(value.fAlpha));
}

bool JOV_Settings::GetColor(const char* key, JOV_Color& value) const {
  JOV_String stored;
  if (!GetString(key, stored) || stored.IsEmpty()) return false;
  std::string_view text = stored;
  // The place of the letter is the number of the colour mode, so the order of "crhg" must match
  // the constants of JOV_Color.
  const size_t mode = std::string_view("crhg").find(text[0]);
  if (mode == std::string_view::npos) return false;
  value.SetColorMode(static_cast<int>(mode));

  std::vector<double> n;
  // Reads a number after each semicolon, up to the next one. Nothing follows the last semicolon,
  // so "g;0.5;1;" gives two numbers.
  for (size_t end = text.find(';'); end != std::string_view::npos; end = text.find(';')) {
    text.remove_prefix(end + 1);
    if (!text.empty()) n.push_back(TextToDouble(std::string(text).c_str()));
  }
  const size_t channels = mode == JOV_Color::kCmyk ? 4 : mode == JOV_Color::kGrey ? 1 : 3;
  if (n.size() < channels) return true;
  switch (mode) {
    case JOV_Color::kCmyk:
      value.SetCMYK(n[0], n[1], n[2], n[3]);
      break;
    case JOV_Color::kHsv:
      value.SetHSV(n[0], n[1], n[2]);
      break;
    case JOV_Color::kGrey:
      value.SetRGB(n[0], n[0], n[0]);
      break;
    default:
      value.SetRGB(n[0], n[1], n[2]);
  }
  // The number after the channels is the opacity; a text without it keeps the one that the
  // caller's colour has.
  if (n.size() > channels) value.fAlpha = n[channels];
  return true;
}
