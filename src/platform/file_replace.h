#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace platform {

/// Writes a file so that its old content stays whole until the new one is complete: everything goes
/// to a file beside it, which takes its place in Commit. Every file that a user keeps is written
/// this way.
class FileReplace {
 public:
  explicit FileReplace(std::string target);
  /// Without a commit the old file stays as it was.
  ~FileReplace();
  FileReplace(const FileReplace&) = delete;
  FileReplace& operator=(const FileReplace&) = delete;

  bool IsOpen() const { return m_pFile != nullptr; }
  /// For what writes through C streams; null when the file could not be made.
  FILE* Stream() { return m_pFile; }
  /// False as soon as anything could not be written; later calls stay false.
  bool Write(const void* data, size_t size);
  bool Write(std::string_view text) { return Write(text.data(), text.size()); }

  /// Checks everything written so far, brings it to the disk and puts the file in place. False,
  /// with the old file untouched, when anything failed. For many files that can be made again at
  /// any time, `sync` may be left out: it costs a few milliseconds each.
  bool Commit(bool sync = true);

 private:
  std::string m_sTarget;     // links resolved
  std::string m_sTemporary;  // beside the target
  FILE* m_pFile = nullptr;
  bool m_bFailed = false;
};

/// All of it in one call.
bool WriteWholeFile(const std::string& target, std::string_view content);

}  // namespace platform
