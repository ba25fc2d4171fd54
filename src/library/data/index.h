#pragma once

#include <mutex>
#include <unordered_map>

#include "library/data/database.h"
#include "library/data/entry.h"

/// The entries of each file, by its path.
using KnownFiles = std::unordered_map<std::string, std::vector<JOV_VektFileEntry::Ptr>>;

/// What has been read of a library's files, so that it needn't be again. It is only a cache: a file
/// that has changed is read anew, and so is everything when the index is lost. Any thread.
class LibraryIndex {
 public:
  explicit LibraryIndex(const JOV_Path& file);

  KnownFiles Load();
  /// Writes what differs between the two.
  void Store(const KnownFiles& before, const KnownFiles& after);

  /// Nothing when none was stored for the file as it is now; empty for a file that shows nothing.
  std::optional<std::string> FindThumbnail(const JOV_VektFileEntry& entry);
  void StoreThumbnail(const JOV_VektFileEntry& entry, std::string_view bytes);

 private:
  std::mutex m_mutex;
  LibraryDatabase m_Database;
};
