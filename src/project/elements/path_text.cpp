/*
 * Turns the nodes of paths into text and back, in two forms: a compact string of M, L and C
 * commands, and one "pt" element for each node. In both, a stored number is the coordinate plus an
 * offset that PathKeys works out from three keys and the node's number, counted from 1. Writing
 * adds the offset and reading takes it off, so both sides must number the nodes alike. The readers
 * report damage by returning false but leave the nodes that they could use in the paths.
 */
#include "project/elements/path_text.h"

#include <charconv>
#include <cmath>

#include "document/paths/path.h"
#include "foundation/number_text.h"
#include "geometry/units.h"
#include "project/elements/values.h"

namespace {

constexpr std::string_view kMarkers = "pcsy";  // by JOV_VektPoint::Kind

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// A coordinate that isn't a number fails both comparisons and so counts as out of reach.
bool IsInReach(const JOV_VektPoint& node) {
  return std::abs(node.m_dX) <= kFarthest && std::abs(node.m_dY) <= kFarthest;
}

/// Without an exponent, which other readers don't know.
void AppendCoordinate(double value, std::string& text) {
  // In fixed notation a very small number is a long row of zeros. At 1e-40 about 40 of them and 17
  // digits still fit the buffer. What doesn't fit becomes 0, so that the text stays readable.
  constexpr double kTiny = 1e-40;
  char digits[128];
  const auto [end, error] = std::to_chars(
      digits, std::end(digits), std::abs(value) < kTiny ? 0 : value, std::chars_format::fixed);
  if (error == std::errc())
    text.append(digits, end);
  else
    text += '0';
}

// Eats the text from the front and holds only a view of it and a reference to the keys, so both
// must outlive it.
class Scanner {
 public:
  Scanner(std::string_view text, const PathKeys& keys) : m_sRest(text), m_Keys(keys) {}

  /// 0 at the end.
  char Next() {
    if (m_sRest.empty()) return 0;
    const char next = m_sRest.front();
    m_sRest.remove_prefix(1);
    return next;
  }

  // The marker has to be taken before the colon is searched, as Next shortens the text. In
  // "Cs:12,25" the C is already gone, s gives kind 2, and the rest starts at 12.
  bool ScanNodeMarker(JOV_VektPoint::Kind& kind) {
    const size_t marker = kMarkers.find(Next()), colon = m_sRest.find(':');
    if (marker == kMarkers.npos || colon == m_sRest.npos) return false;
    kind = JOV_VektPoint::Kind(marker);
    m_sRest.remove_prefix(colon + 1);
    return true;
  }

  bool ScanPoint(JOV_VektPoint& node) {
    JOV_Point<double> stored;
    if (!ScanNumber(stored.x) || !ScanNumber(stored.y)) return false;
    // The count goes up with each point, control points included, and doesn't start again at a
    // further M. The first point has number 1, as in WritePathText.
    node.SetPosition(stored - m_Keys.GetOffset(++m_nNodes));
    return IsInReach(node);
  }

 private:
  bool ScanNumber(double& value) {
    size_t length = 0;
    if (!TextToDoubleC(m_sRest, value, &length)) return false;
    m_sRest.remove_prefix(length);
    const char after = Next();
    // A number must be followed by a comma or blank, which is consumed. One that ends the text is
    // taken as cut off.
    return after == ',' || IsBlank(after);
  }

  std::string_view m_sRest;
  const PathKeys& m_Keys;
  uint32_t m_nNodes = 0;
};

}  // namespace

// With list 1, path 2, index 3 and node 1, x is (8 + 4) + 2 = 14 and y is (2 + 16) + 1 = 19. The
// remainders keep each shift below the 32 bits of the type, and the masks keep x to at most 6142
// and y to 8190.
JOV_Point<double> PathKeys::GetOffset(uint32_t node) const {
  if (!isUsed) return {};
  const uint32_t shift = index % 32;
  const uint32_t x = (((list << shift) + 2 * path) & 0x7FF) + ((node << list % 16) & 0xFFF);
  const uint32_t y =
      ((2 * list + (path << shift)) & 0xFFF) + (((path + list) >> node % 16) & 0xFFF);
  return {double(x), double(y)};
}

// Marks the keys as used even if all three are missing. They are 0 then, but the offsets aren't:
// node 5 still gets 5 in x.
PathKeys ReadPathKeys(const JOV_XmlNode& list, const JOV_XmlNode& path) {
  return {uint32_t(ReadOr(list, "emx", 0L)), uint32_t(ReadOr(path, "s", 0L)),
          uint32_t(ReadOr(path, "i", 0L)), true};
}

void WritePathText(const JOV_VektPath& path, const PathKeys& keys, JOV_XmlWriter& writer) {
  constexpr size_t kPiece = 4096, kOfANode = 40;
  const std::vector<JOV_VektPoint>& nodes = path.GetNodes();
  std::string text;  // a piece at a time, for all of it would fill the memory
  text.reserve(std::min(nodes.size() * kOfANode, kPiece + 4 * kOfANode));
  for (size_t next = 0; next < nodes.size();) {
    // Two control points and the node after them make one curve. The first node starts the path
    // whatever its kind, and a curve cut short at the end isn't written.
    const bool isCurve = next > 0 && nodes[next].IsControlPoint();
    const size_t end = next + (isCurve ? 3 : 1);
    if (end > nodes.size()) break;
    text += next == 0 ? 'M' : isCurve ? 'C' : 'L';
    text += kMarkers[nodes[end - 1].m_nKind];
    for (char separator = ':'; next < end; ++next, separator = ',') {
      const JOV_Point<double> stored =
          nodes[next].BasePosition() + keys.GetOffset(uint32_t(next + 1));
      text += separator;
      AppendCoordinate(stored.x, text);
      text += ',';
      AppendCoordinate(stored.y, text);
    }
    text += ' ';
    // The text is handed over only between commands, which is why the reserve has room for one
    // more beyond a piece.
    if (text.size() < kPiece) continue;
    writer.WriteRaw(text);
    text.clear();
  }
  writer.WriteRaw(text) << (path.IsClosed() ? "Z;" : ";");
}

bool ParsePathPoints(std::string_view text, const PathKeys& keys, int version,
                     std::vector<JOV_VektPath>& paths) {
  Scanner scanner(text, keys);
  std::vector<JOV_VektPoint>* nodes = nullptr;
  // Other characters between commands, such as blanks, are skipped. A Z ends the reading, so only
  // the last path can be closed by it.
  for (char command; (command = scanner.Next()) && command != ';';) {
    if (command == 'Z') {
      if (nodes && version != 3) paths.back().Close();
      if (nodes && version == 3) paths.back().CloseIfEndsMeet();
      break;
    }
    if (command != 'M' && command != 'L' && command != 'C') continue;
    JOV_VektPoint end, first(0, 0, JOV_VektPoint::kControl), second = first;
    if (!scanner.ScanNodeMarker(end.m_nKind) || (command != 'M' && !nodes)) return false;
    if (command == 'C' && !(scanner.ScanPoint(first) && scanner.ScanPoint(second))) return false;
    // All points of a command are read before the path is touched, so damage never leaves half a
    // curve in it.
    if (!scanner.ScanPoint(end)) return false;
    if (command == 'M' && nodes && version != 4) paths.back().CloseIfEndsMeet();
    if (command == 'M') nodes = &paths.emplace_back().EditNodes();
    if (command == 'C') nodes->insert(nodes->end(), {first, second});
    nodes->push_back(end);
  }
  return true;
}

void WritePathPoints(const JOV_VektPath& path, const PathKeys& keys, JOV_XmlWriter& writer) {
  uint32_t number = 0;
  for (const JOV_VektPoint& node : path.GetNodes()) {
    const JOV_Point<double> stored = node.BasePosition() + keys.GetOffset(++number);
    (writer << "<pt").Attribute("i", number).Attribute("x", stored.x).Attribute("y", stored.y);
    writer.Attribute("t", node.IsControlPoint() ? "co" : "l");
    writer.Attribute("a", kMarkers.substr(node.m_nKind, 1)) << " />\n";
  }
}

bool ReadPathPoints(const JOV_XmlNode& element, const PathKeys& keys,
                    std::vector<JOV_VektPath>& paths) {
  JOV_VektPath path;
  std::vector<JOV_VektPoint>& nodes = path.EditNodes();
  std::vector<JOV_VektPoint> controls;
  bool isWhole = true;
  for (const JOV_XmlNode point : element.GetChildren()) {
    if (point.GetName() != "pt") continue;
    // A control point can't start a path, so the first node is read as a plain one.
    const bool isControl = !nodes.empty() && point.FindAttribute("t") == "co";
    JOV_VektPoint node = isControl ? JOV_VektPoint(0, 0, JOV_VektPoint::kControl) : JOV_VektPoint();
    // The number comes from the element, not from a count, so a "pt" that is left out doesn't
    // shift the offsets of the others.
    node.SetPosition(JOV_Point<double>(ReadOr(point, "x", 0.0), ReadOr(point, "y", 0.0)) -
                     keys.GetOffset(uint32_t(ReadOr(point, "i", 0L))));
    if (const std::string_view marker = point.FindAttribute("a");
        marker.size() == 1 && kMarkers.find(marker) != kMarkers.npos)
      node.m_nKind = JOV_VektPoint::Kind(kMarkers.find(marker));
    if (!IsInReach(node)) {
      isWhole = false;
    } else if (isControl) {
      controls.push_back(node);
    } else if (controls.empty() || controls.size() == 2) {
      // A node may follow no controls or exactly two. With one or three, the node and its controls
      // are dropped and the path is reported as not whole.
      nodes.insert(nodes.end(), controls.begin(), controls.end());
      nodes.push_back(node);
    } else {
      isWhole = false;
    }
    if (!isControl) controls.clear();
  }
  if (path.IsEmpty()) return isWhole;
  path.CloseIfEndsMeet();
  paths.push_back(std::move(path));
  // Controls without a node after them also count as damage, though the path before them has been
  // added.
  return isWhole && controls.empty();
}
