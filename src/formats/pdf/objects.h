#pragma once

#include <map>

#include "formats/import_result.h"
#include "formats/paint/value.h"

namespace PoDoFo {
class PdfObject;
class PdfVariant;
}  // namespace PoDoFo

namespace pdf {

/// Sets the library up, once: silent, and with the old ciphers that locked files use.
void PrepareLibrary();

/// A PDF file in memory. Its values resolve references, and what is damaged is null: they throw
/// only at the limits.
class Document {
 public:
  Document();
  ~Document();

  /// Who holds the bytes keeps them as long as the document.
  ImportFailure Open(std::string_view bytes);

  paint::Value GetCatalog() const;
  /// In their order.
  std::vector<paint::Value> GetPages() const;
  paint::Value ToValue(const PoDoFo::PdfObject* object) const;
  /// For the operands of a page's contents; it keeps a copy.
  paint::Value ToValue(const PoDoFo::PdfVariant& operand) const;

  /// Undoes the filters that a dictionary names; JPEG data stays as it is. Nothing for a filter
  /// that we lack.
  std::optional<std::string> Decode(const paint::Value& dictionary, std::string data) const;
  /// One of those that were asked for, pictures aside, could not be decoded to its end.
  bool HasBrokenStream() const { return m_bHasBrokenStream; }
  void NoteBrokenStream() const { m_bHasBrokenStream = true; }

  /// The undecoded data of an object's stream, of which the library has read as much as its
  /// "Length" says. That may be wrong.
  std::string_view MendLength(uint32_t object, std::string_view read) const;
  const PoDoFo::PdfObject* Resolve(const PoDoFo::PdfObject* object) const;

 private:
  void FindStreams(std::string_view bytes);

  struct Stream {
    std::string_view rest;  // of the file
    size_t size;            // up to the next "endstream"
  };
  std::map<uint32_t, Stream> m_streams;  // by the numbers of their objects
  struct Parsed;
  std::unique_ptr<Parsed> m_pParsed;
  mutable bool m_bHasBrokenStream = false;
};

/// From the first bytes, where a few may stand before the header.
size_t FindHeader(std::string_view bytes);

/// An entry of a page, or of the nodes of the page tree above it.
paint::Value GetInherited(paint::Value page, const char* key);

bool IsJpeg(const paint::Value& dictionary);

}  // namespace pdf
