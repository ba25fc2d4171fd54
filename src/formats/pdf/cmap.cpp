/*
 * Reads the tables that turn a font's codes into characters, keeps them as ranges and looks codes
 * up in them. The parser remembers the last begin or end word as its group and gathers hex strings
 * until there are enough for an entry of that group.
 */
#include "formats/pdf/cmap.h"

#include <charconv>
#include <ranges>

#include "formats/paint/literals.h"
#include "foundation/files/path.h"

void JOV_PDFParser_CMap::ParseText(std::string_view text) {
  std::string_view group;
  std::vector<uint32_t> values;
  bool isInList = false;  // of the characters of a range, one for each code
  while (!text.empty()) {
    const char first = text[0];
    const std::string_view word = paint::TakeWord(text);
    if (word.starts_with("begin") || word.starts_with("end")) group = word;
    if (word.starts_with("begin") || first == ']') values.clear();
    if (!word.empty()) continue;
    text.remove_prefix(1);
    if (first == '[' || first == ']') isInList = first == '[';
    const std::string_view digits = first == '<' ? paint::TakeWord(text) : "";
    if (digits.empty()) continue;
    // Eight digits fill the 32 bits; the rest of a longer string is ignored.
    std::from_chars(digits.data(), digits.data() + std::min<size_t>(digits.size(), 8),
                    values.emplace_back(), 16);

    if (group == "begincodespacerange") m_nCodeBytes = std::clamp<size_t>(digits.size() / 2, 1, 4);
    if (group == "beginbfchar" && values.size() == 2) {
      m_vRanges.push_back({values[0], values[0], values[1]});
      values.clear();
    } else if (group == "beginbfrange" && values.size() == 3) {
      // In a list each string serves one code: for 10 to 12 with the list 41, 42, 43, code 10 gets
      // 41, then the low end becomes 11 and waits for 42.
      m_vRanges.push_back({values[0], isInList ? values[0] : values[1], values[2]});
      ++values[0];
      values.resize(isInList ? 2 : 0);
    }
  }
}

bool JOV_PDFParser_CMap::LoadPredefinedCMap(std::string_view ordering) {
  for (const std::string known : {"CNS1", "GB1", "Japan1", "Korea1", "KR"}) {
    if (ordering != known) continue;
    const auto text =
        JOV_Path("/usr/share/poppler/cMap/Adobe-" + known + "/Adobe-" + known + "-UCS2").ReadFile();
    if (text) ParseText(*text);
    return text.has_value();
  }
  return false;
}

uint32_t JOV_PDFParser_CMap::Map(uint32_t code) const {
  // The last entry is tried first. A range from 20 to 7E that starts at 41 turns 22 into 43.
  for (const Range& range : m_vRanges | std::views::reverse)
    if (code >= range.low && code <= range.high) return range.first + (code - range.low);
  return code;
}
