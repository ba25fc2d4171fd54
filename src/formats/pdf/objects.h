#pragma once

#include "formats/import_result.h"
#include "formats/paint/value.h"

namespace PoDoFo {
class PdfMemDocument;
class PdfObject;
class PdfVariant;
}  // namespace PoDoFo

namespace pdf {

/// Sets the library up, once: silent, and with the old ciphers that locked files use.
void PrepareLibrary();

/// A PDF file in memory. Its values resolve references and never throw: what is damaged is null.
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
  /// that we lack, or when the file has unpacked to more than it may.
  std::optional<std::string> Decode(const paint::Value& dictionary, std::string data) const;
  bool IsExhausted() const { return m_nRoom == 0; }
  /// One of those that were decoded broke off halfway.
  bool HasBrokenStream() const { return m_bHasBrokenStream; }

  const PoDoFo::PdfObject* Resolve(const PoDoFo::PdfObject* object) const;

 private:
  std::unique_ptr<PoDoFo::PdfMemDocument> m_pDocument;
  mutable size_t m_nRoom = 0;
  mutable bool m_bHasBrokenStream = false;
};

/// From the first bytes, where a few may stand before the header.
size_t FindHeader(std::string_view bytes);

/// An entry of a page, or of the nodes of the page tree above it.
paint::Value GetInherited(paint::Value page, const char* key);

bool IsJpeg(const paint::Value& dictionary);

}  // namespace pdf
