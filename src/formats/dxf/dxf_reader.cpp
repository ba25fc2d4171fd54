/*
 * Turns the bytes of a DXF file, text or binary, into a flat list of groups, then into entities
 * that are views of runs of that list. A scanner hands out one group at a time and stops alike at
 * the end and at damage, so Read judges by the last code 0 whether the drawing is complete. The
 * lookups search an entity's groups in file order. Entities don't own their groups and are valid
 * only as long as the reader's list.
 */
#include "formats/dxf/dxf_reader.h"

#include <charconv>

#include "foundation/binary/record_reader.h"
#include "foundation/limits.h"
#include "foundation/number_text.h"

namespace {

constexpr int kComment = 999;
constexpr std::string_view kBinaryMark{"AutoCAD Binary DXF\r\n\x1a\0", 22};

// The order matters: NextText parses a number for kReal and all that follow it.
enum Type { kText, kChunk, kReal, kInt8, kInt16, kInt32, kInt64 };

Type GetType(int code) {
  struct Range {
    int last;
    Type type;
  };
  // Sorted by the last code, as the first range that reaches the code wins: 70 passes 9 and 59 and
  // stops at 89, so it is a kInt16. Codes below 0 fall into the first range.
  static constexpr Range kRanges[] = {
      {9, kText},    {59, kReal},   {89, kInt16},   {99, kInt32},  {109, kText},  {159, kReal},
      {169, kInt64}, {209, kInt16}, {269, kReal},   {289, kInt16}, {299, kInt8},  {309, kText},
      {319, kChunk}, {369, kText},  {389, kInt16},  {399, kText},  {409, kInt16}, {419, kText},
      {429, kInt32}, {439, kText},  {459, kInt32},  {469, kReal},  {1003, kText}, {1004, kChunk},
      {1009, kText}, {1059, kReal}, {1070, kInt16}, {1071, kInt32}};
  for (const Range& range : kRanges)
    if (code <= range.last) return range.type;
  return kText;
}

/// The groups of a file, one after the other.
class Scanner {
 public:
  explicit Scanner(std::string_view bytes) : m_rest(bytes) {
    if (m_rest.starts_with("\xEF\xBB\xBF")) m_rest.remove_prefix(3);
    m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" \t\r\n"), m_rest.size()));
    // Lines end in LF, in CR LF or in CR CR LF, and those of old Macs in CR alone.
    const size_t next = m_rest.find_first_not_of('\r', m_rest.find_first_of("\r\n"));
    // In "0\r\nSECTION" the first character after the CRs is LF, so lines end in LF and TakeLine
    // trims the CR. In "0\rSECTION" it is S, so CR ends them.
    if (next != m_rest.npos && m_rest[next] != '\n') m_cLineEnd = '\r';
    if (!m_rest.starts_with(kBinaryMark)) return;
    m_rest.remove_prefix(kBinaryMark.size());
    m_binary = RecordReader(m_rest);
    // The first code is 0, in two bytes or in the one of early versions.
    m_nCodeBytes = m_rest.size() > 1 && m_rest[1] == 0 ? 2 : 1;
  }

  /// False at the end, and at damage.
  bool Next(DxfGroup& group) {
    // Clears what the previous group left, as not every type sets both text and number.
    group = {};
    return m_nCodeBytes ? NextBinary(group) : NextText(group);
  }

 private:
  std::string_view TakeLine() {
    std::string_view line = m_rest.substr(0, m_rest.find(m_cLineEnd));
    // The last line may have no line end, and then there is one character less to remove.
    m_rest.remove_prefix(std::min(line.size() + 1, m_rest.size()));
    while (!line.empty() && uint8_t(line.front()) <= ' ') line.remove_prefix(1);
    while (!line.empty() && uint8_t(line.back()) <= ' ') line.remove_suffix(1);
    return line;
  }

  bool NextText(DxfGroup& group) {
    const std::string_view code = TakeLine();
    const auto [end, error] = std::from_chars(code.begin(), code.end(), group.code);
    // The code has to fill its line, and something has to follow it, or the value is missing.
    if (error != std::errc() || end != code.end() || m_rest.empty()) return false;
    group.text = TakeLine();
    if (GetType(group.code) >= kReal) TextToDoubleC(group.text, group.number);
    return true;
  }

  bool NextBinary(DxfGroup& group) {
    group.code = m_nCodeBytes == 1 ? m_binary.Byte() : m_binary.Short();
    // In the one-byte form, 255 announces a longer code in the next two bytes.
    if (m_nCodeBytes == 1 && group.code == 255) group.code = m_binary.Short();
    const Type type = GetType(group.code);
    if (type == kText) group.text = m_binary.TextToZero();
    if (type == kChunk) m_binary.Skip(m_binary.Byte());
    if (type == kReal) group.number = m_binary.Double();
    if (type == kInt8) group.number = m_binary.Byte();
    // The cast brings back the sign: 0xFFFF becomes -1.
    if (type == kInt16) group.number = int16_t(m_binary.Short());
    if (type == kInt32) group.number = m_binary.SignedWord();
    if (type == kInt64) m_binary.Skip(8);  // of no use here
    if (!std::isfinite(group.number)) group.number = 0;
    return m_binary.IsGood();
  }

  std::string_view m_rest;
  char m_cLineEnd = '\n';
  RecordReader m_binary{{}};
  size_t m_nCodeBytes = 0;  // none in a text
};

}  // namespace

double DxfEntity::GetNumber(int code, double fallback) const {
  const auto found = std::ranges::find(groups, code, &DxfGroup::code);
  return found == groups.end() ? fallback : found->number;
}

// Cuts off decimals, so 2.9 gives 2. The limit keeps the conversion within the range of int, and
// the fallback has to pass it too.
int DxfEntity::GetInt(int code, int fallback) const {
  const double number = GetNumber(code, fallback);
  return std::abs(number) < 1e9 ? int(number) : 0;
}

std::string_view DxfEntity::GetText(int code) const {
  const auto found = std::ranges::find(groups, code, &DxfGroup::code);
  return found == groups.end() ? std::string_view() : found->text;
}

std::vector<double> DxfEntity::GetNumbers(int code) const {
  std::vector<double> numbers;
  for (const DxfGroup& group : groups)
    if (group.code == code) numbers.push_back(group.number);
  return numbers;
}

// Each x begins a point with y at 0, and a y goes to the latest one. For code 10, the groups 10=1,
// 20=2, 10=3 give (1, 2) and (3, 0). A y before the first x is dropped.
std::vector<JOV_Point<double>> DxfEntity::GetPoints(int code) const {
  std::vector<JOV_Point<double>> points;
  for (const DxfGroup& group : groups) {
    if (group.code == code) points.emplace_back(group.number, 0);
    if (group.code == code + 10 && !points.empty()) points.back().y = group.number;
  }
  return points;
}

bool JOV_DxfReader::IsDxf(std::string_view bytes) {
  Scanner scanner(bytes);
  for (DxfGroup group; scanner.Next(group);)
    if (group.code != kComment) return group.code == 0 && group.text == "SECTION";
  return false;
}

ImportFailure JOV_DxfReader::Read(std::string_view bytes) {
  if (!IsDxf(bytes)) return ImportFailure::kOtherFormat;
  Scanner scanner(bytes);
  for (DxfGroup group; scanner.Next(group);) {
    m_vGroups.push_back(group);
    if (group.code == 0 && group.text == "EOF") break;
    limits::Check();
  }
  // An entity counts once the next has begun: the last one may be cut off.
  const DxfGroup* start = nullptr;
  // Starts only when the list is complete, since a growing vector would move the groups from under
  // the spans.
  for (const DxfGroup& group : m_vGroups) {
    if (group.code != 0) continue;
    if (start) m_vEntities.push_back({start->text, {start + 1, &group}});
    start = &group;
  }
  const bool hasEntities = std::ranges::any_of(m_vEntities, [](const DxfEntity& entity) {
    return entity.type == "SECTION" && entity.GetText(2) == "ENTITIES";
  });
  // IsDxf found a code 0 at the beginning, so start is set. A file without EOF still passes if it
  // stops right at the end of a section and has its ENTITIES.
  const bool isWhole = start->text == "EOF" || (start->text == "ENDSEC" && hasEntities);
  return isWhole ? ImportFailure::kNone : ImportFailure::kDamaged;
}
