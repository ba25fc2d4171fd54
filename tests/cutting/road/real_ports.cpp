/*
 * Gives the cutting tests real endpoints of the operating system: loopback sockets, pseudo
 * terminals, a print daemon and a message bus of their own. FarEnd collects on its own thread what
 * arrives, under a mutex, while the test polls through WaitUntil. PrintService writes its whole
 * configuration first, then starts cupsd, then turns this process towards it. PrivateBus needs
 * DBUS_SYSTEM_BUS_ADDRESS to be set before Start, because the address goes into the configuration
 * of the bus.
 */
#include "cutting/road/real_ports.h"

#include <filesystem>

#include <cups/cups.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include "foundation/files/path.h"
#include "platform/file_replace.h"
#include "support/test_home.h"

namespace {

// The address has port 0, so the kernel picks a free one, and getsockname can tell which only
// after bind. The caller owns the returned descriptor.
int ListenOnLoopback(int& port) {
  const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof address;
  EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
  listen(listener, 1);
  getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
  port = ntohs(address.sin_port);
  return listener;
}

}  // namespace

// Runs on the real clock, which a SkippingClock doesn't shorten. The condition is tried before the
// time is checked, so it gets a last try after the final pause.
bool WaitUntil(const std::function<bool()>& holds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  while (!holds()) {
    if (std::chrono::steady_clock::now() > end) return false;
    poll(nullptr, 0, 10);
  }
  return true;
}

// Nothing reserves the number once the listener is closed, so it should be used soon.
int FindFreePort() {
  int port = 0;
  close(ListenOnLoopback(port));
  return port;
}

FarEnd::FarEnd(Kind kind) {
  if (kind == kSocket) {
    int port = 0;
    m_nListener = ListenOnLoopback(port);
    m_sPath = "127.0.0.1:" + std::to_string(port);
  } else {
    // The terminal has to be unlocked before its other side can be opened. O_NOCTTY keeps it from
    // becoming the controlling terminal of the test.
    m_nDescriptor = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    unlockpt(m_nDescriptor);
    m_sPath = ptsname(m_nDescriptor);
    m_nListener = open(m_sPath.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC);
  }
  // Started last, because Read uses the descriptors at once.
  m_thread = std::jthread([this](std::stop_token stop) { Read(stop); });
}

void FarEnd::Read(std::stop_token stop) {
  while (!stop.stop_requested()) {
    // A socket has no descriptor until somebody connects, so until then the listener is watched; a
    // terminal has one from the start.
    pollfd wait{m_nDescriptor < 0 ? m_nListener : +m_nDescriptor, POLLIN};
    // The short limit lets a quiet line notice a stop request.
    if (poll(&wait, 1, 10) <= 0) continue;
    if (m_nDescriptor < 0) m_nDescriptor = accept4(m_nListener, nullptr, nullptr, SOCK_CLOEXEC);
    char bytes[37];
    // In the round that accepted a connection nothing is read yet. The -1 keeps that apart from 0,
    // which means that the other side has closed.
    const long count = wait.fd == m_nListener ? -1 : read(m_nDescriptor, bytes, sizeof bytes);
    // Back at -1, the next round waits for another connection, whose bytes are appended to the
    // earlier ones.
    if (count == 0) close(m_nDescriptor.exchange(-1));
    const std::lock_guard lock(m_mutex);
    if (count > 0) m_sReceived.append(bytes, count);
  }
}

std::string FarEnd::GetReceived() {
  const std::lock_guard lock(m_mutex);
  return m_sReceived;
}

// When the time runs out this returns what there is, so the caller's comparison shows what is
// missing.
std::string FarEnd::WaitFor(size_t size) {
  WaitUntil([&] { return GetReceived().size() >= size; });
  return GetReceived();
}

void FarEnd::Say(std::string_view bytes) {
  EXPECT_EQ(write(m_nDescriptor, bytes.data(), bytes.size()), std::ssize(bytes));
}

void FarEnd::Unplug() {
  // Assigning an empty thread stops and joins the old one, so Read is done with the descriptors
  // before they are closed. A second call, as from the destructor, finds only -1.
  m_thread = {};
  close(m_nDescriptor.exchange(-1));
  close(std::exchange(m_nListener, -1));
}

PrintService::PrintService(const std::vector<Queue>& queues) : m_sFolder(MakeTestFolder()) {
  const auto write = [&](const char* name, const std::string& text) {
    EXPECT_TRUE(platform::WriteWholeFile(m_sFolder + name, text));
  };
  // With ServerBin here too, cupsd looks for its helper programs in this folder, hence the backend
  // script and the daemon link below.
  std::string places =
      "ServerRoot " + m_sFolder + "\nStateDir " + m_sFolder + "\nServerBin " + m_sFolder + "\n";
  for (const char* place : {"RequestRoot", "CacheDir", "TempDir"}) {
    mkdir((m_sFolder + "/" + place).c_str(), 0755);
    places += place + (" " + m_sFolder + "/" + place + "\n");
  }
  for (const char* file : {"AccessLog", "ErrorLog", "PageLog", "Printcap"})
    places += file + (" " + m_sFolder + "/" + file + "\n");
  write("/files.conf", places);
  const std::string server = "127.0.0.1:" + std::to_string(FindFreePort());
  write("/cupsd.conf", "Listen " + server + "\nBrowsing No\n");
  std::string records;
  mkdir((m_sFolder + "/ppd").c_str(), 0755);
  for (const auto& [name, record, ppd] : queues) {
    // The scheme of the URI names the backend, so keep:/ runs backend/keep.
    records += "<Printer " + name + ">\nDeviceURI keep:/\n" + record + "\n</Printer>\n";
    if (!ppd.empty()) write(("/ppd/" + name + ".ppd").c_str(), ppd);
  }
  write("/printers.conf", records);
  mkdir((m_sFolder + "/backend").c_str(), 0755);
  // CUPS hands a backend the job's options as the fifth argument and its file as the sixth. Each
  // job overwrites what the last one left.
  write("/backend/keep",
        "#!/bin/sh\n"
        "[ $PRINTER = off ] && echo STATE: +connecting-to-device >&2 && exec /bin/sleep 60\n"
        "echo \"$5\" >'" +
            m_sFolder + "/options'\n/bin/cat \"$6\" >'" + m_sFolder + "/received'\n");
  chmod((m_sFolder + "/backend/keep").c_str(), 0700);
  EXPECT_EQ(symlink("/usr/lib/cups/daemon", (m_sFolder + "/daemon").c_str()), 0);
  // AppArmor knows the program by its path, and would let it run nothing from this folder.
  std::filesystem::copy_file("/usr/sbin/cupsd", m_sFolder + "/cupsd");
  // With -f cupsd stays in the foreground instead of forking away from the process started here.
  m_pDaemon = std::make_unique<Daemon>(std::vector<std::string>{m_sFolder + "/cupsd", "-f", "-c",
                                                                m_sFolder + "/cupsd.conf", "-s",
                                                                m_sFolder + "/files.conf"});
  // cupsSetServer counts for the calling thread alone; child processes and other threads go by the
  // variable.
  setenv("CUPS_SERVER", server.c_str(), true);
  cupsSetServer(server.c_str());
}

std::string PrintService::GetReceived() const {
  return JOV_Path(m_sFolder + "/received").ReadFile().value_or("");
}
std::string PrintService::GetOptions() const {
  return JOV_Path(m_sFolder + "/options").ReadFile().value_or("");
}

void PrivateBus::Start() {
  // The statics are set up once and in this order, so the file exists before the bus reads it, and
  // a later call only repeats the check.
  static const std::string s_folder = MakeTestFolder();
  static const bool s_bWritten = platform::WriteWholeFile(
      s_folder + "/bus.conf",
      // A daemon in a user namespace has another id there than here, and comes in as nobody.
      std::string("<busconfig><allow_anonymous/><listen>") + getenv("DBUS_SYSTEM_BUS_ADDRESS") +
          "</listen><pidfile>" + s_folder +
          "/pid</pidfile><policy context='default'><allow user='*'/><allow own='*'/>"
          "<allow send_destination='*'/><allow receive_sender='*'/></policy></busconfig>");
  static const Daemon s_bus({"dbus-daemon", "--nofork", "--config-file=" + s_folder + "/bus.conf"});
  EXPECT_TRUE(s_bWritten &&
              WaitUntil([] { return access((s_folder + "/pid").c_str(), F_OK) == 0; }));
}

// The ports are indexed by connection type, so each type keeps its own entry and only the chosen
// one is replaced.
void ChoosePort(JOV_VektCutter& cutter, ConnectionType type, const std::string& path) {
  cutter.GetSettings().m_nConnectionType = type;
  cutter.GetSettings().m_aPorts[size_t(type)] = {type, 0, path};
}
