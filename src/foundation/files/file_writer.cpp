#include "foundation/files/file_writer.h"

#include <utf8.h>

#include "foundation/files/path.h"
#include "foundation/string.h"

bool JOV_FileWriter::Open(const JOV_Path& path, bool bReplace) {
  m_file.reset();
  if (!bReplace && path.FileExists()) return false;
  m_file.emplace(path.GetPathText());
  return m_file->IsOpen();
}

bool JOV_FileWriter::Close() {
  const bool written = m_file && m_file->Commit();
  m_file.reset();
  return written;
}

JOV_FileWriter& JOV_FileWriter::WriteRaw(std::string_view text) {
  if (m_file) m_file->Write(text);
  return *this;
}

JOV_HtmlWriter& JOV_HtmlWriter::WriteEscaped(std::string_view text) {
  const std::string valid = JOV_String(text).CreateValidUtf8Copy();
  std::string html;
  for (auto at = valid.begin(); at != valid.end();) {
    const char32_t character = utf8::unchecked::next(at);
    switch (character) {
      case '\n':
      case '\r':
        html += "<br>";
        break;
      case '"':
        html += "&quot;";
        break;
      case '&':
        html += "&amp;";
        break;
      case '\'':
        html += "&apos;";
        break;
      case '<':
        html += "&lt;";
        break;
      case '>':
        html += "&gt;";
        break;
      default:
        if (character < 0x80) {
          html += static_cast<char>(character);
        } else {
          html += FormatString("&#x%x;", static_cast<unsigned>(character));
        }
    }
  }
  WriteRaw(html);
  return *this;
}
