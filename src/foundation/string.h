#pragma once

#include <cstdarg>
#include <cstddef>
#include <string>
#include <string_view>

/// The program's text type: UTF-8, with the printf formatting, the number parsing and the lookup of
/// user-visible texts that the rest of the program needs. Case and white space are ASCII's only.
///
/// A null C text is taken as the empty text everywhere.
class JOV_String {
 public:
  JOV_String() = default;
  JOV_String(const char* text) : m_sText(text ? text : "") {}
  JOV_String(std::string text) : m_sText(std::move(text)) {}
  JOV_String(std::string_view text) : m_sText(text) {}
  JOV_String(const wchar_t* text) { SetWide(text); }
  /// The localized text of a string id; empty while no language is loaded.
  explicit JOV_String(unsigned id) { SetLocalized(id); }

  /// Both take a text that lies inside this string too. False for a null text.
  bool Set(const char* text);
  bool SetOrClear(const char* text) { return Set(text); }
  void Clear() { m_sText.clear(); }

  /// From wide text, either one character or one UTF-16 unit each. False for a null text.
  bool SetWide(const wchar_t* text);

  /// The text of a string id in the chosen language, else in English, else the id's own digits.
  /// False, changing nothing, while no language is loaded.
  bool SetLocalized(unsigned id);

  const char* GetString() const { return m_sText.c_str(); }
  /// The bytes themselves, to be changed in place within the text's length.
  char* GetBuffer() { return m_sText.data(); }
  size_t GetLength() const { return m_sText.size(); }
  bool IsEmpty() const { return m_sText.empty(); }
  const std::string& Std() const { return m_sText; }
  operator std::string_view() const { return m_sText; }

  bool Equals(const JOV_String& other, bool bCaseSensitive = true) const;
  bool EqualsText(const char* text, bool bCaseSensitive = true) const;
  friend bool operator==(const JOV_String& a, const JOV_String& b) {
    return a.m_sText == b.m_sText;
  }
  friend bool operator<(const JOV_String& a, const JOV_String& b) { return a.m_sText < b.m_sText; }

  bool Append(const char* text);
  bool AppendString(const JOV_String& text);

  /// printf's rules, with the point as decimal separator. False, leaving the empty text, when the C
  /// library refuses to format it.
  bool Format(const char* format, ...) __attribute__((format(printf, 2, 3)));
  bool FormatList(const char* format, va_list arguments) __attribute__((format(printf, 2, 0)));

  void MakeLower();
  void Trim();
  /// Replaces every byte outside '!' to '}': blanks, control bytes and all of any non-ASCII letter.
  void ReplaceUnprintable(char replacement);

  /// Whole numbers with C's prefixes: 0x for hexadecimal, 0 for octal. 0 where there is no number.
  long ToLong() const;
  unsigned long ToULong() const;
  double ToDouble() const;

  /// The text with U+FFFD in place of every byte sequence that is not UTF-8.
  std::string CreateValidUtf8Copy() const;
  /// One wide character for each UTF-16 unit; empty when the text is not valid UTF-8.
  std::wstring ToWString() const;

 private:
  std::string m_sText;
};

/// A new text, by the rules of JOV_String::Format.
JOV_String FormatString(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// With the localized text of a string id for its format.
template <class... Arguments>
JOV_String FormatString(unsigned id, Arguments... arguments) {
  return FormatString(JOV_String(id).GetString(), arguments...);
}

/// Below 0, 0 or above 0 as `a` stands before, with or after `b`, whatever the case of their ASCII
/// letters.
int StringCompareNoCase(std::string_view a, std::string_view b);

/// Decimal and hexadecimal numbers at the start of a text; 0 where there is none.
long TextToLong(const char* text);
unsigned long TextToULong(const char* text);
long HexTextToLong(const char* text);
unsigned long HexTextToULong(const char* text);

/// A text without the ASCII white space at its ends.
std::string TrimToStdString(const char* text);
