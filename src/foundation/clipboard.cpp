/*
 * Translates between the clipboard's MIME types and the program's own kinds: text, pictures and
 * registered formats. Private types carry the name of the run, so HasFormat finds only those that
 * this run has built. The same name marks the folder into which pictures from the clipboard are
 * saved.
 */
#include "foundation/clipboard.h"

#include <chrono>

#include <utf8.h>

#include "foundation/files/path.h"
#include "platform/clipboard.h"
#include "platform/process.h"

namespace {

/// Names this run of the program, as no other was or will be.
const std::string& RunName() {
  // Made at the first call and then kept, since types and folder must not change during the run.
  // The time tells apart runs that get the same process id.
  static const std::string s_name =
      std::to_string(platform::ProcessId()) + "-" +
      std::to_string(std::chrono::system_clock::now().time_since_epoch().count());
  return s_name;
}

std::string PrivateType(const std::string& format) {
  return "application/x-" + format + "-" + RunName();
}

/// Drawings of other programs come with a picture that can be read, too.
bool IsPicture(const std::string& type) {
  return type == "application/x-qt-image" ||
         (type.starts_with("image/") && !type.starts_with("image/svg"));
}

}  // namespace

JOV_Clipboard::Kind JOV_Clipboard::HasFormat(unsigned mask, unsigned long& id) const {
  for (const std::string& type : platform::ClipboardTypes()) {
    if (type.starts_with("text/plain")) {
      // A kind that isn't wanted is passed over and doesn't end the search: with kMaskImage alone,
      // text offered before a PNG doesn't hide it.
      if (mask & kMaskText) return kText;
    } else if (IsPicture(type)) {
      if (mask & kMaskImage) return kImage;
    } else if (mask & kMaskPrivate) {
      for (const auto& [format, formatId] : m_formats) {
        if (PrivateType(format) != type) continue;
        id = formatId;
        return kPrivate;
      }
    }
  }
  return kNothing;
}

bool JOV_Clipboard::SetText(const JOV_String& text) {
  const std::string& bytes = text.Std();
  // Invalid text stops here and leaves the clipboard alone.
  return utf8::is_valid(bytes.begin(), bytes.end()) &&
         platform::SetClipboard({{"text/plain", bytes}});
}

bool JOV_Clipboard::GetText(JOV_String& text) {
  const auto data = platform::ClipboardData("text/plain");
  if (data) text.Set(data->c_str());
  return data.has_value();
}

bool JOV_Clipboard::SetData(const std::string& format, std::string_view data) const {
  return m_formats.contains(format) &&
         platform::SetClipboard({{PrivateType(format), std::string(data)}});
}

bool JOV_Clipboard::GetImageFile(JOV_Path& file) {
  const auto bytes = platform::ClipboardPicture();
  // Built apart, so that the caller's path stays unchanged on failure.
  JOV_Path made;
  if (!bytes || !MakeImageTempPath(made) || !made.WriteFile(*bytes, false)) return false;
  file = made;
  return true;
}

bool JOV_Clipboard::MakeImageTempPath(JOV_Path& file) {
  static int s_count = 0;
  JOV_Path folder;
  if (!folder.SetTempFilePath("clipboard-" + RunName(), true) || !folder.CreateFolder())
    return false;
  file = JOV_Path();
  // The count keeps names distinct within the run: cb0.png, cb1.png and so on.
  file.SetFolderAndFileName("cb" + std::to_string(s_count++) + ".png", folder);
  return true;
}
