#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

int ProcessId();
int GetParentProcessId();
void SleepMilliseconds(int milliseconds);

/// Starts the program at this path and lets it run by itself. False when it can't be started.
bool LaunchApplicationAtPath(const std::string& path);

/// Tells all of the user's programs that listen for it: "com.maker.product.event" is the signal
/// "event" of the interface "com.maker.product" on the session bus. False without a bus.
bool PostSystemNotification(const std::string& name);

struct ProcessResult {
  int exitCode = -1;
  std::string output;
  std::string errors;
};
/// Runs a program with its arguments, no shell between, and waits for it. Nothing when it can't be
/// started or takes longer.
std::optional<ProcessResult> RunProcess(const std::string& program,
                                        const std::vector<std::string>& arguments,
                                        int timeoutMilliseconds = 10000);

/// A file that belongs to one running program. The lock goes with the process, however it ends, so
/// a lock that can be had means that its last owner is gone.
class LockFile {
 public:
  /// Null when another holds it for longer than `patience`, or at once when the file can't be made.
  static std::unique_ptr<LockFile> TryLock(const std::string& file,
                                           std::chrono::milliseconds patience = {});
  ~LockFile();
  LockFile(const LockFile&) = delete;
  LockFile& operator=(const LockFile&) = delete;

 private:
  explicit LockFile(int handle) : m_nHandle(handle) {}
  int m_nHandle;
};

}  // namespace platform
