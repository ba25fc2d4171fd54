#pragma once

class JOV_FileFilter;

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
