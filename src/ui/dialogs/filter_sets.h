#pragma once

class JOV_Dialog;
class JOV_FileFilter;
class JOV_Path;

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

/// Empty when the user chooses none.
JOV_Path ChoosePictureFile(JOV_Dialog* owner);
