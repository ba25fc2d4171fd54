/*
 * Builds a tree of elements from SVG text that a stream parser hands over piece by piece.
 * ParseBuffer unpacks the bytes, settles their encoding and feeds the parser, which calls the
 * On... methods; these keep a stack of open elements, so that a new one finds its parent on top.
 * Ids, text references and style rules are gathered on the way, and Find can look up an id once
 * parsing is over. The id map and the tree point into the deque of elements, which only grows at
 * its end and so never moves them.
 */
#include "formats/svg/svg_document.h"

#include "formats/gzip.h"
#include "formats/svg/svg_values.h"
#include "foundation/limits.h"

namespace {

/// The parser knows Unicode and Latin 1, each by one name. Other alphabets differ from the latter
/// only in names and texts, which is no reason to refuse a drawing.
std::string_view TakeDeclaration(std::string_view& text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  // XML allows no blanks before its declaration, so they are dropped, but only if one follows.
  if (const size_t start = text.find_first_not_of(kSvgBlanks); start != text.npos)
    if (text.substr(start).starts_with("<?xml")) text.remove_prefix(start);
  const size_t end = text.substr(0, 200).find("?>");
  if (!text.starts_with("<?xml ") || end == text.npos) return {};
  JOV_String declaration = text.substr(0, end);
  declaration.MakeLower();
  const std::string& lower = declaration.Std();
  // Without "encoding" the inner search gives npos, and then the outer one finds nothing either.
  // The text then keeps its own declaration.
  const size_t name = lower.find_first_of("'\"", lower.find("encoding"));
  if (name == lower.npos) return {};
  text.remove_prefix(end + 2);
  // "windows-1252" becomes ISO-8859-1, for instance, while "utf-8" stays UTF-8.
  return lower.compare(name + 1, 3, "utf") == 0 ? R"(<?xml version="1.0" encoding="UTF-8"?>)"
                                                : R"(<?xml version="1.0" encoding="ISO-8859-1"?>)";
}

}  // namespace

std::string_view SvgElement::GetHref() const {
  const auto isOld = [](const auto& attribute) { return attribute.first.ends_with(":href"); };
  const auto old = std::ranges::find_if(attributes, isOld);
  const std::string_view href = FindAttribute("href");
  // The pointer is tested and not the length, so an empty "href" that is there still wins over the
  // old name.
  return TrimSvgText(href.data() || old == attributes.end() ? href : old->second);
}

ImportFailure SvgDocument::ParseBuffer(std::string_view bytes) {
  Unpacked unpacked{.end = Unpacked::kWhole};
  if (IsGzip(bytes)) {
    // The one byte more tells a drawing that is too large from one that just fits.
    unpacked = Gunzip(bytes, limits::kImportBytes + 1);
    if (unpacked.bytes.size() > limits::kImportBytes) return ImportFailure::kTooLarge;
    if (unpacked.end == Unpacked::kDamaged) return ImportFailure::kDamaged;
    // From here on `bytes` looks into `unpacked`, which has to live until parsing ends.
    bytes = unpacked.bytes;
  }
  constexpr size_t kPiece = 1 << 20;
  StreamXmlParser parser(*this);
  parser.Begin();
  // This must come before the loop, as it also takes the old declaration off `bytes`.
  Status status = parser.Feed(TakeDeclaration(bytes));
  for (size_t at = 0; at < bytes.size() && status == StreamXmlParser::kOk; at += kPiece) {
    limits::Check();
    status = parser.Feed(bytes.substr(at, kPiece));
  }
  parser.Finish();
  // Going over a limit stops the parser like an error does, so it is asked about first, or it
  // would pass for damage.
  if (m_bTooLarge) return ImportFailure::kTooLarge;
  if (!GetRoot()) return ImportFailure::kOtherFormat;
  // Rubbish behind the drawing takes nothing from it.
  return m_vOpen.empty() && unpacked.end == Unpacked::kWhole ? ImportFailure::kNone
                                                             : ImportFailure::kDamaged;
}

const SvgElement* SvgDocument::Find(std::string_view reference) const {
  if (reference.starts_with("url(")) {
    // `url("#a")` gives `"#a"` here and `#a` after the quotes are gone. Without a closing bracket
    // the rest of the text is taken.
    reference = TrimSvgText(reference.substr(4, reference.find(')') - 4));
    if (reference.size() > 2 && (reference[0] == '"' || reference[0] == '\''))
      reference = reference.substr(1, reference.size() - 2);
  }
  if (!reference.starts_with('#')) return nullptr;
  const auto found = m_mapById.find(reference.substr(1));
  return found == m_mapById.end() ? nullptr : found->second;
}

SvgDocument::Status SvgDocument::OnStartElement(const XmlStartTag& tag) {
  if (m_elements.empty()) {
    if (tag.name != "svg" && !tag.name.ends_with(":svg")) return StreamXmlParser::kMalformed;
    m_sPrefix = "svg:";
  }
  m_bTooLarge = m_elements.size() >= 2 * limits::kImportObjects || !limits::Step();
  if (m_bTooLarge) return StreamXmlParser::kNoMemory;
  SvgElement& element = m_elements.emplace_back(tag);
  for (auto& [name, value] : element.attributes) {
    if (name == "style" && value.find("/*") != value.npos) value = DropCssComments(value);
    // The key is a view of the attribute's value, which mustn't change afterwards. Of elements
    // with the same id the first stays.
    if (name == "id") m_mapById.emplace(value, &element);
    if (name.starts_with("xmlns:") && value == kSvgNamespace) m_sPrefix = name.substr(6) + ':';
  }
  // The prefix can be declared on this very element, so its attributes are read before its name is
  // cut.
  if (element.name.starts_with(m_sPrefix)) element.name.erase(0, m_sPrefix.size());
  if (element.name == "textPath") m_textPaths.emplace(element.GetHref());
  if (!m_vOpen.empty()) {
    element.parent = m_vOpen.back();
    m_vOpen.back()->children.push_back(&element);
  }
  m_vOpen.push_back(&element);
  return StreamXmlParser::kOk;
}

SvgDocument::Status SvgDocument::OnEndElement(std::string_view name) {
  const SvgElement& element = *m_vOpen.back();
  m_vOpen.pop_back();
  // Children end before their parents, so the mark climbs up to the root.
  if (element.hasText && !m_vOpen.empty()) m_vOpen.back()->hasText = true;
  if (element.name == "style") {
    const std::string_view type = element.FindAttribute("type");
    const bool isForPaper = StringCompareNoCase(element.FindAttribute("media"), "print") == 0;
    // Text may arrive in several pieces, so the rules are parsed only when the element is
    // complete.
    if ((type.empty() || type == "text/css") && !isForPaper) m_styleSheet.Parse(m_sStyle);
    m_sStyle.clear();
  }
  return StreamXmlParser::kOk;
}

SvgDocument::Status SvgDocument::OnText(std::string_view text) {
  SvgElement& element = *m_vOpen.back();
  if (element.name == "style") m_sStyle += text;
  element.hasText = element.hasText || !TrimSvgText(text).empty();
  return StreamXmlParser::kOk;
}
