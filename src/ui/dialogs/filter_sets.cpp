/*
 * Fills the filter lists of file dialogs from a fixed table of formats and asks whether an
 * extension fits such a list. AddFilterSet picks a table row and passes its patterns on, first
 * together and then singly. The searches count up from 0 until GetFilter returns null, which marks
 * the end of the list.
 */
#include "ui/dialogs/filter_sets.h"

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
  // The rows stand in the order of FilterSet, whose value is the index; a new set needs its row at
  // the same place.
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
  // kSounds gives five filters: the joint one, three single ones and "All Files". kText has no
  // title and gives two.
  if (row.title) AddFilterFromStringList(filters, JOV_String(row.title), row.patterns);
  for (const std::string_view pattern : row.patterns) filters.AddFilterFromString(pattern);
  filters.AddAllFilesFilter();
}

void AddAllReadableFilter(JOV_FileFilter& filters) {
  // Owns the text to which the string views passed to AddFilter point, so it has to last until
  // that call is done.
  std::vector<std::string> patterns;
  // Only filters listed by now are included, so this belongs after the formats have been added.
  // The new filter at 0 moves each of the others up by one.
  for (long index = 0; const auto* filter = filters.GetFilter(index); ++index)
    for (const std::string& extension : filter->vExtensions) patterns.push_back("*." + extension);
  filters.AddFilter(JOV_String(kAllReadableText), {patterns.begin(), patterns.end()}, 0);
}

bool AddFilterFromStringList(JOV_FileFilter& filters, const JOV_String& title,
                             const std::vector<std::string_view>& patterns, size_t index) {
  // Several patterns without a title still become one filter, with the empty title.
  if (patterns.size() == 1 && title.IsEmpty())
    filters.AddFilterFromString(patterns[0], index);
  else if (!patterns.empty())
    filters.AddFilter(title, patterns, index);
  return !patterns.empty();
}

bool AnyFilterMatches(const JOV_FileFilter& filters, std::string_view extension) {
  for (long index = 0; const auto* filter = filters.GetFilter(index); ++index)
    if (filter->AcceptsExtension(extension)) return true;
  return false;
}

bool JOV_VektChooseFileUI::FilterMatchesAt(long index, std::string_view extension) const {
  const JOV_FileFilter::FILTER_TYPE* filter = settings.filters.GetFilter(index);
  return filter && filter->AcceptsExtension(extension);
}

JOV_Path ChoosePictureFile(JOV_Dialog* owner) {
  JOV_FileOpenDialog dialog;
  dialog.settings.strTitle = JOV_String(kChoosePictureText);
  AddFilterSet(dialog.settings.filters, FilterSet::kImages);
  // The answer isn't needed, as GetPath is empty by itself after a cancel.
  dialog.DoModal(owner);
  return dialog.GetPath();
}
