#pragma once

#include "online/downloads.h"
#include "ui/controls/button.h"
#include "ui/controls/list_view.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/subscription.h"

class Workspace;

/// The window of the downloads, with their queue: `workspace.Get<JOV_VektDownloadManagerDialog>()`.
/// They go on while it is closed.
class JOV_VektDownloadManagerDialog : public JOV_Dialog {
 public:
  explicit JOV_VektDownloadManagerDialog(Workspace& workspace);

  void Open();
  JOV_VektDownloadManager& GetQueue() { return m_Queue; }
  /// Shows the window and begins, once the user is signed in.
  void Download(const Order& order);

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnTimer(long id) override { UpdateControls(); }
  void OnEnded(const JOV_VektDownloadManager::Item& item);
  void FollowWorkspace();

  Workspace& m_Workspace;
  Subscription m_Aside;
  JOV_ControlListView m_List{this, 'uLst'};
  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlButton m_Start{this, 'bSta'};
  JOV_ControlButton m_Stop{this, 'bStp'};
  JOV_ControlButton m_Clear{this, 'bClr'};
  JOV_VektDownloadManager m_Queue;
  Subscription m_Subscription;
};
