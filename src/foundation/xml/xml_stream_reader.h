#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/files/path.h"
#include "foundation/xml/xml_value.h"

struct XML_ParserStruct;
struct XmlParserFree {
  void operator()(XML_ParserStruct* parser) const;
};

/// An element's name and attributes, as they stand in its start tag.
struct XmlStartTag {
  std::string name;
  std::vector<std::pair<std::string, std::string>> attributes;

  /// Null data when the attribute is absent.
  std::string_view FindAttribute(std::string_view attribute) const;
  /// As JOV_XmlNode::GetAttribute.
  template <class T>
  bool GetAttribute(std::string_view attribute, T& value) const {
    const std::string_view text = FindAttribute(attribute);
    return text.data() && ReadXmlValue(text, value);
  }
  bool GetAttributeBase64(std::string_view attribute, std::string& bytes) const {
    return ReadXmlBase64(FindAttribute(attribute), bytes);
  }
};

/// Goes through a document from start tag to start tag and reads no further than asked: the quick
/// way to a few values near the beginning of a large file.
class JOV_XmlReaderSAX {
 public:
  bool Open(const JOV_Path& path);
  /// The text has to stay while it is read.
  bool OpenMemory(std::string_view text);

  /// The next start tag, valid until the next call; null at the end, or where the document is
  /// damaged.
  const XmlStartTag* NextElement();
  /// The same, passing over all with other names.
  const XmlStartTag* FindElement(std::string_view name);

 private:
  bool Begin();
  bool ParseChunk();

  std::unique_ptr<XML_ParserStruct, XmlParserFree> m_pParser;
  JOV_File m_pFile;
  std::string_view m_text;  // without a file: what is left of it
  size_t m_nChunkSize = 0;
  std::deque<XmlStartTag> m_elements;  // the one handed out, and those read with it
};

/// Takes a document in pieces and tells a handler what it holds.
class StreamXmlParser {
 public:
  enum Status { kOk = 0, kNoMemory = 1, kNotBegun = 5, kMalformed = 6 };

  /// Whatever a handler answers other than kOk ends the reading with that status.
  class Handler {
   public:
    virtual ~Handler() = default;
    virtual Status OnStartElement(const XmlStartTag& element) = 0;
    virtual Status OnEndElement(std::string_view name) = 0;
    /// The text between tags, perhaps in several pieces.
    virtual Status OnText(std::string_view text) = 0;
    /// A CDATA section of a "style" element, whole. It does not come as text too.
    virtual Status OnStyleSheet(std::string_view text) = 0;
  };

  explicit StreamXmlParser(Handler& handler) : m_handler(handler) {}

  /// kNotBegun also when the last document has not been finished.
  Status Begin();
  /// After a failure every call answers the first status again.
  Status Feed(std::string_view text);
  Status Finish();

 private:
  void Tell(const std::function<Status()>& handler);
  void Pass(std::string_view text);

  Handler& m_handler;
  std::unique_ptr<XML_ParserStruct, XmlParserFree> m_pParser;
  Status m_eStatus = kOk;
  size_t m_nParsed = 0;
  size_t m_nUnfinished = 0;  // bytes of a tag or value whose end is still to come
  std::string m_sWaiting;
  std::vector<std::string> m_openElements;
  bool m_bInStyleSheet = false;
  std::string m_sStyleSheet;
};
