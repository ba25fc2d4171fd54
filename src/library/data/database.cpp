/*
 * Opens an SQLite file on demand and runs statements on it. Run starts with Open, and its SQLite
 * results go through Check, which closes and removes a file that can't be used, so that the next
 * Open builds a new one from the schema. RunTogether wraps several such calls in one transaction.
 */
#include "library/data/database.h"

#include <sqlite3.h>

int64_t LibraryDatabase::Row::GetNumber(int column) const {
  return sqlite3_column_int64(m_pStatement, column);
}

std::string LibraryDatabase::Row::GetText(int column) const {
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_pStatement, column));
  return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(m_pStatement, column))) : "";
}

LibraryDatabase::LibraryDatabase(JOV_Path file, std::string schema, Damaged damaged)
    : m_file(std::move(file)), m_sSchema(std::move(schema)), m_eDamaged(damaged) {}

LibraryDatabase::~LibraryDatabase() { Close(); }

void LibraryDatabase::Close() { sqlite3_close(std::exchange(m_pDatabase, nullptr)); }

bool LibraryDatabase::Check(int result) {
  if (result == SQLITE_OK || result == SQLITE_DONE) return true;
  // SQLITE_ERROR: its tables aren't ours.
  if (result != SQLITE_CORRUPT && result != SQLITE_NOTADB && result != SQLITE_ERROR) return false;
  // Must come before the file is moved or deleted, and tells Open by the null pointer that a new
  // start is worthwhile.
  Close();
  if (m_eDamaged == kPutAside)
    JOV_Path(m_file).MoveTo(m_file.GetPathText() + ".damaged", true);
  else
    m_file.DeleteFile();
  return false;
}

bool LibraryDatabase::Open() {
  constexpr int kPatience = 2000;  // milliseconds, for another running copy of the program
  if (m_pDatabase && m_file.FileExists()) return true;
  for (int attempt = 0; attempt < 2; ++attempt) {
    Close();
    if (sqlite3_open(m_file.GetPathText().c_str(), &m_pDatabase) != SQLITE_OK) break;
    sqlite3_busy_timeout(m_pDatabase, kPatience);
    if (Check(sqlite3_exec(m_pDatabase, m_sSchema.c_str(), nullptr, nullptr, nullptr))) return true;
    // Still open means that Check kept the file, as when it is locked, and a second attempt is no
    // use.
    if (m_pDatabase) break;
  }
  Close();
  return false;
}

bool LibraryDatabase::Run(const std::string& sql, const std::vector<Value>& values,
                          const std::function<void(Row)>& onRow) {
  if (!Open()) return false;
  sqlite3_stmt* statement = nullptr;
  int result = sqlite3_prepare_v2(m_pDatabase, sql.c_str(), -1, &statement, nullptr);
  if (result != SQLITE_OK) return Check(result);
  int place = 0;
  // Places count from 1. SQLITE_STATIC makes no copy, so the texts must live until the statement
  // is finalized. An empty text needs a pointer that isn't null, or it would be bound as NULL.
  for (const Value& value : values)
    if (const auto* text = std::get_if<std::string_view>(&value))
      sqlite3_bind_blob64(statement, ++place, text->empty() ? "" : text->data(), text->size(),
                          SQLITE_STATIC);
    else
      sqlite3_bind_int64(statement, ++place, std::get<int64_t>(value));
  while ((result = sqlite3_step(statement)) == SQLITE_ROW)
    if (onRow) onRow(Row(statement));
  // Before Check, because sqlite3_close refuses a connection that still has statements.
  sqlite3_finalize(statement);
  return Check(result);
}

// Takes the write lock at the start, so waiting for another writer happens before any work is
// done. Calls must not be nested: SQLite answers a second BEGIN with SQLITE_ERROR.
bool LibraryDatabase::RunTogether(const std::function<bool()>& work) {
  if (!Run("BEGIN IMMEDIATE")) return false;
  if (work() && Run("COMMIT")) return true;
  Close();  // takes it back
  return false;
}
