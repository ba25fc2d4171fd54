#include "platform/process.h"

#include <array>
#include <cerrno>
#include <csignal>
#include <thread>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;

class Pipe {
 public:
  Pipe() {
    if (pipe2(m_handles, O_CLOEXEC) != 0) m_handles[0] = m_handles[1] = -1;
    fcntl(m_handles[0], F_SETFL, O_NONBLOCK);
  }
  ~Pipe() {
    Close(m_handles[0]);
    Close(m_handles[1]);
  }

  bool IsOpen() const { return m_handles[0] >= 0; }
  int ReadEnd() const { return m_handles[0]; }
  int WriteEnd() const { return m_handles[1]; }
  void CloseWriteEnd() { Close(m_handles[1]); }

  /// Appends what there is; closes at the end.
  void ReadInto(std::string& text) {
    std::array<char, 16384> buffer;
    ssize_t count = 0;
    while (IsOpen() && (count = read(ReadEnd(), buffer.data(), buffer.size())) > 0)
      text.append(buffer.data(), static_cast<size_t>(count));
    if (count == 0) Close(m_handles[0]);
  }

 private:
  static void Close(int& handle) {
    if (handle >= 0) close(handle);
    handle = -1;
  }

  int m_handles[2];
};

pid_t Start(const std::string& program, const std::vector<std::string>& arguments,
            const Pipe& output, const Pipe& errors) {
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&actions, output.WriteEnd(), STDOUT_FILENO);
  posix_spawn_file_actions_adddup2(&actions, errors.WriteEnd(), STDERR_FILENO);

  std::vector<char*> argv = {const_cast<char*>(program.c_str())};
  for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
  argv.push_back(nullptr);

  pid_t process = -1;
  const int error =
      posix_spawnp(&process, program.c_str(), &actions, nullptr, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return error == 0 ? process : -1;
}

}  // namespace

int ProcessId() { return getpid(); }

int GetParentProcessId() { return getppid(); }

void SleepMilliseconds(int milliseconds) {
  std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

bool LaunchApplicationAtPath(const std::string& path) {
  std::string program = path;
  char* const arguments[] = {program.data(), nullptr};
  pid_t child = 0;
  if (posix_spawn(&child, path.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return true;
}

std::optional<ProcessResult> RunProcess(const std::string& program,
                                        const std::vector<std::string>& arguments,
                                        int timeoutMilliseconds) {
  const auto end = Clock::now() + std::chrono::milliseconds(timeoutMilliseconds);
  Pipe output, errors;
  if (!output.IsOpen() || !errors.IsOpen()) return std::nullopt;
  const pid_t process = Start(program, arguments, output, errors);
  if (process < 0) return std::nullopt;
  output.CloseWriteEnd();
  errors.CloseWriteEnd();

  // The process may end while a child of its own keeps the pipes open, and the other way round.
  constexpr int kLookAfter = 10;  // milliseconds
  ProcessResult result;
  int status = 0;
  while (waitpid(process, &status, WNOHANG) == 0) {
    if (Clock::now() >= end) {
      kill(process, SIGKILL);
      waitpid(process, &status, 0);
      return std::nullopt;
    }
    pollfd waiting[] = {{output.ReadEnd(), POLLIN, 0}, {errors.ReadEnd(), POLLIN, 0}};
    poll(waiting, 2, kLookAfter);
    output.ReadInto(result.output);
    errors.ReadInto(result.errors);
  }
  output.ReadInto(result.output);
  errors.ReadInto(result.errors);
  if (WIFEXITED(status)) result.exitCode = WEXITSTATUS(status);
  return result;
}

std::unique_ptr<LockFile> LockFile::TryLock(const std::string& file,
                                            std::chrono::milliseconds patience) {
  const int handle = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
  if (handle < 0) return nullptr;
  const auto end = Clock::now() + patience;
  int failed = 0;
  while ((failed = flock(handle, LOCK_EX | LOCK_NB)) && errno == EWOULDBLOCK && Clock::now() < end)
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  if (!failed) return std::unique_ptr<LockFile>(new LockFile(handle));
  close(handle);
  return nullptr;
}

LockFile::~LockFile() { close(m_nHandle); }

}  // namespace platform
