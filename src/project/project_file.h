#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "foundation/rect.h"
#include "foundation/table_row.h"
#include "project/dravo.h"

class JOV_Image;

/// A version of the project format. Its row stands in its own file:
///
///     const ProjectVersionRow kRow({.number = 4, .extensions = {"mlu4", "dravo4"},
///                                   .make = Make<JOV_VektDravoV4>, .isWritten = true});
struct ProjectVersion {
  static constexpr int kCurrent = 5;

  int number = 0;
  std::vector<std::string_view> extensions;  // small letters, no dot
  std::function<std::unique_ptr<JOV_VektDravo>()> make;
  bool isWritten = false;

  /// The current one first, and the others from the newest down.
  auto GetOrder() const { return std::pair(number != kCurrent, -number); }
};

using ProjectVersionRow = TableRow<ProjectVersion, &ProjectVersion::GetOrder>;

/// By the extension; null for one that is no project's.
const ProjectVersion* FindProjectVersion(const JOV_Path& path);
/// Save writes such a file again; for any other it asks for a name.
bool IsSavedInPlace(const JOV_Path& path);
inline constexpr char kProjectExtension[] = "mlu5";

enum ProjectError : int {
  kProjectOk = 0,
  kProjectDamaged = 1,
  kProjectWithoutBody = 2,  // it is XML, but no project of a version that we know
  kProjectNoWriter = 4,     // for this extension
  kProjectTooDeep = 5,
  kProjectNotWritten = 7,
  kProjectTooLarge = 8,  // or the reading was cancelled
};

/// Saves a document in the version that the file's extension names. The old file stays until the
/// new one is whole. Main thread only, as the file names the current cutter.
class JOV_VektDravoWriter {
 public:
  /// Runs the last part, which waits for the disk and touches no document.
  std::function<void(const std::function<void()>&)> finish = [](const auto& work) { work(); };

  bool Write(const JOV_Path& path, const JOV_VektData& data, unsigned flags = kWritePagePreview);
  ProjectError GetError() const { return m_nError; }

 private:
  ProjectError m_nError = kProjectOk;
};

enum ProjectReadFlags : unsigned {
  kReadInsert = 0x1,        // into a document that keeps what it has, with fresh ids
  kReadAppend = 0x2,        // as without flags, whatever else they say of pages
  kReadUndoSnapshot = 0x4,  // its pages take the places of those with their ids
  kReadReplaceEmptyPage =
      0x8,  // with kReadInsert: as pages, the first in place of an empty only one
  kReadScoresAsCuts = 0x10,
};

/// Reads a project of any version: the extension tells which is tried first. Any thread.
class JOV_VektDravoReader {
 public:
  /// For the values that a file's line fills leave out.
  JOV_VektLineFillSettings lineFillDefaults;
  /// Runs the long part of reading, which touches no document but a new one. It is bounded in all
  /// but time, since nobody's own work may be refused for a slow computer: a caller that waits does
  /// it on a worker, within a budget that can be cancelled.
  std::function<void(const std::function<void()>&)> run = [](const auto& work) { work(); };

  /// Into a new document. With kReadInsert into any: the objects of the first page join the current
  /// page, and further pages are appended. A snapshot leaves mat and notes as they are. False,
  /// changing nothing, when the file is no project.
  bool Read(const JOV_Path& path, JOV_VektData& data, unsigned flags = 0);
  /// Linked pictures are looked for beside the path.
  bool ReadMemory(std::string_view text, const JOV_Path& path, JOV_VektData& data,
                  unsigned flags = 0);

  ProjectError GetError() const { return m_nError; }
  /// What the last of them has found missing or damaged.
  const JOV_VektDravoContext& GetContext() const { return m_Context; }

 private:
  /// Answers the version that could read it.
  std::unique_ptr<JOV_VektDravo> Parse(std::string_view text, const JOV_Path& path,
                                       JOV_VektData& data, unsigned flags);

  ProjectError m_nError = kProjectOk;
  JOV_VektDravoContext m_Context;
};

// These read no more of a file than its beginning.

bool ProbeProjectFile(const JOV_Path& path);
bool HasProjectSignature(std::string_view bytes);
bool ReadProjectPreview(const JOV_Path& path, JOV_Image& image);

/// What a project says that another program has handed over for cutting.
struct ProjectSpoolData {
  JOV_String name, cutter, model, app;
  bool regmark = false;
  bool directCut = false;
  std::optional<JOV_Rect<double>> marks;
};
std::optional<ProjectSpoolData> ReadSpoolData(const JOV_Path& path);

/// Makes a file of the sister program a project of version 1. False, leaving it, for any other.
bool ConvertOtherProductFile(const JOV_Path& path);
