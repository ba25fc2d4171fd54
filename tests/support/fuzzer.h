#pragma once

#include <random>
#include <string>

/// Damages valid input in the ways that files get damaged, alike in every run.
class Fuzzer {
 public:
  size_t Below(size_t limit) { return m_random() % limit; }

  // The valid bytes with a few changes, or noise.
  std::string Next(const std::string& valid) {
    std::string bytes = valid;
    if (Below(8) == 0) {
      bytes.resize(Below(600));
      for (char& byte : bytes) byte = static_cast<char>(m_random());
      return bytes;
    }
    for (size_t changes = 1 + Below(4); changes > 0 && !bytes.empty(); --changes) {
      const size_t at = Below(bytes.size());
      const size_t length = std::min(Below(20), bytes.size() - at);
      switch (Below(5)) {
        case 0:
          bytes[at] ^= static_cast<char>(1 << Below(8));
          break;
        case 1:
          bytes[at] = static_cast<char>(Below(2) ? 0xFF : 0);
          break;
        case 2:
          bytes.erase(at, length);
          break;
        case 3:
          bytes.insert(at, bytes.substr(Below(bytes.size()), length));
          break;
        default:
          bytes.resize(at);
      }
    }
    return bytes;
  }

 private:
  std::mt19937 m_random{1};
};
