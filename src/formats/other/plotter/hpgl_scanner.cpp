/*
 * Walks once through the text, from command to command. Next finds a mnemonic and ReadArguments
 * takes what belongs to it, so the search goes on right behind. Numbers and text hold only until
 * the following call of Next, and the text is a view into the scanned bytes, which must outlive
 * it.
 */
#include "formats/other/plotter/hpgl_scanner.h"

#include <algorithm>
#include <charconv>

namespace {

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

}  // namespace

int HpglScanner::Next() {
  m_vNumbers.clear();
  m_argument = {};
  while (!IsAtEnd()) {
    const char first = m_text[m_nAt++], second = Peek();
    int command = 0;
    if (IsLetter(first) && IsLetter(second)) {
      // Clearing bit 0x20 in both bytes makes capitals: "pd" is 0x7064 and becomes 0x5044, the
      // same as Mnemonic("PD").
      command = (first << 8 | second) & ~0x2020;
      ++m_nAt;
    } else if ((first == 'U' || first == 'D') && (IsDigit(second) || second == '-')) {
      // The second character is not taken, as it begins the first number: "D10,20" comes as PD
      // with 10 and 20.
      command = 'P' << 8 | first;
    } else if (first == '\x1b') {
      SkipEscape();
    } else if (first == '@' && m_text.substr(m_nAt).starts_with("PJL")) {
      TakeUntil('\n');
    } else if (first & 0x80) {
      ++m_nStray;
    }
    if (command == 0) continue;
    ReadArguments(command);
    return command;
  }
  return 0;
}

std::string_view HpglScanner::TakeUntil(char end) {
  // Without an end character the count is huge and substr cuts it to the rest of the text.
  const std::string_view taken = m_text.substr(m_nAt, m_text.find(end, m_nAt) - m_nAt);
  m_nAt = std::min(m_nAt + taken.size() + 1, m_text.size());
  return taken;
}

// To a plotter's line: a dot and one character, whose numbers mean nothing by themselves. To a
// printer: anything up to a capital.
void HpglScanner::SkipEscape() {
  if (Peek() == '.')
    ++m_nAt;
  else
    while (!IsAtEnd() && (Peek() < '@' || Peek() > '^')) ++m_nAt;
  // The character that ends the sequence is passed over too, or its letter could begin a command.
  m_nAt = std::min(m_nAt + 1, m_text.size());
}

void HpglScanner::ReadArguments(int command) {
  switch (command) {
    case Mnemonic("LB"):
    case Mnemonic("BL"):
    case Mnemonic("WD"):
      m_argument = TakeUntil(m_cLabelEnd);
      return;
    case Mnemonic("PE"):
      m_argument = TakeUntil(';');
      return;
    case Mnemonic("IN"):
    case Mnemonic("DF"):
      m_cLabelEnd = '\3';
      break;
    case Mnemonic("DT"):
      // The new end character is taken here, so that a letter is not read as part of a command.
      // "DT;" brings back the usual one.
      m_cLabelEnd = Peek() == ';' ? '\3' : Peek();
      if (!IsAtEnd()) ++m_nAt;
      break;
    case Mnemonic("SM"):
      if (Peek() > ' ' && Peek() != ';') m_argument = m_text.substr(m_nAt++, 1);
      break;
    case Mnemonic("CO"):
      // Without its quotes, the words of a comment would pass for commands.
      while (IsBlank(Peek())) ++m_nAt;
      // A quoted comment is left to ReadNumbers, which skips quoted text.
      if (Peek() != '"') m_nAt = std::min(m_text.find_first_of(";\n", m_nAt), m_text.size());
  }
  ReadNumbers();
}

void HpglScanner::ReadNumbers() {
  while (!IsAtEnd()) {
    const char c = m_text[m_nAt];
    if (IsDigit(c) || c == '-' || c == '.') {
      double value = 0;
      const char* start = m_text.data() + m_nAt;
      const auto [end, error] =
          std::from_chars(start, m_text.data() + m_text.size(), value, std::chars_format::fixed);
      if (error == std::errc()) m_vNumbers.push_back(value);
      // A lone minus or dot is no number and leaves end at start; one byte must still be passed,
      // or the loop would never end.
      m_nAt += std::max<size_t>(end - start, 1);
    } else if (c == ',' || c == '+' || IsBlank(c)) {
      ++m_nAt;
    } else if (c == '"') {
      ++m_nAt;
      TakeUntil('"');
    } else {
      // A semicolon or letter stays for Next, so commands need no separator between them.
      return;
    }
  }
}
