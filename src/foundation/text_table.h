#pragma once

#include <string>
#include <unordered_map>

/// The user-visible texts of one language, by numeric id.
///
/// They are kept in UTF-8 files with a line for each text: the id, a tab, the text. "\n" stands for
/// a line break and "\\" for a backslash; empty lines and lines that begin with '#' are passed
/// over. The words of the forms have no id: their lines begin with the English words in double
/// quotes.
class TextTable {
 public:
  /// Replaces the table by a file's texts. False, changing nothing, when it can't be read.
  bool Load(const std::string& file);

  /// Null for an id without a text.
  const std::string* Find(unsigned id) const;
  /// Null for words of a form that have no line.
  const std::string* FindWords(const std::string& english) const;
  /// The lowest id that has this text; 0 when none has.
  unsigned FindId(const std::string& text) const;

  const std::unordered_map<unsigned, std::string>& All() const { return m_texts; }
  const std::unordered_map<std::string, std::string>& AllWords() const { return m_words; }

 private:
  std::unordered_map<unsigned, std::string> m_texts;
  std::unordered_map<std::string, std::string> m_words;
  std::unordered_map<std::string, unsigned> m_ids;
};
