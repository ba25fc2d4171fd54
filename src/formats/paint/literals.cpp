/*
 * Takes words and bracketed strings, as PDF and PostScript write them, off the front of a text and
 * leaves the view behind them. TakeString reads through TakeByte, which turns each kind of line
 * end into one newline, and leaves backslashes to TakeEscape.
 */
#include "formats/paint/literals.h"

#include <array>

namespace paint {
namespace {

constexpr auto kEndsWord = [] {
  std::array<bool, 256> ends = {true};
  for (const char c : std::string_view("\t\n\v\f\r ()<>[]{}/%")) ends[uint8_t(c)] = true;
  return ends;
}();

char TakeByte(std::string_view& text) {
  const char c = text[0];
  text.remove_prefix(c == '\r' && text.starts_with("\r\n") ? 2 : 1);
  return c == '\r' ? '\n' : c;
}

void TakeEscape(std::string_view& text, std::string& bytes) {
  const auto isOctal = [&] { return !text.empty() && text[0] >= '0' && text[0] <= '7'; };
  if (isOctal()) {
    int code = 0;
    // At most three digits count, so 0534 after the backslash is a plus sign and then a 4.
    for (int digits = 0; digits < 3 && isOctal(); ++digits) code = code * 8 + TakeByte(text) - '0';
    bytes += char(code);
  } else if (const char c = TakeByte(text); c != '\n') {
    const size_t control = std::string_view("nrtbf").find(c);
    bytes += control == std::string_view::npos ? c : "\n\r\t\b\f"[control];
  }
}

}  // namespace

std::string_view TakeWord(std::string_view& text) {
  size_t length = 0;
  while (length < text.size() && !kEndsWord[uint8_t(text[length])]) ++length;
  // Empty when the text starts with a delimiter, which stays in place.
  const std::string_view word = text.substr(0, length);
  text.remove_prefix(length);
  return word;
}

std::optional<std::string> TakeString(std::string_view& text) {
  std::string bytes;
  text.remove_prefix(1);
  for (size_t depth = 1; !text.empty();) {
    const char c = TakeByte(text);
    if (c == '(') ++depth;
    // Inner pairs belong to the string: (a(b)c) gives a(b)c.
    if (c == ')' && --depth == 0) return bytes;
    if (c == '\\' && !text.empty())
      TakeEscape(text, bytes);
    else
      bytes += c;
  }
  return {};
}

}  // namespace paint
