#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Where one of the program's pictures comes from: an icon of the breeze theme, or a file drawn for
/// the program. One of the two is empty.
struct PictureSource {
  std::string themeIcon;
  std::string svgFile;
};

/// Looks a picture up by the name that code and forms use, with or without an extension: first
/// among the drawings, resources/pictures/<name>.svg, then in resources/pictures/theme.txt, which
/// has a line for each name with the icon that stands for it. Nothing when the program has no such
/// picture.
std::optional<PictureSource> FindPicture(std::string_view name);
