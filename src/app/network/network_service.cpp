/*
 * Takes cut jobs from other computers and passes them to the cutting window's code. A start-up
 * step calls FollowSettings, which ends the old run and starts the server again if the settings
 * want it. The server's callback only posts a job to the main queue; there Take looks up the
 * cutter and either starts the cut or replies that it is unknown.
 */
#include "app/network/network_service.h"

#include <unistd.h>

#include "cutting/models/user_cutters.h"
#include "cutting/ui/run/cut_ui.h"
#include "platform/main_queue.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/workspace.h"

namespace {

void StartLocalNetworkService(Workspace& workspace) {
  workspace.Get<NetworkService>().FollowSettings();
}

const StartUpStepRow kStart({StartUpPhase::kRunning, "Local Network", StartLocalNetworkService});

}  // namespace

std::string NetworkService::GetName() {
  char host[64] = "";
  // One byte less than the buffer, which is filled with zeros, so a name that is cut short still
  // ends properly.
  gethostname(host, sizeof host - 1);
  return *host ? host : "Marlune";
}

std::optional<CutServer::Settings> NetworkService::GetWanted(const JOV_VektAppSettings& settings) {
  if (!settings.autostart_server || (settings.server_pass && settings.networkPassword.IsEmpty()))
    return {};
  return CutServer::Settings{GetName(), settings.server_pass ? settings.networkPassword.Std() : ""};
}

bool NetworkService::FollowSettings() {
  // The token goes before the server stops, so jobs already posted find their run expired. Being
  // switched off counts as success.
  m_pRun.reset();
  m_Server.Stop();
  const auto wanted = GetWanted(m_Workspace.GetSettings());
  return !wanted || Start(*wanted);
}

bool NetworkService::Start(const CutServer::Settings& settings) {
  // A fresh token for each start keeps jobs of an earlier run from passing as jobs of this one.
  m_pRun = std::make_shared<bool>();
  return m_Server.Start(settings, [this, run = std::weak_ptr(m_pRun)](auto job, auto reply) {
    platform::PostToMain([this, run, job = std::move(job), reply = std::move(reply)] {
      if (!run.expired()) Take(job, reply);
    });
  });
}

void NetworkService::Take(const JOV_VektLocalNetworkCommand_CutJob& job,
                          const CutServer::Reply& reply) {
  const JOV_VektCutter* listed = GetUserCutters().FindByCompanyKey(job.sCompany);
  if (!listed) return void(reply(peer::kUnknownCutter));
  JOV_VektCutter cutter = *listed;  // the user's keeps its model
  if (!job.sModel.empty() && !cutter.SelectModelByName(job.sModel))
    return void(reply(peer::kUnknownCutter));
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  // Of a model that isn't used here, nobody has chosen the port.
  if (const auto& used = listed->GetSettings(); !settings.GetConnectionPort().HasPath()) {
    // Type, serial settings and ports are taken over together, since they describe one connection.
    // If the user works with model A and the job names B, which has no path, B is cut through A's
    // port.
    settings.m_nConnectionType = used.m_nConnectionType;
    settings.m_SerialSettings = used.m_SerialSettings;
    settings.m_aPorts = used.m_aPorts;
  }
  m_Workspace.Get<JOV_VektCutUI>().StartCut(cutter, job, reply);
}
