#pragma once

#include <memory>
#include <optional>

#include "online/cut_server.h"

class JOV_VektAppSettings;
class Workspace;

/// Lets other computers cut on the user's cutters, one job at a time.
///
///     workspace.Get<NetworkService>().FollowSettings();
class NetworkService {
 public:
  explicit NetworkService(Workspace& workspace) : m_Workspace(workspace) {}

  /// Nothing when the user hasn't turned it on, or asks for a password and there is none.
  static std::optional<CutServer::Settings> GetWanted(const JOV_VektAppSettings& settings);
  /// What this computer is called in the lists of the others.
  static std::string GetName();

  /// Starts anew or stops. False when it should listen and can't.
  bool FollowSettings();
  bool Start(const CutServer::Settings& settings);
  const CutServer& GetServer() const { return m_Server; }

 private:
  void Take(const JOV_VektLocalNetworkCommand_CutJob& job, const CutServer::Reply& reply);

  Workspace& m_Workspace;
  CutServer m_Server;
  std::shared_ptr<bool> m_pRun;  // a job still in the main queue doesn't outlast its server
};

/// The window in which that is turned on, with the list of computers that do the same.
void OnWifiManager(Workspace& workspace);
