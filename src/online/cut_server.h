#pragma once

#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "cutting/connection/peer_protocol.h"

class ServiceAnnouncement;

/// Takes cut jobs from other computers, on a thread of its own, from Start to Stop. With a
/// password, only a connection that has answered its own fresh challenge may send one.
class CutServer {
 public:
  struct Settings {
    std::string sName;      // under which it is announced; empty for not at all
    std::string sPassword;  // empty for none
    int nPort = 0;          // 0 for any that is free
    bool bLoopbackOnly = false;
  };
  /// Tells the sender, once and from any thread: nothing for "taken", or one of peer's reasons.
  /// False when he has given up waiting: he would send the job again, so it must not be cut.
  using Reply = std::function<bool(std::string_view refusal)>;
  /// Called on the server's thread.
  using Handler = std::function<void(JOV_VektLocalNetworkCommand_CutJob job, Reply reply)>;

  CutServer();
  ~CutServer();

  /// Stops first. False when it can't listen.
  bool Start(const Settings& settings, Handler handler);
  void Stop();
  bool IsRunning() const { return m_thread.joinable(); }
  int GetPort() const { return m_nPort; }

 private:
  std::unique_ptr<ServiceAnnouncement> m_pAnnouncement;
  std::jthread m_thread;
  int m_nPort = 0;
};
