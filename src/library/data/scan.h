#pragma once

#include "foundation/string.h"
#include "library/data/index.h"

/// A folder with which a library begins.
struct LibraryRoot {
  JOV_Path path;
  JOV_String title;
  bool isReadOnly = false;
  bool isShownEmpty = true;
};

/// A folder of a library, or a bundle.
struct JOV_VektFileEntryFolder {
  std::string path;
  std::string title;
  long parent = -1;  // its place among the folders; -1 for a root
  bool isReadOnly = false;
  bool isLink = false;
  bool isBundle = false;
  /// The entries in it and below it, from the first up to the last, which is not one of them.
  size_t first = 0;
  size_t last = 0;

  bool operator==(const JOV_VektFileEntryFolder&) const = default;
};

/// A library as one look at the disk has found it.
struct LibraryContents {
  std::vector<JOV_VektFileEntryFolder> folders;  // parents before their children
  std::vector<JOV_VektFileEntry::Ptr> entries;
  KnownFiles files;
};

/// Walks the folders and reads the files that aren't known as they are now. Links are followed, and
/// each folder is entered once. Any thread.
LibraryContents ScanLibrary(LibraryKind kind, const std::vector<LibraryRoot>& roots,
                            const KnownFiles& known, const Cancel& cancel = {});
