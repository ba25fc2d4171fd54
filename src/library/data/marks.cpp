/*
 * Keeps the marks in one database table for each kind and mirrors them in maps keyed by path and
 * member. Reading uses the maps alone; a change goes to the database first and reaches the map
 * only if that worked, so the two agree. After a scan, Follow first renews the stamps of marked
 * files that are still in place, then uses the stamps to find where the missing ones went.
 */
#include "library/data/marks.h"

namespace {

// In the order of the Table enum, whose values index both this array and m_Marks.
constexpr const char* kTables[] = {"favorites", "tags", "recent_downloads"};

std::string MakeSchema() {
  std::string schema;
  for (const std::string table : kTables)
    schema += "CREATE TABLE IF NOT EXISTS " + table +
              " (path, member, size, time, inode, value, PRIMARY KEY (path, member));";
  return schema;
}

}  // namespace

LibraryMarks::LibraryMarks(const JOV_Path& file)
    : m_Database(file, MakeSchema(), LibraryDatabase::kPutAside) {
  for (size_t table = 0; table < kTableCount; ++table)
    m_Database.Run(std::string("SELECT * FROM ") + kTables[table], {},
                   [&](LibraryDatabase::Row row) {
                     m_Marks[table][{row.GetText(0), row.GetNumber(1)}] = {
                         {row.GetNumber(2), row.GetNumber(3), row.GetNumber(4)}, row.GetText(5)};
                   });
}

// The reference leads into the map or to a shared empty string, and holds until that mark is
// erased.
const std::string& LibraryMarks::Get(Table table, const JOV_VektFileEntry& entry) const {
  static const std::string none;
  if (m_Marks[table].empty()) return none;
  const auto found = m_Marks[table].find({entry.path, entry.member});
  return found == m_Marks[table].end() ? none : found->second.value;
}

bool LibraryMarks::Erase(Table table, const Key& key) {
  if (!m_Database.Run(
          std::string("DELETE FROM ") + kTables[table] + " WHERE path = ? AND member = ?",
          {key.first, key.second}))
    return false;
  m_Marks[table].erase(key);
  return true;
}

bool LibraryMarks::Set(Table table, const JOV_VektFileEntry& entry, const std::string& value) {
  if (value.empty()) return Erase(table, {entry.path, entry.member});
  const FileStamp& stamp = entry.stamp;
  if (!m_Database.Run(std::string("REPLACE INTO ") + kTables[table] + " VALUES (?, ?, ?, ?, ?, ?)",
                      {entry.path, entry.member, stamp.size, stamp.time, stamp.inode, value}))
    return false;
  m_Marks[table][{entry.path, entry.member}] = {stamp, value};
  return true;
}

void LibraryMarks::Follow(const std::vector<JOV_VektFileEntry::Ptr>& entries) {
  std::multimap<int64_t, const JOV_VektFileEntry*> bySize;
  for (const Table table : {kFavorites, kTags, kRecentDownloads}) {
    // An edited file has to be known as it is now when it is moved later.
    for (const auto& entry : entries)
      if (const std::string value = Get(table, *entry);
          !value.empty() && m_Marks[table][{entry->path, entry->member}].stamp != entry->stamp)
        Set(table, *entry, value);

    // The loop runs over a copy, since Set and Erase change the map itself.
    for (const auto& [key, mark] : std::map(m_Marks[table])) {
      const JOV_Path former = key.first;
      if (former.FileExists()) continue;
      // Filled only when a marked file is missing, then kept for the other tables. The size is the
      // key because both ways of matching below need it to be equal.
      if (bySize.empty())
        for (const auto& entry : entries) bySize.emplace(entry->stamp.size, entry.get());
      for (auto [at, end] = bySize.equal_range(mark.stamp.size); at != end; ++at) {
        const JOV_VektFileEntry& entry = *at->second;
        // A move to another disk keeps only the name.
        const bool isSame =
            entry.stamp == mark.stamp || JOV_Path(entry.path).GetFileName() == former.GetFileName();
        // The mark of member 2 of a bundle may go only to member 2 of the bundle in its new place.
        if (!isSame || entry.member != key.second) continue;
        // The old mark is erased only after the new one is stored, so a failed write loses
        // nothing.
        if (Set(table, entry, mark.value)) Erase(table, key);
        break;
      }
    }
  }
}
