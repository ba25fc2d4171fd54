/*
 * Shows the window for sharing cutters on the local network and lists the computers that do the
 * same. The controls are filled from the settings; UpdateData checks them, writes them back and
 * has NetworkService restart with them. The search runs apart on a worker thread, puts its result
 * in a shared list and leaves it to ShowPeers to display.
 */
#include "app/network/network_service.h"
#include "cutting/connection/connection.h"
#include "foundation/worker.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/list_view.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kProgram = 10000,
  kShownAs = 113010,
  kNeedsPassword = 113011,
  kCannotListen = 113012,
  kLooking = 113013,
  kNoneFound = 113014,
  kHowToUse = 132800,
  kComputer = 113016,
};

class JOV_VektWifiManagerDialog : public JOV_Dialog {
 public:
  explicit JOV_VektWifiManagerDialog(Workspace& workspace) : m_Workspace(workspace) {}

 private:
  void InitControls() override {
    m_Peers.AppendColumn({.strTitle = JOV_String(kComputer), .nWidth = 380});
    // GetName also supplies the name in the server's settings, so the user reads here what the
    // server is started with.
    m_ShownAs.SetText(FormatString(kShownAs, NetworkService::GetName().c_str()));
    Search();
  }

  void UpdateControls() override {
    m_Share.SetCheck(m_Settings.autostart_server);
    m_Protect.SetCheck(m_Settings.server_pass);
    // Has to follow the line that sets m_Share, because it reads the state from that control.
    m_Protect.Enable(m_Share.GetCheck());
    m_Password.SetText(m_Settings.networkPassword);
  }

  bool UpdateData() override {
    // Checked before any setting is changed, so a refusal leaves them as they were. With sharing
    // off, an empty password passes even if protection is ticked.
    if (m_Share.GetCheck() && m_Protect.GetCheck() && m_Password.GetText().IsEmpty()) {
      JOV_MessageBox(this, kProgram, kNeedsPassword);
      return false;
    }
    m_Settings.autostart_server = m_Share.GetCheck();
    m_Settings.server_pass = m_Protect.GetCheck();
    m_Settings.networkPassword = m_Password.GetText();
    // FollowSettings reads the same settings object, so the new values have to be in it by now.
    if (!m_Workspace.Get<NetworkService>().FollowSettings()) {
      // Switched off before saving, so the next start doesn't try again by itself. The password
      // and its tick are kept, and the input still counts as accepted.
      m_Settings.autostart_server = false;
      JOV_MessageBox(this, kProgram, kCannotListen);
    }
    m_Settings.SaveAll();
    return true;
  }

  bool OnCommand(long id) override {
    // The tick for protection follows the one for sharing at once, before anything is stored.
    if (id == 'cSrv') m_Protect.Enable(m_Share.GetCheck());
    if (id == 'bRef') Search();
    return id == 'cSrv' || id == 'bRef';
  }

  /// The window may close before the search ends.
  void Search() {
    // Stays off until ShowPeers turns it on again, so the button can't start a second search
    // during the first.
    m_Refresh.Enable(false);
    m_Status.SetText(JOV_String(kLooking));
    // Owned by both functions below, so the worker can still write to it after the window is gone.
    const auto found = std::make_shared<JOV_VektDevicePortList>();
    StartWorkerThread(
        {.work = [found](JOV_Thread&) { *found = EnumeratePorts(ConnectionType::kLocalNetwork); },
         .finish =
             [this, found, open = std::weak_ptr(m_pOpen)] {
               // The token expires with the dialog. A late result is then dropped before "this" is
               // touched.
               if (!open.expired()) ShowPeers(*found);
             }});
  }

  void ShowPeers(const JOV_VektDevicePortList& peers) {
    // A repeated search replaces the old rows instead of adding to them.
    m_Peers.DeleteAllItems();
    for (const JOV_VektDevicePort& peer : peers) m_Peers.AppendItem({.strText = peer.sName});
    m_Status.SetText(JOV_String(peers.empty() ? kNoneFound : kHowToUse));
    m_Refresh.Enable(true);
  }

  Workspace& m_Workspace;
  // Initialised from m_Workspace, so it has to be declared after it.
  JOV_VektAppSettings& m_Settings = m_Workspace.GetSettings();
  const std::shared_ptr<bool> m_pOpen = std::make_shared<bool>();

  JOV_ControlCheckBox m_Share{this, 'cSrv'};
  JOV_ControlCheckBox m_Protect{this, 'cPas'};
  JOV_ControlEditBox m_Password{this, 'ePas'};
  JOV_ControlStaticText m_ShownAs{this, 'sNam'};
  JOV_ControlListView m_Peers{this, 'lvCt'};
  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlButton m_Refresh{this, 'bRef'};
};

const CommandRows kCommands{{.code = 'mWif', .run = OnWifiManager, .enabled = Always}};

}  // namespace

void OnWifiManager(Workspace& workspace) {
  // The dialog is a temporary that lives until DoModal returns; its token goes with it.
  JOV_VektWifiManagerDialog(workspace).DoModal("JOVNS_VektWifiManagerWindowController",
                                               workspace.GetOwner());
}
