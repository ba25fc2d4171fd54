#pragma once

#include <string>
#include <string_view>

/// Binary data as text: the standard alphabet, padded with '=', no line breaks.
std::string Base64Encode(std::string_view bytes);

/// Passes over line breaks, blanks and whatever else is not of the alphabet; the padding may be
/// missing and ends the data where it stands. Never fails: damaged text gives fewer bytes.
std::string Base64Decode(std::string_view text);
