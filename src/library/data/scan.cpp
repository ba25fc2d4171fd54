/*
 * Walks the root folders depth first and builds the flat lists of folders and entries. Each folder
 * notes how many entries there are before and after its subtree is walked, so its range covers
 * everything below it. Files whose stamp is unchanged keep their known entries, and only the
 * others are described anew. The set of entered folders is shared by all roots, so a folder
 * reached twice is listed where it was met first.
 */
#include "library/data/scan.h"

#include <set>

#include <dirent.h>
#include <sys/stat.h>

#include "foundation/limits.h"

namespace {

using Folder = JOV_VektFileEntryFolder;

struct Child {
  std::string name;
  FileStamp stamp;
  bool isFolder;
  bool isLink;
};

class Scan {
 public:
  Scan(LibraryKind kind, const KnownFiles& known, const Cancel& cancel)
      : m_eKind(kind), m_Known(known), m_Cancel(cancel) {
    contents.files.reserve(known.size());
  }

  void AddFolder(Folder folder, int depth) {
    std::vector<Child> children;
    // All of this is checked before Begin, so a folder that is left out leaves no trace in the
    // list. List has also closed the folder again before the walk goes deeper.
    if (depth > limits::kNesting || m_Cancel.IsCancelled() || !List(folder.path, children)) return;
    const long place = Begin(folder);
    for (const Child& child : children) {
      Folder inner{folder.path + '/' + child.name, child.name, place, folder.isReadOnly,
                   child.isLink};
      child.isFolder ? AddFolder(std::move(inner), depth + 1)
                     : AddFile(std::move(inner), child.stamp);
    }
    // The place is used instead of a reference, because the folders added below may have moved the
    // vector's storage. With 4 entries before and 3 found in here, first is 4 and last is 7.
    contents.folders[size_t(place)].last = contents.entries.size();
  }

  LibraryContents contents;

 private:
  long Begin(Folder folder) {
    // A file name may hold bytes that aren't UTF-8. Only the title is mended; the path must stay
    // as the disk has it.
    folder.title = JOV_String(folder.title).CreateValidUtf8Copy();
    folder.first = contents.entries.size();
    contents.folders.push_back(std::move(folder));
    return std::ssize(contents.folders) - 1;
  }

  /// Files before folders, each by name. False for a folder that was seen before.
  bool List(const std::string& path, std::vector<Child>& children) {
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(path.c_str()), closedir);
    struct stat status;
    // Device and inode name a folder whatever path leads to it, which ends the walk when links
    // form a circle.
    if (!folder || fstat(dirfd(folder.get()), &status) != 0 ||
        !m_Entered.emplace(status.st_dev, status.st_ino).second)
      return false;
    while (const dirent* child = readdir(folder.get())) {
      if (child->d_name[0] == '.') continue;
      const bool isWanted = IsLibraryFile(m_eKind, child->d_name);
      // A plain file with an unwanted name is dropped without the cost of fstatat. Links do need
      // it: the flag 0 follows them, so the stamp is the target's, and a link to nothing is
      // skipped.
      if ((child->d_type == DT_REG && !isWanted) ||
          fstatat(dirfd(folder.get()), child->d_name, &status, 0) != 0)
        continue;
      const bool isFolder = S_ISDIR(status.st_mode);
      if (!isFolder && !(isWanted && S_ISREG(status.st_mode))) continue;
      const auto time =
          uint64_t(status.st_mtim.tv_sec) * 1'000'000'000 + uint64_t(status.st_mtim.tv_nsec);
      children.push_back({child->d_name,
                          {status.st_size, int64_t(time), int64_t(status.st_ino)},
                          isFolder,
                          isFolder && JOV_Path(path + '/' + child->d_name).IsShortcut()});
    }
    // A link comes last, so that a folder that is there itself is shown in its own place.
    std::ranges::sort(children, [](const Child& a, const Child& b) {
      // Files have rank 0, folders 1 and linked folders 2. The last comparison settles names that
      // differ only in case, so that unchanged folders give the same order in each scan; Refresh
      // compares the lists in order.
      const int rank = (a.isFolder + a.isLink) - (b.isFolder + b.isLink);
      const int order = rank ? rank : StringCompareNoCase(a.name, b.name);
      return order ? order < 0 : a.name < b.name;
    });
    return true;
  }

  /// A bundle becomes the folder.
  void AddFile(Folder file, const FileStamp& stamp) {
    if (m_Cancel.IsCancelled()) return;
    const auto known = m_Known.find(file.path);
    // Describe has to return at least one entry, since front() is taken without a check. Reusing
    // the known vector keeps its pointers, by which Refresh and Store recognize an unchanged file.
    const bool isKnown = known != m_Known.end() && known->second.front()->stamp == stamp;
    const auto& entries = contents.files[file.path] =
        isKnown ? known->second : JOV_VektFileEntry::Describe(file.path, stamp);
    if (entries.front()->IsInBundle()) {
      file.title = JOV_Path(file.path).GetFileName(JOV_Path::kWithoutExtension);
      file.isBundle = true;
      // The members are appended only below, so the end of the range is worked out in advance.
      file.last = contents.entries.size() + entries.size();
      Begin(std::move(file));
    }
    contents.entries.insert(contents.entries.end(), entries.begin(), entries.end());
  }

  const LibraryKind m_eKind;
  const KnownFiles& m_Known;
  const Cancel& m_Cancel;
  std::set<std::pair<dev_t, ino_t>> m_Entered;
};

}  // namespace

LibraryContents ScanLibrary(LibraryKind kind, const std::vector<LibraryRoot>& roots,
                            const KnownFiles& known, const Cancel& cancel) {
  Scan scan(kind, known, cancel);
  std::vector<Folder>& folders = scan.contents.folders;
  for (const LibraryRoot& root : roots) {
    std::string path = root.path.GetPathText();
    // Paths are joined with a slash and later compared as text, so a doubled one would keep
    // folders from being found.
    if (path.ends_with('/')) path.pop_back();
    const size_t count = folders.size();
    scan.AddFolder({path, root.title.Std(), -1, root.isReadOnly}, 0);
    // Just one new folder means that the root has no subfolders, so no parent number points at the
    // one removed.
    if (!root.isShownEmpty && folders.size() == count + 1 &&
        folders.back().first == folders.back().last)
      folders.pop_back();
  }
  return std::move(scan.contents);
}
