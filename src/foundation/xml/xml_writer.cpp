/*
 * Gathers markup and escaped values in m_sText and passes them on to a file in large pieces.
 * WriteRaw calls MakeRoom when the text has reached m_nFullSize; with a file that empties the
 * text, without one it makes the text's room larger. Open starts a document through Begin, and
 * Close ends it and commits the file. The memory writer runs the same code without a file, so its
 * text stays in m_sText.
 */
#include "foundation/xml/xml_writer.h"

#include <array>
#include <charconv>
#include <cstdint>
#include <span>

#include <utf8.h>

#include "foundation/binary/base64.h"
#include "foundation/color.h"
#include "foundation/files/path.h"
#include "foundation/limits.h"
#include "foundation/number_text.h"
#include "platform/file_replace.h"

namespace {

constexpr size_t kFileBuffer = 1 << 18;

// The characters that stand for themselves in every value.
constexpr auto kPlain = [] {
  // Bytes below the space and from 0x80 up stay false, so control characters, line ends and
  // non-ASCII text stop SkipPlain and are looked at singly.
  std::array<bool, 256> plain{};
  for (int c = ' '; c < 0x80; ++c)
    plain[c] = std::string_view("\"&'<>").find(c) == std::string::npos;
  return plain;
}();

// Most of a project is long texts without a special character, so this goes four at a time.
const char* SkipPlain(const char* at, const char* end) {
  // The cast matters where char is signed: a byte from 0x80 up would be a negative index.
  const auto plain = [&](int i) { return kPlain[static_cast<uint8_t>(at[i])]; };
  while (end - at >= 4 && (plain(0) & plain(1) & plain(2) & plain(3))) at += 4;
  while (at != end && plain(0)) ++at;
  return at;
}

// Code points that no XML document may hold, not even as a reference.
bool IsForbidden(char32_t c) {
  return (c < ' ' && c != '\t' && c != '\n' && c != '\r') || c == 0xFFFE || c == 0xFFFF;
}

std::string Reference(char32_t c) {
  switch (c) {
    case '"':
      return "&quot;";
    case '&':
      return "&amp;";
    case '\'':
      return "&apos;";
    case '<':
      return "&lt;";
    case '>':
      return "&gt;";
  }
  // A line end becomes "&#x0a;". Written plainly in an attribute, a parser would read it back as a
  // space.
  char digits[8];
  char* end = std::to_chars(digits, std::end(digits), static_cast<uint32_t>(c), 16).ptr;
  return (c < 0x10 ? "&#x0" : "&#x") + std::string(digits, end) + ';';
}

}  // namespace

JOV_XmlWriter::JOV_XmlWriter() = default;
JOV_XmlWriter::~JOV_XmlWriter() = default;

bool JOV_XmlWriter::Open(const JOV_Path& path, const JOV_XmlWriterSettings& settings,
                         bool bReplace) {
  // From here on a failed Open leaves nothing open, and an earlier document that was not closed is
  // dropped without a commit.
  m_bOpen = false;
  m_pFile = nullptr;
  if (!bReplace && path.FileExists()) return false;
  auto file = std::make_unique<platform::FileReplace>(path.GetPathText());
  if (!file->IsOpen()) return false;
  m_pFile = std::move(file);
  m_pPath = std::make_unique<JOV_Path>(path);
  m_nFullSize = kFileBuffer;
  m_nFileSize = 0;
  Begin(settings, " encoding=\"UTF-8\"");
  return true;
}

void JOV_XmlWriter::Begin(const JOV_XmlWriterSettings& settings, const char* encoding) {
  m_settings = settings;
  m_bOpen = true;
  m_sText.clear();
  if (!settings.bWriteDeclaration) return;
  // The second form opens an element, as in <xml version="1.0" encoding="UTF-8">, which Close has
  // to end.
  const bool standard = settings.bStandardDeclaration;
  *this << (standard ? "<?xml" : "<xml") << " version=\"1.0\"" << encoding
        << (standard ? " ?>\n" : ">\n");
}

bool JOV_XmlWriter::Close() {
  if (!m_bOpen) return false;
  // A second Close then answers false and adds nothing.
  m_bOpen = false;
  const bool wrapped = m_settings.bWriteDeclaration && !m_settings.bStandardDeclaration;
  *this << (wrapped ? "\n</xml>\n" : "\n");
  if (!m_pFile) return true;
  MakeRoom();
  const auto file = std::move(m_pFile);
  // JOV_XmlReader refuses texts above the same bound. The local file goes on return, so one that
  // is too long is dropped uncommitted.
  return m_nFileSize <= limits::kFileBytes && file->Commit();
}

void JOV_XmlWriter::MakeRoom() {
  if (m_pFile) {
    m_pFile->Write(m_sText);  // a failure is told by Close
    m_nFileSize += m_sText.size();
    m_sText.clear();
  } else {
    // Memory costs nothing until it is written to, but growing costs a copy.
    m_sText.reserve(8 * m_sText.size());
    // At 1 MiB this reserves 8 MiB and is called next at 4 MiB, well before the room is used up.
    m_nFullSize = 4 * m_sText.size();
  }
}

JOV_XmlWriter& JOV_XmlWriter::operator<<(double value) {
  // This goes past WriteRaw, so the size is checked with the next markup.
  AppendNumber(m_sText, value);
  return *this;
}

JOV_XmlWriter& JOV_XmlWriter::operator<<(float value) {
  AppendNumber(m_sText, value);
  return *this;
}

JOV_XmlWriter& JOV_XmlWriter::operator<<(const JOV_Path& path) {
  // A writer into memory has no path of its own and writes paths in full.
  WriteText(m_settings.bRelativePaths && m_pPath ? JOV_Path::MakeRelativePathText(*m_pPath, path)
                                                 : path.GetPathText());
  return *this;
}

JOV_XmlWriter& JOV_XmlWriter::AttributeBase64(const char* name, std::string_view bytes) {
  *this << ' ' << name << "=\"";
  WriteBase64(bytes);
  return *this << '"';
}

void JOV_XmlWriter::WriteEscaped(std::string_view text, bool bKeepNonAscii) {
  const char* const end = text.data() + text.size();
  // Start of what is not written yet. For "a<b" the loop writes "a" and "&lt;" and moves this to
  // "b", which the last line writes.
  const char* written = text.data();
  bool valid = false;
  for (const char* at = written; (at = SkipPlain(at, end)) != end;) {
    if ((*at & 0x80) && !valid) {
      // Checked once, at the first non-ASCII byte, for the whole rest; unchecked::next relies on
      // it. If it fails, the part before is written and a repaired copy of the rest starts over.
      if (!utf8::is_valid(at, end)) {
        WriteRaw({written, at});
        return WriteEscaped(JOV_String(std::string_view(at, end)).CreateValidUtf8Copy(),
                            bKeepNonAscii);
      }
      valid = true;
    }
    const char* const start = at;
    const char32_t c = utf8::unchecked::next(at);
    const bool forbidden = IsForbidden(c);
    // The character stays in the pending run and is written with it.
    if (c >= 0x80 && bKeepNonAscii && !forbidden) continue;
    WriteRaw({written, start});
    if (!forbidden) WriteRaw(Reference(c));
    written = at;
  }
  WriteRaw({written, end});
}

void JOV_XmlWriter::WriteBase64(std::string_view bytes) {
  // 49152 bytes make 65536 characters without padding, which may stand only at the very end.
  constexpr size_t kPiece = 3 << 14;  // whole groups of three, so that the pieces join
  for (; bytes.size() > kPiece; bytes.remove_prefix(kPiece))
    WriteRaw(Base64Encode(bytes.substr(0, kPiece)));
  WriteRaw(Base64Encode(bytes));
}

void JOV_XmlWriter::WriteColor(const JOV_Color& color) {
  const bool inks = color.nColorMode == JOV_Color::kCmyk;
  *this << (inks ? "cmyk" : "rgb");
  const double channels[] = {inks ? color.fCyan : color.fRed, inks ? color.fMagenta : color.fGreen,
                             inks ? color.fYellow : color.fBlue, color.fBlack};
  for (const double channel : std::span(channels, inks ? 4 : 3)) {
    char digits[32];
    // Independent of the locale, so 0.5 is "0.5000" everywhere. A number too long for the buffer
    // leaves its place empty, but its semicolon keeps the later channels in position.
    const auto [end, error] =
        std::to_chars(digits, std::end(digits), channel, std::chars_format::fixed, 4);
    *this << ';';
    WriteRaw({digits, error == std::errc() ? end : digits});
  }
}
