#include "foundation/files/in_folder.h"

JOV_Path InFolder(const JOV_Path& folder, std::string_view name) {
  JOV_Path path;
  path.SetFolderAndFileName(name, folder);
  return path;
}

JOV_Path FindFreeName(const JOV_Path& folder, std::string_view name) {
  const std::string stem = JOV_Path(name).GetFileName(JOV_Path::kWithoutExtension);
  const std::string extension = JOV_Path(name).GetExtension(JOV_Path::kWithDot);
  JOV_Path path = InFolder(folder, name);
  for (int number = 2; path.FileExists() || path.IsShortcut(); ++number)
    path = InFolder(folder, stem + ' ' + std::to_string(number) + extension);
  return path;
}

JOV_Path MakeUnusedFilePath(const JOV_Path& folder, std::string_view name,
                            std::string_view extension) {
  std::string stem(name);
  std::ranges::replace(stem, '/', '-');
  JOV_Path file;
  do {
    file = InFolder(folder, stem + '.' + std::string(extension));
    stem += '_';
  } while (file.FileExists());
  return file;
}
