// What a path does on the disk.

#include <cctype>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "foundation/files/path.h"
#include "foundation/files/path_list.h"
#include "foundation/limits.h"
#include "platform/file_replace.h"

namespace fs = std::filesystem;

namespace {

/// Without a slash at the end, which would lead through a link to what it names.
fs::path ItemOf(const JOV_Path& path) {
  const std::string& text = path.GetPathText();
  const size_t last = text.find_last_not_of('/');
  return last == std::string::npos ? text.substr(0, 1) : text.substr(0, last + 1);
}

bool IsTaken(const fs::path& item) {
  std::error_code ignored;
  return fs::exists(fs::symlink_status(item, ignored));
}

bool IsRealFolder(const fs::path& item) {
  std::error_code ignored;
  return fs::is_directory(fs::symlink_status(item, ignored));
}

bool IsPlainName(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && name.find('/') == std::string_view::npos;
}

bool MayTakePlace(const fs::path& source, const fs::path& target, bool overwrite) {
  std::error_code ignored;
  return !IsTaken(target) || (overwrite && !fs::equivalent(source, target, ignored));
}

bool CopyOneFile(const fs::path& source, const fs::path& target) {
  const JOV_File in = JOV_Path(source.string()).OpenFile("rb");
  if (!in) return false;
  platform::FileReplace out(target.string());
  struct stat info;
  if (!out.IsOpen() || fstat(fileno(in.get()), &info) != 0) return false;
  // Who may not read the original may not read the copy; its owner may always change it.
  fchmod(fileno(out.Stream()), (info.st_mode & 0777) | S_IWUSR);
  char buffer[1 << 16];
  while (const size_t size = std::fread(buffer, 1, sizeof buffer, in.get()))
    if (!out.Write(buffer, size)) return false;
  if (std::ferror(in.get()) || !out.Commit()) return false;
  std::error_code ignored;
  fs::last_write_time(target, fs::last_write_time(source, ignored), ignored);
  return true;
}

/// Brings all that was written on the folder's disk down to it; some errors only show then.
bool SyncDiskOf(const std::string& folder) {
  const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return false;
  const bool synced = syncfs(handle) == 0;
  close(handle);
  return synced;
}

/// The copy grows under another name beside its place, so that no half folder is ever seen there.
bool CopyFolder(const fs::path& folder, const fs::path& target) {
  std::error_code error;
  const fs::path source = fs::canonical(folder, error);
  const fs::path way = fs::relative(target.parent_path(), source, error);
  if (error || way.empty() || *way.begin() != "..") return false;  // into itself
  std::string growing = (target.parent_path() / ".copy-XXXXXX").string();
  if (!mkdtemp(growing.data())) return false;
  constexpr auto kOptions = fs::copy_options::recursive | fs::copy_options::copy_symlinks;
  fs::copy(source, growing, kOptions, error);
  if (!error) fs::permissions(growing, fs::status(source, error).permissions(), error);
  if (!error && SyncDiskOf(growing)) {
    fs::rename(growing, target, error);
    if (!error) return true;
  }
  fs::remove_all(growing, error);
  return false;
}

bool CopyItem(const fs::path& source, const fs::path& target) {
  std::error_code ignored;
  return fs::is_directory(source, ignored) ? CopyFolder(source, target)
                                           : CopyOneFile(source, target);
}

bool MoveItem(const fs::path& source, const fs::path& target, bool overwrite) {
  if (!MayTakePlace(source, target, overwrite)) return false;
  std::error_code error;
  fs::rename(source, target, error);
  if (error != std::errc::cross_device_link) return !error;
  // To another disk. The original only goes when it can go and the copy is whole.
  if (access(source.parent_path().c_str(), W_OK) != 0 || !CopyItem(source, target)) return false;
  fs::remove_all(source, error);
  return true;
}

/// Tells the desktop where a thing in its bin was.
std::string NoteForBin(const fs::path& item) {
  std::string note = "[Trash Info]\nPath=";
  for (const unsigned char c : item.string()) {
    const bool plain = c < 0x80 && (std::isalnum(c) || std::strchr("/-_.~", c));
    char code[4];
    std::snprintf(code, sizeof code, plain ? "%c" : "%%%02X", c);
    note += code;
  }
  const std::time_t now = std::time(nullptr);
  std::tm local;
  char date[40];
  std::strftime(date, sizeof date, "\nDeletionDate=%FT%T\n", localtime_r(&now, &local));
  return note + date;
}

}  // namespace

bool JOV_Path::FileExists() const {
  std::error_code ignored;
  return fs::exists(m_sPath, ignored);
}

bool JOV_Path::FolderExists() const {
  std::error_code ignored;
  return fs::is_directory(m_sPath, ignored);
}

bool JOV_Path::IsSameFile(const JOV_Path& other) const {
  std::error_code ignored;
  return fs::equivalent(m_sPath, other.m_sPath, ignored);
}

bool JOV_Path::CreateFolder() const {
  std::error_code error;
  fs::create_directory(ItemOf(*this), error);
  if (error) errno = error.value();
  return !error;
}

bool JOV_Path::DeleteFile() const {
  std::error_code error;
  fs::remove_all(ItemOf(*this), error);
  return !error;
}

bool JOV_Path::DeleteFolder(bool bForce) const {
  if (!FolderExists()) return false;
  if (bForce) return DeleteFile();
  std::error_code ignored;
  return fs::remove(ItemOf(*this), ignored);
}

bool JOV_Path::DeleteFolderContents(bool bRecursive) const {
  JOV_PathList entries;
  if (!IsRealFolder(ItemOf(*this)) || !GetChildPaths(entries)) return false;
  bool deleted = true;
  for (const JOV_Path& entry : entries)
    if (bRecursive || !IsRealFolder(ItemOf(entry))) deleted &= entry.DeleteFile();
  return deleted;
}

bool JOV_Path::MoveFileToTrash() const {
  std::error_code error;
  const fs::path item = fs::absolute(ItemOf(*this), error);
  JOV_Path folder;
  if (error || !IsTaken(item) || !item.has_filename() ||
      !folder.SetSystemFolderFilePath("Trash", platform::Folder::kAppSupport))
    return false;
  const fs::path bin = folder.GetPathText();
  fs::create_directories(bin / "files", error);
  fs::create_directories(bin / "info", error);

  // Whoever makes the note has the name.
  std::string name = item.filename(), note;
  int handle = -1;
  for (int number = 2; handle < 0; ++number) {
    note = bin / "info" / (name + ".trashinfo");
    if (!IsTaken(bin / "files" / name)) {
      handle = open(note.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
      if (handle < 0 && errno != EEXIST) return false;
    }
    if (handle < 0)
      name = item.stem().string() + " " + std::to_string(number) + item.extension().string();
  }
  const std::string text = NoteForBin(item);
  const bool noted = write(handle, text.data(), text.size()) == ssize_t(text.size());
  close(handle);
  if (noted && MoveItem(item, bin / "files" / name, false)) return true;
  unlink(note.c_str());
  return false;
}

bool JOV_Path::MoveTo(const JOV_Path& destination, bool bOverwrite) {
  const fs::path source = ItemOf(*this);
  fs::path target = ItemOf(destination);
  if (destination.FolderExists()) target /= source.filename();
  if (!MoveItem(source, target, bOverwrite)) return false;
  m_sPath = target.string();
  return true;
}

bool JOV_Path::RenameFile(std::string_view name) {
  const fs::path source = ItemOf(*this);
  const fs::path target = source.parent_path() / name;
  if (!IsPlainName(name) || !MoveItem(source, target, false)) return false;
  m_sPath = target.string();
  return true;
}

bool JOV_Path::CopyTo(const JOV_Path& destination, std::string_view name, bool bOverwrite,
                      JOV_Path* copy) const {
  const fs::path source = ItemOf(*this);
  fs::path target = ItemOf(destination);
  if (!name.empty() && !IsPlainName(name)) return false;
  if (destination.FolderExists()) {
    target /= name.empty() ? source.filename() : fs::path(name);
  } else if (!name.empty()) {
    target.replace_filename(name);
  }
  if (!MayTakePlace(source, target, bOverwrite) || !CopyItem(source, target)) return false;
  if (copy) copy->SetPath(target.string());
  return true;
}

bool JOV_Path::GetChildPaths(JOV_PathList& list) const {
  JOV_PathList entries;
  std::error_code error;
  for (fs::directory_iterator entry(ItemOf(*this), error), end; !error && entry != end;
       entry.increment(error))
    entries.Add(entry->path().string());
  entries.Sort();
  for (const JOV_Path& entry : entries) list.Add(entry);
  return !error;
}

bool JOV_Path::IsShortcut() const {
  std::error_code ignored;
  return fs::is_symlink(ItemOf(*this), ignored);
}

bool JOV_Path::ResolveShortcut(JOV_Path& target) const {
  std::error_code error;
  const fs::path item = fs::canonical(m_sPath, error);
  if (!error) target.SetPath(item.string());
  return !error;
}

bool JOV_Path::CreateShortcut(const JOV_Path& location) const {
  std::error_code error;
  fs::create_symlink(ItemOf(*this), ItemOf(location), error);
  return !error;
}

std::optional<std::string> JOV_Path::ReadFile() const {
  const JOV_File file = OpenFile("rb");
  std::error_code error;
  const auto size = fs::file_size(m_sPath, error);
  if (!file || error || size > limits::kFileBytes) return {};
  std::string content(size, '\0');
  content.resize(std::fread(content.data(), 1, size, file.get()));
  if (std::ferror(file.get())) return {};
  return content;
}

bool JOV_Path::WriteFile(std::string_view content, bool bReplace) const {
  if (FolderExists() || (!bReplace && IsTaken(m_sPath))) return false;
  return platform::WriteWholeFile(m_sPath, content);
}

JOV_File JOV_Path::OpenFile(const char* mode) const {
  // Looked at first, because opening a pipe would wait for its other end.
  std::error_code ignored;
  const fs::file_type type = fs::status(m_sPath, ignored).type();
  if (type != fs::file_type::regular && type != fs::file_type::not_found) return nullptr;
  return JOV_File(std::fopen(m_sPath.c_str(), (std::string(mode) + "e").c_str()));
}
