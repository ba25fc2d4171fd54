#pragma once

#include <string>
#include <unordered_map>

/// The user-visible texts of one language, by numeric id.
///
/// They are kept in UTF-8 files with a line for each text: the id, a tab, the text. "\n" stands for
/// a line break and "\\" for a backslash; empty lines and lines that begin with '#' are passed
/// over.
class TextTable {
 public:
  /// Replaces the table by a file's texts. False, changing nothing, when it can't be read.
  bool Load(const std::string& file);

  /// Null for an id without a text.
  const std::string* Find(unsigned id) const;

  const std::unordered_map<unsigned, std::string>& All() const { return m_texts; }

 private:
  std::unordered_map<unsigned, std::string> m_texts;
};
