/*
 * Gathers orders for designs and fonts, shows their progress in a modeless window and hands what
 * arrives to the fonts or the libraries. An opened order file and the comparison of used with
 * present designs both lead to Download(), which queues the order, shows the window and starts the
 * queue once there is an account. The queue reports each ended item to OnEnded(). The file name
 * alone decides both the folder and the library of a download, through IsFont() and kTargets.
 * UpdateControls() redraws everything from the queue, on a timer while it runs.
 */
#include "app/online/download_dialog.h"

#include <set>

#include "app/online/missing_designs.h"
#include "app/online/store.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "editing/text/font_commands.h"
#include "library/views/libraries.h"
#include "ui/dialogs/message_box.h"
#include "workspace/canvas/clear_view.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektDownloadManagerDialog;
using Folders = JOV_VektAppFolders;
using Item = JOV_VektDownloadManager::Item;

enum Texts : unsigned {
  kProgram = 10000,
  kFileColumn = 122130,
  kProgressColumn = 122131,
  kStateColumn = 122132,
  // From here to kFailed the texts must follow the order of Item's states, because
  // UpdateControls() adds the state to kWaiting.
  kWaiting = 122133,
  kRunning = 122134,
  kDone = 122135,
  kFailed = 122136,
  kNoOrder = 122137,
  kAsking = 122138,
  kNothingMissing = 122139,
};

// The first row whose kind accepts the file name wins. Both the folder and the library come from
// the same row, so a file is registered in the library whose folder it went to.
constexpr std::pair<LibraryKind, Folders::Folder> kTargets[] = {
    {LibraryKind::kProjects, Folders::kProjectDownloads},
    {LibraryKind::kDesigns, Folders::kDesignDownloads},
    {LibraryKind::kPatterns, Folders::kPatternDownloads},
    {LibraryKind::kTemplates, Folders::kMyMats}};

bool HasExtension(const JOV_Path& path, std::initializer_list<std::string_view> extensions) {
  return std::ranges::any_of(extensions, [&](std::string_view extension) {
    return StringCompareNoCase(path.GetExtension(), extension) == 0;
  });
}

// Must be asked before FindTarget(), as fonts have no row in kTargets.
bool IsFont(const std::string& name) {
  return HasExtension(name, {"vektfont", "ttf", "otf", "opf"});
}

auto FindTarget(const std::string& name) {
  return std::ranges::find_if(kTargets, [&](auto& row) { return IsLibraryFile(row.first, name); });
}

// Gives an empty path for a name that is neither a font nor a file of one of the libraries in
// kTargets.
JOV_Path GetDownloadFolder(const std::string& name) {
  if (IsFont(name)) return Folders::Get(Folders::kFontDownloads);
  const auto target = FindTarget(name);
  return target == std::end(kTargets) ? JOV_Path() : Folders::Get(target->second);
}

// A file that can't be read is parsed as empty text. A bad order and an edition without a store
// end in the same message.
void OpenOrderFile(Workspace& workspace, const JOV_Path& path, std::optional<JOV_Point<double>>) {
  if (const auto order = ReadOrder(path.ReadFile().value_or("")); order && HasStore(workspace))
    workspace.Get<Dialog>().Download(*order);
  else
    JOV_MessageBox(workspace.GetOwner(), kProgram, kNoOrder, path.GetFileName().c_str());
}

void OnSyncDesigns(Workspace& workspace) {
  auto account = RequireStoreAccount(workspace);
  if (!account) return;
  const std::set<uint32_t> present = GetPresentDesigns(workspace);
  std::set<uint32_t> used;
  // The designs of all open documents go into one set, so one that several documents use is asked
  // for once.
  for (int i = 0; const JOV_VektData* data = workspace.GetDocuments().GetAt(i); ++i)
    CollectUsedDesigns(*data, used);
  std::vector<uint32_t> missing;
  // Both sets are sorted, as set_difference needs. With {3, 5, 9} used and {5} present, missing
  // becomes {3, 9}.
  std::ranges::set_difference(used, present, std::back_inserter(missing));
  Order order;
  if (!RunOnline(workspace.GetOwner(), kAsking, [&](const Cancel& cancel) {
        // The token exists only once the request runs, so it is put into the account here; it lets
        // the waiting window break off the transfer.
        account->server.cancel = cancel;
        return account->ShareSyncCheck({present.begin(), present.end()}, missing, order);
      }))
    return;
  if (order.empty())
    ShowNotice(workspace.GetOwner(), kProgram, kNothingMissing);
  else
    workspace.Get<Dialog>().Download(order);
}

const CommandRows kCommands{
    {.code = 'mDWM',
     .run = [](Workspace& workspace) { workspace.Get<Dialog>().Open(); },
     .enabled = Always,
     .shown = HasStore},
    {.code = 'mSnc', .run = OnSyncDesigns, .enabled = Always, .shown = HasStore}};

const FileOpenerRow kOrders({.takes =
                                 [](const JOV_Path& path) {
                                   return HasExtension(path, {"vektorder", "vektorder2"});
                                 },
                             .open = OpenOrderFile});

}  // namespace

Dialog::JOV_VektDownloadManagerDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_Aside(StepAsideForClearView(workspace, *this)),
      m_Queue(GetDownloadFolder),
      m_Subscription(
          workspace.Subscribe(Workspace::kDocuments | Workspace::kSettings | Workspace::kTool,
                              [this](unsigned) { FollowWorkspace(); })) {
  // Attached before anything can be queued, so no ended item is missed.
  m_Queue.m_EventEnded.Attach(this, &Dialog::OnEnded);
  CreateModeless("JOVNS_VektDownloadManagerWindowController", workspace.GetOwner());
}

// Signing out by the menu command notifies kSettings, which leads here and stops a queue that is
// still working. An idle queue needs nothing.
void Dialog::FollowWorkspace() {
  if (!m_Queue.IsIdle() && !LoadStoreAccount().IsSignedIn()) m_Queue.Stop();
}

void Dialog::Open() {
  UpdateControls();
  Show(true);
  BringToFront();
}

// The Start button comes here with an empty order, so that items already queued pass through the
// same sign-in. If the user declines it, the items stay in the queue and Start stays available.
// The last update is needed because Open() has drawn the controls before the queue was started.
void Dialog::Download(const Order& order) {
  m_Queue.Add(order);
  Open();
  if (const auto account = RequireStoreAccount(m_Workspace)) m_Queue.Start(*account);
  UpdateControls();
}

void Dialog::InitControls() {
  m_List.AppendColumn({JOV_String(kFileColumn), 290});
  m_List.AppendColumn({JOV_String(kProgressColumn), 140, QV_LVCOLUMN::kProgress});
  m_List.AppendColumn({JOV_String(kStateColumn), 120});
}

// Rows and queue items are paired by index. Only rows that the list lacks are appended, and the
// name of an existing row is not set again, so the list must be emptied whenever the queue is.
void Dialog::UpdateControls() {
  constexpr long kTimer = 1;
  bool isLeft = false;
  OnlineFailure failure = OnlineFailure::kNone;
  long row = 0;
  for (const Item& item : m_Queue.GetItems()) {
    if (row == m_List.GetItemCount()) m_List.AppendItem({item.file.name});
    // The queue has one percentage, that of the running item. Waiting and failed items show 0.
    m_List.SetItemProgress(row, 1,
                           item.state == Item::kRunning ? m_Queue.GetPercent()
                           : item.state == Item::kDone  ? 100
                                                        : 0);
    m_List.SetItemText(row++, 2, JOV_String(kWaiting + unsigned(item.state)));
    isLeft |= item.state != Item::kDone;
    // With several failed items, the status line tells the failure of the last one in the queue.
    if (item.state == Item::kFailed) failure = item.failure;
  }
  m_Status.SetText(GetFailureText(failure));
  // A failed item counts as left, so Start can try it again.
  m_Start.Enable(m_Queue.IsIdle() && isLeft);
  m_Stop.Enable(!m_Queue.IsIdle());
  m_Clear.Enable(m_Queue.IsIdle() && row > 0);
  // OnTimer() calls this method again, so the timer keeps the progress moving until an update
  // finds the queue idle and ends it.
  m_Queue.IsIdle() ? KillTimer(kTimer) : StartTimer(kTimer, 200);
}

bool Dialog::OnCommand(long id) {
  if (id == 'bSta') Download({});
  if (id == 'bStp') m_Queue.Stop();
  // Queue and list are emptied together, or new items would be shown in the rows of old ones.
  if (id == 'bClr') {
    m_Queue.Clear();
    m_List.DeleteAllItems();
  }
  if (id == 'not!') OnClose();
  UpdateControls();
  return true;
}

// Runs for each item that ends, whether done or failed. If the store no longer accepts the
// session, the saved account is dropped, so the next Download() asks the user to sign in.
void Dialog::OnEnded(const Item& item) {
  if (item.failure == OnlineFailure::kNotSignedIn) ForgetStoreAccount();
  if (item.state == Item::kDone && IsFont(item.file.name))
    ReloadFonts(m_Workspace);
  else if (item.state == Item::kDone)
    m_Workspace.Get<Libraries>().Get(FindTarget(item.file.name)->first).AddDownload(item.result);
  // A failure brings a closed window back, while a success leaves it closed.
  item.state == Item::kFailed && !IsVisible() ? Open() : UpdateControls();
}
