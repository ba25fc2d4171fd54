/*
 * Answers questions about the desktop through Qt: screens, palette colours, disks, and opening
 * things with their usual program. The functions are independent of each other and store nothing
 * between calls, so an answer holds for the moment of the call. Colours go through Role(), which
 * reduces the program's colour names to palette roles, and disks through IsUserVolume(), which
 * drops mounts that are of no interest to a user.
 */
#include "platform/system.h"

#include <QDesktopServices>
#include <QFile>
#include <QGuiApplication>
#include <QPalette>
#include <QScreen>
#include <QStorageInfo>
#include <QUrl>
#include <filesystem>
#include <set>

namespace fs = std::filesystem;

namespace platform {
namespace {

// Several names share a role, so menus get the colours of selected text.
QPalette::ColorRole Role(SystemColor color) {
  switch (color) {
    case SystemColor::kText:
      return QPalette::Text;
    case SystemColor::kTextBackground:
    case SystemColor::kControlBackground:
      return QPalette::Base;
    case SystemColor::kSelectedText:
    case SystemColor::kSelectedMenuText:
      return QPalette::HighlightedText;
    case SystemColor::kSelectedTextBackground:
    case SystemColor::kSelectedMenuBackground:
      return QPalette::Highlight;
    case SystemColor::kLabel:
      return QPalette::WindowText;
    case SystemColor::kControl:
      return QPalette::Button;
    case SystemColor::kHint:
      return QPalette::PlaceholderText;
    case SystemColor::kWindowBackground:
      return QPalette::Window;
  }
  // Reached only by a value outside the enumeration; with no `default`, compilers can warn of a
  // new colour without a case.
  return QPalette::Window;
}

// Disks and what is mounted from the network, but no images that packages bring along.
bool IsUserVolume(const QStorageInfo& storage) {
  // Asked first, since the device of a network mount is a name like "server:/share" and would fail
  // the test for "/dev/".
  static const std::set<QByteArray> network = {"nfs", "nfs4", "cifs", "smb3", "fuse.sshfs"};
  const QByteArray type = storage.fileSystemType();
  if (network.count(type)) return true;
  const QString path = storage.rootPath();
  // A squashfs image is mounted through a loop device and so has a "/dev/" name too. A single file
  // can also be a mount point, hence the test for a directory.
  return storage.device().startsWith("/dev/") && type != "squashfs" &&
         !path.startsWith(QLatin1String("/boot")) && fs::is_directory(path.toStdString());
}

}  // namespace

std::vector<ScreenInfo> Screens() {
  std::vector<ScreenInfo> screens;
  if (!qGuiApp) return screens;
  for (const QScreen* screen : QGuiApplication::screens()) {
    const QRect all = screen->geometry();
    const QRect work = screen->availableGeometry();
    screens.push_back({all.x(), all.y(), all.width(), all.height(), work.x(), work.y(),
                       work.width(), work.height(), screen->devicePixelRatio()});
  }
  return screens;
}

uint32_t GetSystemColor(SystemColor color) {
  const QColor value = QGuiApplication::palette().color(Role(color));
  // Red is in the lowest byte: red 0x11, green 0x22, blue 0x33 give 0x00332211.
  return static_cast<uint32_t>(value.blue() << 16 | value.green() << 8 | value.red());
}

bool IsDarkMode() {
  const QPalette palette = QGuiApplication::palette();
  return palette.color(QPalette::Window).lightness() <
         palette.color(QPalette::WindowText).lightness();
}

std::vector<Volume> Volumes() {
  const QStorageInfo root = QStorageInfo::root();
  std::vector<Volume> volumes = {{root.displayName().toStdString(), "/"}};
  std::set<QByteArray> devices = {root.device()};  // a disk may be mounted at several places
  for (const QStorageInfo& storage : QStorageInfo::mountedVolumes()) {
    // This comes before the device is recorded, so a mount that is left out doesn't use up its
    // device for a later one.
    if (!storage.isValid() || !IsUserVolume(storage)) continue;
    if (!devices.insert(storage.device()).second) continue;
    volumes.push_back({storage.displayName().toStdString(), storage.rootPath().toStdString()});
  }
  return volumes;
}

bool OpenWithDefaultApp(const std::string& pathOrUrl) {
  const QString text = QString::fromStdString(pathOrUrl);
  const QUrl url(text);
  // QUrl turns the scheme into lower case. Text with another scheme is taken for a path and fails
  // unless such a file exists.
  const bool isPage =
      url.scheme() == QLatin1String("https") || url.scheme() == QLatin1String("http");
  if (isPage) return QDesktopServices::openUrl(url);
  return QFile::exists(text) && QDesktopServices::openUrl(QUrl::fromLocalFile(text));
}

}  // namespace platform
