/*
 * Searches run from front to back. Plain texts match by their exact bytes, file types whatever the
 * case of their ASCII letters.
 */
#include "foundation/string_list.h"

#include <algorithm>

#include "foundation/files/path.h"

bool JOV_StringList::AddUnique(JOV_String text) {
  if (IndexOf(text) >= 0) return false;
  Add(std::move(text));
  return true;
}

bool JOV_StringList::RemoveAt(long index) {
  // GetAt does the range check, so a negative index or one equal to the count is refused before an
  // iterator is formed from it.
  if (!GetAt(index)) return false;
  m_vTexts.erase(m_vTexts.begin() + index);
  return true;
}

const JOV_String* JOV_StringList::GetAt(long index) const {
  return index >= 0 && static_cast<size_t>(index) < m_vTexts.size() ? &m_vTexts[index] : nullptr;
}

long JOV_StringList::IndexOf(const JOV_String& text) const {
  const auto found = std::find(begin(), end(), text);
  return found == end() ? -1 : found - begin();
}

void FileTypeList::Add(const JOV_String& type) {
  // Without empty types in the list, an empty extension matches nothing. Duplicates may stay, as
  // the searches stop at the first match.
  if (!type.IsEmpty()) m_types.Add(type);
}

bool FileTypeList::Contains(const JOV_String& type) const {
  return std::any_of(m_types.begin(), m_types.end(),
                     [&](const JOV_String& own) { return StringCompareNoCase(own, type) == 0; });
}

bool FileTypeList::ContainsAny(const FileTypeList& other) const {
  return std::any_of(other.m_types.begin(), other.m_types.end(),
                     [&](const JOV_String& type) { return Contains(type); });
}

void FileTypeList::SetFromPathExtension(const JOV_Path& path) {
  Clear();
  Add(path.GetExtension());
}
