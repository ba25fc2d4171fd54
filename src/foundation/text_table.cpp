#include "foundation/text_table.h"

#include <charconv>
#include <fstream>

bool TextTable::Load(const std::string& file) {
  std::ifstream in(file);
  if (!in) return false;
  std::unordered_map<unsigned, std::string> texts;
  for (std::string line; std::getline(in, line);) {
    unsigned id = 0;
    const char* end = line.data() + line.size();
    const auto [rest, error] = std::from_chars(line.data(), end, id);
    if (error != std::errc() || rest == end || *rest != '\t') continue;
    std::string text;
    for (const char* p = rest + 1; p != end; ++p) {
      if (*p == '\\' && p + 1 != end) {
        ++p;
        text += *p == 'n' ? '\n' : *p;
      } else {
        text += *p;
      }
    }
    texts.insert_or_assign(id, std::move(text));
  }
  if (in.bad()) return false;
  m_texts = std::move(texts);
  return true;
}

const std::string* TextTable::Find(unsigned id) const {
  const auto found = m_texts.find(id);
  return found == m_texts.end() ? nullptr : &found->second;
}
