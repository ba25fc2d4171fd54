#pragma once

#include "ui/dialogs/file_dialog.h"

/// Lists of formats that file dialogs have in common.
enum class FilterSet {
  kProjects,
  kReadable,
  kImages,
  kFonts,
  kAllImages,
  kSounds,
  kVideos,
  kSwf,
  kFla,
  kText,
};

/// Appends all of the set's formats as one, each by itself, and "All Files".
void AddFilterSet(JOV_FileFilter& filters, FilterSet set);

/// Puts "All Readable Files" in front of the formats that are listed.
void AddAllReadableFilter(JOV_FileFilter& filters);

/// A single pattern without a title gets its usual one. False, adding nothing, without patterns.
bool AddFilterFromStringList(JOV_FileFilter& filters, const JOV_String& title,
                             const std::vector<std::string_view>& patterns,
                             size_t index = size_t(-1));
bool AnyFilterMatches(const JOV_FileFilter& filters, std::string_view extension);

/// The settings of a file dialog, to which the sets of the program's own files are added.
struct JOV_VektChooseFileUI {
  JOV_FileDialogSettings settings;

  void SetProjectFilters() { AddFilterSet(settings.filters, FilterSet::kProjects); }
  void SetReadableFilters() { AddFilterSet(settings.filters, FilterSet::kReadable); }
  void SetImageFilters() { AddFilterSet(settings.filters, FilterSet::kImages); }
  void SetFontFilters() { AddFilterSet(settings.filters, FilterSet::kFonts); }
  /// False where there is no filter.
  bool FilterMatchesAt(long index, std::string_view extension) const;
};

/// Empty when the user chooses none.
JOV_Path ChoosePictureFile(JOV_Dialog* owner);
