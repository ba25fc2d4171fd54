/*
 * Parses a document into a libxml2 tree and gives access to its elements. Open reads the file and
 * hands its text to OpenMemory, where Parse builds the tree with handlers that refuse deep nesting
 * and declarations of entities or attributes. The reader owns the tree; nodes, iterators and
 * attribute views merely point into it and end with it. The attribute getters share FindAttribute,
 * whose null data means that the attribute is absent.
 */
#include "foundation/xml_reader.h"

#include <span>

#include <libxml/SAX2.h>
#include <libxml/parser.h>

#include "foundation/base64.h"
#include "foundation/color.h"
#include "foundation/limits.h"
#include "foundation/number_text.h"
#include "foundation/path.h"

namespace {

// Long texts are allowed, pictures lie in them; nesting and entities are bounded below.
constexpr int kOptions = XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_HUGE |
                         XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOCDATA | XML_PARSE_COMPACT;

// libxml2 holds text as UTF-8 in unsigned chars, whatever the document's encoding was.
const char* Text(const xmlChar* text) { return reinterpret_cast<const char*>(text); }

bool DecodeInto(std::string& bytes, std::string_view text) {
  // Decoded apart, so that bytes stays as it was when nothing comes out.
  std::string decoded = Base64Decode(text);
  if (decoded.empty()) return false;
  bytes = std::move(decoded);
  return true;
}

// Ends the parse as that of a damaged document.
void Refuse(void* context) {
  const auto parser = static_cast<xmlParserCtxtPtr>(context);
  // With this cleared, xmlCtxtReadMemory frees the tree built so far and returns null. Stopping
  // saves reading the rest.
  parser->wellFormed = 0;
  xmlStopParser(parser);
}

void StartElement(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri,
                  int namespaceCount, const xmlChar** namespaces, int attributeCount,
                  int defaultCount, const xmlChar** attributes) {
  // nodeNr counts the elements open around this one: with kNesting of them open, one more ends the
  // parse. XML_PARSE_HUGE relaxes the library's own bound on depth, so this one has to hold.
  if (static_cast<xmlParserCtxtPtr>(context)->nodeNr >= limits::kNesting) return Refuse(context);
  xmlSAX2StartElementNs(context, name, prefix, uri, namespaceCount, namespaces, attributeCount,
                        defaultCount, attributes);
}

xmlDocPtr Parse(std::string_view text) {
  // Initialising a local static happens once even with several threads, so the library is ready
  // before the first parser is made.
  [[maybe_unused]] static const bool s_ready = (xmlInitParser(), true);
  // Has to come before the size is cast to int below.
  if (text.size() > static_cast<size_t>(limits::kFileBytes)) return nullptr;
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(),
                                                                            &xmlFreeParserCtxt);
  if (!parser) return nullptr;
  parser->sax->startElementNs = StartElement;
  // Entities and default values can make gigabytes of a few lines, and no file of ours has any.
  parser->sax->entityDecl = [](void* context, const xmlChar*, int, const xmlChar*, const xmlChar*,
                               xmlChar*) { Refuse(context); };
  parser->sax->attributeDecl = [](void* context, const xmlChar*, const xmlChar*, int, int,
                                  const xmlChar*, xmlEnumerationPtr values) {
    // The list belongs to this handler, which stands in for the library's own, and would leak
    // otherwise.
    xmlFreeEnumeration(values);
    Refuse(context);
  };
  // The tree does not belong to the parser context and outlives it; the caller has to free it with
  // xmlFreeDoc.
  return xmlCtxtReadMemory(parser.get(), text.data(), static_cast<int>(text.size()), nullptr,
                           nullptr, kOptions);
}

}  // namespace

std::string_view JOV_XmlNode::GetName() const {
  // A declared prefix is not part of this name: "p:page" answers "page".
  return m_pNode ? Text(m_pNode->name) : std::string_view();
}

JOV_XmlNodeList JOV_XmlNode::GetChildren() const {
  // Without a node the list starts at null, which equals its end, so loops over it do nothing.
  return JOV_XmlNodeList(m_pNode ? m_pNode->children : nullptr);
}

JOV_XmlNode JOV_XmlNode::GetChild(std::string_view name) const {
  // Goes through the children from the first on each call; for many names, one loop over
  // GetChildren is cheaper.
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

bool JOV_XmlNode::GetValueBase64(std::string& bytes) const { return DecodeInto(bytes, GetValue()); }

std::string_view JOV_XmlNode::FindAttribute(std::string_view name) const {
  for (const xmlAttr* attribute = m_pNode ? m_pNode->properties : nullptr; attribute;
       attribute = attribute->next) {
    if (name != Text(attribute->name)) continue;
    // XML_PARSE_NOENT leaves the value in a single text node, so the first child holds it whole
    // and nothing is copied.
    const xmlNode* text = attribute->children;
    // An empty value answers "", whose data is not null, unlike the absent one below.
    return text && text->content ? Text(text->content) : "";
  }
  return {};
}

bool JOV_XmlNode::GetAttribute(const char* name, std::string& value) const {
  const std::string_view text = FindAttribute(name);
  // An empty text is a value for strings, so the test is for null data; the number getters test
  // for empty instead, which covers an absent attribute too.
  if (text.data()) value = text;
  return text.data() != nullptr;
}

bool JOV_XmlNode::GetAttribute(const char* name, JOV_String& value) const {
  const std::string_view text = FindAttribute(name);
  if (text.data()) value = text;
  return text.data() != nullptr;
}

bool JOV_XmlNode::GetAttribute(const char* name, double& value) const {
  const std::string_view text = FindAttribute(name);
  // Passing bare data works because the view reaches to the end of a null-terminated string in the
  // tree.
  if (!text.empty()) value = TextToDouble(text.data());
  return !text.empty();
}

bool JOV_XmlNode::GetAttribute(const char* name, float& value) const {
  const std::string_view text = FindAttribute(name);
  if (!text.empty()) value = TextToFloat(text.data());
  return !text.empty();
}

bool JOV_XmlNode::GetAttribute(const char* name, bool& value) const {
  const std::string_view text = FindAttribute(name);
  // Other words, "1" and the empty text among them, set false and still answer true.
  if (text.data()) value = JOV_String(text).EqualsText("true", false);
  return text.data() != nullptr;
}

bool JOV_XmlNode::GetAttribute(const char* name, long& value) const {
  const std::string_view text = FindAttribute(name);
  if (!text.empty()) value = JOV_String(text).ToLong();
  return !text.empty();
}

bool JOV_XmlNode::GetAttribute(const char* name, unsigned long& value) const {
  const std::string_view text = FindAttribute(name);
  if (!text.empty()) value = JOV_String(text).ToULong();
  return !text.empty();
}

bool JOV_XmlNode::GetAttribute(const char* name, JOV_Color& value) const {
  std::string_view text = FindAttribute(name);
  // An absent attribute gives an empty form and is refused below. The view points at the
  // characters, so it stays usable when text moves on.
  const std::string_view form = text.substr(0, text.find(';'));
  if (form != "rgb" && form != "cmyk") return false;
  text.remove_prefix(form.size());
  double channels[4] = {};
  for (double& channel : std::span(channels, form == "rgb" ? 3 : 4)) {
    // Too few channels end here, before value has been touched: "rgb;1;0" is used up after two
    // rounds.
    if (text.empty()) return false;
    text.remove_prefix(1);
    TextToNumber(text, channel);
    text.remove_prefix(std::min(text.find(';'), text.size()));
  }
  if (form == "rgb") {
    value.SetColorMode(JOV_Color::kRgb);
    value.SetRGB(channels[0], channels[1], channels[2]);
  } else {
    value.SetColorMode(JOV_Color::kCmyk);
    value.SetCMYK(channels[0], channels[1], channels[2], channels[3]);
  }
  return true;
}

bool JOV_XmlNode::GetAttributeBase64(const char* name, std::string& bytes) const {
  return DecodeInto(bytes, FindAttribute(name));
}

JOV_XmlNodeList::Iterator& JOV_XmlNodeList::Iterator::operator++() {
  // Not for the end iterator, which has no node to step from.
  m_pNode = m_pNode->next;
  SkipToElement();
  return *this;
}

void JOV_XmlNodeList::Iterator::SkipToElement() {
  while (m_pNode && m_pNode->type != XML_ELEMENT_NODE) m_pNode = m_pNode->next;
}

void JOV_XmlReader::Free::operator()(xmlDoc* document) const { xmlFreeDoc(document); }

bool JOV_XmlReader::Open(const JOV_Path& path) {
  const auto text = path.ReadFile();
  // A file that can't be read counts as empty text, which is no document, so Open fails and the
  // former document is gone too.
  return OpenMemory(text ? *text : std::string_view());
}

bool JOV_XmlReader::OpenMemory(std::string_view text) {
  // Frees the former tree, and with it what earlier nodes and views point to. After a failure
  // GetRootNode answers "no element".
  m_pDocument.reset(Parse(text));
  return static_cast<bool>(GetRootNode());
}

JOV_XmlNode JOV_XmlReader::GetRootNode() const {
  return JOV_XmlNode(m_pDocument ? xmlDocGetRootElement(m_pDocument.get()) : nullptr);
}
