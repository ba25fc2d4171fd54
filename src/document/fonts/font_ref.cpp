/*
 * Turns a font's name or file into a shared record, and that record into a face to draw with when
 * one is asked for. Each setter puts a new or found record in place of the old one and never
 * alters a record that copies may share. GetFace loads through a cache, so a face is read when the
 * cache lacks it. A project stores the source word, the name and two style flags, and ReadXml
 * finds the font anew from these.
 */
#include "document/fonts/font_ref.h"

#include "document/fonts/font_list.h"
#include "foundation/files/path.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "graphics/font_face.h"
#include "graphics/installed_fonts.h"

namespace {

// Indexed by Source, so the order must follow the enum. WriteXml writes these words and ReadXml
// compares with them.
constexpr const char* kSourceWords[] = {"", "sys", "file", "digi"};

/// Looking for one takes a millisecond, and every letter of a project asks.
std::optional<installed_fonts::Font> FindSubstitute(const JOV_String& name) {
  // One map for each thread, so no lock is needed. A search that found nothing is kept as well and
  // isn't repeated.
  thread_local std::map<JOV_String, std::optional<installed_fonts::Font>> found;
  const auto [entry, isNew] = found.try_emplace(name);
  if (isNew) entry->second = installed_fonts::FindSubstitute(name);
  return entry->second;
}

std::optional<JOV_VektFontRef::LibraryFont> ReadLibraryFont(const JOV_Path& path) {
  const auto& read = JOV_VektFontRef::GetLibraryFontReader();
  return read ? read(path) : std::nullopt;
}

}  // namespace

JOV_VektFontRef::JOV_VektFontRef(const installed_fonts::Font& font)
    : m_pFont(std::make_shared<Font>(kSystem, font.name, font.file, font.index)) {}

// When found, the font takes the name of the installed one, which may differ from the name asked
// for.
bool JOV_VektFontRef::SetSystemFont(const JOV_String& name) {
  const auto font = installed_fonts::Find(name);
  if (font)
    m_pFont = JOV_VektFontRef(*font).m_pFont;
  else
    SetMissing(kSystem, name);
  return font.has_value();
}

void JOV_VektFontRef::SetDefaultSystemFont() {
  const auto font = FindSubstitute("Arial");
  m_pFont = font ? JOV_VektFontRef(*font).m_pFont : nullptr;
}

// Without any substitute the file stays empty, but the record still holds the name and source for
// saving.
void JOV_VektFontRef::SetMissing(Source source, const JOV_String& name) {
  const auto other = FindSubstitute(name).value_or(installed_fonts::Font{});
  m_pFont = std::make_shared<Font>(source, name, other.file, other.index, true);
}

bool JOV_VektFontRef::SetFontFile(const JOV_Path& path) {
  auto font = std::make_shared<Font>(kFile, "", path.GetPathText());
  font->singleLine = StringCompareNoCase(path.GetExtension(), "opf") == 0;
  // GetFace works on m_pFont, so the record must be in place before its name is known. The
  // non-const pointer fills in the name afterwards.
  m_pFont = font;
  const auto face = GetFace();
  if (!face) {
    Reset();
    return false;
  }
  font->name = JOV_String(face->GetName()).CreateValidUtf8Copy();
  // A file Script.ttf whose face tells no name is called "Script".
  if (font->name.IsEmpty()) font->name = path.GetFileName(JOV_Path::kWithoutExtension);
  return true;
}

bool JOV_VektFontRef::SetLibraryFile(const JOV_Path& path) {
  Reset();
  const auto content = ReadLibraryFont(path);
  if (!content) return false;
  // The font data isn't kept here; GetFace reads the file again when the cache lacks the face.
  m_pFont = std::make_shared<Font>(Font{.source = kLibrary,
                                        .name = content->name,
                                        .file = path.GetPathText(),
                                        .contentId = content->contentId,
                                        .preview = content->preview});
  return true;
}

void JOV_VektFontRef::SetStoredFont(Source source, const JOV_String& name) {
  if (name.IsEmpty()) return Reset();
  const auto installed = installed_fonts::Find(name);
  // A name stored as "sys" prefers the installed font, any other source the program's list. Each
  // falls back on the other before the font counts as missing.
  const auto loaded = source == kSystem && installed ? std::nullopt : FindLoadedFont(name);
  if (loaded)
    m_pFont = loaded->m_pFont;
  else if (installed)
    m_pFont = std::make_shared<Font>(kSystem, name, installed->file, installed->index);
  else
    SetMissing(source == kNone ? kSystem : source, name);
}

const JOV_String& JOV_VektFontRef::GetName() const {
  static const JOV_String none;
  return m_pFont ? m_pFont->name : none;
}

// Missing fonts compare by name, because their file is the substitute's and two of them may share
// it. An installed font can be recorded under different names, so the same file and index also
// make it the same.
bool JOV_VektFontRef::IsSameFont(const JOV_VektFontRef& other) const {
  if (m_pFont == other.m_pFont) return true;
  if (!m_pFont || !other.m_pFont) return false;
  const Font &a = *m_pFont, &b = *other.m_pFont;
  if (a.source != b.source || a.missing != b.missing) return false;
  if (a.source == kSystem || a.missing)
    return a.name == b.name || (!a.missing && a.file == b.file && a.index == b.index);
  return a.file == b.file;
}

std::shared_ptr<JOV_VektFontFace> JOV_VektFontRef::GetFace(JOV_VektFontFaceCache& cache) const {
  if (!m_pFont) return nullptr;
  std::string file = m_pFont->file;
  int index = m_pFont->index;
  // Fonts from files have one face, index 0, and ignore bold and italic. A missing one goes on
  // below, since its file is that of an installed substitute.
  if (IsFileBased() && !IsMissing()) {
    return cache.FindOrLoad(file, 0, [&] {
      return JOV_VektFontFace::FromMemory(GetSource() == kFile
                                              ? JOV_Path(file).ReadFile().value_or("")
                                              : ReadLibraryFont(file).value_or(LibraryFont{}).data);
    });
  }
  if (m_bBold || m_bItalic) {
    if (const auto plain =
            IsMissing() ? FindSubstitute(GetName()) : installed_fonts::Find(GetName())) {
      // The flags add to the style that the font has by itself: a bold font with italic set is
      // sought as bold italic.
      const installed_fonts::Font styled = installed_fonts::FindRelative(
          *plain, m_bBold || plain->IsBold(), m_bItalic || plain->italic);
      file = styled.file;
      index = styled.index;
    }
  }
  return cache.FindOrLoad(file, index,
                          [&] { return JOV_VektFontFace::FromMappedFile(file, index); });
}

JOV_VektFontFaceCache& JOV_VektFontRef::GetFontCache() {
  static JOV_VektFontFaceCache cache;
  return cache;
}

void JOV_VektFontRef::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<font";
  writer.Attribute("src", kSourceWords[GetSource()]).Attribute("name", GetName());
  writer.Attribute("bold", m_bBold).Attribute("italic", m_bItalic) << " >\n</font>\n";
}

void JOV_VektFontRef::ReadXml(const JOV_XmlNode& element) {
  // Without a known source word the present source stays. Without a name the present font stays,
  // and only the flags are read.
  Source source = GetSource();
  for (const Source named : {kSystem, kFile, kLibrary})
    if (element.FindAttribute("src") == kSourceWords[named]) source = named;
  if (JOV_String name; element.GetAttribute("name", name)) SetStoredFont(source, name);
  element.GetAttribute("bold", m_bBold);
  element.GetAttribute("italic", m_bItalic);
}

std::function<std::optional<JOV_VektFontRef::LibraryFont>(const JOV_Path&)>&
JOV_VektFontRef::GetLibraryFontReader() {
  static std::function<std::optional<LibraryFont>(const JOV_Path&)> reader;
  return reader;
}
