#pragma once

#include <optional>
#include <string>
#include <vector>

#include "foundation/files/path.h"

/// The automatic saves that runs of the program have left which did not end properly. Those of runs
/// that are still going on are never among them.
class LeftDocuments {
 public:
  /// Looks for them, and deletes what such runs have left besides.
  LeftDocuments();

  bool IsEmpty() const { return m_vFolders.empty(); }
  size_t GetCount() const { return m_vFolders.size(); }

  /// Makes a project file of each in the folder for recovered projects, and answers how many. What
  /// couldn't be read or written as a whole stays, to be offered again.
  size_t RecoverAll();
  void DiscardAll();

 private:
  void Scan();

  std::vector<JOV_Path> m_vFolders;
};

/// The files in that folder, the newest first.
std::vector<JOV_Path> ListRecoveredProjects();

struct RecoveredProject {
  std::string title;  // may be empty
  std::string time;   // when its work was last saved, as "2026-03-14, 09:26"
};
/// Nothing for any other file than one of those.
std::optional<RecoveredProject> DescribeRecoveredProject(const JOV_Path& file);
