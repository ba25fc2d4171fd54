#pragma once

#include <map>

#include "formats/paint/value.h"
#include "formats/pdf/cmap.h"

/// The measures of a font, in thousandths of its size, and its program.
struct JOV_PDFParser_FontDescriptor {
  explicit JOV_PDFParser_FontDescriptor(const paint::Value& descriptor = {});

  std::string m_strFontName, m_strFamily, m_strStretch;
  int m_nFlags;
  paint::Numbers m_FontBBox;
  double m_dWeight, m_dItalicAngle, m_dAscent, m_dDescent, m_dLeading, m_dCapHeight, m_dXHeight,
      m_dStemV, m_dStemH;
  paint::Value m_FontFile, m_CIDSet;  // streams, decoded when their bytes are asked for
  std::string m_strFontFileType;      // such as "OpenType"; empty for TrueType
};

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
  JOV_PDFParser_FontDescriptor m_Descriptor;
  JOV_PDFParser_CMap m_CMap;
  std::map<uint8_t, std::string> m_mapDifferences;
};

/// How and where the next text is shown.
struct JOV_PDFParser_TextObject {
  /// Starts a line at this distance from the start of the one before.
  void MoveLine(double x, double y) { m_Line = m_Line + JOV_Point<double>(x, y); }
  void NextLine() { MoveLine(0, -m_dLeading); }
  void SetMatrix(const Matrix3x3& matrix) {
    m_Matrix = matrix;
    m_Line = {};
  }

  paint::Value m_Font;
  double m_dFontSize = 1;
  int m_nRenderMode = 0;
  double m_dHorizontalFactor = 1;
  double m_dLeading = 0;
  double m_dCharSpacing = 0;
  double m_dWordSpacing = 0;
  Matrix3x3 m_Matrix;
  JOV_Point<double> m_Line;  // its start, before the matrix
};
