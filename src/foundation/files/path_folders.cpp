// Where a path finds the well-known folders.

#include <cerrno>

#include "foundation/files/path.h"

namespace {

std::string s_sAppSubfolder;
int s_nLastError = 0;

}  // namespace

bool JOV_Path::SetSystemFolder(platform::Folder folder) {
  return SetSystemFolderFilePath({}, folder);
}

bool JOV_Path::SetSystemFolderFilePath(std::string_view name, platform::Folder folder) {
  const std::string text = platform::GetFolder(folder);
  if (text.empty()) return false;
  SetFolderAndFileName(name, text);
  return true;
}

bool JOV_Path::SetTempFilePath(std::string_view name, bool bAppSubfolder) {
  const std::string inside = bAppSubfolder && !s_sAppSubfolder.empty() ? s_sAppSubfolder + "/" : "";
  return SetSystemFolderFilePath(inside + std::string(name), platform::Folder::kTemporary);
}

bool JOV_Path::SetResourcePath(std::string_view name) {
  JOV_Path file;
  if (!file.SetSystemFolderFilePath(name, platform::Folder::kResources) || !file.FileExists())
    return false;
  m_sPath = std::move(file.m_sPath);
  return true;
}

bool SetAppTempSubfolder(std::string_view name) {
  s_sAppSubfolder = name;
  JOV_Path folder;
  errno = 0;
  const bool made = folder.SetTempFilePath({}, true) && folder.CreateFolder();
  s_nLastError = made ? 0 : errno;
  return made;
}

int GetLastTempFolderError() { return s_nLastError; }
