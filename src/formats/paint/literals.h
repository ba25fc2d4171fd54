#pragma once

#include <optional>
#include <string>
#include <string_view>

// Words and strings, which PostScript programs and the contents of PDF pages write alike.
namespace paint {

/// Takes all up to the next blank or bracket off a text.
std::string_view TakeWord(std::string_view& text);

/// Takes a string in parentheses off a text and answers its bytes; nothing when it has no end.
std::optional<std::string> TakeString(std::string_view& text);

}  // namespace paint
