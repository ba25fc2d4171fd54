/*
 * Reads XML with expat in two ways, holding little of the document at a time. JOV_XmlReaderSAX is
 * pulled: NextElement has ParseChunk pass on bytes of a file or text until the start handler has
 * queued a tag, then hands out the front of that queue. StreamXmlParser is pushed: Feed passes
 * text on, and the callbacks reach the Handler through Tell, which keeps the first status other
 * than kOk and stops the parser. Begin has to come before Feed, and Finish drops the parser so
 * that Begin can start the next document.
 */
#include "foundation/xml/xml_stream_reader.h"

#include <algorithm>

#include <expat.h>

#include "foundation/limits.h"
#include "foundation/string.h"

namespace {

// What one call of the parser takes; its lengths are ints.
constexpr size_t kMostBytes = 1 << 24;
constexpr size_t kFirstChunk = 4096;

// Without the default values that a document may declare: they can make gigabytes of a few lines.
XmlStartTag StartTag(XML_Parser parser, const char* name, const char** attributes) {
  XmlStartTag tag{name, {}};
  // Names and values are counted separately: two written attributes give 4, and the loop takes two
  // steps of 2. Declared defaults come after them in the array and are cut off by this end.
  const char** const end = attributes + XML_GetSpecifiedAttributeCount(parser);
  for (; attributes != end; attributes += 2)
    tag.attributes.emplace_back(attributes[0], attributes[1]);
  return tag;
}

bool Parse(XML_Parser parser, std::string_view text, bool last) {
  // The size has to fit an int, so callers pass at most kMostBytes. An empty text with last set
  // tells the parser that the document ends here.
  return XML_Parse(parser, text.data(), static_cast<int>(text.size()), last) == XML_STATUS_OK;
}

/// How much it has read, without what is unfinished.
size_t GetPosition(XML_Parser parser) {
#if XML_MAJOR_VERSION > 2 || XML_MINOR_VERSION >= 9
  return static_cast<size_t>(XML_GetCurrentByteIndex64(parser));
#else
  return static_cast<size_t>(XML_GetCurrentByteIndex(parser));
#endif
}

}  // namespace

void XmlParserFree::operator()(XML_ParserStruct* parser) const { XML_ParserFree(parser); }

std::string_view XmlStartTag::FindAttribute(std::string_view attribute) const {
  for (const auto& [name, value] : attributes)
    if (name == attribute) return value;
  // A value that is present but empty has non-null data, which is how GetAttribute tells it from
  // an absent one.
  return {};
}

bool JOV_XmlReaderSAX::Open(const JOV_Path& path) {
  m_pFile = path.OpenFile("rb");
  m_text = {};
  return m_pFile && Begin();
}

bool JOV_XmlReaderSAX::OpenMemory(std::string_view text) {
  // ParseChunk prefers the file while there is one, so it has to go before the text can be read.
  m_pFile = nullptr;
  m_text = text;
  return Begin();
}

bool JOV_XmlReaderSAX::Begin() {
  m_elements.clear();
  m_nChunkSize = kFirstChunk;
  m_pParser.reset(XML_ParserCreate(nullptr));
  if (!m_pParser) return false;
  // The callbacks get this address, so the object has to stay where it is while the parser lives.
  XML_SetUserData(m_pParser.get(), this);
  XML_SetStartElementHandler(m_pParser.get(), [](void* data, const char* name, const char** a) {
    auto& self = *static_cast<JOV_XmlReaderSAX*>(data);
    self.m_elements.push_back(StartTag(self.m_pParser.get(), name, a));
  });
  return true;
}

const XmlStartTag* JOV_XmlReaderSAX::NextElement() {
  // The tag handed out last is dropped here, which ends its validity. The others of the same chunk
  // are served without reading more.
  if (!m_elements.empty()) m_elements.pop_front();
  while (m_elements.empty())
    if (!ParseChunk()) return nullptr;
  return &m_elements.front();
}

const XmlStartTag* JOV_XmlReaderSAX::FindElement(std::string_view name) {
  // Starts after the current tag, so asking twice for one name finds two different elements. Those
  // passed over are gone.
  const XmlStartTag* element = NextElement();
  while (element && element->name != name) element = NextElement();
  return element;
}

bool JOV_XmlReaderSAX::ParseChunk() {
  if (!m_pParser) return false;
  std::string buffer;
  std::string_view chunk;
  if (m_pFile) {
    buffer.resize(m_nChunkSize);
    chunk = {buffer.data(), std::fread(buffer.data(), 1, buffer.size(), m_pFile.get())};
  } else {
    chunk = m_text.substr(0, m_nChunkSize);
    m_text.remove_prefix(chunk.size());
  }
  // Without an element in it, it may be part of a long value: that is read in larger steps.
  m_nChunkSize = std::min(2 * m_nChunkSize, kMostBytes);
  // An empty chunk, at the end or after a failed read, is still parsed, as the last one. Then or
  // after an error the parser is dropped, and the next call answers false at once.
  const bool more = Parse(m_pParser.get(), chunk, chunk.empty()) && !chunk.empty();
  if (!more) m_pParser = nullptr;
  // A long value is read in steps of 4096, 8192, 16384 and so on; ten steps cover about 4 MB. Once
  // a tag has come, small steps are enough again.
  if (!m_elements.empty()) m_nChunkSize = kFirstChunk;
  // Tags that stood before the damage in this chunk are still handed out.
  return more || !m_elements.empty();
}

StreamXmlParser::Status StreamXmlParser::Begin() {
  // The document under way can't go on after this: Feed refuses too, until Finish has dropped the
  // parser.
  if (m_pParser) return m_eStatus = kNotBegun;
  m_eStatus = kOk;
  m_nParsed = m_nUnfinished = 0;
  m_sWaiting.clear();
  m_openElements.clear();
  m_bInStyleSheet = false;
  m_pParser.reset(XML_ParserCreate(nullptr));
  XML_Parser parser = m_pParser.get();
  if (!parser) return m_eStatus = kNoMemory;
  XML_SetUserData(parser, this);
  XML_SetElementHandler(
      parser,
      [](void* data, const char* name, const char** attributes) {
        auto& self = *static_cast<StreamXmlParser*>(data);
        // Kept outside Tell: after a stop, expat may still report the end of an element, and
        // pop_back needs its matching entry.
        self.m_openElements.emplace_back(name);
        self.Tell([&] {
          if (self.m_openElements.size() > limits::kNesting) return kMalformed;
          return self.m_handler.OnStartElement(StartTag(self.m_pParser.get(), name, attributes));
        });
      },
      [](void* data, const char* name) {
        auto& self = *static_cast<StreamXmlParser*>(data);
        self.m_openElements.pop_back();
        self.Tell([&] { return self.m_handler.OnEndElement(name); });
      });
  XML_SetCharacterDataHandler(parser, [](void* data, const char* text, int length) {
    auto& self = *static_cast<StreamXmlParser*>(data);
    const std::string_view piece(text, static_cast<size_t>(length));
    if (self.m_bInStyleSheet) {
      // One section may arrive in several pieces. They are gathered here, and OnStyleSheet gets
      // them joined.
      self.m_sStyleSheet += piece;
    } else {
      self.Tell([&] { return self.m_handler.OnText(piece); });
    }
  });
  XML_SetCdataSectionHandler(
      parser,
      [](void* data) {
        auto& self = *static_cast<StreamXmlParser*>(data);
        // A CDATA section can stand only inside an element, so there is a last one to look at.
        self.m_bInStyleSheet = JOV_String(self.m_openElements.back()).EqualsText("style", false);
        self.m_sStyleSheet.clear();
      },
      [](void* data) {
        auto& self = *static_cast<StreamXmlParser*>(data);
        if (std::exchange(self.m_bInStyleSheet, false))
          self.Tell([&] { return self.m_handler.OnStyleSheet(self.m_sStyleSheet); });
      });
  return kOk;
}

// A stopped parser may still have something to tell.
void StreamXmlParser::Tell(const std::function<Status()>& handler) {
  if (m_eStatus != kOk) return;
  m_eStatus = handler();
  if (m_eStatus != kOk) XML_StopParser(m_pParser.get(), false);
}

StreamXmlParser::Status StreamXmlParser::Feed(std::string_view text) {
  if (m_eStatus != kOk) return m_eStatus;
  if (!m_pParser) return kNotBegun;
  // The parser reads what is unfinished again from its start each time. So the pieces of a long
  // value wait until they are as much as it has already.
  if (m_sWaiting.size() + text.size() < m_nUnfinished) {
    // With 1000 bytes unfinished and pieces of 300, three pieces wait and the fourth, making 1200,
    // sends them on. Damage in waiting text shows later, at the latest in Finish.
    m_sWaiting += text;
    return kOk;
  }
  Pass(std::exchange(m_sWaiting, {}));
  Pass(text);
  return m_eStatus;
}

void StreamXmlParser::Pass(std::string_view text) {
  while (!text.empty() && m_eStatus == kOk) {
    const std::string_view piece = text.substr(0, kMostBytes);
    text.remove_prefix(piece.size());
    // A parser stopped by Tell fails as well; the second test keeps the handler's status from
    // turning into kMalformed.
    if (!Parse(m_pParser.get(), piece, false) && m_eStatus == kOk) m_eStatus = kMalformed;
    m_nParsed += piece.size();
    // After 5000 bytes with the parser at 4200, 800 are unfinished, and Feed waits for as many.
    m_nUnfinished = m_nParsed - GetPosition(m_pParser.get());
  }
}

StreamXmlParser::Status StreamXmlParser::Finish() {
  if (!m_pParser) return kNotBegun;
  Pass(std::exchange(m_sWaiting, {}));
  // The last parse can still call the handler, so the status is tested again after it.
  if (m_eStatus == kOk && !Parse(m_pParser.get(), {}, true) && m_eStatus == kOk)
    m_eStatus = kMalformed;
  m_pParser = nullptr;
  return m_eStatus;
}
