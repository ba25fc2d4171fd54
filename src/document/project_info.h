#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "foundation/files/path.h"
#include "foundation/string.h"

/// What a project says about itself.
struct JOV_VektProjectInfo {
  enum CutType : int { kCut = 0, kPrintToCut = 1, kPattern = 2, kFont = 3, kDraw = 4 };
  enum HelpType : int { kNoHelp = 0, kTextHelp = 1, kHtmlHelp = 2 };

  JOV_String title;
  JOV_String author;
  JOV_String email;
  JOV_String website;
  JOV_String notes;
  uint64_t id = 0;  // of a project from the library
  JOV_String category;
  std::array<JOV_String, 4> keywords;
  JOV_String description;
  CutType cutType = kCut;
  HelpType helpType = kNoHelp;
  JOV_String helpText;
  std::vector<JOV_Path> helpFiles;
  std::string packedHelpFiles;  // in their place, as a project file has brought them

  /// A picture of something that it takes to make the project; not saved.
  struct RequiredItem {
    JOV_Path path;
    JOV_String label;
    bool flagged = false;  // one at most: the picture that was chosen for sharing
  };
  std::vector<RequiredItem> requiredItems;

  /// Something stands in the fields that the user edits.
  bool HasNotes() const {
    return !(title.IsEmpty() && author.IsEmpty() && email.IsEmpty() && website.IsEmpty() &&
             notes.IsEmpty());
  }
};
