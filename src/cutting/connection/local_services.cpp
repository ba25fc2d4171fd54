#include "cutting/connection/local_services.h"

#include <chrono>
#include <set>

#include <avahi-client/lookup.h>
#include <avahi-client/publish.h>
#include <avahi-common/alternative.h>
#include <avahi-common/error.h>
#include <avahi-common/malloc.h>
#include <avahi-common/simple-watch.h>
#include <avahi-common/thread-watch.h>

namespace {

/// One question to the daemon.
struct Search {
  Search()
      : poll(avahi_simple_poll_new()),
        client(avahi_client_new(avahi_simple_poll_get(poll), {}, nullptr, nullptr, nullptr)) {}
  ~Search() {
    if (client) avahi_client_free(client);
    avahi_simple_poll_free(poll);
  }

  void Run(std::chrono::seconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!bOver && std::chrono::steady_clock::now() < end)
      if (avahi_simple_poll_iterate(poll, 100) != 0) break;
  }

  AvahiSimplePoll* poll;
  AvahiClient* client;
  bool bElsewhere = false;
  bool bOver = false;
  std::set<std::string> names;
  std::optional<ServiceAddress> address;
};

void OnFound(AvahiServiceBrowser*, AvahiIfIndex, AvahiProtocol, AvahiBrowserEvent event,
             const char* name, const char*, const char*, AvahiLookupResultFlags flags, void* data) {
  Search& search = *static_cast<Search*>(data);
  const bool bHere = flags & AVAHI_LOOKUP_RESULT_LOCAL;
  if (event == AVAHI_BROWSER_NEW && !(bHere && search.bElsewhere)) search.names.insert(name);
  if (event == AVAHI_BROWSER_ALL_FOR_NOW || event == AVAHI_BROWSER_FAILURE) search.bOver = true;
}

void OnResolved(AvahiServiceResolver*, AvahiIfIndex, AvahiProtocol, AvahiResolverEvent event,
                const char*, const char*, const char*, const char*, const AvahiAddress* address,
                uint16_t port, AvahiStringList*, AvahiLookupResultFlags, void* data) {
  Search& search = *static_cast<Search*>(data);
  char host[AVAHI_ADDRESS_STR_MAX];
  if (event == AVAHI_RESOLVER_FOUND)
    search.address = {avahi_address_snprint(host, sizeof host, address), port};
  search.bOver = true;
}

}  // namespace

std::vector<std::string> FindLocalServices(const char* type, bool bElsewhere) {
  Search search;
  search.bElsewhere = bElsewhere;
  if (search.client && avahi_service_browser_new(search.client, AVAHI_IF_UNSPEC, AVAHI_PROTO_UNSPEC,
                                                 type, nullptr, {}, OnFound, &search))
    search.Run(std::chrono::seconds(3));
  return {search.names.begin(), search.names.end()};
}

std::optional<ServiceAddress> ResolveLocalService(const char* type, const std::string& name) {
  Search search;
  if (search.client &&
      avahi_service_resolver_new(search.client, AVAHI_IF_UNSPEC, AVAHI_PROTO_UNSPEC, name.c_str(),
                                 type, nullptr, AVAHI_PROTO_INET, {}, OnResolved, &search))
    search.Run(std::chrono::seconds(6));
  return search.address;
}

struct ServiceAnnouncement::State {
  static void OnClientChanged(AvahiClient* client, AvahiClientState change, void* data) {
    State& state = *static_cast<State*>(data);
    if (change != AVAHI_CLIENT_S_RUNNING) return;
    if (!state.group) state.group = avahi_entry_group_new(client, OnGroupChanged, data);
    if (state.group) state.Announce();
  }

  static void OnGroupChanged(AvahiEntryGroup*, AvahiEntryGroupState change, void* data) {
    State& state = *static_cast<State*>(data);
    if (change != AVAHI_ENTRY_GROUP_COLLISION) return;
    state.Rename();
    state.Announce();
  }

  void Rename() {
    char* other = avahi_alternative_service_name(sName.c_str());
    if (other) sName = other;
    avahi_free(other);
  }

  void Announce() {
    avahi_entry_group_reset(group);
    for (int tries = 0; tries < 20; ++tries, Rename())
      if (avahi_entry_group_add_service(group, AVAHI_IF_UNSPEC, AVAHI_PROTO_INET, {}, sName.c_str(),
                                        pType, nullptr, nullptr, nPort,
                                        nullptr) != AVAHI_ERR_COLLISION)
        break;
    avahi_entry_group_commit(group);
  }

  const char* pType;
  std::string sName;
  uint16_t nPort;
  AvahiThreadedPoll* poll = avahi_threaded_poll_new();
  AvahiClient* client = nullptr;
  AvahiEntryGroup* group = nullptr;
};

ServiceAnnouncement::ServiceAnnouncement(const char* type, const std::string& name, int port)
    : m_pState(new State{type, name, uint16_t(port)}) {
  m_pState->client = avahi_client_new(avahi_threaded_poll_get(m_pState->poll), AVAHI_CLIENT_NO_FAIL,
                                      State::OnClientChanged, m_pState.get(), nullptr);
  if (m_pState->client) avahi_threaded_poll_start(m_pState->poll);
}

ServiceAnnouncement::~ServiceAnnouncement() {
  if (m_pState->client) {
    avahi_threaded_poll_stop(m_pState->poll);
    avahi_client_free(m_pState->client);
  }
  avahi_threaded_poll_free(m_pState->poll);
}
