#include "cutting/connection/socket_device.h"

#include <cerrno>
#include <charconv>

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include "foundation/debug_log.h"

namespace {

constexpr int kConnectMs = 6000;
constexpr int kRawPrintPort = 9100;

}  // namespace

bool SplitHostAndPort(std::string& host, int& port) {
  const size_t colon = host.rfind(':');
  if (colon == host.npos || colon == 0) return false;
  const bool bBrackets = host.front() == '[' && host[colon - 1] == ']';
  uint16_t number = 0;
  const char* end = host.data() + host.size();
  const auto read = std::from_chars(host.data() + colon + 1, end, number);
  if (read.ec != std::errc{} || read.ptr != end || (!bBrackets && host.find(':') != colon))
    return false;
  host = bBrackets ? host.substr(1, colon - 2) : host.substr(0, colon);
  port = number;
  return true;
}

bool SocketDevice::Open(const JOV_DeviceSettings& settings) {
  if (!m_Port.HasPath()) m_Port.sPath = settings.sAddress;
  std::string host = TrimToStdString(m_Port.sPath.GetString());
  int port = settings.nTcpPort > 0 ? settings.nTcpPort : kRawPrintPort;
  SplitHostAndPort(host, port);
  if (host.empty() ? Fail(ConnectionFault::kNoPort) : ConnectToHost(host, port)) return true;
  if (m_pLog) m_pLog->Printf("Failed open TCP");
  return false;
}

bool SocketDevice::ConnectToHost(const std::string& host, int port) {
  const auto found = std::make_shared<std::shared_ptr<addrinfo>>();
  const auto lookUp = [found, host, port] {
    const addrinfo hints{.ai_flags = AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
    addrinfo* list = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &list) == 0)
      found->reset(list, freeaddrinfo);
  };
  if (!Await(lookUp)) return Fail(ConnectionFault::kNoAnswer);
  for (const addrinfo* entry = found->get(); entry; entry = entry->ai_next) {
    if (!Connect(entry->ai_addr, entry->ai_addrlen, 0)) continue;
    // The packets are paced for the machine. With little buffered here, the progress that is shown
    // is near the truth and a cancelled job stops soon.
    const int on = 1, buffer = 512;
    setsockopt(m_nDescriptor, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(m_nDescriptor, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &buffer, sizeof buffer);
    setsockopt(m_nDescriptor, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
    return true;
  }
  return Fail(ConnectionFault::kNoAnswer);
}

bool SocketDevice::Connect(const sockaddr* address, unsigned size, int protocol) {
  DescriptorDevice::Close();
  m_nDescriptor = socket(address->sa_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, protocol);
  if (m_nDescriptor < 0) return false;
  if (connect(m_nDescriptor, address, size) == 0) return true;
  Delivery state = errno == EINPROGRESS ? Delivery::kWaiting : Delivery::kFailed;
  for (int waited = 0; state == Delivery::kWaiting && waited < kConnectMs && !ShouldGiveUp();
       waited += kMomentMs)
    state = WaitFor(POLLOUT);
  if (state != Delivery::kDone) DescriptorDevice::Close();
  return state == Delivery::kDone;
}

void SocketDevice::Adopt(int descriptor) {
  DescriptorDevice::Close();
  m_nDescriptor = descriptor;
  fcntl(descriptor, F_SETFL, O_NONBLOCK);
}

long SocketDevice::Put(std::string_view bytes) {
  return send(m_nDescriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
}

bool SocketDevice::Write(std::string_view bytes, size_t& nWritten) {
  if (DescriptorDevice::Write(bytes, nWritten)) return true;
  if (m_pLog) m_pLog->Printf("Write TCP Failed: %d, %d", int(bytes.size()), int(nWritten));
  return false;
}

JOV_Device::Delivery SocketDevice::Deliver() {
  if (CountQueued() == 0) return Delivery::kDone;
  pollfd entry{m_nDescriptor, 0, 0};
  if (m_nDescriptor >= 0 && poll(&entry, 1, 10) <= 0) return Delivery::kWaiting;
  Fail(ConnectionFault::kLost);
  return Delivery::kFailed;
}

void SocketDevice::Close() {
  if (m_nDescriptor >= 0) {
    // Closing over unread replies resets the connection, and the machine may then drop what it has
    // not cut yet. What it never took must not trickle in after a cancel, though.
    char unread[4096];
    for (int i = 0; i < 64 && recv(m_nDescriptor, unread, sizeof unread, 0) > 0; ++i) continue;
    const linger drop{.l_onoff = 1, .l_linger = 0};
    if (SocketDevice::Deliver() == Delivery::kWaiting)
      setsockopt(m_nDescriptor, SOL_SOCKET, SO_LINGER, &drop, sizeof drop);
  }
  DescriptorDevice::Close();
}
