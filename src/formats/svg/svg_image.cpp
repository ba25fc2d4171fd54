/*
 * Fetches the bytes behind an image's address and hands them to the picture class. "data:"
 * addresses carry the bytes themselves; others are taken as paths relative to the drawing's
 * folder. Whatever fails on the way ends as an empty string.
 */
#include "formats/svg/svg_image.h"

#include <charconv>
#include <filesystem>

#include "foundation/binary/base64.h"
#include "foundation/files/path.h"
#include "foundation/string.h"

namespace {

bool TakePrefix(std::string_view& text, std::string_view prefix) {
  if (StringCompareNoCase(text.substr(0, prefix.size()), prefix) != 0) return false;
  text.remove_prefix(prefix.size());
  return true;
}

/// "%20" is a blank.
std::string Unescape(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    unsigned code = 0;
    const char* digits = text.data() + i + 1;
    // Broken escapes such as "%2" or "%G1" stay as they are, and so does "%00".
    const bool isEscape = text[i] == '%' && i + 2 < text.size() &&
                          std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2 && code;
    plain += isEscape ? char(code) : text[i];
    if (isEscape) i += 2;
  }
  return plain;
}

std::string ReadAddress(std::string_view address, const JOV_Path& folder) {
  if (TakePrefix(address, "data:")) {
    const size_t comma = address.find(',');
    // Base64 signs may be escaped themselves, as "%2B" for a plus.
    return comma == address.npos ? "" : Base64Decode(Unescape(address.substr(comma + 1)));
  }
  if (folder.IsEmpty()) return {};
  TakePrefix(address, "file://");
  std::error_code error;
  const auto base = std::filesystem::canonical(folder.GetPathText(), error);
  if (error) return {};
  std::string path = Unescape(address);
  std::ranges::replace(path, '\\', '/');  // as Windows has it
  // An absolute path replaces the base here, and ".." or links may lead out of it, so the
  // comparison needs the resolved path. It goes by whole names: "/a/bc" isn't below "/a/b".
  const auto file = std::filesystem::canonical(base / path, error);
  if (error || std::ranges::mismatch(base, file).in1 != base.end()) return {};
  return JOV_Path(file.string()).ReadFile().value_or("");
}

}  // namespace

JOV_VektPicture::Ptr LoadSvgImage(std::string_view address, const JOV_Path& folder) {
  return JOV_VektPicture::FromData(ReadAddress(address, folder));
}
