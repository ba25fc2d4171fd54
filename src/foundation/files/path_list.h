#pragma once

#include <vector>

#include "foundation/files/path.h"

/// An ordered list of paths.
class JOV_PathList {
 public:
  void Add(JOV_Path path) { m_vPaths.push_back(std::move(path)); }
  /// False when an equal path is in the list already.
  bool AddUnique(const JOV_Path& path);
  /// Null outside the list.
  const JOV_Path* GetAt(long index) const;
  size_t GetCount() const { return m_vPaths.size(); }
  void Clear() { m_vPaths.clear(); }
  /// By file name, whatever the case of ASCII letters.
  void Sort();
  /// Deletes every listed file, and those folders that are empty.
  void DeleteAllFromDisk() const;

  auto begin() const { return m_vPaths.begin(); }
  auto end() const { return m_vPaths.end(); }

 private:
  std::vector<JOV_Path> m_vPaths;
};
