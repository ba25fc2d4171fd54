#pragma once

#include <functional>
#include <map>
#include <vector>

#include "formats/importer.h"

struct JOV_VektBatchFcmOptions {
  bool bIncludeSubfolders = false;
  /// Each file goes below the same folders as its source; else all go into the output folder.
  bool bMirrorFolders = true;
  JOV_Path pathOutput;
  /// A folder of the program's own, in which archives are unpacked while they are converted.
  JOV_Path pathScratch;
  /// With the SVG resolution, and the way to call it all off.
  ImportOptions import;
  /// Before each file.
  std::function<void(size_t index, size_t count, const JOV_Path& source)> onFile;
};

/// Turns SVG files into FCM files of one piece each. On any one thread.
class JOV_VektBatchFcmConverter {
 public:
  struct Problem {
    JOV_String name;  // below what was given
    JOV_String reason;
  };
  struct Report {
    size_t nWritten = 0;
    std::vector<Problem> vProblems;
  };

  /// Converts a file, or what a folder or a design site's archive holds, archives in it too. Files
  /// that are there are replaced, but no source of this converter takes the place of another: it
  /// gets a number.
  Report Convert(const JOV_Path& source, const JOV_VektBatchFcmOptions& options);

 private:
  class Run;
  std::map<std::string, std::string> m_Sources;  // by their outputs, in small letters
};
