/*
 * Keeps the store account in the settings and runs the requests made with it. A command gets the
 * account from RequireStoreAccount(), which shows the login dialog if there is no session, and
 * then passes its requests to RunOnline(). That waits for them, reports a failure and drops the
 * saved account once the store rejects the session. The settings are the shared state: the dialog
 * saves to them, and callers load a fresh copy.
 */
#include "app/online/store.h"

#include "app/main/edition.h"
#include "platform/system.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kProgram = 10000,
  kSigningIn = 122110,
  kWrongPassword = 122111,
  kSignIn = 122112,
  kSignOut = 122113,
  kNoBrowser = 122114,
};

constexpr size_t kStoreAccount = 1;

bool IsSignedIn() { return !JOV_VektAppSettings::Get().accounts[kStoreAccount].token.IsEmpty(); }

void OnBuy(Workspace& workspace) {
  // The browser signs in by itself: no token goes into an address.
  const std::string page = GetEdition().sStore.Std() + "/store2.php?v2=2";
  if (!platform::OpenWithDefaultApp(page))
    JOV_MessageBox(workspace.GetOwner(), kProgram, kNoBrowser, page.c_str());
}

// The notification makes others look at the account again; the download window, for one, stops its
// queue after a sign-out. It is also sent when the login was cancelled.
void ToggleAccountLogin(Workspace& workspace) {
  if (IsSignedIn())
    ForgetStoreAccount();
  else
    JOV_VektPublishLoginDialog().Run(workspace.GetOwner());
  workspace.Notify(Workspace::kSettings);
}

const CommandRows kCommands{
    {.code = 'mBuy', .run = OnBuy, .enabled = Always, .shown = HasStore},
    {.code = 'mLgI',
     .run = ToggleAccountLogin,
     .enabled = Always,
     .title = [](Workspace&) { return JOV_String(IsSignedIn() ? kSignOut : kSignIn); },
     .shown = HasStore}};

}  // namespace

bool HasStore(Workspace&) { return !GetEdition().sStore.IsEmpty(); }

// Without stored data the account has just the store's address and so counts as signed out.
JOV_VektOnlineAccount LoadStoreAccount() {
  JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  JOV_VektOnlineAccount account{.server = {.url = GetEdition().sStore.Std()}};
  if (const auto data = settings.LoadAccount(kStoreAccount)) {
    account.userName = settings.accounts[kStoreAccount].userName;
    account.token = settings.accounts[kStoreAccount].token;
    account.SetData(*data);
  }
  return account;
}

std::optional<JOV_VektOnlineAccount> RequireStoreAccount(Workspace& workspace) {
  if (!LoadStoreAccount().IsSignedIn() && !JOV_VektPublishLoginDialog().Run(workspace.GetOwner()))
    return {};
  // Loaded again because the login dialog hands over its result through the settings.
  return LoadStoreAccount();
}

void ForgetStoreAccount() { JOV_VektAppSettings::Get().SaveAccount(kStoreAccount, {}, {}); }

bool RunOnline(JOV_Dialog* owner, unsigned statusText,
               const std::function<OnlineFailure(const Cancel&)>& requests) {
  // Stays a failure unless `requests` returns something else, so work that never got to run is not
  // taken for a success.
  OnlineFailure failure = OnlineFailure::kUnreachable;
  WaitFor(owner, JOV_String(statusText), [&](const Cancel& cancel) { failure = requests(cancel); });
  // The store has ended the session; the next command asks for the password.
  if (failure == OnlineFailure::kNotSignedIn) ForgetStoreAccount();
  // A failure without a text ends silently, but the caller still gets false.
  if (const JOV_String text = GetFailureText(failure); !text.IsEmpty())
    JOV_ReportError(owner, JOV_String(kProgram), "%s", text.GetString());
  return failure == OnlineFailure::kNone;
}

// Returning false keeps the dialog open, with the focus on the first empty field. The name is
// trimmed but the password is not, since spaces may belong to it.
bool JOV_VektPublishLoginDialog::UpdateData() {
  JOV_String name = m_User.GetText();
  name.Trim();
  const JOV_String password = m_Password.GetText();
  if (name.IsEmpty() || password.IsEmpty()) {
    (name.IsEmpty() ? m_User : m_Password).SetFocus();
    return false;
  }
  JOV_VektOnlineAccount account = LoadStoreAccount();
  const bool isAnswered = RunOnline(this, kSigningIn, [&](const Cancel& cancel) {
    account.server.cancel = cancel;
    const OnlineFailure failure = account.Login(name, password);
    // During a login this failure means a wrong password, not an ended session. Passed on as
    // kNone, it keeps RunOnline() from reporting it and forgetting the account; the missing
    // session then leads to the message below.
    return failure == OnlineFailure::kNotSignedIn ? OnlineFailure::kNone : failure;
  });
  if (isAnswered && !account.IsSignedIn()) JOV_MessageBox(this, kProgram, kWrongPassword);
  // Also reached after a failed connection, which RunOnline() has reported by now, so the user can
  // try again.
  if (!account.IsSignedIn()) return false;
  JOV_VektAppSettings::Get().SaveAccount(kStoreAccount, {name, account.token}, account.GetData());
  return true;
}
