#pragma once

#include <map>

#include "formats/paint/value.h"
#include "formats/pdf/cmap.h"

/// A font of a page, as far as telling what a text says takes. Nothing in it can fail a page.
struct JOV_PDFParser_Font {
  explicit JOV_PDFParser_Font(const paint::Value& font = {});

  /// A glyph that the font has renamed comes out as its name.
  std::u32string Decode(std::string_view codes) const;
  bool IsCID() const { return !m_CMap.IsEmpty(); }

  std::string m_strName;  // without the mark of a subset
  std::string m_strSubtype;
  int m_nFirstChar = 0;
  paint::Numbers m_vWidths;
  paint::Value m_Descriptor;  // metrics, and the font's program
  JOV_PDFParser_CMap m_CMap;
  std::map<uint8_t, std::string> m_mapDifferences;
};
