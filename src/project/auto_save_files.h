#pragma once

#include <memory>
#include <vector>

#include "foundation/files/path.h"

class JOV_VektData;
class JOV_VektPage;

// A document's automatic save is a folder: a file for each page and each picture, and an index of
// the pages with all else. Only what has changed is written, each file beside its old self, and the
// index last. So whenever the program dies, the folder holds a whole document.

struct AutoSaveContents {
  std::shared_ptr<const JOV_VektData> settings;  // the document without its pages
  std::vector<int64_t> pageIds;                  // of all, in their order
  int currentPage = 0;
  std::vector<std::shared_ptr<const JOV_VektPage>> changedPages;
};

/// Any thread. Makes the folder where it is missing.
bool WriteAutoSave(const JOV_Path& folder, const AutoSaveContents& contents);
/// The index first, so that no half of a document is ever found. Other files stay.
void DeleteAutoSave(const JOV_Path& folder);

JOV_Path GetAutoSaveIndex(const JOV_Path& folder);

enum class AutoSaveRead { kNothing, kPartial, kWhole };
/// Into a new document.
AutoSaveRead ReadAutoSave(const JOV_Path& folder, JOV_VektData& data);
