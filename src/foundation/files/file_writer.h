#pragma once

#include <optional>
#include <string_view>

#include "platform/file_replace.h"

class JOV_Path;

/// Writes a text file piece by piece. The old file stays as it is until Close has answered true; a
/// writer that is destroyed unclosed leaves no trace.
class JOV_FileWriter {
 public:
  /// False when the file can't be made, or exists and is not to be replaced.
  bool Open(const JOV_Path& path, bool bReplace);
  /// False when any of it could not be written.
  [[nodiscard]] bool Close();

  JOV_FileWriter& WriteRaw(std::string_view text);

 private:
  std::optional<platform::FileReplace> m_file;
};

/// Writes a page of HTML: markup by WriteRaw, texts of the user by WriteEscaped.
class JOV_HtmlWriter : public JOV_FileWriter {
 public:
  /// Line ends become "<br>", and what is not ASCII a reference, so that the page reads the same
  /// whatever encoding a browser assumes.
  JOV_HtmlWriter& WriteEscaped(std::string_view text);
};
