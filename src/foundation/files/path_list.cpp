#include "foundation/files/path_list.h"

#include <algorithm>

#include "foundation/string.h"

bool JOV_PathList::AddUnique(const JOV_Path& path) {
  const auto equal = [&](const JOV_Path& other) { return other.Equals(path); };
  if (std::any_of(m_vPaths.begin(), m_vPaths.end(), equal)) return false;
  m_vPaths.push_back(path);
  return true;
}

const JOV_Path* JOV_PathList::GetAt(long index) const {
  return index >= 0 && static_cast<size_t>(index) < m_vPaths.size() ? &m_vPaths[index] : nullptr;
}

void JOV_PathList::Sort() {
  std::sort(m_vPaths.begin(), m_vPaths.end(), [](const JOV_Path& a, const JOV_Path& b) {
    const int order = StringCompareNoCase(a.GetFileName(), b.GetFileName());
    return order != 0 ? order < 0 : a.GetPathText() < b.GetPathText();
  });
}

void JOV_PathList::DeleteAllFromDisk() const {
  for (const JOV_Path& path : m_vPaths)
    path.FolderExists() ? path.DeleteFolder() : path.DeleteFile();
}
