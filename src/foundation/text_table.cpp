/*
 * Load reads a file line by line into a fresh table, sorting each line by its key into numbered
 * texts or words, then builds the index from text back to id. Only after that does the new table
 * replace the old one.
 */
#include "foundation/text_table.h"

#include <algorithm>
#include <charconv>
#include <fstream>

namespace {

std::string Unescape(std::string_view written) {
  std::string text;
  for (size_t i = 0; i < written.size(); ++i) {
    // A backslash at the very end stands for itself. Before any character but n, it is dropped and
    // the character kept.
    const bool escaped = written[i] == '\\' && i + 1 < written.size();
    if (escaped) ++i;
    text += escaped && written[i] == 'n' ? '\n' : written[i];
  }
  return text;
}

}  // namespace

bool TextTable::Load(const std::string& file) {
  std::ifstream in(file);
  if (!in) return false;
  TextTable table;
  for (std::string line; std::getline(in, line);) {
    const size_t tab = line.find('\t');
    if (tab == line.npos) continue;
    const std::string_view key(line.data(), tab);
    std::string text = Unescape(std::string_view(line).substr(tab + 1));
    unsigned id = 0;
    const auto [rest, error] = std::from_chars(key.data(), key.data() + tab, id);
    // The number must fill the whole key, so "12a" or one too large for an unsigned is no id. Of
    // lines with the same id the last one wins.
    if (error == std::errc() && rest == key.data() + tab)
      table.m_texts.insert_or_assign(id, std::move(text));
    else if (tab > 2 && key.front() == '"' && key.back() == '"')
      table.m_words.insert_or_assign(Unescape(key.substr(1, tab - 2)), std::move(text));
  }
  if (in.bad()) return false;
  // The map has no order, hence the minimum: if 40 and 12 share a text, it leads to 12.
  for (const auto& [id, text] : table.m_texts) {
    unsigned& lowest = table.m_ids.try_emplace(text, id).first->second;
    lowest = std::min(lowest, id);
  }
  *this = std::move(table);
  return true;
}

// The pointer leads into the table itself and is good only until the next successful Load.
const std::string* TextTable::Find(unsigned id) const {
  const auto found = m_texts.find(id);
  return found == m_texts.end() ? nullptr : &found->second;
}

const std::string* TextTable::FindWords(const std::string& english) const {
  const auto found = m_words.find(english);
  return found == m_words.end() ? nullptr : &found->second;
}

unsigned TextTable::FindId(const std::string& text) const {
  const auto found = m_ids.find(text);
  return found == m_ids.end() ? 0 : found->second;
}
