/*
 * Turns a picture's name into the path of a drawing or, failing that, the name of a theme icon.
 */
#include "imaging/picture_table.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "platform/folders.h"

namespace {

const std::string& PicturesFolder() {
  static const std::string s_folder =
      platform::GetFolder(platform::Folder::kResources) + "/pictures/";
  return s_folder;
}

std::map<std::string, std::string, std::less<>> ReadThemeIcons() {
  std::map<std::string, std::string, std::less<>> icons;
  std::ifstream in(PicturesFolder() + "theme.txt");
  for (std::string line; std::getline(in, line);) {
    std::istringstream words(line);
    std::string name, icon;
    // An empty line has a zero at line[0] and then yields no words. A later line for the same name
    // wins.
    if (line[0] != '#' && words >> name >> icon) icons[name] = icon;
  }
  return icons;
}

}  // namespace

std::optional<PictureSource> FindPicture(std::string_view name) {
  // Without a dot, rfind gives npos and the whole name stays.
  name = name.substr(0, name.rfind('.'));
  if (name.empty() || name.find('/') != name.npos) return std::nullopt;
  const std::string file = PicturesFolder() + std::string(name) + ".svg";
  std::error_code error;
  if (std::filesystem::exists(file, error)) return PictureSource{{}, file};
  // Read once, at the first name without a drawing.
  static const auto s_themeIcons = ReadThemeIcons();
  const auto icon = s_themeIcons.find(name);
  if (icon == s_themeIcons.end()) return std::nullopt;
  return PictureSource{icon->second, {}};
}
