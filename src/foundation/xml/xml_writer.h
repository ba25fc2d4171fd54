#pragma once

#include <charconv>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>

#include "foundation/string.h"

class JOV_Color;
class JOV_Path;
namespace platform {
class FileReplace;
}

struct JOV_XmlWriterSettings {
  bool bRelativePaths = false;        // paths are written relative to the document's folder
  bool bStandardDeclaration = false;  // "<?xml ... ?>" instead of an element "xml" around it all
  bool bWriteDeclaration = true;      // begin with a declaration of either form
};

/// Writes an XML file. The caller composes the markup; the writer escapes the values:
///
///     writer << "<page";
///     writer.Attribute("name", page.Name()).Attribute("width", page.Width()) << "/>\n";
///
/// The old file stays as it is until Close has answered true. A writer that is destroyed unclosed
/// leaves no trace. JOV_XmlWriterMemory writes the same into memory.
class JOV_XmlWriter {
 public:
  JOV_XmlWriter();
  virtual ~JOV_XmlWriter();
  JOV_XmlWriter(const JOV_XmlWriter&) = delete;
  JOV_XmlWriter& operator=(const JOV_XmlWriter&) = delete;

  /// False when the file can't be made, or exists and is not to be replaced.
  bool Open(const JOV_Path& path, const JOV_XmlWriterSettings& settings = {}, bool bReplace = true);
  /// Ends the document and puts the file in place. False when any of it could not be written, when
  /// it is too long to be read again, or when nothing was open.
  [[nodiscard]] bool Close();

  /// Markup, taken as it is. Texts from outside the code go through Attribute or WriteText.
  JOV_XmlWriter& WriteRaw(std::string_view markup) {
    m_sText += markup;
    if (m_sText.size() >= m_nFullSize) MakeRoom();
    return *this;
  }
  JOV_XmlWriter& operator<<(const char* markup) { return WriteRaw(markup ? markup : ""); }
  JOV_XmlWriter& operator<<(const JOV_String& text) = delete;
  JOV_XmlWriter& operator<<(char character) { return WriteRaw({&character, 1}); }

  /// Numbers in the shortest form that reads back the same; booleans as "true" and "false"; paths
  /// as escaped text.
  JOV_XmlWriter& operator<<(double value);
  JOV_XmlWriter& operator<<(float value);
  template <std::integral T>
  JOV_XmlWriter& operator<<(T value) {
    if constexpr (std::same_as<T, bool>) {
      return WriteRaw(value ? "true" : "false");
    } else {
      char digits[24];
      return WriteRaw({digits, std::to_chars(digits, std::end(digits), value).ptr});
    }
  }
  JOV_XmlWriter& operator<<(const JOV_Path& path);

  /// ` name="value"`, the value being a text, a number, a boolean, a colour or a path.
  template <class T>
  JOV_XmlWriter& Attribute(const char* name, const T& value) {
    (*this << ' ' << name).WriteRaw("=\"");
    if constexpr (std::convertible_to<const T&, std::string_view>) {
      WriteText(value);
    } else if constexpr (std::same_as<T, JOV_Color>) {
      WriteColor(value);
    } else {
      *this << value;
    }
    return *this << '"';
  }
  JOV_XmlWriter& AttributeBase64(const char* name, std::string_view bytes);

  /// A text that reads back the same, whatever it holds. Control characters without a place in XML
  /// are left out, bytes that are not UTF-8 become U+FFFD.
  void WriteText(std::string_view text) { WriteEscaped(text, true); }
  /// The same; without bKeepNonAscii every other character becomes a reference, so that the file is
  /// pure ASCII.
  void WriteEscaped(std::string_view text, bool bKeepNonAscii);
  void WriteBase64(std::string_view bytes);
  void WriteColor(const JOV_Color& color);

 protected:
  void Begin(const JOV_XmlWriterSettings& settings, const char* declaredEncoding);

  std::string m_sText;  // what is not in the file yet

 private:
  void MakeRoom();

  JOV_XmlWriterSettings m_settings;
  std::unique_ptr<JOV_Path> m_pPath;
  std::unique_ptr<platform::FileReplace> m_pFile;
  size_t m_nFullSize = 1 << 20;  // of the text, at which MakeRoom is called
  uint64_t m_nFileSize = 0;
  bool m_bOpen = false;
};

/// Writes an XML document into memory.
class JOV_XmlWriterMemory : public JOV_XmlWriter {
 public:
  /// Begins a new document.
  void Open(const JOV_XmlWriterSettings& settings = {}) { Begin(settings, ""); }
  void Close() { (void)JOV_XmlWriter::Close(); }

  const std::string& GetText() const { return m_sText; }
};
