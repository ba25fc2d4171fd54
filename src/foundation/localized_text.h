#pragma once

#include <string>

/// Looks up the text of a string id in the chosen language, then in English. False, leaving the
/// text, when neither has it; `loaded` tells whether there was a language to look in at all.
bool FindLocalizedText(unsigned id, std::string& text, bool* loaded = nullptr);
