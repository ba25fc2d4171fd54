#pragma once

#include <vector>

#include "foundation/string.h"

class JOV_Dialog;

/// Tells the user of many files in one window: each reason once, with the first files that it is
/// about, and what has failed before all else.
///
///     FileReport report;
///     for (const JOV_Path& file : files)
///       if (!Add(file)) report.Add(file.GetFileName(), kNotAdded, JOV_String(kDiskFull), true);
///     report.Show(this, kAddFiles);
class FileReport {
 public:
  /// The title, with a place for the name, is for a window that tells of nothing else.
  void Add(const std::string& name, unsigned titleId, const JOV_String& reason, bool bError);
  /// Shows nothing when there is nothing to tell. Afterwards the report is empty.
  void Show(JOV_Dialog* owner, unsigned titleOfSeveral);

 private:
  struct Note {
    std::vector<std::string> names;
    unsigned titleId;
    JOV_String reason;
    bool bError;
  };

  std::vector<Note> m_vNotes;
};
