#pragma once

#include <string>
#include <string_view>
#include <vector>

/// A source of src/, read for the checks of the whole tree.
struct SourceFile {
  std::string path;  // from src/
  std::string text;  // all of it
  std::string code;  // without comments

  bool IsHeader() const { return path.ends_with(".h"); }
};

/// All sources, sorted by path.
const std::vector<SourceFile>& SourceTree();

/// The arguments of every call, or construction, by this name, as they are written.
std::vector<std::vector<std::string>> FindCalls(std::string_view code, std::string_view name);

/// What the groups of the regular expression match, for every match.
std::vector<std::vector<std::string>> FindMatches(std::string_view code, const char* expression);

/// The content of a string literal; empty for anything else.
std::string LiteralText(std::string_view argument);
