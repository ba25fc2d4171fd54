#include "ui/dialogs/filter_sets.h"

#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/file_filter.h"

namespace {

enum FilterTexts : unsigned {
  kChoosePictureText = 2172,
  kAllReadableText = 108040,
  kProjectsText = 108041,
  kReadableText = 108042,
  kImagesText = 108043,
  kFontsText = 108044,
  kAllImagesText = 108045,
  kSoundsText = 108046,
  kVideosText = 108047,
};

}  // namespace

void AddFilterSet(JOV_FileFilter& filters, FilterSet set) {
  struct Row {
    unsigned title;  // none for a single format
    std::vector<std::string_view> patterns;
  };
  static const Row kSets[] = {
      {kProjectsText, {"*.dravo5", "*.dravo4", "*.dravo3", "*.dravo2", "*.dravo"}},
      {kReadableText,
       {"*.svg", "*.dravo5", "*.dravo4", "*.dravo3", "*.dravo2", "*.dravo", "*.pdf", "*.eps",
        "*.ai", "*.wpc"}},
      {kImagesText, {"*.bmp", "*.gif", "*.jpg", "*.png", "*.tiff"}},
      {kFontsText, {"*.ttf", "*.otf", "*.opf"}},
      {kAllImagesText, {"*.bmp", "*.gif", "*.jpg", "*.pct", "*.png", "*.psd", "*.tiff", "*.tga"}},
      {kSoundsText, {"*.aiff", "*.mp3", "*.wav"}},
      {kVideosText, {"*.avi", "*.mov", "*.mpg", "*.mp4", "*.wmv"}},
      {0, {"*.swf"}},
      {0, {"*.fla"}},
      {0, {"*.txt"}}};
  const Row& row = kSets[int(set)];
  if (row.title) filters.AddFilter(JOV_String(row.title), row.patterns);
  for (const std::string_view pattern : row.patterns) filters.AddFilterFromString(pattern);
  filters.AddAllFilesFilter();
}

void AddAllReadableFilter(JOV_FileFilter& filters) {
  std::vector<std::string> patterns;
  for (long index = 0; const auto* filter = filters.GetFilter(index); ++index)
    for (const std::string& extension : filter->vExtensions) patterns.push_back("*." + extension);
  filters.AddFilter(JOV_String(kAllReadableText), {patterns.begin(), patterns.end()}, 0);
}

JOV_Path ChoosePictureFile(JOV_Dialog* owner) {
  JOV_FileOpenDialog dialog;
  dialog.settings.strTitle = JOV_String(kChoosePictureText);
  AddFilterSet(dialog.settings.filters, FilterSet::kImages);
  dialog.DoModal(owner);
  return dialog.GetPath();
}
