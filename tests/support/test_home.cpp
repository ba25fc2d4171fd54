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
