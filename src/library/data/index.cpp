/*
 * Keeps the entries and thumbnails of a library in one SQL table, a row for each path and member.
 * A scan starts from what Load returns and hands the difference to Store, while thumbnails are
 * looked up and added row by row. One mutex guards the database, as scans and thumbnails run on
 * workers of their own.
 */
#include "library/data/index.h"

namespace {

constexpr char kSchema[] =
    "PRAGMA synchronous = OFF;"
    // The pictures in the former ones lacked things that are seen by now.
    "DROP TABLE IF EXISTS files;"
    "DROP TABLE IF EXISTS entries;"
    "DROP TABLE IF EXISTS listed;"
    "CREATE TABLE IF NOT EXISTS items (path, member, size, time, inode, title, keywords, "
    "design_id,"
    " thumbnail, PRIMARY KEY (path, member))";

}  // namespace

LibraryIndex::LibraryIndex(const JOV_Path& file) : m_Database(file, kSchema) {}

KnownFiles LibraryIndex::Load() {
  const std::lock_guard lock(m_mutex);
  KnownFiles files;
  const auto add = [&](LibraryDatabase::Row row) {
    auto entry = std::make_shared<JOV_VektFileEntry>(
        JOV_VektFileEntry{row.GetText(0),
                          row.GetNumber(1),
                          {row.GetNumber(2), row.GetNumber(3), row.GetNumber(4)},
                          row.GetText(5),
                          row.GetText(6),
                          uint32_t(row.GetNumber(7))});
    files[entry->path].push_back(entry);
  };
  // The rows come sorted by member, so the vector of a bundle keeps its members in order. When the
  // query fails midway, the partial map is dropped for an empty one, and every file is read again.
  const bool isWhole = m_Database.Run(
      "SELECT path, member, size, time, inode, title, keywords, design_id FROM items"
      " ORDER BY path, member",
      {}, add);
  return isWhole ? std::move(files) : KnownFiles();
}

void LibraryIndex::Store(const KnownFiles& before, const KnownFiles& after) {
  // The vectors compare pointers, not contents. A scan reuses the entries of unchanged files, so
  // equal vectors mean that there is nothing to write.
  const auto isIn = [](const KnownFiles& files, const KnownFiles::value_type& file) {
    const auto found = files.find(file.first);
    return found != files.end() && found->second == file.second;
  };
  const std::lock_guard lock(m_mutex);
  m_Database.RunTogether([&] {
    // Old rows go first: a bundle that shrank from five members to three would otherwise keep its
    // rows 3 and 4.
    for (const auto& file : before)
      if (!isIn(after, file) && !m_Database.Run("DELETE FROM items WHERE path = ?", {file.first}))
        return false;
    for (const auto& file : after) {
      if (isIn(before, file)) continue;
      for (const JOV_VektFileEntry::Ptr& entry : file.second)
        if (!m_Database.Run(
                "REPLACE INTO items VALUES (?, ?, ?, ?, ?, ?, ?, ?, NULL)",
                {entry->path, entry->member, entry->stamp.size, entry->stamp.time,
                 entry->stamp.inode, entry->title, entry->keywords, int64_t{entry->designId}}))
          return false;
    }
    return true;
  });
}

std::optional<std::string> LibraryIndex::FindThumbnail(const JOV_VektFileEntry& entry) {
  const std::lock_guard lock(m_mutex);
  std::optional<std::string> bytes;
  // Store writes NULL for a picture that hasn't been made yet, so such a row counts as nothing
  // found.
  m_Database.Run(
      "SELECT thumbnail FROM items"
      " WHERE path = ? AND member = ? AND size = ? AND time = ? AND thumbnail IS NOT NULL",
      {entry.path, entry.member, entry.stamp.size, entry.stamp.time},
      [&](LibraryDatabase::Row row) { bytes = row.GetText(0); });
  return bytes;
}

void LibraryIndex::StoreThumbnail(const JOV_VektFileEntry& entry, std::string_view bytes) {
  const std::lock_guard lock(m_mutex);
  // With size and time in the condition, a picture made from an outdated entry matches no row and
  // can't end up at the newer file.
  m_Database.Run(
      "UPDATE items SET thumbnail = ? WHERE path = ? AND member = ? AND size = ? AND time = ?",
      {bytes, entry.path, entry.member, entry.stamp.size, entry.stamp.time});
}
