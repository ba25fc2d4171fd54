#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace platform {

using Bytes = std::vector<unsigned char>;
using PreferenceValue = std::variant<bool, int64_t, double, std::string, Bytes>;

/// The program's preferences: typed values by key, one file for each domain in the folder
/// Folder::kPreferences. Every reader of a domain sees a change at once; other running programs see
/// it after the next Synchronize. Usable from any thread.
class Preferences {
 public:
  static std::optional<PreferenceValue> Get(const std::string& domain, const std::string& key);
  static void Set(const std::string& domain, const std::string& key, PreferenceValue value);
  static void Remove(const std::string& domain, const std::string& key);

  /// Writes the changed keys back over what the file holds by now, and reads the others anew. False
  /// when the file can't be read or written; nothing is lost then and the next call tries again.
  static bool Synchronize(const std::string& domain);

  static std::string File(const std::string& domain);
};

}  // namespace platform
