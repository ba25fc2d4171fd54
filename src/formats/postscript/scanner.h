#pragma once

#include <optional>

#include "formats/postscript/object.h"

namespace ps {

/// Takes the next object off a program's text; nothing at its end. With `comment` it also stops
/// at each comment outside procedures, answers a null and leaves the comment's line there.
std::optional<Object> NextObject(VM& vm, std::string_view& text,
                                 std::string_view* comment = nullptr);

/// One that begins with a byte from 128 to 159.
Object ReadBinaryToken(VM& vm, std::string_view& text);

/// An integer, also with a radix, or a real.
std::optional<Object> ParseNumber(std::string_view word);

/// Takes a line off a text, and the line's end.
std::string_view TakeLine(std::string_view& text);

}  // namespace ps
