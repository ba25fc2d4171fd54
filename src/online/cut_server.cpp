/*
 * Listens for senders on one thread and hands their cut jobs to a handler. Listen polls the
 * listener and all connections, lets each Connection read what has come, and drops those whose
 * Serve returns false. The bytes go through a parser to OnCommand, which checks the proof of the
 * password and then parses jobs. Each job goes to the handler with a reply that can outlive its
 * connection. Connections share the password, the handler and the time of the next try, all of
 * which live in Listen.
 */
#include "online/cut_server.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <list>
#include <vector>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "cutting/connection/local_services.h"
#include "foundation/limits.h"

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr size_t kMostConnections = 8;
constexpr auto kTimeToSignIn = 10s;
constexpr auto kLongestSilence = 5min;
/// After a wrong password nobody's is looked at for so long.
constexpr auto kAfterWrongPassword = 500ms;
constexpr int kStopPollMs = 100;
/// The sender has begun to wait while the end of the job was still on its way.
constexpr auto kTimeToReply = std::chrono::milliseconds(peer::kAnswerMs) - 5s;

/// A reply may come after its connection has gone: it holds on to the socket, so that the number
/// isn't another's by then.
struct Socket {
  // Takes over the descriptor and closes it when the last holder lets go.
  explicit Socket(int descriptor) : nDescriptor(descriptor) {}
  Socket(const Socket&) = delete;
  ~Socket() { close(nDescriptor); }

  /// The few bytes of an answer always fit, unless the sender has stopped reading.
  void Say(std::string_view name, std::string_view payload = {}) const {
    const std::string command = peer::MakeCommand(name, payload);
    // Without MSG_NOSIGNAL, a sender that has gone would raise SIGPIPE, which by default ends the
    // program.
    send(nDescriptor, command.data(), command.size(), MSG_NOSIGNAL);
  }

  bool IsHungUp() const {
    pollfd other{nDescriptor, POLLRDHUP};
    // Waits for nothing. Errors and a full hang-up are reported even though only POLLRDHUP is
    // asked for, and a failing poll counts as hung up too.
    return poll(&other, 1, 0) != 0;
  }

  const int nDescriptor;
};

// It must not be moved, as its parser calls back through this; hence the list in Listen.
class Connection {
 public:
  Connection(int descriptor, const std::string& password, const CutServer::Handler& handler,
             Clock::time_point& nextTry)
      : m_pSocket(std::make_shared<Socket>(descriptor)),
        m_sPassword(password),
        m_handler(handler),
        m_NextTry(nextTry) {
    // Without a password the connection counts as signed in at once, and the hello carries an
    // empty challenge.
    if (password.empty())
      SignIn();
    else
      m_sChallenge = peer::MakeChallenge();
    m_pSocket->Say(peer::kHello, m_sChallenge);
  }

  Clock::time_point GetEnd() const { return m_End; }
  int GetDescriptor() const { return m_pSocket->nDescriptor; }
  bool IsKeptWaiting() const { return !m_bSignedIn && Clock::now() < m_NextTry; }

  /// False when it is over.
  bool Serve() {
    // The bytes are left in the socket until the wait is over, but the time to sign in runs on.
    if (IsKeptWaiting()) return Clock::now() < m_End;
    char buffer[1 << 16];
    const long count = recv(GetDescriptor(), buffer, sizeof buffer, 0);
    // Serve is called after every poll, whether or not this socket has something, so an empty one
    // is normal here.
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return Clock::now() < m_End;
    if (count <= 0) return false;
    if (!m_Parser.Feed({buffer, size_t(count)}))
      Refuse(m_bSignedIn ? peer::kDamagedJob : peer::kWrongPassword);
    // Only a signed-in connection gains time by sending. The others have 10 seconds in all,
    // however many bytes they trickle in.
    if (m_bSignedIn) m_End = Clock::now() + kLongestSilence;
    return !m_bRefused && Clock::now() < m_End;
  }

 private:
  void SignIn() {
    m_bSignedIn = true;
    m_End = Clock::now() + kLongestSilence;
    m_Parser.SetLongestPayload(peer::kLongestJob);
  }

  // Only the first reason is sent; Serve then ends the connection.
  void Refuse(std::string_view reason) {
    if (!std::exchange(m_bRefused, true)) m_pSocket->Say(peer::kRefused, reason);
  }

  // A challenge has one try.
  void OnCommand(std::string_view name, std::string_view payload) {
    // One read can hold several commands, and those after a refusal must do nothing.
    if (m_bRefused || (name != peer::kAuth && name != peer::kCutJob)) return;
    if (name == peer::kAuth && !m_bSignedIn && peer::IsProof(payload, m_sPassword, m_sChallenge))
      SignIn();
    // Holds up every connection that hasn't signed in, so opening several at once gains no extra
    // tries. A job sent without signing in is refused too, but sets no wait.
    if (!m_bSignedIn && name == peer::kAuth) m_NextTry = Clock::now() + kAfterWrongPassword;
    if (!m_bSignedIn) return Refuse(peer::kWrongPassword);
    if (name == peer::kAuth) return m_pSocket->Say(peer::kOk);
    JOV_VektLocalNetworkCommand_CutJob job;
    limits::Budget budget = limits::Budget::ForSeconds(3);
    budget.bytes = 6 * peer::kLongestJob;
    // Stays false unless Parse has returned true, so a job that breaks the budget is refused as
    // damaged.
    bool bParsed = false;
    limits::Run(budget, [&] { bParsed = job.Parse(payload); });
    if (!bParsed) return Refuse(peer::kDamagedJob);
    // Captures the socket and not this, since the connection may be gone when the handler answers.
    // The clock starts here, once the job has been parsed.
    const auto reply = [socket = m_pSocket, end = Clock::now() + kTimeToReply](auto refusal) {
      if (Clock::now() > end || socket->IsHungUp()) return false;
      socket->Say(refusal.empty() ? peer::kOk : peer::kRefused, refusal);
      return true;
    };
    m_handler(std::move(job), reply);
  }

  std::shared_ptr<const Socket> m_pSocket;
  const std::string& m_sPassword;
  const CutServer::Handler& m_handler;
  Clock::time_point& m_NextTry;  // for all connections
  std::string m_sChallenge;
  bool m_bSignedIn = false;
  bool m_bRefused = false;
  Clock::time_point m_End = Clock::now() + kTimeToSignIn;
  JOV_VektLocalNetworkCommandParser m_Parser{
      [this](std::string_view name, std::string_view payload) { OnCommand(name, payload); }};
};

void Listen(std::stop_token stop, std::unique_ptr<Socket> listener, std::string password,
            CutServer::Handler handler) {
  // Declared before the connections, which refer to it, so that it outlives them.
  Clock::time_point nextTry;
  std::list<Connection> connections;
  while (!stop.stop_requested()) {
    std::vector<pollfd> waits{{listener->nDescriptor, POLLIN}};
    // poll skips negative descriptors. Otherwise unread bytes of a connection that must wait would
    // wake it again and again.
    for (const Connection& connection : connections)
      waits.push_back({connection.IsKeptWaiting() ? -1 : connection.GetDescriptor(), POLLIN});
    poll(waits.data(), waits.size(), kStopPollMs);
    connections.remove_if([](Connection& connection) { return !connection.Serve(); });
    if (!waits.front().revents) continue;
    const int descriptor =
        accept4(listener->nDescriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (descriptor < 0) continue;
    // Nobody shuts out the others by saying nothing.
    if (connections.size() == kMostConnections)
      connections.erase(std::ranges::min_element(connections, {}, &Connection::GetEnd));
    connections.emplace_back(descriptor, password, handler, nextTry);
  }
}

}  // namespace

// Defined here, where ServiceAnnouncement is a complete type. Destroying the jthread asks Listen
// to stop and waits for it.
CutServer::CutServer() = default;
CutServer::~CutServer() = default;

bool CutServer::Start(const Settings& settings, Handler handler) {
  Stop();
  auto listener =
      std::make_unique<Socket>(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  sockaddr_in address{.sin_family = AF_INET,
                      .sin_port = htons(uint16_t(settings.nPort)),
                      .sin_addr = {htonl(settings.bLoopbackOnly ? INADDR_LOOPBACK : INADDR_ANY)}};
  auto* generic = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  const int on = 1;
  setsockopt(listener->nDescriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  // A port of 0 lets the system choose, and getsockname then writes the real one into address. It
  // has to be known before the announcement is made.
  if (bind(listener->nDescriptor, generic, size) != 0 ||
      listen(listener->nDescriptor, kMostConnections) != 0 ||
      getsockname(listener->nDescriptor, generic, &size) != 0)
    return false;
  m_nPort = ntohs(address.sin_port);
  m_thread = std::jthread(Listen, std::move(listener), settings.sPassword, std::move(handler));
  if (!settings.sName.empty())
    m_pAnnouncement =
        std::make_unique<ServiceAnnouncement>(kPeerServiceType, settings.sName, m_nPort);
  return true;
}

// Waits for the thread, which looks for the stop at least every 100 ms unless it is busy. It must
// not be called from the handler, as the thread would then wait for itself.
void CutServer::Stop() {
  m_pAnnouncement.reset();
  m_thread = {};
  m_nPort = 0;
}
