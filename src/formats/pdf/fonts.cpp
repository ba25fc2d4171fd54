/*
 * Gathers from a font's dictionary what it takes to turn the codes of a shown text into
 * characters, along with the font's name and measures. The constructor chooses a character map and
 * collects the glyphs that the encoding renames. Decode depends on both, and looks among the
 * renamed glyphs before it asks the map.
 */
#include "formats/pdf/fonts.h"

#include "formats/paint/function.h"

JOV_PDFParser_FontDescriptor::JOV_PDFParser_FontDescriptor(const paint::Value& descriptor)
    : m_strFontName(descriptor.Get("FontName").GetName()),
      m_strFamily(descriptor.Get("FontFamily").GetBytes()),
      m_strStretch(descriptor.Get("FontStretch").GetName()),
      m_nFlags(descriptor.Get("Flags").GetInt()),
      m_FontBBox(descriptor.Get("FontBBox").GetNumbers()),
      m_FontFile(descriptor.Get(descriptor.Get("FontFile3") ? "FontFile3" : "FontFile2")),
      m_CIDSet(descriptor.Get("CIDSet")),
      m_strFontFileType(m_FontFile.Get("Subtype").GetName()) {
  // The class gives these members no defaults, so a measure that is added there needs an entry
  // here as well.
  for (const auto& [key, measure] : {std::pair("FontWeight", &m_dWeight),
                                     {"ItalicAngle", &m_dItalicAngle},
                                     {"Ascent", &m_dAscent},
                                     {"Descent", &m_dDescent},
                                     {"Leading", &m_dLeading},
                                     {"CapHeight", &m_dCapHeight},
                                     {"XHeight", &m_dXHeight},
                                     {"StemV", &m_dStemV},
                                     {"StemH", &m_dStemH}})
    *measure = descriptor.Get(key).GetNumber();
}

JOV_PDFParser_Font::JOV_PDFParser_Font(const paint::Value& font)
    : m_strName(font.Get("BaseFont").GetName()),
      m_strSubtype(font.Get("Subtype").GetName()),
      m_nFirstChar(font.Get("FirstChar").GetInt()),
      m_vWidths(font.Get("Widths").GetNumbers()) {
  // ABCDEF+Helvetica becomes Helvetica. Without a plus sign find gives npos, and adding 1 wraps it
  // to 0, so nothing is erased.
  m_strName.erase(0, m_strName.find('+') + 1);
  const paint::Value descendant = font.Get("DescendantFonts").At(0);
  m_Descriptor =
      JOV_PDFParser_FontDescriptor((descendant ? descendant : font).Get("FontDescriptor"));

  const paint::Value system = descendant.Get("CIDSystemInfo");
  const bool isPredefined = system.Get("Registry").GetBytes() == "Adobe" &&
                            m_CMap.LoadPredefinedCMap(system.Get("Ordering").GetBytes());
  // A map that isn't empty makes IsCID true and sets the width of a code, so the ToUnicode of
  // simple fonts is left alone and their codes stay single bytes.
  if (!isPredefined && m_strSubtype == "Type0") m_CMap.ParseText(font.Get("ToUnicode").GetBytes());

  const paint::Value differences = font.Get("Encoding").Get("Differences");
  uint8_t code = 0;
  // A number sets the code and each name after it takes the next one: 65, B, C renames 65 to B and
  // 66 to C. After 255 the code wraps to 0.
  for (size_t i = 0; i < differences.GetSize(); ++i) {
    std::string name = differences.At(i).GetName();
    std::erase(name, '_');
    if (name.empty())
      code = uint8_t(differences.At(i).GetInt());
    else
      m_mapDifferences[code++] = name == "parenleft.case"    ? "("
                                 : name == "parenright.case" ? ")"
                                 : name == "space"           ? " "
                                                             : name;
  }
}

std::u32string JOV_PDFParser_Font::Decode(std::string_view codes) const {
  const size_t width = IsCID() ? m_CMap.GetCodeBytes() : 1;
  std::u32string text;
  // An incomplete code at the end is dropped: five bytes at a width of two give two codes.
  for (size_t at = 0; at + width <= codes.size(); at += width) {
    const uint32_t code = paint::ReadBits(codes, 8 * at, int(8 * width));
    if (const auto renamed = m_mapDifferences.find(uint8_t(code));
        renamed != m_mapDifferences.end())
      text.append(renamed->second.begin(), renamed->second.end());
    else if (code != 0)
      text += m_CMap.Map(code);
  }
  return text;
}
