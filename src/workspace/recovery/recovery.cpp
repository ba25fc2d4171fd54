/*
 * Turns automatic saves left in stale working folders into project files, and lists and describes
 * those files. Scan collects the saves, and RecoverAll or DiscardAll works through them and scans
 * again. The file names carry the data between the two halves: ChooseName puts time and title into
 * them, and DescribeRecoveredProject reads them back.
 */
#include "workspace/recovery/recovery.h"

#include <algorithm>
#include <cstdio>

#include "document/data.h"
#include "foundation/files/file_info.h"
#include "foundation/files/path_list.h"
#include "project/auto_save_files.h"
#include "project/project_file.h"
#include "workspace/settings/app_folders.h"

namespace {

using Folders = JOV_VektAppFolders;

/// By the time of the last save, with a number where that is taken, and then the title.
JOV_Path ChooseName(const JOV_Path& folder, const JOV_String& title) {
  constexpr size_t kLongestTitle = 200;  // bytes: a file's name has 255
  std::string ending = title.IsEmpty() ? "" : ' ' + title.Std().substr(0, kLongestTitle);
  // The cut counts bytes and may split a UTF-8 character, hence the valid copy.
  ending = JOV_String(ending).CreateValidUtf8Copy() + ".dravo5";
  std::ranges::replace(ending, '/', '-');
  JOV_Date date;
  JOV_FileInfo(GetAutoSaveIndex(folder)).GetModifiedDate(date);
  const JOV_String stem =
      FormatString("%04d_%02d_%02d_%02d_%02d_%02d", date.GetYear(), date.GetMonth(), date.GetDay(),
                   date.GetHour(), date.GetMinute(), date.GetSecond());
  // The second save of the same second gets "_2", as in "2026_03_14_09_26_53_2 Sign.dravo5".
  // RecoverAll writes each file before it chooses the next name, so equal times don't collide.
  for (int number = 1;; ++number) {
    const std::string suffix = number > 1 ? "_" + std::to_string(number) : "";
    const JOV_Path file = Folders::GetFile(Folders::kRecovery, stem.Std() + suffix + ending);
    if (!file.FileExists()) return file;
  }
}

}  // namespace

LeftDocuments::LeftDocuments() { Scan(); }

void LeftDocuments::Scan() {
  m_vFolders.clear();
  for (const JOV_Path& run : Folders::ClaimStaleWorkingFolders()) {
    const size_t before = m_vFolders.size();
    JOV_PathList folders;
    if (!run.GetChildPaths(folders)) continue;
    for (const JOV_Path& folder : folders)
      if (!folder.IsShortcut() && GetAutoSaveIndex(folder).FileExists())
        m_vFolders.push_back(folder);
    // Only a run that added nothing to the list is discarded; one whose content can't be listed is
    // left as it is.
    if (m_vFolders.size() == before) Folders::DiscardStaleWorkingFolder(run);
  }
}

size_t LeftDocuments::RecoverAll() {
  size_t count = 0;
  for (const JOV_Path& folder : m_vFolders) {
    JOV_VektData data;
    const AutoSaveRead read = ReadAutoSave(folder, data);
    if (read == AutoSaveRead::kNothing ||
        !JOV_VektDravoWriter().Write(ChooseName(folder, data.GetTitle()), data,
                                     kWritePagePreview | kWriteFolder))
      continue;
    ++count;
    // A save that was read in part has its project file and is counted, but stays in its folder,
    // so a later call makes another file of it.
    if (read == AutoSaveRead::kWhole) DeleteAutoSave(folder);
  }
  // Reads anew what is left, and discards the run folders that have no save any more.
  Scan();
  return count;
}

void LeftDocuments::DiscardAll() {
  for (const JOV_Path& folder : m_vFolders) DeleteAutoSave(folder);
  Scan();
}

std::vector<JOV_Path> ListRecoveredProjects() {
  JOV_PathList all;
  Folders::Get(Folders::kRecovery).GetChildPaths(all);
  std::vector<JOV_Path> files;
  for (const JOV_Path& file : all)
    if (file.GetExtension().starts_with("dravo") && !file.FolderExists()) files.push_back(file);
  // The zero-padded times sort by age, so this gives the newest first as long as GetChildPaths
  // lists by ascending name.
  std::ranges::reverse(files);
  return files;
}

std::optional<RecoveredProject> DescribeRecoveredProject(const JOV_Path& file) {
  const std::string name = file.GetFileName(JOV_Path::kWithoutExtension);
  int year = 0, month = 0, day = 0, hour = 0, minute = 0;
  // The file must lie in the recovery folder itself, and all five numbers must be read. Seconds
  // and a "_2" are ignored.
  if (Folders::GetFile(Folders::kRecovery, file.GetFileName()).GetPathText() !=
          file.GetPathText() ||
      std::sscanf(name.c_str(), "%4d_%2d_%2d_%2d_%2d", &year, &month, &day, &hour, &minute) != 5)
    return {};
  const JOV_String text = FormatString("%04d-%02d-%02d, %02d:%02d", year, month, day, hour, minute);
  // The time and number have no space, so the title is all that follows the first one.
  const size_t space = name.find(' ');
  return RecoveredProject{space == std::string::npos ? "" : name.substr(space + 1), text.Std()};
}
