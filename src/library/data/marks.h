#pragma once

#include <array>
#include <map>

#include "library/data/database.h"
#include "library/data/entry.h"

/// What the user has said about entries, and which have been downloaded. Unlike the index this
/// can't be made again, so it has a file of its own.
class LibraryMarks {
 public:
  enum Table { kFavorites, kTags, kRecentDownloads, kTableCount };

  explicit LibraryMarks(const JOV_Path& file);

  /// Empty for an entry without this mark.
  const std::string& Get(Table table, const JOV_VektFileEntry& entry) const;
  /// An empty value takes it away. False, changing nothing, when it can't be stored.
  bool Set(Table table, const JOV_VektFileEntry& entry, const std::string& value);
  /// Hands the marks of files that have gone to the entries that they have become, by a move or
  /// another name. The others stay: their disk may be back tomorrow.
  void Follow(const std::vector<JOV_VektFileEntry::Ptr>& entries);

 private:
  struct Mark {
    FileStamp stamp;
    std::string value;
  };
  using Key = std::pair<std::string, int64_t>;  // path and member

  bool Erase(Table table, const Key& key);

  LibraryDatabase m_Database;
  std::array<std::map<Key, Mark>, kTableCount> m_Marks;
};
