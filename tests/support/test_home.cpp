#include "support/test_home.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

std::string s_home;

}  // namespace

void UseTestHome() {
  std::string pattern = (fs::temp_directory_path() / "marlune-test-XXXXXX").string();
  if (!mkdtemp(pattern.data())) std::abort();
  s_home = pattern;
  setenv("MARLUNE_HOME", s_home.c_str(), 1);
  // For what the toolkit keeps on its own: its bin, its lists of recent files.
  const std::string toolkit = s_home + "/toolkit";
  fs::create_directory(toolkit);
  fs::permissions(toolkit, fs::perms::owner_all);
  for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_STATE_HOME", "XDG_RUNTIME_DIR"})
    setenv(name, toolkit.c_str(), 1);
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANGUAGE"}) unsetenv(name);
  setenv("LANG", "C.UTF-8", 1);  // or the first start would follow the developer's language
  std::atexit([] {
    std::error_code ignored;
    fs::remove_all(s_home, ignored);
  });
}

std::string MakeTestFolder() {
  std::string pattern = s_home + "/test-XXXXXX";
  if (!mkdtemp(pattern.data())) std::abort();
  return pattern;
}
