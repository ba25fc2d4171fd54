#pragma once

#include <string_view>

#include <podofo/podofo.h>

// The library follows any nesting and unpacks any stream. These keep it within the budget of the
// import (foundation/limits.h), and end that by throwing through the library.
namespace pdf {

class Document;

/// The bytes have to last as long as the device.
PoDoFo::PdfRefCountedInputDevice MakeGuardedDevice(std::string_view bytes);

/// The library takes bytes that begin with FE FF or FF FE for a text, even if they are a palette or
/// a key: it drops these two, and after FF FE, which only a missing length tells, swaps the others.
std::string GetRawBytes(const PoDoFo::PdfString& string, size_t length);

/// The library follows the dictionary that tells how a file is locked without a look at it.
class Parser : public PoDoFo::PdfParser {
 public:
  explicit Parser(PoDoFo::PdfVecObjects& objects) : PdfParser(&objects), m_objects(objects) {}
  /// False for a file that is damaged, which the library tells by a PdfError, too. The bytes have
  /// to last as long as the parser.
  bool Parse(std::string_view bytes);

 private:
  PoDoFo::PdfVecObjects& m_objects;
};

/// For the contents of a page, which have to last as long.
class GuardedTokenizer : public PoDoFo::PdfContentsTokenizer {
 public:
  explicit GuardedTokenizer(std::string_view text) : PdfContentsTokenizer("", 0) {
    m_device = MakeGuardedDevice(text);
  }
};

/// Makes the streams of a document. Those that the library reads by itself, of cross references and
/// of objects, reach it unpacked and looked through.
class GuardedStreams : public PoDoFo::PdfVecObjects::StreamFactory {
 public:
  explicit GuardedStreams(const Document& document) : m_document(document) {}
  PoDoFo::PdfStream* CreateStream(PoDoFo::PdfObject* parent) override;

 private:
  const Document& m_document;
};

}  // namespace pdf
