#pragma once

#include <vector>

#include "foundation/string.h"

class JOV_Path;

/// An ordered list of texts.
class JOV_StringList {
 public:
  void Add(JOV_String text) { m_vTexts.push_back(std::move(text)); }
  /// False when the text is in the list already.
  bool AddUnique(JOV_String text);
  bool RemoveAt(long index);
  void Clear() { m_vTexts.clear(); }

  size_t GetCount() const { return m_vTexts.size(); }
  /// Null outside the list.
  const JOV_String* GetAt(long index) const;
  /// Of the first equal text; -1 when there is none.
  long IndexOf(const JOV_String& text) const;

  auto begin() const { return m_vTexts.begin(); }
  auto end() const { return m_vTexts.end(); }

 private:
  std::vector<JOV_String> m_vTexts;
};

/// A set of file types by their extensions without the dot. The case of ASCII letters is ignored.
class FileTypeList {
 public:
  void Add(const JOV_String& type);
  void Clear() { m_types.Clear(); }
  bool Contains(const JOV_String& type) const;
  bool ContainsAny(const FileTypeList& other) const;
  /// Leaves the path's extension alone in the list.
  void SetFromPathExtension(const JOV_Path& path);

 private:
  JOV_StringList m_types;
};
