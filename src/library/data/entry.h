#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "foundation/cancel.h"
#include "foundation/files/path.h"

/// The libraries that are folders of files. Fonts have lists of their own.
enum class LibraryKind { kDesigns, kProjects, kPatterns, kTemplates };

/// Whether the library lists a file of this name.
bool IsLibraryFile(LibraryKind kind, std::string_view name);

/// What tells that a file has changed, and finds it again after a move.
struct FileStamp {
  int64_t size = 0;
  int64_t time = 0;  // nanoseconds
  int64_t inode = 0;
  bool operator==(const FileStamp&) const = default;
};

/// One file of a library, or one member of a bundle. It never changes, and any thread may hold it.
struct JOV_VektFileEntry {
  using Ptr = std::shared_ptr<const JOV_VektFileEntry>;
  /// Pixels of a thumbnail's longer side.
  static constexpr long kThumbnailSize = 160;

  std::string path;
  int64_t member = -1;  // its place in the bundle that the path names
  FileStamp stamp;
  std::string title;
  std::string keywords;  // with artist and category
  uint32_t designId = 0;

  /// The entries of a file: one, whatever is in it, or a bundle's members.
  static std::vector<Ptr> Describe(const std::string& path, const FileStamp& stamp);

  bool IsInBundle() const { return member >= 0; }
  /// Differs from every other entry's.
  std::string GetKey() const { return IsInBundle() ? path + '/' + std::to_string(member) : path; }
  /// "2024-05-31"
  std::string GetDateText() const;
  /// A PNG or JPEG file; empty for a file that shows nothing.
  std::string MakeThumbnail(const Cancel& cancel = {}) const;
  /// The entry as a file of its own: a bundle's member is unpacked below the folder. Empty when
  /// that fails.
  JOV_Path GetFile(const JOV_Path& scratchFolder) const;
  /// Projects and content files.
  bool CanHaveInstructions() const;
  /// Unpacks its instructions into an empty folder, for "index.html" there. False without any.
  bool ExtractInstructions(const JOV_Path& folder) const;
};
