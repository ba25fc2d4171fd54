#include "platform/start_relay.h"

#include <QCryptographicHash>
#include <QGuiApplication>
#include <QScopeGuard>
#include <QSocketNotifier>
#include <QSysInfo>
#include <QWindow>
#include <cerrno>
#include <cstddef>
#include <sstream>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/folders.h"

namespace platform {
namespace {

/// By way of the open folder, whose own path may be too long for a socket's address.
sockaddr_un GetAddress(int folder) {
  const QByteArray desktop = QSysInfo::machineHostName().toUtf8() + '\n' + qgetenv("DISPLAY") +
                             '\n' + qgetenv("WAYLAND_DISPLAY");
  const QByteArray name = QCryptographicHash::hash(desktop, QCryptographicHash::Sha256).toHex();
  sockaddr_un address{.sun_family = AF_UNIX};
  std::snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/start-%.16s", folder,
                name.constData());
  return address;
}

constexpr char kToken[] = "XDG_ACTIVATION_TOKEN";
constexpr socklen_t kNameless = offsetof(sockaddr_un, sun_path) + 1;

/// Some desktops give it by the name that it has on X11, where Qt takes it itself.
void TakeToken() {
  constexpr char kOtherName[] = "DESKTOP_STARTUP_ID";
  const QByteArray token = qgetenv(kOtherName);
  if (!token.isEmpty() && qEnvironmentVariableIsEmpty(kToken)) qputenv(kToken, token);
  qunsetenv(kOtherName);
}

/// Wayland's desktops give it to the start that the user has asked for, and let only its bearer
/// come to the front. It goes along as the sender's name: an earlier version that still runs takes
/// each word of the message for a file.
void TakeTokenAlong(int socket) {
  const QByteArray token = qgetenv(kToken).left(int(sizeof(sockaddr_un) - kNameless));
  sockaddr_un sender{.sun_family = AF_UNIX};
  std::ranges::copy(token, sender.sun_path + 1);
  if (!token.isEmpty())
    bind(socket, reinterpret_cast<const sockaddr*>(&sender), kNameless + socklen_t(token.size()));
}

/// Waits for room: a file manager may start the program once for each of many files.
bool Send(int socket, const StartRelay::Files& files) {
  constexpr timeval kPatience{.tv_sec = 10};
  setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &kPatience, sizeof kPatience);
  std::string message;
  for (const std::string& file : files) message += file + '\0';
  return send(socket, message.data(), message.size(), MSG_NOSIGNAL) >= 0;
}

/// On X11 the pointer is busy until the program that was started has shown a window.
void EndBusyPointer() {
  if (QGuiApplication::platformName() != QLatin1String("xcb")) return;
  QWindow beside;
  beside.setFlags(Qt::ToolTip);  // which takes neither the keys nor a place in the task bar
  beside.setGeometry(-10, -10, 1, 1);
  beside.show();
}

}  // namespace

StartRelay::StartRelay() = default;

StartRelay::~StartRelay() { Close(); }

bool StartRelay::HandOver(const Files& files) {
  TakeToken();
  const int folder = open(GetFolder(Folder::kTemporary).c_str(), O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) return false;
  const auto unlock = qScopeGuard([folder] { close(folder); });
  flock(folder, LOCK_EX);  // of several starts at once, one is the first

  const sockaddr_un address = GetAddress(folder);
  const auto* peer = reinterpret_cast<const sockaddr*>(&address);
  m_nSocket = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (connect(m_nSocket, peer, sizeof address) == 0) {
    flock(folder, LOCK_UN);
    TakeTokenAlong(m_nSocket);
    const bool sent = Send(m_nSocket, files);
    Close();
    if (sent) EndBusyPointer();
    return sent;
  }

  const bool isFirst = errno == ENOENT || errno == ECONNREFUSED;
  if (isFirst) unlink(address.sun_path);  // an ended run has left it
  fchmod(m_nSocket, S_IRUSR | S_IWUSR);
  if (!isFirst || bind(m_nSocket, peer, sizeof address) != 0) {
    Close();
    return false;
  }
  // At once, for this start may stop at a question, and the socket holds few messages.
  m_pNotifier = std::make_unique<QSocketNotifier>(m_nSocket, QSocketNotifier::Read);
  QObject::connect(m_pNotifier.get(), &QSocketNotifier::activated, [this] { Receive(); });
  return false;
}

void StartRelay::OnLaterStart(std::function<void(const Files&)> receive) {
  m_Receive = std::move(receive);
  for (const Files& files : std::exchange(m_vEarly, {})) m_Receive(files);
}

void StartRelay::Close() {
  m_pNotifier.reset();
  if (m_nSocket >= 0) close(std::exchange(m_nSocket, -1));
}

void StartRelay::Receive() {
  const ssize_t size = recv(m_nSocket, nullptr, 0, MSG_PEEK | MSG_TRUNC | MSG_DONTWAIT);
  if (size < 0) return;
  std::string message(size_t(size), '\0');
  sockaddr_un sender{};
  socklen_t length = sizeof sender;
  if (recvfrom(m_nSocket, message.data(), message.size(), MSG_DONTWAIT,
               reinterpret_cast<sockaddr*>(&sender), &length) != size)
    return;
  // There Qt hands it in with the next window that is to come to the front, and forgets it.
  if (length > kNameless && QGuiApplication::platformName().startsWith(QLatin1String("wayland")))
    qputenv(kToken, QByteArray(sender.sun_path + 1, int(length - kNameless)));
  Files files;
  std::istringstream stream(message);
  for (std::string file; std::getline(stream, file, '\0');) files.push_back(file);
  m_Receive ? m_Receive(files) : m_vEarly.push_back(std::move(files));
}

}  // namespace platform
