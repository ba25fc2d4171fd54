/*
 * Checks which folders of src may include which others. The tests take the sources from
 * SourceTree, pull out their include lines with Includes and compare folders, by the level from
 * LevelOf or by a fixed order within cutting/. Two further tests keep the window folders and Qt
 * out of code that has to do without them.
 */
#include <algorithm>
#include <map>

#include <gmock/gmock.h>

#include "house/source_tree.h"

// docs/architecture.md tells what the levels are for. A folder that is not listed here belongs to
// the one around it.

namespace {

// LevelOf takes the first match, so the descending order matters: it puts "cutting/ui/" before its
// own prefix "cutting/".
const std::map<std::string, int, std::greater<>> kLevels = {
    {"main.cpp", 7},    {"app/", 7},           {"editing/", 6},    {"effects/", 6},
    {"cutting/ui/", 6}, {"library/views/", 6}, {"cutting/", 5},    {"formats/", 5},
    {"trace/", 5},      {"library/", 5},       {"online/", 5},     {"document/", 4},
    {"workspace/", 4},  {"project/", 4},       {"ui/", 3},         {"geometry/", 2},
    {"imaging/", 2},    {"graphics/", 2},      {"foundation/", 1}, {"platform/", 1}};

// 0 for a folder that has none. Longer names come first, so that inner folders go before outer
// ones.
int LevelOf(const std::string& path) {
  for (const auto& [folder, level] : kLevels)
    if (path.starts_with(folder)) return level;
  return 0;
}

std::vector<std::string> Includes(const SourceFile& file) {
  std::vector<std::string> names;
  // The group keeps the opening sign and drops the closing one, so a name looks like "ui/theme.h
  // with its first quote. Callers tell quoted includes from those in angle brackets by it and cut
  // it off with substr(1).
  for (const auto& groups : FindMatches(file.code, "#include ([<\"][^>\"]+)[>\"]"))
    names.push_back(groups[0]);
  return names;
}

TEST(Levels, FoldersIncludeOnlyFromTheirOwnLevelOrBelow) {
  // With no sources the loops below would pass without checking a thing.
  ASSERT_FALSE(SourceTree().empty());
  for (const SourceFile& file : SourceTree()) {
    const int level = LevelOf(file.path);
    EXPECT_GT(level, 0) << file.path << " lies in a folder without a level";
    for (const std::string& include : Includes(file)) {
      if (include[0] != '"') continue;
      // An include whose folder has no level counts as 0 and passes.
      EXPECT_LE(LevelOf(include.substr(1)), level)
          << file.path << " includes " << include.substr(1);
    }
  }
}

TEST(Levels, TheFoldersOfCuttingIncludeOnlyThoseBeforeThem) {
  const std::vector<std::string> order = {"connection", "printcut", "settings", "models",   "job",
                                          "driver",     "plotter",  "aligning", "machines", "ui"};
  const auto placeOf = [&](const std::string& path) {
    // 8 is the length of "cutting/": "cutting/job/queue.h" gives "job" and place 4. A folder
    // missing from the list gets 10, the size of the list, which the first check below reports.
    return std::ranges::find(order, path.substr(8, path.find('/', 8) - 8)) - order.begin();
  };
  for (const SourceFile& file : SourceTree()) {
    if (!file.path.starts_with("cutting/")) continue;
    EXPECT_LT(placeOf(file.path), std::ssize(order)) << file.path;
    for (const std::string& include : Includes(file)) {
      if (!include.starts_with("\"cutting/")) continue;
      EXPECT_LE(placeOf(include.substr(1)), placeOf(file.path))
          << file.path << " includes " << include.substr(1);
    }
  }
}

TEST(Levels, TheModelAndWhatWorksOnItKnowNoWindow) {
  for (const SourceFile& file : SourceTree()) {
    const int level = LevelOf(file.path);
    // workspace/ has level 4 but is exempt.
    if ((level != 4 && level != 5) || file.path.starts_with("workspace/")) continue;
    for (const std::string& include : Includes(file))
      EXPECT_FALSE(include.starts_with("\"ui/") || include.starts_with("\"workspace/"))
          << file.path << " includes " << include.substr(1);
  }
}

// Everything else builds without Qt, and so fast, and runs without a display.
TEST(Levels, QtStaysBehindPlatformAndNativeViews) {
  for (const SourceFile& file : SourceTree()) {
    const bool talksToItsWidget =
        !file.IsHeader() && (file.path.starts_with("ui/") || file.path.starts_with("app/"));
    // A class with a JOVNS_ name behind the keyword exempts its file too, but it needs a body: a
    // forward declaration ends in a semicolon and does not match.
    if (file.path.starts_with("platform/") || file.path.starts_with("ui/native/") ||
        talksToItsWidget || !FindMatches(file.code, "class JOVNS_\\w+[^;{]*\\{").empty())
      continue;
    for (const std::string& include : Includes(file)) {
      EXPECT_FALSE(include.starts_with("<Q")) << file.path << " includes " << include;
      EXPECT_FALSE(include.starts_with("\"ui/native/")) << file.path << " includes " << include;
    }
  }
}

}  // namespace
