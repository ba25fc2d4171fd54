#pragma once

#include <string>
#include <vector>

namespace platform {

/// The languages that the user asks of programs, the dearest first: "de-AT", "zh-Hant-TW".
std::vector<std::string> GetDesktopLanguages();

/// Has the toolkit's own words, as those of the file and print windows, in the language of a
/// locale such as "pt_BR". English for one of which no translation is installed.
void SetToolkitLanguage(const char* locale);

}  // namespace platform
