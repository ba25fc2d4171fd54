#include "app/files/format_filters.h"

#include "formats/format_table.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/file_filter.h"

void AddFormatFilter(JOV_FileFilter& filters, const FileFormat& format, const char* title) {
  std::vector<std::string> patterns;
  std::string list;
  for (const std::string_view extension : format.extensions)
    list += (list.empty() ? "" : ", ") + patterns.emplace_back("*." + std::string(extension));
  filters.AddFilter(TranslateName(title) + " (" + list + ')', {patterns.begin(), patterns.end()});
}
