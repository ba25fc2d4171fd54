/*
 * Climbs from the running executable to the nearest folder holding CMakePresets.json, once per
 * process, and joins paths to it.
 */
#include "support/source_folder.h"

#include <filesystem>

namespace fs = std::filesystem;

std::string InSourceTree(const std::string& path) {
  static const fs::path s_top = [] {
    fs::path folder = fs::read_symlink("/proc/self/exe");
    while (folder.has_relative_path() && !fs::exists(folder / "CMakePresets.json"))
      folder = folder.parent_path();
    return folder;
  }();
  return s_top / path;
}
