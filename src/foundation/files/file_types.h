#pragma once

#include <string>
#include <string_view>

/// What a file dialog shows and accepts for a pattern such as "*.jpg".

/// The pattern's extension, "svg" of "*.svg"; as a wildcard, "*.svg".
std::string FilePatternCopy(std::string_view pattern, bool bWildcard);
/// All extensions of the files that the pattern stands for, "jpg;jpeg" or "*.jpg;*.jpeg".
std::string FileTypeToExtensionList(std::string_view pattern, bool bWildcard);
/// "JPEG (*.jpg)"; empty for a pattern that is not known.
std::string FileTypeToDescription(std::string_view pattern);
