#include "library/data/design_archive.h"

#include <algorithm>

#include "foundation/files/in_folder.h"
#include "foundation/files/zip_archive.h"
#include "foundation/string.h"

namespace {

std::optional<int> FindKeyWord(JOV_String name) {
  name.MakeLower();
  if (name.Std().find("svg") != std::string::npos) return 0;
  if (name.Std().find("bundle") != std::string::npos) return 1;
  return {};
}

bool HoldsTheSame(const JOV_Path& folder, const JOV_Path& unpacked,
                  const std::vector<std::string>& names) {
  return std::ranges::all_of(names, [&](const std::string& name) {
    const JOV_Path own = InFolder(unpacked, name), other = InFolder(folder, name);
    return own.FolderExists() ? other.FolderExists() : own.ReadFile() == other.ReadFile();
  });
}

}  // namespace

bool IsDesignArchive(const JOV_Path& file) {
  return StringCompareNoCase(file.GetExtension(), "zip") == 0;
}

std::optional<int> FindDesignSite(const JOV_Path& archive) {
  std::vector<std::string> names;
  if (!ListZipEntries(archive, names) || names.empty()) return {};
  names.insert(names.begin(), archive.GetFileName());
  // A folder may have a name of its own, and the word be that of a folder or file in it.
  for (const bool isWhole : {false, true})
    for (const std::string& name : names)
      if (const auto site = FindKeyWord(isWhole ? name : name.substr(0, name.find('/'))))
        return site;
  return {};
}

JOV_Path UnpackDesignArchive(const JOV_Path& archive, const JOV_Path& siteFolder,
                             const Cancel& cancel) {
  std::vector<std::string> names;
  if (!ListZipEntries(archive, names) || !siteFolder.CreateFolder()) return {};
  const std::optional<std::string> common = GetZipCommonFolder(names);
  const std::string name = common.value_or(archive.GetFileName(JOV_Path::kWithoutExtension));
  if (name.find_first_not_of('.') == name.npos) return {};

  // Out of the library's sight until it is whole.
  const JOV_Path hidden = FindFreeName(siteFolder, ".unpacking");
  JOV_Path fresh = InFolder(hidden, name), folder = InFolder(siteFolder, name);
  bool isWhole = hidden.CreateFolder() && fresh.CreateFolder() &&
                 UnzipArchive(archive, common ? hidden : fresh, false, cancel);
  // Many archives call their folder the same, and none may take the place of another.
  if (isWhole && !HoldsTheSame(common ? siteFolder : folder, common ? hidden : fresh, names)) {
    folder = FindFreeName(siteFolder, name);
    isWhole = fresh.MoveTo(folder, false);
  }
  hidden.DeleteFolder(true);
  return isWhole ? folder : JOV_Path();
}
