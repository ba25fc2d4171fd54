/*
 * Decides which folders each kind of library covers and creates its manager on first request. A
 * fixed table gives each kind its index file and folders, and MakeRoots turns a row of it into the
 * list of roots. Designs also take in two folders from the settings, which is why FollowSettings
 * renews their roots alone.
 */
#include "library/views/libraries.h"

#include <algorithm>

#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"

namespace {

using Folders = JOV_VektAppFolders;

enum RootTexts : unsigned { kShapes = 122000, kPatterns = 122001, kTemplates = 122002 };

struct LibraryRow {
  const char* index;
  Folders::Folder delivered;
  unsigned deliveredTitle;  // 0 where nothing comes with the program
  Folders::Folder own;
  std::vector<Folders::Folder> downloads;
};

// The kind is the index here, so the rows must stand in the order of LibraryKind's values, and a
// new kind needs its row at the matching position.
const LibraryRow& GetRow(LibraryKind kind) {
  static const LibraryRow rows[] = {
      {"Designs.dat",
       Folders::kDeliveredLibrary,
       kShapes,
       Folders::kMyDesigns,
       {Folders::kDesignDownloads, Folders::kDesignSiteDownloads, Folders::kDesignSiteDownloads2}},
      {"Projects.dat", {}, 0, Folders::kMyProjects, {Folders::kProjectDownloads}},
      {"Patterns.dat",
       Folders::kDeliveredPatterns,
       kPatterns,
       Folders::kMyPatterns,
       {Folders::kPatternDownloads}},
      {"Templates.dat", Folders::kDeliveredMats, kTemplates, Folders::kMyMats, {}}};
  return rows[size_t(kind)];
}

LibraryRoot MakeRoot(const JOV_Path& folder, bool bShownEmpty) {
  std::string path = folder.GetPathText();
  // Without the slash the last part of the path is the folder's own name, which becomes the title:
  // "/a/Shapes/" gives "Shapes".
  if (path.ends_with('/')) path.pop_back();
  return {folder, JOV_Path(path).GetFileName(), false, bShownEmpty};
}

/// What lies in two roots would be listed twice.
void AddRootUnlessListed(std::vector<LibraryRoot>& roots, const JOV_Path& folder) {
  const auto holdsIt = [&folder](const LibraryRoot& root) {
    const std::string around = root.path.GetPathText();
    // Both sides end in a slash, so "/a/Art" holds itself and "/a/Art/Cats" but not "/a/Artwork".
    return (folder.GetPathText() + '/').starts_with(around.ends_with('/') ? around : around + '/');
  };
  if (std::ranges::none_of(roots, holdsIt)) roots.push_back(MakeRoot(folder, false));
}

std::vector<LibraryRoot> MakeRoots(LibraryKind kind) {
  const LibraryRow& row = GetRow(kind);
  std::vector<LibraryRoot> roots;
  if (row.deliveredTitle)
    roots.push_back({Folders::Get(row.delivered), JOV_String(row.deliveredTitle), true});
  roots.push_back(MakeRoot(Libraries::GetUserFolder(kind), true));
  for (const Folders::Folder folder : row.downloads)
    roots.push_back(MakeRoot(Folders::Get(folder), false));
  if (kind == LibraryKind::kDesigns) {
    AddRootUnlessListed(roots, JOV_VektAppSettings::Get().GetLibraryFolder());
    // Comes second, so an artwork folder inside the library folder just added is left out.
    AddRootUnlessListed(roots, JOV_VektAppSettings::Get().GetArtworkFolder());
  }
  return roots;
}

}  // namespace

JOV_VektMyLibraryManager& Libraries::Get(LibraryKind kind) {
  // Looked up first because the arguments below are worked out even if the key exists, and
  // MakeRoots creates the user's folder. References handed out stay valid, as a map doesn't move
  // its elements.
  if (const auto found = m_Managers.find(kind); found != m_Managers.end()) return found->second;
  return m_Managers
      .try_emplace(kind, kind, MakeRoots(kind),
                   Folders::GetFile(Folders::kData, GetRow(kind).index),
                   Folders::GetFile(Folders::kFavorites, "Library.dat"))
      .first->second;
}

void Libraries::FollowSettings() {
  // A manager that doesn't exist yet needs nothing, since MakeRoots reads the settings when Get
  // creates it.
  if (const auto found = m_Managers.find(LibraryKind::kDesigns); found != m_Managers.end())
    found->second.SetRoots(MakeRoots(LibraryKind::kDesigns));
}

JOV_Path Libraries::GetUserFolder(LibraryKind kind) {
  const JOV_Path folder = Folders::Get(GetRow(kind).own);
  folder.CreateFolder();
  return folder;
}
