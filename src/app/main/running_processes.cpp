/*
 * Finds the user's running programs by their names under /proc. A product code of 0 means no
 * match, and Scan lists only processes with another code.
 */
#include "app/main/running_processes.h"

#include <fstream>

#include <sys/stat.h>
#include <unistd.h>

#include "foundation/files/path_list.h"

int64_t JOV_VektProcess::ProductCode(std::string_view name, Kind kind) {
  switch (kind) {
    case kCompanion:
      return name == "Kelvo 2" ? 2 : 0;
    case kOwn:
      return name == "Marlune" || name == "marlune" ? 27 : 0;
    case kOwnSecond:
      return name == "Marlune 2" ? 28 : 0;
  }
  return 0;
}

int64_t JOV_VektProcess::MatchPid(int64_t processId, Kind kind) {
  std::string name;
  // A process that has ended by now gives no name, and so 0.
  std::getline(std::ifstream("/proc/" + std::to_string(processId) + "/comm"), name);
  return ProductCode(name, kind);
}

bool JOV_VektProcess::Scan(std::vector<JOV_VektProcess>& list, Kind kind) {
  JOV_PathList entries;
  if (!JOV_Path("/proc").GetChildPaths(entries)) return false;
  for (const JOV_Path& entry : entries) {
    struct stat info;
    const bool isOwn = stat(entry.GetPathText().c_str(), &info) == 0 && info.st_uid == getuid();
    // An entry that isn't a number becomes 0, and /proc has no process 0 to match.
    const int64_t id = std::atoll(entry.GetFileName().c_str());
    if (const int64_t code = isOwn ? MatchPid(id, kind) : 0) list.push_back({id, code});
  }
  return true;
}
