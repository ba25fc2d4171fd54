#include "platform/file_replace.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <filesystem>
#include <mutex>
#include <set>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace platform {
namespace {

// The file that a link leads to, also when there is none yet.
fs::path FollowLinks(fs::path path) {
  std::error_code error;
  for (int links = 0; links < 40 && fs::is_symlink(path, error); ++links) {
    const fs::path next = fs::read_symlink(path, error);
    if (error) break;
    path = path.parent_path() / next;  // an absolute link replaces the whole path
  }
  return path;
}

fs::path FolderOf(const fs::path& file) {
  return file.has_parent_path() ? file.parent_path() : fs::path(".");
}

constexpr std::string_view kTemporaryPrefix = ".marlune-", kTemporarySuffix = ".tmp";

// Removes what killed runs left in a folder. A writer holds a lock on its file, which ends with it,
// and which other computers see too when the folder is shared.
void ClearLeftovers(const fs::path& folder) {
  static std::mutex s_mutex;
  static std::set<fs::path> s_cleared;  // once is enough, also for a thousand files
  if (const std::lock_guard lock(s_mutex); !s_cleared.insert(folder).second) return;
  std::error_code error;
  for (fs::directory_iterator file(folder, error), end; file != end; file.increment(error)) {
    const std::string name = file->path().filename();
    if (!name.starts_with(kTemporaryPrefix) || !name.ends_with(kTemporarySuffix)) continue;
    // Just after opening and just before renaming a living writer has no lock.
    const pid_t writer = std::atoi(name.c_str() + kTemporaryPrefix.size());
    if (writer <= 0 || kill(writer, 0) == 0 || errno != ESRCH) continue;
    const int handle = open(file->path().c_str(), O_WRONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0) continue;
    if (flock(handle, LOCK_EX | LOCK_NB) == 0) unlink(file->path().c_str());
    close(handle);
  }
}

int CreateBeside(const fs::path& target, mode_t mode, std::string& name) {
  static std::atomic<unsigned> s_count = 0;
  for (int attempt = 0; attempt < 1000; ++attempt) {
    name = FolderOf(target) / (std::string(kTemporaryPrefix) + std::to_string(getpid()) + "-" +
                               std::to_string(++s_count) + std::string(kTemporarySuffix));
    const int handle = open(name.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, mode);
    if (handle >= 0 || errno != EEXIST) return handle;
  }
  return -1;
}

}  // namespace

FileReplace::FileReplace(std::string target) : m_sTarget(FollowLinks(std::move(target))) {
  struct stat old = {};
  const bool exists = stat(m_sTarget.c_str(), &old) == 0;
  if (exists && (!S_ISREG(old.st_mode) || faccessat(AT_FDCWD, m_sTarget.c_str(), W_OK, AT_EACCESS)))
    return;
  ClearLeftovers(FolderOf(m_sTarget));
  const int handle = CreateBeside(m_sTarget, exists ? 0600 : 0666, m_sTemporary);
  if (handle < 0) return;
  flock(handle, LOCK_EX | LOCK_NB);
  if (exists) {
    // Only an administrator can give a file away; for others the writer is the new owner.
    if (fchown(handle, old.st_uid, old.st_gid) == 0 || fchown(handle, -1, old.st_gid) == 0)
      fchmod(handle, old.st_mode & 07777);
    else
      fchmod(handle, old.st_mode & 0707);  // the group is another one
  }
  m_pFile = fdopen(handle, "wb");
  if (m_pFile) return;
  close(handle);
  unlink(m_sTemporary.c_str());
}

FileReplace::~FileReplace() {
  if (!m_pFile) return;
  std::fclose(m_pFile);
  unlink(m_sTemporary.c_str());
}

bool FileReplace::Write(const void* data, size_t size) {
  if (!m_pFile || m_bFailed) return false;
  m_bFailed = size > 0 && std::fwrite(data, 1, size, m_pFile) != size;
  return !m_bFailed;
}

bool FileReplace::Commit(bool sync) {
  if (!m_pFile) return false;
  const bool whole = !m_bFailed && std::fflush(m_pFile) == 0 && !std::ferror(m_pFile) &&
                     (!sync || fsync(fileno(m_pFile)) == 0);
  const bool closed = std::fclose(std::exchange(m_pFile, nullptr)) == 0;
  if (!whole || !closed || std::rename(m_sTemporary.c_str(), m_sTarget.c_str()) != 0) {
    unlink(m_sTemporary.c_str());
    return false;
  }
  if (!sync) return true;
  // The file is in place; some file systems can't sync a folder, and nothing is lost by that.
  const int folder = open(FolderOf(m_sTarget).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) {
    fsync(folder);
    close(folder);
  }
  return true;
}

bool WriteWholeFile(const std::string& target, std::string_view content) {
  FileReplace file(target);
  return file.Write(content) && file.Commit();
}

}  // namespace platform
