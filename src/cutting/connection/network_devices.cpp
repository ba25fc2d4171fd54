#include "cutting/connection/network_devices.h"

#include <deque>

#include "cutting/connection/local_services.h"
#include "cutting/connection/peer_protocol.h"
#include "cutting/connection/socket_device.h"

namespace {

enum PeerTexts { kPeerBusy = 113000, kPeerLacksCutter = 113001, kPeerCannotRead = 113002 };

constexpr int kAnswerMs = 30'000;

/// Collects a job, and sends it to a service on the local network.
class ServiceDevice : public SpooledDevice {
 public:
  void Close() override {
    m_Socket.Close();
    m_sOutgoing.clear();
    m_nSent = 0;
  }

 protected:
  bool Resolve(const char* type, ServiceAddress& address) {
    if (!m_Port.HasPath()) return Fail(ConnectionFault::kNoPort);
    m_Socket.SetGiveUp([this] { return ShouldGiveUp(); });
    address = {m_Port.sPath.Std()};
    if (SplitHostAndPort(address.sHost, address.nPort)) return true;
    const auto found = std::make_shared<std::optional<ServiceAddress>>();
    if (!Await([found, type, name = address.sHost] { *found = ResolveLocalService(type, name); }) ||
        !*found)
      return Fail(ConnectionFault::kNoAnswer);
    address = **found;
    return true;
  }

  /// One more piece of what is outgoing.
  Delivery SendPiece(size_t size) {
    size_t written = 0;
    Delivery state = Delivery::kWaiting;
    if (m_nSent == m_sOutgoing.size())
      state = m_Socket.Deliver();
    else if (!m_Socket.Write(std::string_view(m_sOutgoing).substr(m_nSent, size), written))
      state = Delivery::kFailed;
    m_nSent += written;
    if (state == Delivery::kFailed) Fail(ConnectionFault::kLost);
    if (state == Delivery::kDone) {
      m_sOutgoing.clear();
      m_nSent = 0;
    }
    return state;
  }

  SocketDevice m_Socket;
  std::string m_sOutgoing;

 private:
  size_t m_nSent = 0;
};

class JOV_VektDevice_GenericAirPrint : public ServiceDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override {
    ServiceAddress address;
    if (!Resolve(kSharedPrinterServiceType, address)) return false;
    // The announced port speaks a protocol of its own; the raw ones lie beside it.
    for (const int port : {9100, 9101, 9202, address.nPort})
      if (!ShouldGiveUp() && m_Socket.ConnectToHost(address.sHost, port)) return true;
    return Fail(ConnectionFault::kNoAnswer);
  }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    m_sOutgoing += bytes;
    nWritten = bytes.size();
    return true;
  }

  Delivery Deliver() override { return SendPiece(64); }
};

class JOV_VektDevice_GenericLocalNetwork : public ServiceDevice {
 public:
  JOV_VektDevice_GenericLocalNetwork(std::string company, std::string model, std::string password)
      : m_Job{std::move(company), std::move(model)}, m_sPassword(std::move(password)) {}

  bool Open(const JOV_DeviceSettings&) override {
    ServiceAddress address;
    if (!Resolve(kPeerServiceType, address)) return false;
    if (!m_Socket.ConnectToHost(address.sHost, address.nPort))
      return Fail(ConnectionFault::kNoAnswer);
    std::string challenge;
    if (!Expect(peer::kHello, challenge)) return false;
    if (challenge.empty()) return true;
    if (m_sPassword.empty()) return Fail(ConnectionFault::kPassword);
    return Ask(peer::kAuth, peer::MakeProof(m_sPassword, challenge));
  }

  void Close() override {
    m_Job.vBlocks.clear();
    ServiceDevice::Close();
  }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    m_Job.vBlocks.emplace_back(bytes);
    nWritten = bytes.size();
    return true;
  }

  Delivery Deliver() override {
    const bool bTaken = m_Job.vBlocks.empty() || Ask(peer::kCutJob, m_Job.ToXml());
    m_Job.vBlocks.clear();
    return bTaken ? Delivery::kDone : Delivery::kFailed;
  }

 private:
  bool Ask(std::string_view name, std::string_view payload) {
    m_sOutgoing = peer::MakeCommand(name, payload);
    Delivery state = Delivery::kWaiting;
    while (state == Delivery::kWaiting && !ShouldGiveUp()) state = SendPiece(1 << 16);
    std::string answer;
    return state == Delivery::kDone ? Expect(peer::kOk, answer) : Fail(ConnectionFault::kLost);
  }

  bool Expect(std::string_view wanted, std::string& payload) {
    for (int waited = 0; m_vAnswers.empty(); waited += kMomentMs) {
      std::string bytes;
      if (waited > kAnswerMs || ShouldGiveUp()) return Fail(ConnectionFault::kNoAnswer);
      if (!m_Socket.Read(bytes) || !m_Parser.Feed(bytes)) return Fail(ConnectionFault::kLost);
    }
    const std::string name = m_vAnswers.front().first;
    payload = m_vAnswers.front().second;
    m_vAnswers.pop_front();
    if (name == wanted) return true;
    if (payload == peer::kWrongPassword) return Fail(ConnectionFault::kPassword);
    return Fail(ConnectionFault::kRefused,
                JOV_String(payload == peer::kBusy            ? kPeerBusy
                           : payload == peer::kUnknownCutter ? kPeerLacksCutter
                                                             : kPeerCannotRead));
  }

  JOV_VektLocalNetworkCommand_CutJob m_Job;
  std::string m_sPassword;
  std::deque<std::pair<std::string, std::string>> m_vAnswers;
  JOV_VektLocalNetworkCommandParser m_Parser{
      [this](std::string_view name, std::string_view payload) {
        m_vAnswers.emplace_back(name, payload);
      }};
};

}  // namespace

std::unique_ptr<JOV_Device> MakePeerDevice(std::string company, std::string model,
                                           std::string password) {
  return std::make_unique<JOV_VektDevice_GenericLocalNetwork>(std::move(company), std::move(model),
                                                              std::move(password));
}

std::unique_ptr<JOV_Device> MakeAirPrintDevice() {
  return std::make_unique<JOV_VektDevice_GenericAirPrint>();
}
