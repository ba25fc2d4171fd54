#pragma once

#include <vector>

#include "foundation/files/path.h"

/// The projects that were opened or saved last, the newest first.
class JOV_RecentMenuData {
 public:
  static constexpr size_t kMaximum = 10;

  const std::vector<JOV_Path>& GetPaths() const { return m_vPaths; }
  /// One that is there already moves to the front.
  void AddPath(const JOV_Path& path);
  void Remove(const JOV_Path& path);
  void RemoveMissingFiles();
  void Clear() { m_vPaths.clear(); }

  /// In place of what the list held. False, leaving it empty, when there is no such file.
  bool ReadFile(const JOV_Path& file);
  bool WriteFile(const JOV_Path& file) const;

 private:
  std::vector<JOV_Path> m_vPaths;
};
