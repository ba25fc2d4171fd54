#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "foundation/string.h"

class JOV_Image;
class JOV_Path;
class JOV_VektFontFace;
class JOV_VektFontFaceCache;
class JOV_XmlNode;
class JOV_XmlWriter;
namespace installed_fonts {
struct Font;
}

/// Names the font of a text and leads to its outlines. A small value, cheap to copy.
///
/// A font that this machine lacks keeps its name, and is saved under it; a substitute gives the
/// outlines of what is typed in it.
class JOV_VektFontRef {
 public:
  enum Source : int { kNone = 0, kSystem = 1, kFile = 2, kLibrary = 3 };

  JOV_VektFontRef() = default;
  explicit JOV_VektFontRef(const installed_fonts::Font& font);

  /// By its full, PostScript or family name. False, and the font is a missing one, when none has
  /// it.
  bool SetSystemFont(const JOV_String& name);
  /// Arial, or what stands for it on this machine.
  void SetDefaultSystemFont();
  /// These two are false, leaving no font, when the file is missing or damaged.
  bool SetFontFile(const JOV_Path& path);
  bool SetLibraryFile(const JOV_Path& path);
  /// The font that a project names, from the program's list or the installed ones.
  void SetStoredFont(Source source, const JOV_String& name);
  void Reset() { m_pFont = nullptr; }

  Source GetSource() const { return m_pFont ? m_pFont->source : kNone; }
  bool IsFileBased() const { return GetSource() == kFile || GetSource() == kLibrary; }
  const JOV_String& GetName() const;
  bool IsMissing() const { return m_pFont && m_pFont->missing; }
  /// Its letters are strokes for a pen, not outlines.
  bool IsSingleLine() const { return m_pFont && m_pFont->singleLine; }
  /// The design that a library font is; 0 for others.
  uint32_t GetContentId() const { return m_pFont ? m_pFont->contentId : 0; }
  /// The picture that a library font shows in lists, or null.
  const JOV_Image* GetPreview() const { return m_pFont ? m_pFont->preview.get() : nullptr; }

  /// They choose among the faces of an installed family; no face is made up.
  bool IsBold() const { return m_bBold; }
  bool IsItalic() const { return m_bItalic; }
  void SetBold(bool value) { m_bBold = value; }
  void SetItalic(bool value) { m_bItalic = value; }

  /// Whatever bold and italic say.
  bool IsSameFont(const JOV_VektFontRef& other) const;
  friend bool operator==(const JOV_VektFontRef& a, const JOV_VektFontRef& b) {
    return a.IsSameFont(b) && a.m_bBold == b.m_bBold && a.m_bItalic == b.m_bItalic;
  }

  /// Null without a font, or when its file can't be read any more.
  std::shared_ptr<JOV_VektFontFace> GetFace(JOV_VektFontFaceCache& cache = GetFontCache()) const;
  static JOV_VektFontFaceCache& GetFontCache();

  /// The element "font".
  void WriteXml(JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& element);

  /// What a font content file holds.
  struct LibraryFont {
    JOV_String name;
    std::string data;  // of a font file
    uint32_t contentId = 0;
    std::shared_ptr<const JOV_Image> preview;
  };
  /// The reader of content files puts itself here.
  static std::function<std::optional<LibraryFont>(const JOV_Path&)>& GetLibraryFontReader();

 private:
  struct Font {
    Source source = kNone;
    JOV_String name;
    std::string file;  // of a missing font the substitute's
    int index = 0;
    bool missing = false;
    bool singleLine = false;
    uint32_t contentId = 0;
    std::shared_ptr<const JOV_Image> preview;
  };
  void SetMissing(Source source, const JOV_String& name);

  std::shared_ptr<const Font> m_pFont;
  bool m_bBold = false;
  bool m_bItalic = false;
};
