#pragma once

#include <string>
#include <string_view>
#include <vector>

/// A UTF-8 text in the characters that a reader sees: a letter with its accents, a flag or an emoji
/// of several parts is one. Every kind of line end becomes "\n", and of blank " "; what nobody
/// sees is left out.
std::vector<std::string> SplitCharacters(std::string_view text);

/// 0 for an empty text.
char32_t GetFirstCodePoint(std::string_view text);
/// U+FFFD for a number that is no code point.
std::string CodePointToText(char32_t code);
