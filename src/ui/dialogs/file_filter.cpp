/*
 * Turns patterns such as "*.jpg" into titled lists of bare extensions and tells which list takes a
 * given extension. The other two ways of adding a filter end in AddFilter, where the list grows. A
 * filter's place in the list is its number, so an insertion in front shifts the numbers of those
 * behind it.
 */
#include "ui/dialogs/file_filter.h"

#include <algorithm>

#include "foundation/files/file_types.h"
#include "foundation/localized_text.h"

namespace {

constexpr std::string_view kAnyExtension = "*";

}  // namespace

bool JOV_FileFilter::FILTER_TYPE::AcceptsExtension(std::string_view extension) const {
  // An empty entry accepts everything, just as "*" does.
  return std::any_of(vExtensions.begin(), vExtensions.end(), [&](const std::string& accepted) {
    return accepted.empty() || accepted == kAnyExtension ||
           StringCompareNoCase(accepted, extension) == 0;
  });
}

std::string JOV_FileFilter::FILTER_TYPE::GetDefaultExtension() const {
  return vExtensions.empty() || vExtensions.front() == kAnyExtension ? "" : vExtensions.front();
}

void JOV_FileFilter::AddFilter(const JOV_String& title,
                               const std::vector<std::string_view>& patterns, size_t index) {
  FILTER_TYPE filter{title, {}};
  for (const std::string_view pattern : patterns) {
    const std::string extensions = FileTypeToExtensionList(pattern, false);
    // The bound is inclusive, so an empty list still yields one empty entry. "jpg;jpeg" gives 0 to
    // 3 and 4 to 8, then begin is 9 and the loop ends.
    for (size_t begin = 0; begin <= extensions.size();) {
      const size_t end = std::min(extensions.find(';', begin), extensions.size());
      filter.vExtensions.push_back(extensions.substr(begin, end - begin));
      begin = end + 1;
    }
  }
  // kEnd is the largest size_t, so the smaller value is then the count, which means the end.
  m_vFilters.insert(m_vFilters.begin() + std::min(index, m_vFilters.size()), std::move(filter));
}

void JOV_FileFilter::AddFilterFromString(std::string_view pattern, size_t index) {
  const std::string title = FileTypeToDescription(pattern);
  AddFilter(title.empty() ? JOV_String(pattern) : JOV_String(title), {pattern}, index);
}

void JOV_FileFilter::AddAllFilesFilter(size_t index) {
  AddFilter(TranslateName("All Files"), {"*.*"}, index);
}

const JOV_FileFilter::FILTER_TYPE* JOV_FileFilter::GetFilter(long index) const {
  return index >= 0 && size_t(index) < m_vFilters.size() ? &m_vFilters[index] : nullptr;
}

long JOV_FileFilter::FindFilter(std::string_view extension) const {
  // Here "*" is compared as plain text, so "png" passes over a filter that holds just "*".
  for (size_t i = 0; i < m_vFilters.size(); ++i)
    for (const std::string& accepted : m_vFilters[i].vExtensions)
      if (StringCompareNoCase(accepted, extension) == 0) return long(i);
  return -1;
}
