#include "app/files/format_filters.h"

#include "formats/format_table.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/file_filter.h"

void AddFormatFilter(JOV_FileFilter& filters, const FileFormat& format, std::string title) {
  std::vector<std::string> patterns;
  std::string list;
  for (const std::string_view extension : format.extensions)
    list += (list.empty() ? "" : ", ") + patterns.emplace_back("*." + std::string(extension));
  if (title.empty()) title = TranslateName(format.title) + " (" + list + ')';
  filters.AddFilter(title, {patterns.begin(), patterns.end()});
}
