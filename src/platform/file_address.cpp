/*
 * Converts between paths and file addresses byte by byte, with percent encoding, so that names in
 * any encoding survive.
 */
#include "platform/file_address.h"

#include <QMimeData>
#include <QUrl>

namespace platform {

constexpr std::string_view kScheme = "file:";

std::string AddressOfFile(const std::string& path) {
  return std::string(kScheme) + "//" +
         QByteArray::fromStdString(path).toPercentEncoding("/").toStdString();
}

std::optional<std::string> FileOfAddress(const std::string& address) {
  if (!address.starts_with(kScheme)) return std::nullopt;
  const bool hasHost = address.compare(kScheme.size(), 2, "//") == 0;
  const size_t path = address.find('/', kScheme.size() + (hasHost ? 2 : 0));
  if (path == address.npos) return std::nullopt;
  return QByteArray::fromPercentEncoding(address.c_str() + path).toStdString();
}

std::vector<std::string> LocalFiles(const QMimeData& data) {
  std::vector<std::string> files;
  for (const QUrl& url : data.urls())
    if (auto file = FileOfAddress(url.toEncoded().toStdString())) files.push_back(std::move(*file));
  return files;
}

}  // namespace platform
