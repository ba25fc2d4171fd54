#pragma once

#include <optional>
#include <string>
#include <vector>

class QMimeData;

// The addresses by which the desktop hands files over. Qt's own conversions lose a name that is not
// UTF-8, as those in old archives often are.

namespace platform {

std::string AddressOfFile(const std::string& path);
/// Nothing for what is no address of a file.
std::optional<std::string> FileOfAddress(const std::string& address);
/// Those among what is dropped.
std::vector<std::string> LocalFiles(const QMimeData& data);

}  // namespace platform
