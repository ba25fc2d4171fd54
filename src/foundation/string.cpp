/*
 * A string of bytes, meant as UTF-8 but not forced to be, with conversions from and to wide text,
 * formatting, comparing and reading of numbers. Functions that need valid UTF-8 check for it
 * themselves. Changes of case touch ASCII letters only, whatever the locale, and a null text
 * mostly counts as an empty one.
 */
#include "foundation/string.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include <utf8.h>

#include "foundation/localized_text.h"
#include "foundation/number_text.h"

namespace {

constexpr char kBlanks[] = " \t\n\v\f\r";

// The result points into the argument, so callers copy it before that changes. For "  ab " the
// first is 2 and the last 3, which gives 2 characters.
std::string_view Trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(kBlanks);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

// Bytes of multi-byte characters are outside A to Z and pass unchanged.
char ToLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }

}  // namespace

bool JOV_String::Set(const char* text) {
  // A copy first: the text may lie inside this string.
  m_sText = text ? std::string(text) : std::string();
  return text != nullptr;
}

bool JOV_String::SetWide(const wchar_t* text) {
  m_sText.clear();
  if (!text) return false;
  const auto is_high = [](char32_t c) { return c >= 0xD800 && c < 0xDC00; };
  const auto is_low = [](char32_t c) { return c >= 0xDC00 && c < 0xE000; };
  for (; *text; ++text) {
    char32_t c = static_cast<char32_t>(*text);
    // Joins a surrogate pair, even where wchar_t has 32 bits: D83D and DE00 give 10000 + F400 +
    // 200 = 1F600, all hexadecimal. Looking one ahead stays within the text, as its closing zero
    // is no low surrogate.
    if (is_high(c) && is_low(static_cast<char32_t>(text[1]))) {
      c = 0x10000 + ((c - 0xD800) << 10) + (static_cast<char32_t>(text[1]) - 0xDC00);
      ++text;
    } else if (is_high(c) || is_low(c) || c > 0x10FFFF) {
      // A lone surrogate or a number beyond Unicode must be replaced here, because the unchecked
      // append doesn't test it.
      c = 0xFFFD;
    }
    utf8::unchecked::append(c, std::back_inserter(m_sText));
  }
  return true;
}

bool JOV_String::SetLocalized(unsigned id) {
  std::string text;
  bool loaded = false;
  if (!FindLocalizedText(id, text, &loaded)) {
    // Without a language the string stays as it was; with one that lacks the text, the id is shown
    // instead.
    if (!loaded) return false;
    text = std::to_string(id);
  }
  m_sText = std::move(text);
  return true;
}

bool JOV_String::Equals(const JOV_String& other, bool bCaseSensitive) const {
  return EqualsText(other.GetString(), bCaseSensitive);
}

bool JOV_String::EqualsText(const char* text, bool bCaseSensitive) const {
  if (!text) text = "";
  return bCaseSensitive ? m_sText == text : StringCompareNoCase(m_sText, text) == 0;
}

bool JOV_String::Append(const char* text) {
  if (text) m_sText += std::string(text);
  return true;
}

bool JOV_String::AppendString(const JOV_String& text) {
  m_sText += text.m_sText;
  return true;
}

bool JOV_String::Format(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const bool done = FormatList(format, arguments);
  va_end(arguments);
  return done;
}

bool JOV_String::FormatList(const char* format, va_list arguments) {
  va_list again;
  // Measuring uses up the first list, so writing needs a copy of it. The result is built apart
  // from m_sText, as an argument may point into this very string.
  va_copy(again, arguments);
  const int length = std::vsnprintf(nullptr, 0, format, arguments);
  std::string text;
  if (length >= 0) {
    text.resize(static_cast<size_t>(length));
    std::vsnprintf(text.data(), text.size() + 1, format, again);
  }
  va_end(again);
  m_sText = std::move(text);
  return length >= 0;
}

void JOV_String::MakeLower() {
  for (char& c : m_sText) c = ToLower(c);
}

void JOV_String::Trim() { m_sText = std::string(Trimmed(m_sText)); }

// Blanks and "~" are replaced too, and so is each byte beyond ASCII: a character of two bytes
// becomes two replacements.
void JOV_String::ReplaceUnprintable(char replacement) {
  for (char& c : m_sText)
    if (c < '!' || c > '}') c = replacement;
}

// Base 0 goes by the prefix: "0x10" is 16 and "010" is 8, while TextToLong reads the latter as 10.
long JOV_String::ToLong() const { return std::strtol(GetString(), nullptr, 0); }

unsigned long JOV_String::ToULong() const { return std::strtoul(GetString(), nullptr, 0); }

double JOV_String::ToDouble() const { return TextToDouble(GetString()); }

std::string JOV_String::CreateValidUtf8Copy() const {
  if (utf8::is_valid(m_sText.begin(), m_sText.end())) return m_sText;
  std::string valid;
  utf8::replace_invalid(m_sText.begin(), m_sText.end(), std::back_inserter(valid), 0xFFFD);
  return valid;
}

// Empty for invalid UTF-8. Characters above FFFF become two surrogates, which SetWide joins again.
std::wstring JOV_String::ToWString() const {
  if (!utf8::is_valid(m_sText.begin(), m_sText.end())) return {};
  std::wstring wide;
  utf8::unchecked::utf8to16(m_sText.begin(), m_sText.end(), std::back_inserter(wide));
  return wide;
}

JOV_String FormatString(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  JOV_String text;
  text.FormatList(format, arguments);
  va_end(arguments);
  return text;
}

int StringCompareNoCase(std::string_view a, std::string_view b) {
  // Not strcasecmp: in Turkish "I" is no capital "i".
  for (size_t i = 0; i < a.size() && i < b.size(); ++i) {
    const int order =
        static_cast<unsigned char>(ToLower(a[i])) - static_cast<unsigned char>(ToLower(b[i]));
    if (order != 0) return order;
  }
  // When one text begins with the other, the shorter comes first: "ab" before "ABC".
  return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

long TextToLong(const char* text) { return text ? std::strtol(text, nullptr, 10) : 0; }

unsigned long TextToULong(const char* text) { return text ? std::strtoul(text, nullptr, 10) : 0; }

// Takes "1F" and "0x1F" alike, both 31.
long HexTextToLong(const char* text) { return text ? std::strtol(text, nullptr, 16) : 0; }

unsigned long HexTextToULong(const char* text) {
  return text ? std::strtoul(text, nullptr, 16) : 0;
}

std::string TrimToStdString(const char* text) { return std::string(Trimmed(text ? text : "")); }
