#include "workspace/settings/app_folders.h"

#include <cstdlib>
#include <map>
#include <mutex>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "foundation/files/path_list.h"

namespace {

using Folders = JOV_VektAppFolders;
using enum platform::Folder;

enum Need { kNotMade, kWanted, kNeeded };

struct Row {
  platform::Folder base;
  const char* path;
  Need need = kNeeded;
};

/// In the order of JOV_VektAppFolders::Folder.
constexpr Row kRows[] = {
    {kDocuments, "Nimbra"},
    {kDocuments, "Nimbra/Logs"},
    {kDocuments, "Nimbra/My Projects"},
    {kDocuments, "Nimbra/My Designs"},
    {kDocuments, "Nimbra/My Fonts"},
    {kDocuments, "Nimbra/My Patterns"},
    {kDocuments, "Nimbra/My Mats"},
    {kDocuments, "Nimbra/Design Downloads"},
    {kDocuments, "Nimbra/Pattern Downloads"},
    {kDocuments, "Nimbra/Font Downloads"},
    {kDocuments, "Nimbra/Project Downloads"},
    {kDocuments, "Nimbra/Web Designs"},
    {kDocuments, "Nimbra/Web Designs 2"},
    {kDocuments, "Nimbra/RQM Shapes", kNotMade},
    {kDocuments, "Nimbra/RQM Projects", kNotMade},
    {kDocuments, "Nimbra/Pens"},
    {kDocuments, "Nimbra/Palettes", kNotMade},
    {kDocuments, "Nimbra/Mats", kNotMade},
    {kDocuments, "Nimbra/Gradients"},
    {kDocuments, "Nimbra/Line Styles"},
    {kDocuments, "Nimbra/Presets"},
    {kDocuments, "Nimbra/CutPlugins", kWanted},
    {kDocuments, "Nimbra/Data"},
    {kDocuments, "Nimbra/Data/Favorites"},
    {kDocuments, "Nimbra/Data/MARLUNE2"},
    {kDocuments, "Nimbra/Data/MARLUNE2/Prefs"},
    {kDocuments, "Nimbra/Data/MARLUNE2/Recovery"},
    {kDocuments, "Nimbra/Data/MARLUNE2/Recent"},
    {kDocuments, "Nimbra/Data/MARLUNE2/Spool", kWanted},
    {kShared, "Nimbra", kWanted},
    {kShared, "Nimbra/Library", kNotMade},
    {kShared, "Nimbra/Artwork", kNotMade},
    {kTemporary, "Import", kWanted},
    {kTemporary, "dtest"},
    {kResources, "Library", kNotMade},
    {kResources, "Patterns", kNotMade},
    {kResources, "Mats", kNotMade},
};
static_assert(std::size(kRows) == Folders::kFolderCount);

// A run holds the lock on a file in its working folder, which the system gives back however the
// run ends. Process numbers and names would tell nothing after a restart.

struct WorkingFolders {
  std::mutex mutex;
  JOV_Path own;
  std::map<std::string, int> locks;  // by folder: its own and those that it has claimed

  bool Lock(const JOV_Path& folder, int flags) {
    const std::string file = folder.GetPathText() + "/.lock";
    const int handle = open(file.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600);
    if (handle < 0) return false;
    if (flock(handle, LOCK_EX | LOCK_NB) == 0)
      return locks.emplace(folder.GetPathText(), handle).second;
    close(handle);
    return false;
  }

  bool Delete(const JOV_Path& folder) {
    const auto lock = locks.extract(folder.GetPathText());
    if (!lock) return false;
    const bool deleted = folder.DeleteFolder(true);
    close(lock.mapped());
    return deleted;
  }
};

WorkingFolders& GetWorkingFolders() {
  static WorkingFolders folders;
  return folders;
}

JOV_Path GetFolderOfRuns() {
  JOV_Path folder;
  return folder.SetSystemFolderFilePath("Assets", kTemporary) && folder.CreateFolder() ? folder
                                                                                       : JOV_Path();
}

}  // namespace

JOV_Path JOV_VektAppFolders::Get(Folder folder) {
  const Row& row = kRows[folder];
  JOV_Path path;
  if (row.base == kTemporary)
    path.SetTempFilePath(row.path, true);
  else
    path.SetSystemFolderFilePath(row.path, row.base);
  return path;
}

JOV_Path JOV_VektAppFolders::GetFile(Folder folder, std::string_view name) {
  JOV_Path path = Get(folder);
  if (!path.IsEmpty()) path.SetFolderAndFileName(name, Get(folder));
  return path;
}

bool JOV_VektAppFolders::CreateFolders() {
  bool complete = !GetWorkingFolder().IsEmpty();
  for (int folder = 0; folder < kFolderCount; ++folder) {
    const Need need = kRows[folder].need;
    if (need != kNotMade && !Get(Folder(folder)).CreateFolder() && need == kNeeded)
      complete = false;
  }
  return complete;
}

JOV_Path JOV_VektAppFolders::GetWorkingFolder() {
  WorkingFolders& folders = GetWorkingFolders();
  const std::lock_guard guard(folders.mutex);
  // Another run that is just starting may take a new folder for a stale one before it is locked.
  for (int attempt = 0; folders.own.IsEmpty() && attempt < 3; ++attempt) {
    const JOV_Path runs = GetFolderOfRuns();
    std::string name = runs.GetPathText() + "/" + std::to_string(getpid()) + "-XXXXXX";
    if (!runs.IsEmpty() && mkdtemp(name.data()) && folders.Lock(name, O_CREAT)) folders.own = name;
  }
  return folders.own;
}

void JOV_VektAppFolders::DeleteWorkingFolder() {
  WorkingFolders& folders = GetWorkingFolders();
  const std::lock_guard guard(folders.mutex);
  folders.Delete(std::exchange(folders.own, {}));
}

std::vector<JOV_Path> JOV_VektAppFolders::ClaimStaleWorkingFolders() {
  WorkingFolders& folders = GetWorkingFolders();
  const std::lock_guard guard(folders.mutex);
  JOV_PathList entries;
  if (const JOV_Path runs = GetFolderOfRuns(); !runs.IsEmpty()) runs.GetChildPaths(entries);
  for (const JOV_Path& entry : entries)
    if (!entry.IsShortcut()) folders.Lock(entry, 0);

  std::vector<JOV_Path> stale;
  for (const auto& [folder, lock] : folders.locks)
    if (folder != folders.own.GetPathText()) stale.emplace_back(folder);
  return stale;
}

bool JOV_VektAppFolders::DiscardStaleWorkingFolder(const JOV_Path& folder) {
  WorkingFolders& folders = GetWorkingFolders();
  const std::lock_guard guard(folders.mutex);
  return folder.GetPathText() != folders.own.GetPathText() && folders.Delete(folder);
}
