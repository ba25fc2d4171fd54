#pragma once

#include <string>
#include <vector>

/// How a language differs from English. Texts are told as the lines that "texts.txt" would have
/// in English, pages by their paths.
struct TranslationReport {
  std::vector<std::string> missing;
  std::vector<std::string> stale;  // English has them no more
  std::vector<std::string> unfit;  // their printf conversions are not those of English
};

/// `resources` is the folder that holds "en.lproj" and the language's, as "de.lproj".
TranslationReport CheckTranslation(const std::string& resources, const std::string& languageFolder);
