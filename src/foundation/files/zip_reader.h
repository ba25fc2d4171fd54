#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/files/path.h"

/// Goes through the entries of a ZIP archive, for the functions of zip_archive.h.
class ZipReader {
 public:
  struct Entry {
    std::string name;
    uint64_t size = 0;
  };

  /// Without a file, or with one that is no archive, it has no entries.
  explicit ZipReader(JOV_File file);
  ~ZipReader();
  ZipReader(const ZipReader&) = delete;
  ZipReader& operator=(const ZipReader&) = delete;

  uint64_t GetCount() const { return m_nCount; }
  /// Nothing where the directory is damaged, and for an entry of 4 GiB or more.
  std::optional<Entry> NextEntry();
  /// Hands out the content of that entry in pieces. False when it is damaged or a piece is refused.
  bool ReadContent(const std::function<bool(std::string_view)>& take);

 private:
  long Seek(uint64_t offset, int origin);
  size_t Read(char* target, size_t size);

  JOV_File m_pFile;
  void* m_pArchive = nullptr;
  uint64_t m_nCount = 0;
  bool m_bBegun = false;
  bool m_bInDirectory = false;
  std::string m_sHeader;  // the library gets this before what follows in the file
};
