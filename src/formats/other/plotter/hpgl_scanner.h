#pragma once

#include <string_view>
#include <vector>

/// Two letters as one number, for a switch.
constexpr int Mnemonic(const char (&letters)[3]) { return letters[0] << 8 | letters[1]; }

/// Takes a plotter file apart into commands with their numbers, whatever the case and whatever
/// separates them. Labels, quoted texts and what is said to the printer around the drawing are
/// passed over.
class HpglScanner {
 public:
  explicit HpglScanner(std::string_view text) : m_text(text) {}

  /// The next command in capitals, or 0 at the end. "U" and "D" come as "PU" and "PD".
  int Next();
  const std::vector<double>& GetNumbers() const { return m_vNumbers; }
  /// What a label says, a symbol, or an encoded polyline's characters.
  std::string_view GetText() const { return m_argument; }
  bool IsAtEnd() const { return m_nAt >= m_text.size(); }
  /// So far, bytes that have no place in such a file.
  size_t CountStrayBytes() const { return m_nStray; }

 private:
  char Peek(size_t ahead = 0) const {
    return m_nAt + ahead < m_text.size() ? m_text[m_nAt + ahead] : 0;
  }
  std::string_view TakeUntil(char end);
  void SkipEscape();
  void ReadArguments(int command);
  void ReadNumbers();

  std::string_view m_text;
  size_t m_nAt = 0;
  size_t m_nStray = 0;
  char m_cLabelEnd = '\3';
  std::vector<double> m_vNumbers;
  std::string_view m_argument;
};
