#pragma once

#include <map>
#include <string>
#include <string_view>

#include "foundation/string.h"

class JOV_Path;

/// The desktop's clipboard: texts, pictures and data of the program's own formats. Such data is for
/// the process alone that put it there; no other instance offers it. Main thread only.
class JOV_Clipboard {
 public:
  enum Kind : unsigned { kNothing = 0, kText = 1, kImage = 2, kPrivate = 3 };
  enum Mask : unsigned { kMaskText = 1, kMaskImage = 2, kMaskPrivate = 4 };

  void RegisterFormat(std::string name, unsigned long id) { m_formats[std::move(name)] = id; }

  /// The first of the wanted kinds in the order in which the clipboard's owner offers them. The id
  /// is set for a private format.
  Kind HasFormat(unsigned mask, unsigned long& id) const;

  /// False for a text that is not UTF-8.
  static bool SetText(const JOV_String& text);
  static bool GetText(JOV_String& text);

  /// False for a format that is not registered.
  bool SetData(const std::string& format, std::string_view data) const;

  /// Saves the picture on offer as a PNG file and names that file.
  static bool GetImageFile(JOV_Path& file);
  /// A new name for such a file, in a folder that belongs to this process.
  static bool MakeImageTempPath(JOV_Path& file);

 private:
  std::map<std::string, unsigned long> m_formats;
};
