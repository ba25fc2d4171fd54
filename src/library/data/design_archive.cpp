#include "library/data/design_archive.h"

#include "foundation/files/zip_archive.h"
#include "foundation/string.h"

namespace {

std::optional<int> FindKeyWord(JOV_String name) {
  name.MakeLower();
  if (name.Std().find("svg") != std::string::npos) return 0;
  if (name.Std().find("bundle") != std::string::npos) return 1;
  return {};
}

}  // namespace

std::optional<int> FindDesignSite(const JOV_Path& archive) {
  std::vector<std::string> names;
  if (!ListZipEntries(archive, names) || names.empty()) return {};
  names.insert(names.begin(), archive.GetFileName());
  for (const std::string& name : names)
    if (const auto site = FindKeyWord(name.substr(0, name.find('/')))) return site;
  return {};
}

JOV_Path UnpackDesignArchive(const JOV_Path& archive, const JOV_Path& siteFolder) {
  std::vector<std::string> names;
  if (!ListZipEntries(archive, names) || !siteFolder.CreateFolder()) return {};
  const std::optional<std::string> common = GetZipCommonFolder(names);
  const std::string name = common.value_or(archive.GetFileName(JOV_Path::kWithoutExtension));
  if (name.find_first_not_of('.') == name.npos) return {};
  JOV_Path folder;
  folder.SetFolderAndFileName(name, siteFolder);
  const bool isWhole = common ? UnzipArchive(archive, siteFolder)
                              : folder.CreateFolder() && UnzipArchive(archive, folder);
  return isWhole ? folder : JOV_Path();
}
