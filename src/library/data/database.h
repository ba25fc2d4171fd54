#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "foundation/files/path.h"

struct sqlite3;
struct sqlite3_stmt;

/// An SQLite file. Values reach it as bound parameters only. One thread at a time.
class LibraryDatabase {
 public:
  /// Texts are kept as they are, whatever bytes they hold.
  using Value = std::variant<int64_t, std::string_view>;

  class Row {
   public:
    explicit Row(sqlite3_stmt* statement) : m_pStatement(statement) {}
    int64_t GetNumber(int column) const;
    std::string GetText(int column) const;

   private:
    sqlite3_stmt* m_pStatement;
  };

  /// What becomes of a damaged file before it is made anew.
  enum Damaged { kDelete, kPutAside };

  /// The file is opened when it is first used, and again when it has gone meanwhile. The schema is
  /// run each time.
  LibraryDatabase(JOV_Path file, std::string schema, Damaged damaged = kDelete);
  ~LibraryDatabase();
  LibraryDatabase(const LibraryDatabase&) = delete;
  LibraryDatabase& operator=(const LibraryDatabase&) = delete;

  bool Run(const std::string& sql, const std::vector<Value>& values = {},
           const std::function<void(Row)>& onRow = {});
  /// All that the work runs, or nothing when it answers false.
  bool RunTogether(const std::function<bool()>& work);

 private:
  bool Open();
  void Close();
  /// Does away with a file that the result shows to be damaged.
  bool Check(int result);

  const JOV_Path m_file;
  const std::string m_sSchema;
  const Damaged m_eDamaged;
  sqlite3* m_pDatabase = nullptr;
};
