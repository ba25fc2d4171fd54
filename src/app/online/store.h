#pragma once

#include "online/account.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"

class Workspace;

// The edition's store as the commands see it. Nothing here is called unless it has an address.

bool HasStore(Workspace& workspace);

/// As it was stored last; signed out when it never was.
JOV_VektOnlineAccount LoadStoreAccount();
/// The same, but asks the user to sign in first where needed. Nothing when they don't.
std::optional<JOV_VektOnlineAccount> RequireStoreAccount(Workspace& workspace);
void ForgetStoreAccount();

/// Runs requests on a worker behind a window that can cancel them, and tells the user of a failure.
bool RunOnline(JOV_Dialog* owner, unsigned statusText,
               const std::function<OnlineFailure(const Cancel&)>& requests);

/// Ends once the store has accepted name and password, which is never kept.
class JOV_VektPublishLoginDialog : public JOV_Dialog {
 public:
  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektPublishLoginWindowController", owner) == 'ok  ';
  }

 private:
  bool UpdateData() override;

  JOV_ControlEditBox m_User{this, 'eUsr'};
  JOV_ControlEditBox m_Password{this, 'ePwd'};
};
