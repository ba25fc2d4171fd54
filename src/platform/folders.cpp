/*
 * Finds each folder of the program, makes it when missing and returns its path. A variable, read
 * anew at each call, can move the user's folders below one home; otherwise the desktop's standard
 * places count. Resources and the program's own folder depend on where the program file lies
 * instead.
 */
#include "platform/folders.h"

#include <QStandardPaths>
#include <cerrno>
#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr char kOwnFolder[] = "Nimbra";

fs::path Variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

fs::path Standard(QStandardPaths::StandardLocation location) {
  return QStandardPaths::writableLocation(location).toStdString();
}

fs::path State() {
  const fs::path folder = Variable("XDG_STATE_HOME");
  // An unset, empty or relative value falls back to the default below the home folder.
  return folder.is_absolute() ? folder
                              : Standard(QStandardPaths::HomeLocation) / ".local" / "state";
}

fs::path ApplicationFolder() {
  std::error_code error;
  return fs::read_symlink("/proc/self/exe", error).parent_path();
}

// Beside an installed program, or in the source tree around a build folder.
fs::path FindResources() {
  std::error_code error;
  // Climbs from the program's folder: for /a/bin/x it looks in /a/bin, /a and /. An unreadable
  // link gives an empty path, and the loop doesn't start.
  for (fs::path folder = ApplicationFolder(); !folder.empty(); folder = folder.parent_path()) {
    for (const char* place : {"resources", "share/marlune/resources"})
      if (fs::is_directory(folder / place / "en.lproj", error)) return folder / place;
    // The root is its own parent, so the climb would never end without this.
    if (folder == folder.parent_path()) break;
  }
  return {};
}

fs::path Locate(Folder folder) {
  const fs::path home = Variable("MARLUNE_HOME");
  const bool moved = !home.empty();
  switch (folder) {
    case Folder::kDocuments:
      return moved ? home / "Documents" : Standard(QStandardPaths::DocumentsLocation);
    case Folder::kDesktop:
      return moved ? home / "Desktop" : Standard(QStandardPaths::DesktopLocation);
    case Folder::kAppSupport:
      return moved ? home / "data" : Standard(QStandardPaths::GenericDataLocation);
    case Folder::kShared:
      return Locate(Folder::kAppSupport) / kOwnFolder / "Shared";
    case Folder::kPreferences:
      return moved ? home / "config" : Standard(QStandardPaths::GenericConfigLocation);
    case Folder::kTemporary:
      return (moved ? home / "state" : State()) / kOwnFolder;
    case Folder::kResources: {
      // Searched once per process, also when nothing was found.
      static const fs::path resources = FindResources();
      return resources;
    }
    case Folder::kApplication:
      return ApplicationFolder();
  }
  return {};
}

}  // namespace

std::string GetFolder(Folder folder) {
  const fs::path path = Locate(folder);
  if (path.empty()) return {};
  std::error_code error;
  const bool made = fs::create_directories(path, error);
  if (error) {
    errno = error.value();
    return {};
  }
  // Only a folder made just now is closed to others; the rights of an existing one stay.
  if (made && folder == Folder::kTemporary) fs::permissions(path, fs::perms::owner_all, error);
  return path.string();
}

}  // namespace platform
