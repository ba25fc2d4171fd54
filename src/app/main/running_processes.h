#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

/// A running program of the maker's. Whether a working folder is still in use is told by its lock
/// instead: names can be anybody's.
struct JOV_VektProcess {
  enum Kind : int { kCompanion = 2, kOwn = 17, kOwnSecond = 22 };

  int64_t nProcessId = 0;
  int64_t nProductCode = 0;

  // 0 for a name, or a process, that isn't of the kind.
  static int64_t ProductCode(std::string_view name, Kind kind);
  static int64_t MatchPid(int64_t processId, Kind kind);
  /// Appends those of the kind that the user runs. False when the system doesn't tell what runs.
  static bool Scan(std::vector<JOV_VektProcess>& list, Kind kind);
};
