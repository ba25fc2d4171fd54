/*
 * Asks the edition's update address for the current version, on command or once after the start,
 * and tells the result in a message box. The command goes through RunOnline(), which shows a
 * waiting window and reports failures. QuietCheck uses a worker of its own and speaks up only for
 * a newer version. Both share Ask() for the request and Tell() for the answer.
 */
#include "app/main/edition.h"
#include "app/online/store.h"
#include "foundation/worker.h"
#include "online/update_check.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned {
  kChecking = 122120,
  kUpdateTitle = 122121,
  kUpToDate = 122122,
  kNewerVersion = 122123,
  kVisitSite = 122124,
};

OnlineFailure Ask(const Edition& edition, UpdateVersions& versions, const Cancel& cancel) {
  return versions.Ask(edition.sUpdates.Std(), edition.GetProductCode(), cancel);
}

void Tell(Workspace& workspace, const UpdateVersions& versions) {
  using Box = JOV_MessageBoxOptions;
  const bool isNewer = versions.IsNewerVersionAvailable();
  // The site is offered only for a newer version and if the edition has one. Otherwise the box has
  // a single OK button.
  const bool offersSite = isNewer && !GetEdition().sSite.IsEmpty();
  Box box(workspace.GetOwner(), Box::kNotice | (offersSite ? Box::kOkCancel : Box::kOk));
  if (offersSite) box.sAgree = JOV_String(kVisitSite);
  // With minor version 4 here and 6 on the server, the message names 6; if there is nothing newer,
  // it names 4.
  const long minor = isNewer ? versions.serverMinor : kVersionMinor;
  // The single OK button gives 'ok  ' as well, so offersSite is needed to keep it from opening the
  // site.
  if (box.ShowById(kUpdateTitle, isNewer ? kNewerVersion : kUpToDate, kVersionMajor, minor) ==
          'ok  ' &&
      offersSite)
    workspace.Run('mWeb');
}

void OnCheckForUpdates(Workspace& workspace) {
  workspace.GetWindow().ShowSection(SectionType::kEdition);
  UpdateVersions versions{kVersionMajor, kVersionMinor};
  const auto ask = [&](const Cancel& cancel) { return Ask(GetEdition(), versions, cancel); };
  if (RunOnline(workspace.GetOwner(), kChecking, ask)) Tell(workspace, versions);
}

/// The check after the start. The user hears of it only when there is an update.
class QuietCheck {
 public:
  explicit QuietCheck(Workspace& workspace) {
    const auto work = [this](JOV_Thread& thread) {
      // A failed request cancels the thread, and `finish` reads that as having nothing to tell.
      // This keeps a missing connection from disturbing the start.
      if (Ask(GetEdition(), m_Versions, Cancel(thread)) != OnlineFailure::kNone) thread.Cancel();
    };
    const auto finish = [this, &workspace] {
      if (!m_pWorker->IsCancelled() && m_Versions.IsNewerVersionAvailable())
        Tell(workspace, m_Versions);
    };
    m_pWorker = StartWorkerThread({.work = work, .finish = finish});
  }
  // The worker writes to m_Versions through `this`, so the object must not go before the worker
  // has ended. Cancelling first shortens the wait.
  ~QuietCheck() {
    if (!m_pWorker) return;
    m_pWorker->Cancel();
    m_pWorker->WaitUntilFinished();
  }

 private:
  UpdateVersions m_Versions{kVersionMajor, kVersionMinor};
  std::shared_ptr<JOV_Thread> m_pWorker;
};

// Asking the workspace for the object is enough, as its constructor starts the check. An edition
// without an update address skips this and has no menu command for it either.
const StartUpStepRow kAtStart({StartUpPhase::kRunning, "Check Updates", [](Workspace& workspace) {
                                 if (workspace.GetSettings().check_software_updates &&
                                     !GetEdition().sUpdates.IsEmpty())
                                   workspace.Get<QuietCheck>();
                               }});

const CommandRows kCommands{
    {.code = 'mUpd', .run = OnCheckForUpdates, .enabled = Always, .shown = [](Workspace&) {
       return !GetEdition().sUpdates.IsEmpty();
     }}};

}  // namespace
