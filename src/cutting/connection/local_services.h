#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

// Finding and announcing services on the local network. Without Avahi's daemon nothing is found
// and nothing announced. The searches take up to a few seconds.

constexpr const char* kPeerServiceType = "_vektmobile._tcp";
constexpr const char* kSharedPrinterServiceType = "_riousbprint._tcp";

struct ServiceAddress {
  std::string sHost;
  int nPort = 0;
};

/// Their names, sorted; if asked for, only those of other computers.
std::vector<std::string> FindLocalServices(const char* type, bool bElsewhere);
std::optional<ServiceAddress> ResolveLocalService(const char* type, const std::string& name);

/// Announces a service for as long as it lives; under a numbered name when its own is taken.
class ServiceAnnouncement {
 public:
  ServiceAnnouncement(const char* type, const std::string& name, int port);
  ~ServiceAnnouncement();

 private:
  struct State;
  std::unique_ptr<State> m_pState;
};
