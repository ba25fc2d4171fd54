#include "foundation/xml/xml_reader.h"

#include <algorithm>
#include <charconv>
#include <memory_resource>

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <utf8.h>

#include "foundation/files/path.h"
#include "foundation/limits.h"

namespace {

// Long texts are allowed, pictures lie in them; nesting and entities are bounded below.
constexpr int kOptions = XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_HUGE |
                         XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOCDATA | XML_PARSE_COMPACT;

// More than any element needs. The parser compares each attribute with all others of its tag and
// searches all namespaces for each name, so that a small file could keep it busy for hours.
constexpr int kMostAttributes = 1000;
constexpr int kMostNamespaces = 1000;

const char* Text(const xmlChar* text) { return reinterpret_cast<const char*>(text); }

// The library would make two nodes of every attribute, and a project has millions. Here those of an
// element lie side by side, ended by one without a name, in memory that goes with the document.
struct Attribute {
  const char* name = nullptr;  // in the document's dictionary
  std::string_view value;      // with a zero behind it
};
using Memory = std::pmr::monotonic_buffer_resource;

Attribute* KeepAttributes(xmlParserCtxtPtr parser, int count, const xmlChar** given) {
  std::pmr::polymorphic_allocator<> memory(static_cast<Memory*>(parser->_private));
  Attribute* kept = memory.allocate_object<Attribute>(size_t(count) + 1);
  for (int i = 0; i < count; ++i, given += 5) {
    const xmlChar *name = given[0], *prefix = given[1], *uri = given[2];
    const size_t length = size_t(given[4] - given[3]);
    char* value = memory.allocate_object<char>(length + 1);
    *std::copy_n(Text(given[3]), length, value) = '\0';
    // A prefix that nobody has declared is part of the name.
    if (prefix && !uri) name = xmlDictQLookup(parser->dict, prefix, name);
    kept[i] = {Text(name), {value, length}};
  }
  kept[count] = {};
  return kept;
}

// Ends the parse as that of a damaged document.
void Refuse(void* context) {
  const auto parser = static_cast<xmlParserCtxtPtr>(context);
  parser->wellFormed = 0;
  xmlStopParser(parser);
}

void StartElement(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri,
                  int namespaceCount, const xmlChar** namespaces, int attributeCount, int,
                  const xmlChar** attributes) {
  const auto parser = static_cast<xmlParserCtxtPtr>(context);
  if (parser->nodeNr >= limits::kNesting || parser->nsNr / 2 > kMostNamespaces || !limits::Step())
    return Refuse(context);
  xmlSAX2StartElementNs(context, name, prefix, uri, namespaceCount, namespaces, 0, 0, nullptr);
  if (parser->node && attributeCount > 0)
    parser->node->_private = KeepAttributes(parser, attributeCount, attributes);
}

bool HasCrowdedTag(std::string_view text) {
  constexpr std::string_view kBlanks(" \t\r\n\0", 5);  // the zeros of UTF-16 too
  int attributes = 0;
  size_t next = 0;
  for (size_t at; (at = text.find('=', next)) != text.npos; next = at + 1) {
    if (text.substr(next, at - next).find('<') != text.npos) attributes = 0;
    const size_t value = text.find_first_not_of(kBlanks, at + 1);
    if (value == text.npos || (text[value] != '"' && text[value] != '\'')) continue;
    if (++attributes > kMostAttributes) return true;
  }
  return false;
}

xmlDocPtr Parse(std::string_view text) {
  [[maybe_unused]] static const bool s_ready = (xmlInitParser(), true);
  if (text.size() > limits::kFileBytes || HasCrowdedTag(text)) return nullptr;
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(),
                                                                            &xmlFreeParserCtxt);
  if (!parser) return nullptr;
  auto memory = std::make_unique<Memory>();
  parser->_private = memory.get();
  parser->sax->startElementNs = StartElement;
  // These would write to the terminal whatever the options say.
  parser->vctxt.error = parser->vctxt.warning = nullptr;
  // Nobody asks for comments, and a damaged long one would take hours.
  parser->sax->comment = nullptr;
  // Only elements count against the budget, so nothing else may make nodes by the million.
  parser->sax->processingInstruction = nullptr;
  parser->sax->reference = nullptr;
  // Entities and default values can make gigabytes of a few lines, and no file of ours has any.
  parser->sax->entityDecl = [](void* context, const xmlChar*, int, const xmlChar*, const xmlChar*,
                               xmlChar*) { Refuse(context); };
  parser->sax->attributeDecl = [](void* context, const xmlChar*, const xmlChar*, int, int,
                                  const xmlChar*, xmlEnumerationPtr values) {
    xmlFreeEnumeration(values);
    Refuse(context);
  };
  const xmlDocPtr document = xmlCtxtReadMemory(
      parser.get(), text.data(), static_cast<int>(text.size()), nullptr, nullptr, kOptions);
  if (document) document->_private = memory.release();
  return document;
}

/// Earlier files have a reference for each byte of a letter that isn't ASCII. Those of today have
/// the letters.
std::string JoinByteReferences(std::string text) {
  std::string joined;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] & 0x80) return text;
    unsigned byte = 0;
    const bool isReference =
        text.compare(at, 3, "&#x") == 0 && at + 5 < text.size() && text[at + 5] == ';' &&
        std::from_chars(&text[at + 3], &text[at + 5], byte, 16).ptr == &text[at + 5];
    joined += isReference && byte & 0x80 ? char(byte) : text[at];
    if (isReference && byte & 0x80) at += 5;
  }
  return utf8::is_valid(joined.begin(), joined.end()) ? joined : text;
}

}  // namespace

std::string_view JOV_XmlNode::GetName() const {
  return m_pNode ? Text(m_pNode->name) : std::string_view();
}

JOV_XmlNodeList JOV_XmlNode::GetChildren() const {
  return JOV_XmlNodeList(m_pNode ? m_pNode->children : nullptr);
}

JOV_XmlNode JOV_XmlNode::GetChild(std::string_view name) const {
  for (const JOV_XmlNode child : GetChildren())
    if (child.GetName() == name) return child;
  return {};
}

JOV_String JOV_XmlNode::GetValue() const {
  std::string text;
  for (const xmlNode* child = m_pNode ? m_pNode->children : nullptr; child; child = child->next)
    if (child->type == XML_TEXT_NODE && child->content) text += Text(child->content);
  return text;
}

std::string_view JOV_XmlNode::FindAttribute(std::string_view name) const {
  if (!m_pNode || !m_pNode->_private) return {};
  for (auto* attribute = static_cast<const Attribute*>(m_pNode->_private); attribute->name;
       ++attribute) {
    const char* own = attribute->name;
    // Without measuring the name first: projects ask for millions.
    size_t same = 0;
    while (same < name.size() && own[same] == name[same]) ++same;
    if (same == name.size() && own[same] == '\0') return attribute->value;
  }
  return {};
}

JOV_XmlNodeList::Iterator& JOV_XmlNodeList::Iterator::operator++() {
  m_pNode = m_pNode->next;
  SkipToElement();
  return *this;
}

void JOV_XmlNodeList::Iterator::SkipToElement() {
  while (m_pNode && m_pNode->type != XML_ELEMENT_NODE) m_pNode = m_pNode->next;
}

void JOV_XmlReader::Free::operator()(xmlDoc* document) const {
  delete static_cast<Memory*>(document->_private);
  xmlFreeDoc(document);
}

bool JOV_XmlReader::Open(const JOV_Path& path) {
  const auto text = path.ReadFile();
  return OpenMemory(text ? *text : std::string_view());
}

bool JOV_XmlReader::OpenMemory(std::string_view text) {
  m_pDocument.reset(Parse(text));
  return static_cast<bool>(GetRootNode());
}

bool JOV_XmlReader::OpenOwn(const JOV_Path& path) {
  const std::string text = JoinByteReferences(path.ReadFile().value_or(""));
  if (OpenMemory(text)) return true;
  if (!text.empty()) JOV_Path(path).MoveTo(path.GetPathText() + ".damaged", true);
  return false;
}

JOV_XmlNode JOV_XmlReader::GetRootNode() const {
  return JOV_XmlNode(m_pDocument ? xmlDocGetRootElement(m_pDocument.get()) : nullptr);
}
