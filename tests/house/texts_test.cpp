/*
 * Finds the text ids that the sources use and looks them up in the English table. ExpectText
 * checks that an id exists, while ExpectFits compares the conversions in its text with the
 * arguments of the call. Both turn arguments into numbers by ToId and skip what is not a plain
 * number. A separate test reads the text files of the language folders for numbers that occur
 * twice.
 */
#include <filesystem>
#include <fstream>
#include <set>

#include <gmock/gmock.h>

#include "foundation/text_table.h"
#include "house/source_tree.h"
#include "support/source_folder.h"

// Where code names texts by id: in the calls listed here, in a constant of an enumeration whose
// name ends in "Text" or "Texts", and behind a button's code, as in {'ok  ', 10026}.

namespace {

const TextTable& English() {
  static const TextTable s_table = [] {
    TextTable table;
    EXPECT_TRUE(table.Load(InSourceTree("resources/en.lproj/texts.txt")));
    return table;
  }();
  return s_table;
}

unsigned ToId(const std::string& argument) {
  // 0 stands for "not an id": a name, an expression or "10026u" ends here.
  if (argument.empty() || argument.find_first_not_of("0123456789") != argument.npos) return 0;
  return static_cast<unsigned>(std::stoul(argument));
}

void ExpectText(const std::string& id, const SourceFile& file) {
  const unsigned number = ToId(id);
  EXPECT_TRUE(number == 0 || English().Find(number))
      << file.path << " uses text " << id << ", which nobody wrote";
}

// Branches that add texts are merged line by line, so that two may have taken the same number.
TEST(Texts, EveryNumberStandsOnce) {
  for (const auto& folder : std::filesystem::directory_iterator(InSourceTree("resources"))) {
    // An entry without this file gives a stream that fails at once, and so no lines.
    std::ifstream file(folder.path() / "texts.txt");
    std::set<std::string> ids;
    // The id reaches to the first tab. Lines that do not begin with a number and a tab drop out
    // through ToId, unless the whole line is digits.
    for (std::string line; std::getline(file, line);)
      if (const std::string id = line.substr(0, line.find('\t')); ToId(id)) {
        EXPECT_TRUE(ids.insert(id).second) << folder.path() << " has two texts " << id;
      }
  }
}

TEST(Texts, EveryIdInTheCodeHasAnEnglishText) {
  for (const SourceFile& file : SourceTree()) {
    for (const char* call :
         {"JOV_String", "SetLocalized", "FindLocalizedText", "SetTitleById", "SetTextById",
          "AddStringById", "SetItemTextById", "SetUrlById", "ShowById", "JOV_MessageBox"})
      for (const auto& arguments : FindCalls(file.code, call))
        for (const std::string& argument : arguments) ExpectText(argument, file);
    // Done in two steps: the first expression takes what stands in the braces, as "101, 102" from
    // FillList(box, {101, 102}), and the second takes the numbers from it.
    for (const auto& list : FindMatches(file.code, "FillList\\([^{;)]*\\{([^}]*)\\}"))
      for (const auto& id : FindMatches(list[0], "\\b([0-9]+)")) ExpectText(id[0], file);
    for (const auto& button : FindMatches(file.code, "\\{'.{4}', *([0-9]{4,})\\}"))
      ExpectText(button[0], file);
    // Constants need their number written out to be seen; one that counts on from its neighbour is
    // not.
    for (const auto& body :
         FindMatches(file.code, "enum (?:class )?\\w*Texts?\\b[^;{]*\\{([^}]*)\\}"))
      for (const auto& constant : FindMatches(body[0], "= *([0-9]+)"))
        ExpectText(constant[0], file);
  }
}

std::string Conversions(const std::string& text) {
  std::string letters;
  // "%s of %5.1f%%" gives "sf". The doubled sign is matched as a conversion and then dropped, as
  // it takes no argument.
  for (const auto& groups : FindMatches(text, "%[-+ #0-9.]*(?:hh|h|ll|l|z)?([a-zA-Z%])"))
    if (groups[0] != "%") letters += groups[0];
  return letters;
}

// Goes by spelling alone. A plain variable is not recognised as text, so ExpectFits raises no
// objection to it.
bool IsText(const std::string& argument) {
  return argument.starts_with('"') || argument.ends_with("GetString()") ||
         argument.ends_with("c_str()");
}

// The text with this id is the format, and the arguments from `first` on complete it.
void ExpectFits(const SourceFile& file, const std::string& id,
                const std::vector<std::string>& arguments, size_t first) {
  const std::string* text = English().Find(ToId(id));
  // An id without a text is reported by the test above.
  if (!text) return;
  const std::string conversions = Conversions(*text);
  // Needs at least `first` arguments, or the subtraction wraps round; the callers check that.
  EXPECT_EQ(conversions.size(), arguments.size() - first) << file.path << ": text " << id;
  // The counts may differ, since a failed EXPECT goes on, so the loop stops at the shorter list.
  for (size_t i = 0; i < conversions.size() && first + i < arguments.size(); ++i) {
    const std::string& argument = arguments[first + i];
    const bool isNumber = ToId(argument) != 0;
    EXPECT_FALSE(conversions[i] == 's' ? isNumber : IsText(argument))
        << file.path << ": text " << id << " gets " << argument << " for %" << conversions[i];
  }
}

TEST(Texts, FormatsFitTheCallsThatCompleteThem) {
  for (const SourceFile& file : SourceTree()) {
    for (const auto& arguments : FindCalls(file.code, "ShowById"))
      if (arguments.size() >= 2) ExpectFits(file, arguments[1], arguments, 2);
    for (const auto& arguments : FindCalls(file.code, "JOV_MessageBox"))
      if (arguments.size() >= 3) ExpectFits(file, arguments[2], arguments, 3);
    for (const auto& arguments : FindCalls(file.code, "Format")) {
      if (arguments.empty()) continue;
      // Format takes its id inside the first argument, as in JOV_String(10027).GetString().
      // Formats given in another way are not checked.
      for (const auto& id :
           FindMatches(arguments[0], "^JOV_String\\(([0-9]+)\\)\\.GetString\\(\\)$"))
        ExpectFits(file, id[0], arguments, 1);
    }
  }
}

}  // namespace
