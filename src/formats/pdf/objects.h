#pragma once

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

  /// In their order.
  std::vector<paint::Value> GetPages() const;
  paint::Value ToValue(const PoDoFo::PdfObject* object) const;
  /// For the operands of a page's contents; it keeps a copy.
  paint::Value ToValue(const PoDoFo::PdfVariant& operand) const;

  /// Undoes the filters that a dictionary names; JPEG data stays as it is. Nothing for a filter
  /// that we lack.
  std::optional<std::string> Decode(const paint::Value& dictionary, std::string data) const;
  /// One of those that were decoded broke off halfway.
  bool HasBrokenStream() const { return m_bHasBrokenStream; }

  const PoDoFo::PdfObject* Resolve(const PoDoFo::PdfObject* object) const;

 private:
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
