#include "foundation/files/unused_path.h"

#include <algorithm>

JOV_Path MakeUnusedFilePath(const JOV_Path& folder, std::string_view name,
                            std::string_view extension) {
  std::string stem(name);
  std::ranges::replace(stem, '/', '-');
  JOV_Path file;
  do {
    file.SetFolderAndFileName(stem + '.' + std::string(extension), folder);
    stem += '_';
  } while (file.FileExists());
  return file;
}
