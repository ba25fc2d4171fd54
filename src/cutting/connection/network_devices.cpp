#include "cutting/connection/network_devices.h"

#include <deque>

#include "cutting/connection/local_services.h"
#include "cutting/connection/peer_protocol.h"
#include "cutting/connection/socket_device.h"

namespace {

enum PeerTexts {
  kPeerBusy = 113000,
  kPeerLacksCutter = 113001,
  kPeerCannotRead = 113002,
  kPeerCannotOpen = 133301,
};

/// A line to a service on the local network.
class ServiceDevice : public SocketDevice {
 protected:
  bool Resolve(const char* type, ServiceAddress& address) {
    if (!m_Port.HasPath()) return Fail(ConnectionFault::kNoPort);
    address = {m_Port.sPath.Std()};
    if (SplitHostAndPort(address.sHost, address.nPort)) return true;
    const auto found = std::make_shared<std::optional<ServiceAddress>>();
    if (!Await([found, type, name = address.sHost] { *found = ResolveLocalService(type, name); }) ||
        !*found)
      return Fail(ConnectionFault::kNoAnswer);
    address = **found;
    return true;
  }
};

class JOV_VektDevice_GenericAirPrint : public ServiceDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override {
    ServiceAddress address;
    if (!Resolve(kSharedPrinterServiceType, address)) return false;
    // The announced port speaks a protocol of its own; the raw ones lie beside it.
    for (const int port : {9100, 9101, 9202, address.nPort})
      if (!ShouldGiveUp() && ConnectToHost(address.sHost, port)) return true;
    return Fail(ConnectionFault::kNoAnswer);
  }
};

/// Collects a job, and hands it over at its end.
class JOV_VektDevice_GenericLocalNetwork : public ServiceDevice {
 public:
  JOV_VektDevice_GenericLocalNetwork(std::string company, std::string model, std::string password)
      : m_Job{std::move(company), std::move(model)}, m_sPassword(std::move(password)) {}

  bool Open(const JOV_DeviceSettings&) override {
    ServiceAddress address;
    if (!Resolve(kPeerServiceType, address)) return false;
    if (!ConnectToHost(address.sHost, address.nPort)) return Fail(ConnectionFault::kNoAnswer);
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

  bool IsSpooled() const override { return true; }
  bool Read(std::string&) override { return true; }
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
    const std::string command = peer::MakeCommand(name, payload);
    for (size_t sent = 0, written = 0; sent < command.size(); sent += written)
      if (ShouldGiveUp() || !ServiceDevice::Write(std::string_view(command).substr(sent), written))
        return Fail(ConnectionFault::kLost);
    std::string answer;
    return Expect(peer::kOk, answer);
  }

  bool Expect(std::string_view wanted, std::string& payload) {
    for (int waited = 0; m_vAnswers.empty(); waited += kMomentMs) {
      std::string bytes;
      if (waited > peer::kAnswerMs || ShouldGiveUp()) return Fail(ConnectionFault::kNoAnswer);
      if (!ServiceDevice::Read(bytes) || !m_Parser.Feed(bytes)) return Fail(ConnectionFault::kLost);
    }
    const std::string name = m_vAnswers.front().first;
    payload = m_vAnswers.front().second;
    m_vAnswers.pop_front();
    if (name == wanted) return true;
    if (payload == peer::kWrongPassword) return Fail(ConnectionFault::kPassword);
    return Fail(ConnectionFault::kRefused,
                JOV_String(payload == peer::kBusy            ? kPeerBusy
                           : payload == peer::kUnknownCutter ? kPeerLacksCutter
                           : payload == peer::kNotOpened     ? kPeerCannotOpen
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
