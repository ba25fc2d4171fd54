#include "foundation/files/free_name.h"

JOV_Path FindFreeName(const JOV_Path& folder, std::string_view name) {
  const std::string stem = JOV_Path(name).GetFileName(JOV_Path::kWithoutExtension);
  const std::string extension = JOV_Path(name).GetExtension(JOV_Path::kWithDot);
  JOV_Path path;
  path.SetFolderAndFileName(name, folder);
  for (int number = 2; path.FileExists() || path.IsShortcut(); ++number)
    path.SetFolderAndFileName(stem + ' ' + std::to_string(number) + extension, folder);
  return path;
}
