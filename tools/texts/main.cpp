// Tells translators what a language lacks; docs/translating.md says more.
//
//   marlune_texts de fr zh-Hans ...
#include <iostream>

#include "platform/folders.h"
#include "translation_check.h"

namespace {

void Print(const std::string& heading, const std::vector<std::string>& lines) {
  std::cout << "# " << heading << ": " << lines.size() << '\n';
  for (const std::string& line : lines) std::cout << line << '\n';
}

}  // namespace

// Ends with 2 for wrong usage, 1 if any language has missing or unfit texts, otherwise 0.
int main(int argc, char** argv) {
  if (argc < 2) {
    std::cerr << "Usage: marlune_texts LANGUAGE...  (de for resources/de.lproj)\n";
    return 2;
  }
  bool whole = true;
  for (const std::string& language : std::vector<std::string>(argv + 1, argv + argc)) {
    const TranslationReport report =
        CheckTranslation(platform::GetFolder(platform::Folder::kResources), language + ".lproj");
    Print(language + ", missing", report.missing);
    Print(language + ", with other printf conversions than these", report.unfit);
    Print(language + ", stale", report.stale);
    // Stale entries are printed but don't count, as they leave no text untranslated. All languages
    // are checked even after one has failed.
    whole = whole && report.missing.empty() && report.unfit.empty();
  }
  return whole ? 0 : 1;
}
