#include "support/test_home.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include <vector>

#include <unistd.h>

namespace fs = std::filesystem;

namespace {

std::string s_home;

/// What a desktop sets for its programs: it would change sizes, manners, words and numbers.
void ForgetDesktop() {
  std::vector<std::string> names;
  for (char** entry = environ; *entry; ++entry) {
    const std::string_view variable = *entry;
    for (const char* family : {"QT_", "LC_", "LANG"})
      if (variable.starts_with(family)) names.emplace_back(variable.substr(0, variable.find('=')));
  }
  for (const std::string& name : names) unsetenv(name.c_str());
  setenv("LANG", "C.UTF-8", 1);
}

}  // namespace

void UseTestHome() {
  ForgetDesktop();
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
  // Nor does anything reach the computer's services, such as its printer. A process keeps the first
  // address of a bus that it has tried, so a test that wants one starts it there.
  std::string bus = "unix:path=";
  for (const unsigned char byte : s_home + "/bus") {
    char code[4];  // as it may stand in an address, whatever the folder's name
    std::snprintf(code, sizeof code, "%%%02x", byte);
    bus += code;
  }
  for (const char* name : {"DBUS_SYSTEM_BUS_ADDRESS", "DBUS_SESSION_BUS_ADDRESS"})
    setenv(name, bus.c_str(), 1);
  setenv("CUPS_SERVER", (s_home + "/printers").c_str(), 1);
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
